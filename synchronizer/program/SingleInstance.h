// Makes this the one Synchronizer of its user: a lock on the file "Lock", which holds the number of the process.
#pragma once

#include <optional>
#include <string>

#include "synchronizer/shared/files/FileDescriptor.h"

class SingleInstance {
 public:
  // None when another one serves. One that is just leaving is waited for. Throws PRException.
  static std::optional<SingleInstance> acquire();

  int folderEvents() const { return events_.get(); }  // readable when something has left the user's folder
  bool isFolderGone();                                // or what viewers find this program by

 private:
  SingleInstance(const std::string& folder, FileDescriptor lock);

  std::string lockPath_;
  FileDescriptor lock_, events_;
};
