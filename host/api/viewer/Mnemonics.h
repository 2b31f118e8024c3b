// Titles of menus as plain texts.
#pragma once

#include "host/api/HavrViewUserInterface.h"

namespace HavrViewUserInterface {

// Removes the "&" before the access key, wherever it stands; "&&" becomes one.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1260, void(HSText text)> stripMnemonic{"stripMnemonic"};

}  // namespace HavrViewUserInterface
