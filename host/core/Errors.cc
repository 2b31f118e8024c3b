#include "host/core/Errors.h"

#include <cstdio>
#include <cstdlib>
#include <new>
#include <string>
#include <vector>

namespace viewer {
namespace {

struct State {
  std::vector<Core::Restore*> frames;
  int32_t code = 0;
  std::string message;
};

// Outlives every static object that may still raise.
union Lasting {
  constexpr Lasting() : state() {}
  ~Lasting() {}
  State state;
};
constinit Lasting gLasting;

State& state() { return gLasting.state; }

void throwHostError() { throw HostError{state().code}; }

}  // namespace

void raise(int32_t code) { raise(code, ""); }

void raise(int32_t code, const char* message) {
  State& current = state();
  current.code = code;
  current.message = message;
  if (current.frames.empty()) throw HostError{code};
  current.frames.back()();  // throws; the frame is popped by whoever pushed it
  std::fputs("marqel-viewer: a restore procedure returned\n", stderr);
  std::abort();
}

int32_t lastErrorCode() { return state().code; }
const char* lastErrorMessage() { return state().message.c_str(); }

void pushFrame(Core::Restore* restore) { state().frames.push_back(restore); }
void popFrame() {
  if (!state().frames.empty()) state().frames.pop_back();
}

Frame::Frame() { pushFrame(&throwHostError); }

}  // namespace viewer

void raiseCurrentException() {
  int32_t code = kErrorGeneric;
  std::string message;
  try {
    throw;
  } catch (const std::bad_alloc&) {
    code = kErrorNoMemory;
  } catch (const std::exception& error) {
    message = error.what();
  }
  viewer::raise(code, message.c_str());
}
