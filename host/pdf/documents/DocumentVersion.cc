/*
 * Reads the version from the file's first line and from the catalog and answers the later one, but
 * writes it to the catalog alone. So a version cannot be lowered below that of the first line:
 * after setting 1.4 in a file that begins with 1.7, the answer is still 1.7.
 */
#include "host/pdf/documents/DocumentVersion.h"

#include <algorithm>
#include <cstdio>
#include <string>
#include <utility>

#include "host/api/CoreTool.h"
#include "host/pdf/objects/ObjectStore.h"

namespace viewer {
namespace {

using Version = std::pair<int, int>;

// What cannot be read keeps its start value: "2" gives 2.0, and a text without a number gives 1.0.
Version parsed(const std::string& text) {
  Version version{1, 0};
  std::sscanf(text.c_str(), "%d.%d", &version.first, &version.second);
  return version;
}

Version versionOf(ObjectStore& store) {
  const Version inFirstLine = parsed(store.pdf().getPDFVersion());
  QPDFObjectHandle inCatalog = store.pdf().getRoot().getKey("/Version");
  // Pairs compare as numbers, the major one first, so 2.0 is later than 1.7 and 1.10 later than
  // 1.9.
  return inCatalog.isName() ? std::max(inFirstLine, parsed(inCatalog.getName().substr(1))) : inFirstLine;
}

void setVersion(ObjectStore& store, int major, int minor) {
  QPDFObjectHandle catalog = store.pdf().getRoot();
  const std::string text = std::to_string(major) + "." + std::to_string(minor);
  catalog.replaceKey("/Version", QPDFObjectHandle::newName("/" + text));
  store.changed(catalog);
}

}  // namespace

void provideDocumentVersion() {
  gCoreToolHFT->provide<CoreTool::documentVersion, [](MoxDoc document, int16_t* major, int16_t* minor) {
    const Version version = versionOf(ObjectStore::of(document));
    *major = int16_t(version.first);
    *minor = int16_t(version.second);
  }>();
  gCoreToolHFT->provide<CoreTool::setDocumentVersion, [](MoxDoc document, int16_t major, int16_t minor) {
    setVersion(ObjectStore::of(document), major, minor);
  }>();
}

}  // namespace viewer
