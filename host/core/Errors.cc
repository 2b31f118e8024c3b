/*
 * Keeps the last error and a stack of restore procedures for the whole process. raise notes the
 * code and message, then calls the innermost procedure, which must leave by throwing; without one
 * it throws HostError itself. Library exceptions are first noted as the last error and can then be
 * raised in the same way.
 */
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

// The message comes by value because raiseCurrentException hands raise a pointer into the stored
// message itself; the copy is complete before that is overwritten.
void note(int32_t code, std::string message) {
  state().code = code;
  state().message = std::move(message);
}

}  // namespace

void raise(int32_t code) { raise(code, ""); }

void raise(int32_t code, const char* message) {
  note(code, message);
  if (state().frames.empty()) throw HostError{code};
  state().frames.back()();  // throws; the frame is popped by whoever pushed it
  std::fputs("marqel-viewer: a restore procedure returned\n", stderr);
  std::abort();
}

int32_t lastErrorCode() { return state().code; }
const char* lastErrorMessage() { return state().message.c_str(); }

void pushFrame(Core::Restore* restore) { state().frames.push_back(restore); }
void popFrame() {
  if (!state().frames.empty()) state().frames.pop_back();
}

void noteLibraryException() {
  try {
    // Throws the exception being handled once more to learn its type; outside a catch this would
    // end the process.
    throw;
  } catch (const std::bad_alloc&) {
    note(kErrorNoMemory, "");
  } catch (const std::exception& error) {
    note(kErrorGeneric, error.what());
  }
}

Frame::Frame() { pushFrame(&throwHostError); }

}  // namespace viewer

void raiseCurrentException() {
  viewer::noteLibraryException();
  viewer::raise(viewer::lastErrorCode(), viewer::lastErrorMessage());
}
