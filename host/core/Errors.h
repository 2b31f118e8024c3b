// Errors inside the host, and the frames through which they reach a plug-in.
//
// Host code reports a failure with raise(code). The innermost exception frame decides what is
// thrown: a plug-in's frame throws the plug-in's own exception, ours throws HostError.
#pragma once

#include <cstdint>
#include <exception>
#include <string>
#include <utility>

#include "host/api/Core.h"

namespace viewer {

struct HostError {
  int32_t code;
};

// The error for what the person has cancelled, or has been told already.
inline constexpr int32_t kErrorNeedsNoMessage = 0x400A0020;

[[noreturn]] void raise(int32_t code);
int32_t lastErrorCode();
// Raises with a line for the person in front of the screen; errorMessage(code) gives it back.
[[noreturn]] void raise(int32_t code, const char* message);
const char* lastErrorMessage();
// Answers what the code says to a person: the line that came with it, or a general one.
std::string textOfError(int32_t code);
// Called inside a catch of std::exception, this makes the library's exception the last error.
void noteLibraryException();

void pushFrame(Core::Restore* restore);
void popFrame();

// A frame of the host's own: a raise inside its scope throws HostError.
class Frame {
 public:
  Frame();
  ~Frame() { popFrame(); }
  Frame(const Frame&) = delete;
  Frame& operator=(const Frame&) = delete;
};

// The outermost catch round every call into a plug-in. Runs the call and ends any failure there:
// false when it failed; lastErrorCode() tells which. Calls whose failure the caller wants to pass
// on need no such wrapper.
template <class Call>
bool shielded(Call&& call) {
  try {
    Frame frame;
    std::forward<Call>(call)();
    return true;
  } catch (const std::exception&) {
    noteLibraryException();
    return false;
  } catch (...) {
    return false;
  }
}

}  // namespace viewer
