#include "plugin/core/files/miTempFile.h"

#include <algorithm>

#include "host/api/HavrSupport.h"
#include "plugin/core/HostExceptions.h"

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
  file.appendFile(std::string_view(lastPart));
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
