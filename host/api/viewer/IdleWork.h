// Tells long work in idle time when to make way.
#pragma once

#include "host/api/HavrViewUserInterface.h"

namespace HavrViewUserInterface {

// True when a key, a click, a finished drawing or anything else waits until the present call-back returns.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1913, bool()> somethingWaits{"somethingWaits"};

}  // namespace HavrViewUserInterface
