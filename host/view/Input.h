// Mouse and keyboard while host or plug-in work inside one event: a tool that follows a drag in its
// own loop, or a long piece of work that Escape can stop.
//
// Such loops take in X events here. Windows are repainted meanwhile; clicks and keys that are not
// for the loop, and requests to close a window, wait until it is over.
#pragma once

#include <gdk/gdk.h>

#include <cstdint>

#include "host/api/HavrView.h"
#include "host/view/IdleCalls.h"

namespace viewer {

// Round the handling of a click. Idle procedures and deferred calls wait until it is over.
class ClickScope {
 public:
  ClickScope();
  ~ClickScope();
  ClickScope(const ClickScope&) = delete;
  ClickScope& operator=(const ClickScope&) = delete;

 private:
  IdlePause pause_;
};

// Takes in what waits; rests for a few milliseconds when nothing does.
void takeInEvents();
bool isMouseButtonHeld();  // asks the display, after taking in events

uint16_t modifiersOf(guint state);
uint16_t modifierKeysNow();
// The codes by which tools and pages know the keys: the character, or a control code for the others.
uint16_t keyCodeOf(const GdkEventKey& event);

}  // namespace viewer
