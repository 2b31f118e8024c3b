/*
 * Derives the modes of new folders and files from the folder around them. Both functions return
 * silently when a step fails.
 */
#include "synchronizer/shared/files/SharedFolder.h"

#include <sys/stat.h>

void makeFolderLikeParent(const std::string& folder) {
  const std::string path = folder.substr(0, folder.find_last_not_of('/') + 1);
  struct stat parent;
  // mkdir is subject to the umask, so chmod sets the parent's mode again, this time with its
  // special bits.
  if (stat(path.substr(0, path.rfind('/') + 1).c_str(), &parent) == 0 &&
      mkdir(path.c_str(), parent.st_mode & 0777) == 0)
    chmod(path.c_str(), parent.st_mode & 07777);  // a mounted share may know no modes
}

void shareWithReaders(const std::string& folder, const FileDescriptor& file) {
  struct stat place, own;
  if (stat(folder.c_str(), &place) != 0 || fstat(file.get(), &own) != 0) return;
  // A file of 0600 in a folder of 0750 becomes 0640. If their groups differ, 040 >> 3 adds 04 and
  // gives 0644.
  mode_t mode = (own.st_mode & 0777) | (place.st_mode & 0444);
  if (own.st_gid != place.st_gid) mode |= (place.st_mode & S_IRGRP) >> 3;  // to this file its group are others
  fchmod(file.get(), mode);
}
