// What the viewer knows of the keyboard.
#pragma once

#include "host/api/HavrViewUserInterface.h"

namespace HavrViewUserInterface {

// The HSScript that it types now: by its layout, and for the scripts that need an input method by the user's language.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 37, int32_t()> keyboardScript{"keyboardScript"};

}  // namespace HavrViewUserInterface
