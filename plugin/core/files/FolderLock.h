// While a lock lives, other viewers of the same person wait before they read what is in the folder and write it anew.
// It does nothing where files cannot be locked, and when somebody else holds the lock for long.
#pragma once

#include "plugin/core/files/CHSPathName.h"
#include "synchronizer/shared/PRException.h"
#include "synchronizer/shared/files/FileDescriptor.h"

class FolderLock {
 public:
  explicit FolderLock(const CHSPathName& folder) {
    if (!folder || folder.platformPath().empty()) return;  // it lies on a server
    try {
      folder_ = FileDescriptor::lockFolder(folder.platformPath());
    } catch (const PRException&) {
    }
  }

 private:
  FileDescriptor folder_;
};
