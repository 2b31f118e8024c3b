// For work that runs a main loop where nobody expects one, as a look at the clipboard does.
#pragma once

#include "host/api/HavrViewUserInterface.h"

namespace HavrViewUserInterface {

inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1925, void(bool begins)> pauseInput{"pauseInput"};

// While it lives, mouse and keyboard wait. What the main loop brings besides may still close a document.
class InputWaits {
 public:
  InputWaits() { pauseInput(true); }
  ~InputWaits() { pauseInput(false); }
  InputWaits(const InputWaits&) = delete;
  InputWaits& operator=(const InputWaits&) = delete;
};

}  // namespace HavrViewUserInterface
