// Questions about the keyboard.
#pragma once

#include "host/api/HavrViewUserInterface.h"

namespace HavrViewUserInterface {

// Answers the HSScript that the keyboard types now: by its layout, or, for the scripts that need an input method, by
// the user's language.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 37, keyboardScript, int32_t());

}  // namespace HavrViewUserInterface
