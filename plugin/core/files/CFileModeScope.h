// Sets bits of a file's mode for as long as it lives. Does nothing to a null file.
#pragma once

#include <cstdint>

#include "host/api/HavrSupport.h"
#include "plugin/core/HostExceptions.h"

class CFileModeScope {
 public:
  CFileModeScope(HSFile file, uint32_t bits)
      : file_(file), bits_(bits), before_(HavrSupport::setFileMode(file, bits, bits)) {}
  ~CFileModeScope() {
    guarded([this] { HavrSupport::setFileMode(file_, before_, bits_); });
  }
  CFileModeScope(const CFileModeScope&) = delete;
  CFileModeScope& operator=(const CFileModeScope&) = delete;

 private:
  HSFile file_;
  uint32_t bits_, before_;
};
