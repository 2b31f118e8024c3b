#include "host/pdf/objects/EmbeddedFiles.h"

#include <filesystem>
#include <unordered_map>

#include "host/api/CoreTool.h"
#include "host/core/Errors.h"
#include "host/core/files/Files.h"
#include "host/core/files/HarmlessFileName.h"
#include "host/pdf/documents/DocumentSecurity.h"
#include "host/pdf/objects/NameTrees.h"
#include "host/pdf/objects/StreamData.h"

namespace viewer {
namespace {

struct Place {
  PDDoc outer;
  std::string name;  // its key among the embedded files of the outer document
};

// For each document that was taken out and opened, the place that it comes from.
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

Document* outerOf(Document& document) {
  const auto origin = origins().find(document.handle());
  return origin == origins().end() ? nullptr : findDocument(origin->second.outer);
}

// A file specification may hold its file once for each kind of computer, and a picture of it. After a change all of
// these are old: the new contents take their place.
void dropOtherVersions(QPDFObjectHandle specification, const QPDFObjectHandle& stream) {
  QPDFObjectHandle files = specification.getKey("/EF");
  for (auto& [key, other] : files.getDictAsMap()) {
    files.replaceKey(key, stream);
    if (other.isStream() && !other.isSameObjectAs(stream))
      other.getOwningQPDF()->replaceObject(other.getObjGen(), QPDFObjectHandle::newNull());
  }
  for (const char* key : {"/RF", "/Thumb"}) specification.removeKey(key);
}

// The path is on the local file system; null when the entry was not taken out yet.
HSPath pathOfEntry(PDDoc outer, const PDEmbeddedRequest* request) {
  const std::string name = nameOf(request);
  for (const auto& [opened, place] : origins())
    if (place.outer == outer && place.name == name) return pathOf(documentOf(opened).file());
  return nullptr;
}

// Extracts the file into the private temporary folder, under its own name: questions about the document show that.
HSPath extract(PDFileSpec file) {
  const QPDFObjectHandle specification = objectOf({file.index, file.generation});
  const std::string data = embeddedData(specification);
  if (temporaryFolder().empty()) raise(kErrorFileAccess);
  const std::filesystem::path name = harmlessFileName(pathOfEmbedded(specification));
  std::string path = temporaryFolder() / name;
  for (int count = 2; std::filesystem::exists(path); ++count)
    path =
        temporaryFolder() + '/' + name.stem().string() + " (" + std::to_string(count) + ')' + name.extension().string();
  writeWholeFile(path, data);
  std::filesystem::permissions(path, std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
  return newLocalPath(path);
}

}  // namespace

std::string embeddedData(QPDFObjectHandle fileSpecification) { return decodedData(embeddedStream(fileSpecification)); }

std::string pathOfEmbedded(QPDFObjectHandle specification) {
  if (specification.isDictionary())
    for (const char* key : {"/UF", "/F", "/Unix", "/DOS", "/Mac"})
      if (QPDFObjectHandle path = specification.getKey(key); path.isString()) return path.getUTF8Value();
  return specification.isString() ? specification.getUTF8Value() : "";
}

void updateEmbeddedFile(Document& saved, const std::function<std::string()>& contents) {
  Document* outer = outerOf(saved);
  if (!outer) return;
  const std::string& name = origins().at(saved.handle()).name;
  const bool isRedacted = saved.flags() & kDocRedacted;
  std::vector<QPDFObjectHandle> entries;
  forEachName(nameTreeOf(*outer, "EmbeddedFiles", false), [&](MoxObj key, MoxObj value) {
    if (objectOf(key).isString() && objectOf(key).getStringValue() == name) entries.push_back(objectOf(value));
    return true;
  });
  if (isRedacted && entries.size() != 1)
    raise(kErrorBadState, "The document's place in its package cannot be told, so it was not put back.");
  if (entries.empty()) return;

  QPDFObjectHandle stream = embeddedStream(entries.front());
  QPDFObjectHandle dictionary = stream.getDict();
  dictionary.replaceKey("/Filter", QPDFObjectHandle::newName("/FlateDecode"));
  for (const char* key : {"/Params", "/DL"}) dictionary.removeKey(key);  // size and check sum of the old contents
  setStoredData(stream, encodedData(contents(), dictionary));
  outer->store().changed(stream);
  if (!isRedacted) return;
  dropOtherVersions(entries.front(), stream);
  outer->pdf().getRoot().removeKey("/PieceInfo");  // it may hold an index of the words in all files
  outer->store().changed();
  noteRedaction(*outer);
}

void noteRedaction(Document& document) {
  Document* one = &document;
  for (size_t depth = 0; one && depth <= origins().size(); ++depth, one = outerOf(*one)) {
    one->setFlags(kDocNeedsSave | kDocNeedsFullSave | kDocRedacted);
    removeSignatures(*one);
  }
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
