// While one lives, other viewers of the same person wait before they read what is in the folder and write it anew.
// Where nothing can be locked, and when somebody holds a lock for long, it does nothing.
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
