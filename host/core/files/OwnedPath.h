// A path that is released on every way out.
#pragma once

#include "host/core/files/Files.h"

namespace viewer {

// Keeps a path with the file system it belongs to and releases it there at the end of the scope,
// unless it is null. Copying is forbidden, since two owners would release it twice.
class OwnedPath {
 public:
  explicit OwnedPath(HSPath path, HSFileSystem fileSystem = nullptr) : fileSystem_(fileSystem), path_(path) {}
  explicit OwnedPath(HSFile file) : OwnedPath(pathOf(file), fileSystemOf(file)) {}
  ~OwnedPath() {
    if (path_) releasePath(fileSystem_, path_);
  }
  OwnedPath(const OwnedPath&) = delete;
  OwnedPath& operator=(const OwnedPath&) = delete;

  HSFileSystem fileSystem() const { return fileSystem_; }
  HSPath get() const { return path_; }

 private:
  HSFileSystem fileSystem_;
  HSPath path_;
};

}  // namespace viewer
