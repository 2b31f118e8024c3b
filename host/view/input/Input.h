// Gives mouse and keyboard to code of the host or of a plug-in that works inside one event: a tool that follows a drag
// in its own loop, or a long piece of work that Escape can stop.
//
// Such loops take in X events here. Windows are repainted meanwhile. Inside a click they get the events of the mouse in
// their order, however late they ask. What they leave unread (clicks, keys, a request to close a window) is handled
// when they are over, before anything newer.
#pragma once

#include <gdk/gdk.h>

#include <cstdint>
#include <memory>
#include <vector>

#include "host/api/HavrView.h"
#include "host/core/IdleCalls.h"

namespace viewer {

// Encloses the handling of a click. Idle procedures and deferred calls wait until it is over.
class ClickScope {
 public:
  ClickScope();
  ~ClickScope();
  ClickScope(const ClickScope&) = delete;
  ClickScope& operator=(const ClickScope&) = delete;

 private:
  IdlePause pause_;
};

// Encloses work that may run a main loop where nobody expects one, as a look at the clipboard does. Mouse and keyboard
// wait until it is over.
class InputPause {
 public:
  InputPause();
  ~InputPause();
  InputPause(const InputPause&) = delete;
  InputPause& operator=(const InputPause&) = delete;

 private:
  IdlePause pause_;
};

// Copies of what mouse and keyboard did while nobody could get it.
struct FreeEvent {
  void operator()(GdkEvent* event) const { gdk_event_free(event); }
};
using KeptInput = std::vector<std::unique_ptr<GdkEvent, FreeEvent>>;
// Has them handled now, before anything newer.
void replayInput(KeptInput events);
// Keeps what its window cannot get yet. It goes on there when neither a wait nor long work is in the way any more, nor
// a question that it was not meant for.
void keepInput(const GdkEvent& event);
// True when input waits that the main loop will hand out by itself, within some milliseconds.
bool isReplayingInput();

bool isEscape(const GdkEvent& event);
// False when the person has typed or clicked something else in its window within the last two seconds: Escape may
// belong to that.
bool comesAfterPause(const GdkEvent& escape);

// Call this for what comes from elsewhere, such as a file to open or the end of the session: it counts as a click
// elsewhere and ends a shape that waits for its next click. Answers false when there is none. Deferred calls come right
// after it.
bool endShape();

// Does one step of a loop that follows a drag: repaints, moves on to the next place of the pointer, and sleeps for a
// moment when there is none. The place of the release comes before the answer false.
bool isMouseButtonHeld();
inline void (*gInsteadOfRest)() = nullptr;                  // for tests, which move the mouse on from there
void pointerIn(GdkWindow* window, int32_t* x, int32_t* y);  // where such a loop has come to
guint32 eventTime();  // of the event being handled, or of the last click that the loop inside it has got

uint16_t modifiersOf(guint state);
uint16_t modifierKeysNow();
// Tools and pages know a key by its character, or by one of these.
enum KeyCode : uint16_t {
  kHomeKey = 0x01,
  kEnterKey = 0x03,  // on the keypad
  kEndKey = 0x04,
  kBackspaceKey = 0x08,
  kTabKey = 0x09,
  kPageUpKey = 0x0B,
  kPageDownKey = 0x0C,
  kReturnKey = 0x0D,
  kEscapeKey = 0x1B,
  kLeftKey = 0x1C,
  kRightKey = 0x1D,
  kUpKey = 0x1E,
  kDownKey = 0x1F,
  kDeleteKey = 0x7F,
};
uint16_t keyCodeOf(const GdkEventKey& event);  // 0: a key without a code

}  // namespace viewer
