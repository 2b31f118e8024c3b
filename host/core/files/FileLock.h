// Keeps other processes of the same person away while a file is read, changed and replaced.
//
// The system lets go of the lock when its process ends, in whatever way. Nobody waits for ever either: the process that
// has it may be stopped, and a server may not have heard that a computer is gone. After some seconds the work goes on
// without the lock. Where a file system knows no locks, nobody waits.
#pragma once

#include <string>

namespace viewer {

class FileLock {
 public:
  // A file that is made when it is missing is one that serves for nothing but this.
  enum Missing : bool { kLeaveMissing, kMakeMissing };

  // Locks the file that has this name when the constructor ends.
  explicit FileLock(const std::string& path, Missing missing = kLeaveMissing);
  ~FileLock();
  FileLock(const FileLock&) = delete;
  FileLock& operator=(const FileLock&) = delete;

 private:
  int descriptor_ = -1;
};

}  // namespace viewer
