// How a host error travels through the plug-in's own frames.
//
// The host reports a failure by calling the restore procedure of the innermost exception frame.
// Ours throws _miExceptionInfo, so that a failure unwinds like any C++ exception. Code that does
// not have to catch needs no frame: whoever called it has one.
#pragma once

#include <cstdint>
#include <utility>

#include "host/api/Core.h"

// Carries a host raise. The code itself is always read back with Core::errorCode().
struct _miExceptionInfo {
  int32_t reserved = 0;
};

// The restore procedure of every frame that the plug-in pushes.
[[noreturn]] void miThrowExceptionToHandler();

// Reports a failure to whoever catches it, in the plug-in or in the host.
[[noreturn]] void raiseHostError(int32_t code);

// An exception frame for as long as it lives. Catch _miExceptionInfo outside its scope:
//   try { HostFrame frame; ... } catch (const _miExceptionInfo&) { ... Core::errorCode() ... }
class HostFrame {
 public:
  HostFrame() { Core::pushExceptionFrame(nullptr, &miThrowExceptionToHandler); }
  ~HostFrame() { Core::popExceptionFrame(); }
  HostFrame(const HostFrame&) = delete;
  HostFrame& operator=(const HostFrame&) = delete;
};

// Runs the work and ends a host error there: false when one was raised; Core::errorCode() tells which.
template <class Work>
bool guarded(Work&& work) {
  try {
    HostFrame frame;
    std::forward<Work>(work)();
    return true;
  } catch (const _miExceptionInfo&) {
    return false;
  }
}
