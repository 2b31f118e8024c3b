#include "host/pdf/objects/EmbeddedFiles.h"

#include <unordered_map>

#include "host/api/CoreTool.h"
#include "host/core/Errors.h"
#include "host/core/Files.h"
#include "host/pdf/objects/NameTrees.h"
#include "host/pdf/objects/StreamData.h"

namespace viewer {
namespace {

struct Place {
  PDDoc outer;
  std::string name;  // its key among the embedded files of the outer document
};

// Where the documents come from that were taken out and opened.
std::unordered_map<PDDoc, Place>& origins() {
  static auto& instance = *new std::unordered_map<PDDoc, Place>;
  return instance;
}

class ForgetClosed : public DocumentObserver {
  void documentCloses(Document& document) override { origins().erase(document.handle()); }
};

std::string nameOf(const PDEmbeddedRequest* request) {
  if (!request) raise(kErrorBadParameter);
  return request->name && 0 < request->length ? std::string(request->name, size_t(request->length)) : std::string();
}

QPDFObjectHandle embeddedStream(QPDFObjectHandle specification) {
  if (specification.isDictionary() && specification.getKey("/EF").isDictionary())
    for (const char* key : {"/UF", "/F"})
      if (QPDFObjectHandle stream = specification.getKey("/EF").getKey(key); stream.isStream()) return stream;
  raise(kErrorBadParameter, "There is no embedded file.");
}

// On the local file system; null when the entry was not taken out yet.
HSPath pathOfEntry(PDDoc outer, const PDEmbeddedRequest* request) {
  const std::string name = nameOf(request);
  for (const auto& [opened, place] : origins())
    if (place.outer == outer && place.name == name) return pathOf(documentOf(opened).file());
  return nullptr;
}

HSPath extract(PDFileSpec file) {
  const std::string data = embeddedData(objectOf({file.index, file.generation}));
  const std::string path = temporaryPlatformPath("pdf");
  writeWholeFile(path, data);
  return newLocalPath(path);
}

}  // namespace

std::string embeddedData(QPDFObjectHandle fileSpecification) { return decodedData(embeddedStream(fileSpecification)); }

void updateEmbeddedFile(Document& saved, const std::string& bytes) {
  const auto origin = origins().find(saved.handle());
  Document* outer = origin == origins().end() ? nullptr : findDocument(origin->second.outer);
  if (!outer) return;
  forEachName(nameTreeOf(*outer, "EmbeddedFiles", false), [&](MoxObj key, MoxObj value) {
    if (!objectOf(key).isString() || objectOf(key).getStringValue() != origin->second.name) return true;
    QPDFObjectHandle stream = embeddedStream(objectOf(value));
    QPDFObjectHandle dictionary = stream.getDict();
    dictionary.replaceKey("/Filter", QPDFObjectHandle::newName("/FlateDecode"));
    dictionary.removeKey("/Params");  // size and check sum of the old contents
    setStoredData(stream, encodedData(bytes, dictionary));
    outer->store().changed(stream);
    return false;
  });
}

void provideEmbeddedFiles() {
  static ForgetClosed forgetClosed;
  addDocumentObserver(forgetClosed);
  HostTable& table = *gPDModelHFT;
  table.provide<PDModel::embeddedFilePath, &pathOfEntry>();
  table.provide<PDModel::extractEmbeddedFile, &extract>();
  table.provide<PDModel::registerEmbeddedDocument, [](PDDoc outer, const PDEmbeddedRequest* request, PDDoc opened) {
    origins().insert_or_assign(documentOf(opened).handle(), Place{documentOf(outer).handle(), nameOf(request)});
  }>();
  gCoreToolHFT->provide<CoreTool::fileOfFilespec, [](MoxObj specification) {
    return PDFileSpec{specification.index, specification.generation};
  }>();
}

}  // namespace viewer
