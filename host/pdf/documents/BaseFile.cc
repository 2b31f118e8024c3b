/*
 * Notes the version of the file that now begins with the base, and reads the base back from it
 * only while that version still holds.
 */
#include "host/pdf/documents/BaseFile.h"

#include "host/core/Errors.h"
#include "host/core/files/Files.h"
#include "host/core/files/LocalFileSystem.h"

namespace viewer {

void BaseFile::liesIn(HSFile file) { version_ = versionOfOpenFile(file); }

std::shared_ptr<const std::string> BaseFile::bytes(HSFile file) const {
  if (bytes_ || !version_) return bytes_;
  std::string read;
  const bool isRead = shielded([&] { read = readWholeFile(file); });
  // Saves may have added to the file behind the base: of 900 bytes with size_ 600, the first 600
  // are answered.
  if (!isRead || versionOfOpenFile(file) != version_ || read.size() < size_) return nullptr;
  read.resize(size_);
  return std::make_shared<const std::string>(std::move(read));
}

}  // namespace viewer
