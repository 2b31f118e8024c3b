#include "plugin/model/NameOfContents.h"

#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/CollabHashString.h"
#include "plugin/core/text/CHSText.h"
#include "plugin/model/CPDAnnotMgr.h"

std::string NameOfContents(PDAnnot annotation) {
  const MoxObj dictionary = PDModel::annotationObject(annotation);
  const HSFixedRect rect = PIMoxGetRect(dictionary, Rect_K);
  std::string text = std::to_string(rect.left) + " " + std::to_string(rect.top);
  for (const HSAtom key : {HSAtom(T_K), HSAtom(Contents_K), HSAtom(CreationDate_K), HSAtom(M_K)})
    text += "\n" + CHSText(Mox::entryValue(dictionary, key)).utf8();
  return CollabHashString(text);
}

void NameAfterContents(int32_t page, PDAnnot annotation) {
  const PDDoc document = CPDDoc(annotation);
  const std::string first = NameOfContents(annotation);
  std::string name = first;
  for (int number = 2; CPDAnnotMgr::nameExists(document, page, name); number++)
    name = first + "-" + std::to_string(number);
  CPDAnnotMgr::setName(page, annotation, name);
}
