// Notices when a file is removed or replaced, or goes with its folder.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "synchronizer/shared/files/FileDescriptor.h"

class FilesInPlace {
 public:
  explicit FilesInPlace(const std::vector<std::string>& paths);

  int descriptor() const { return events_.get(); }  // readable when it is worth asking
  bool areAllThere();

 private:
  FileDescriptor events_;
  std::map<std::string, ino_t> inodes_;
};
