// Is told of every line that CStringTraverser wraps, as soon as it is made, and may end the wrap.
#pragma once

#include <cstdint>

#include "host/api/HostTypes.h"

class WrapMonitor {
 public:
  virtual ~WrapMonitor() = default;

  // Indexes count the units of the text, lines from 0 for the first one of this wrap.
  virtual void notifyWrapBegin(int32_t start, HSFixed width) {}
  virtual bool notifyLineWrap(int32_t start, int32_t end, int32_t line) { return true; }  // false: enough
  virtual void setLineEnd(int32_t start, int32_t end, int32_t line) {}                    // after each notifyLineWrap
  // Exactly one of them is the last: the text, or the number of lines wanted, came to its end; or the monitor ended
  // the wrap, and what follows the index stays as it was.
  virtual void notifyWrapEnd(int32_t lines) {}
  virtual void synchronizeLineEnds(int32_t index, int32_t line) {}
};
