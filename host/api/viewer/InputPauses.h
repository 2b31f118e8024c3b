// Keeps mouse and keyboard waiting during work that runs a main loop where nobody expects one, such as reading the
// clipboard.
#pragma once

#include "host/api/HavrViewUserInterface.h"

namespace HavrViewUserInterface {

HOST_OPERATION(gHavrViewUserInterfaceHFT, 1925, pauseInput, void(bool begins));

// While an object of this class lives, mouse and keyboard wait. What else the main loop brings may still close a
// document.
class InputWaits {
 public:
  InputWaits() { pauseInput(true); }
  ~InputWaits() { pauseInput(false); }
  InputWaits(const InputWaits&) = delete;
  InputWaits& operator=(const InputWaits&) = delete;
};

}  // namespace HavrViewUserInterface
