// Titles of menus as plain texts.
#pragma once

#include "host/api/HavrViewUserInterface.h"

namespace HavrViewUserInterface {

// Removes the "&" before the access key, wherever it stands; "&&" becomes one.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1260, stripMnemonic, void(HSText text));

}  // namespace HavrViewUserInterface
