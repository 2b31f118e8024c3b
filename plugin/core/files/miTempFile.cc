#include "plugin/core/files/miTempFile.h"

#include <algorithm>

#include "host/api/HavrSupport.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/text/TextEncoding.h"

namespace {

// Names from other systems can have three times the bytes that one may have here. The middle goes, and the extension
// stays.
std::string shortened(const std::string& name) {
  constexpr std::size_t kMostBytes = 255, kMostUnits = 80, kEnd = 12;
  if (name.size() <= kMostBytes) return name;
  std::u16string units = UTF16FromUTF8(name);
  if (units.size() > kMostUnits) units.replace(kMostUnits - kEnd, units.size() - kMostUnits, u"\u2026");
  return UTF8FromUTF16(units);
}

}  // namespace

CHSPathName miCreateHSTempFile(const CHSText& name) {
  const std::string path = name.utf8();
  std::string lastPart = path.substr(path.rfind('/') + 1);
  if (lastPart.empty()) return {};
  std::ranges::replace_if(
      lastPart, [](char byte) { return uint8_t(byte) < ' ' || byte == 0x7F; }, '_');

  const HSFileSystem fileSystem = HavrSupport::temporaryFileSystem();
  const auto unused = CHSPathName::adopt(HavrSupport::temporaryPath(fileSystem, nullptr), fileSystem);
  CHSPathName folder = unused.getParent();
  folder.appendFolder(unused.getFilename() + ".dir");
  CHSPathName file = folder;
  file.appendFile(std::string_view(shortened(lastPart)));
  // The folder is made last: nothing is left behind when there is no such file.
  return file && folder.createFolder(false) ? file : CHSPathName();
}

void miDestroyTempFile(const CHSPathName& file) {
  const CHSPathName folder = file.getParent();
  file.rmFile();
  if (folder) HavrSupport::removeFolder(folder.getFileSystem(), folder.get());
}

CTemporaryFile::CTemporaryFile(const CHSText& name) : path(miCreateHSTempFile(name)) {
  if (!path) raiseHostError(kErrorFileOutput);
}
