// Replacing a local file so that whoever looks sees the old one or the new one, and noticing when somebody else did.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace viewer {

// The new file keeps the mode, owner, group and extended attributes of the old one, as far as the system allows. Only a
// plain file that the user may write is replaced; of a symbolic link, what it points to. Raises, and leaves the old
// file.
void replaceFile(const std::string& path, std::string_view bytes, bool waitForDisk);

// The marks that tell one state of a file from the next.
struct FileVersion {
  uint64_t device, inode;
  int64_t size, seconds, nanoseconds;
  friend bool operator==(const FileVersion&, const FileVersion&) = default;
};
// Answers nothing when there is no such file.
std::optional<FileVersion> versionOfFile(const std::string& path);

}  // namespace viewer
