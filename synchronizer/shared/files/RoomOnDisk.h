// Keeps room on the disk when others decide how long a file is: a full disk harms all programs.
#pragma once

#include <sys/statvfs.h>

#include "synchronizer/shared/files/FileDescriptor.h"

// Answers false once a tenth is left of the room that the disk had for the file.
inline bool LeavesRoom(const FileDescriptor& file) {
  struct statvfs disk;
  const bool isKnown = fstatvfs(file.get(), &disk) == 0 && disk.f_blocks > 0;
  return !isKnown || file.size() / 9 <= int64_t(disk.f_bavail) * int64_t(disk.f_frsize);
}
