#include "plugin/core/HostExceptions.h"

void miThrowExceptionToHandler() { throw _miExceptionInfo{}; }

void raiseHostError(int32_t code) {
  Core::raiseError(code);
  throw _miExceptionInfo{};  // not reached: the host never returns from a raise
}
