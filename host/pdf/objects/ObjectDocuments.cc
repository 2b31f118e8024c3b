#include "host/pdf/objects/ObjectDocuments.h"

#include <algorithm>
#include <unordered_map>

#include "host/api/Mox.h"
#include "host/core/Errors.h"
#include "host/core/files/Files.h"
#include "host/pdf/objects/FileSyntax.h"
#include "host/pdf/objects/ObjectFiles.h"

namespace viewer {
namespace {

// The documents of this kind that are open, by index of their handle.
std::unordered_map<uint32_t, std::unique_ptr<ObjectStore>>& openDocuments() {
  static auto& instance = *new std::unordered_map<uint32_t, std::unique_ptr<ObjectStore>>;
  return instance;
}

MoxDoc keep(std::unique_ptr<ObjectStore> store) {
  const MoxDoc handle = store->handle();
  openDocuments().emplace(handle.index, std::move(store));
  return handle;
}

bool isComplete(std::string_view bytes) {
  constexpr size_t kTail = 1024;  // where readers look for the end mark
  return bytes.substr(bytes.size() - std::min(bytes.size(), kTail)).find("%%EOF") != bytes.npos;
}

void write(HSFile file, std::string_view bytes) {
  constexpr size_t kBlock = 1 << 20;
  bool done = setFilePosition(file, 0) == 0;
  for (size_t position = 0; done && position < bytes.size();) {
    const int32_t count = writeFile(file, bytes.data() + position, int32_t(std::min(kBlock, bytes.size() - position)));
    done = count > 0;
    position += size_t(std::max(count, 0));
  }
  if (!done || setFileEnd(file, int64_t(bytes.size())) != 0) raise(kErrorGeneric, "The file cannot be written.");
}

}  // namespace

MoxDoc newObjectDocument() {
  auto store = std::make_unique<ObjectStore>();
  store->pdf().getRoot().removeKey("/Pages");
  return keep(std::move(store));
}

void closeObjectDocument(MoxDoc handle) {
  if (!openDocuments().erase(handle.index)) raise(kErrorDocumentGone, "This is no open object document.");
}

MoxDoc objectDocumentFrom(std::string bytes, std::string_view header) {
  constexpr std::string_view kUsualHeader = "%PDF-";
  if (header.size() < kUsualHeader.size() || !bytes.starts_with(header))
    raise(kErrorBadParameter, "The file is of another kind.");
  if (!isComplete(bytes)) raise(kErrorBadState, "The file is not complete.");
  bytes.replace(0, kUsualHeader.size(), kUsualHeader);  // the only difference

  const size_t size = bytes.size();
  std::shared_ptr<QPDF> pdf = readObjects(std::make_shared<const std::string>(std::move(bytes)), size).pdf;
  if (!pdf) raise(kErrorGeneric, kTooMuchForMemory);
  if (!pdf->getTrailer().getKey("/Root").isDictionary()) raise(kErrorGeneric, "The file holds no objects.");
  reserveNumbers(*pdf);
  return keep(std::make_unique<ObjectStore>(std::move(pdf)));
}

std::string bytesOf(ObjectStore& store, std::string_view header) {
  std::string bytes(header);
  bytes += "\n%\xE2\xE3\xCF\xD3\n";
  FileText file(bytes);
  FileObjects objects;
  const int root = objects.add(store.pdf().getTrailer().getKey("/Root"));
  objects.writeTo(file);
  file.finish("/Root " + std::to_string(root) + " 0 R/Size " + std::to_string(objects.lastNumber() + 1));
  return bytes;
}

void provideObjectDocuments() {
  HostTable& table = *gMoxHFT;
  table.provide<Mox::newObjectDocument, &newObjectDocument>();
  table.provide<Mox::closeObjectDocument, &closeObjectDocument>();
  table.provide<Mox::documentCatalog, [](MoxDoc document) {
    ObjectStore& store = ObjectStore::of(document);
    return store.handleOf(store.pdf().getTrailer().getKey("/Root"));
  }>();
  table.provide<Mox::openObjectDocument, [](const MoxOpenRecord* record) {
    if (!record || !record->path || !record->header) raise(kErrorBadParameter);
    return objectDocumentFrom(readWholeFile(record->fileSystem, record->path), record->header);
  }>();
  table.provide<Mox::saveObjectDocument, [](MoxDoc document, HSFile file, int32_t, const MoxSaveRecord* record) {
    if (!file || !record || !record->header) raise(kErrorBadParameter);
    ObjectStore& store = ObjectStore::of(document);
    write(file, bytesOf(store, record->header));
    store.setModified(false);
  }>();
}

}  // namespace viewer
