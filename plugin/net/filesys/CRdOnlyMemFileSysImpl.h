// The file system "CMem": a block of memory as a file that can be read.
//
// Nothing in Marqel opens such a file: it reads memory as a stream (core/HostStream.h).
#pragma once

#include "plugin/net/filesys/CHSFileSysImpl.h"

class CRdOnlyMemFileSysImpl : public CHSFileSysImpl {
 public:
  int32_t open(HSPath path, int16_t mode, HSClientFile* file) override;
  int32_t close(HSClientFile file) override;
  int32_t setPos(HSClientFile file, int64_t position) override;  // not at the end, nor behind it
  int32_t getPos(HSClientFile file, int64_t* position) override;
  int32_t getEof(HSClientFile file, int64_t* length) override;
  int32_t read(void* buffer, int32_t itemSize, int32_t count, HSClientFile file, int32_t* error) override;
  HSAtom getFileSysName() override;
};

void CHSFileSysInit();
void CHSFileSysTerm();

// Opens the caller's bytes as a file; they must live as long as the file. Answers 0, or the host's error.
int32_t HSFileOpenFromMem(const void* data, size_t size, HSFile* file);
