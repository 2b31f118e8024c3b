// Base of the file systems whose open files are mirrored in a local temporary file.
//
// The subclass opens and closes. What its open() answers is a TempFileRec, or a record derived from it:
//   *file = static_cast<TempFileRec*>(new MyRecord(...));
#pragma once

#include "plugin/core/files/CScratchFile.h"
#include "plugin/net/filesys/CHSFileSysImpl.h"

class CTempFileBasedFileSysImpl : public CHSFileSysImpl {
 public:
  struct TempFileRec {
    CScratchFile local;
    bool changed = false;       // written to, or its end was moved
    bool hasLostBytes = false;  // a write failed: it is not what its writer meant
    int16_t mode = kFileRead;

    bool isWritable() const { return mode & (kFileWrite | kFileCreate); }
  };

  int32_t flush(HSClientFile file) override;
  int32_t setPos(HSClientFile file, int64_t position) override;
  int32_t getPos(HSClientFile file, int64_t* position) override;
  int32_t setEof(HSClientFile file, int64_t length) override;
  int32_t getEof(HSClientFile file, int64_t* length) override;
  int32_t read(void* buffer, int32_t itemSize, int32_t count, HSClientFile file, int32_t* error) override;
  int32_t write(const void* buffer, int32_t itemSize, int32_t count, HSClientFile file, int32_t* error) override;
};
