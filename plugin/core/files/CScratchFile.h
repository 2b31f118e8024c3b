// A temporary file, open for reading and writing, that is removed when it goes out of scope.
#pragma once

#include "plugin/core/files/CHSFile.h"

class CScratchFile : public CHSFile {
 public:
  CScratchFile();  // raises when there is no room for one
  CScratchFile(CScratchFile&&) = default;
  ~CScratchFile();

  const CHSPathName& path() const { return path_; }

 private:
  CHSPathName path_;
};
