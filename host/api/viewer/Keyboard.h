// Questions about the keyboard.
#pragma once

#include "host/api/HavrViewUserInterface.h"

namespace HavrViewUserInterface {

// Answers the HSScript that the keyboard types now: by its layout, or, for the scripts that need an input method, by
// the user's language.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 37, int32_t()> keyboardScript{"keyboardScript"};

}  // namespace HavrViewUserInterface
