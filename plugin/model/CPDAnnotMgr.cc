#include "plugin/model/CPDAnnotMgr.h"

#include <string>

#include "host/api/HavrSupport.h"
#include "host/api/PDModel.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/CSmartPDPage.h"
#include "plugin/core/HostExceptions.h"

namespace {

// Answers a name as the host has it. The host compares byte for byte, so a name that came from a file goes back as it
// was.
std::string bytesOf(const CEStr& name) {
  const bool isPdfText = name.encoding() == EStrEncoding::pdfDoc || name.encoding() == EStrEncoding::utf16;
  return isPdfText ? std::string(name.bytes()) : name.pdfText();
}

PDAnnot find(PDPage page, const std::string& name) {
  return PDModel::annotationOfName(page, name.data(), int32_t(name.size()));
}

}  // namespace

PDAnnot CPDAnnotMgr::fromName(PDDoc document, int32_t page, const CEStr& name) {
  PDAnnot found;
  if (page < 0 || name.isEmpty()) return found;
  guarded([&] {
    if (page >= PDModel::countPages(document)) return;
    const CSmartPDPage onPage(document, page);
    // The same text may lie in the file in another form.
    for (const std::string& bytes : {bytesOf(name), name.pdfText(), "\xEF\xBB\xBF" + name.utf8()})
      if (!found) found = find(onPage, bytes);
  });
  return found;
}

CEStr CPDAnnotMgr::getName(PDAnnot annot) {
  return CEStr::adopt(EStrMoxDictGet(PDModel::annotationObject(annot), NM_K));
}

bool CPDAnnotMgr::setName(int32_t page, PDAnnot annot, const CEStr& name) {
  const CPDDoc document(annot);
  if (page < 0 || name.isEmpty() || nameExists(document, page, name)) return false;
  return guarded([&] {
    const CSmartPDPage onPage(document, page);
    const std::string bytes = bytesOf(name);
    PDModel::setAnnotationName(onPage, annot, bytes.data(), int32_t(bytes.size()));
  });
}

void CPDAnnotMgr::setUniqueName(int32_t page, PDAnnot annot, const CEStr& prefix) {
  HSUniqueId identifier;
  HavrSupport::newUniqueId(&identifier);
  char text[64];
  HavrSupport::uniqueIdText(&identifier, text);
  setName(page, annot, prefix.isNull() ? CEStr(text) : prefix + text);
}
