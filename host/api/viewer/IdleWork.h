// Tells long work in idle time when to make way.
#pragma once

#include "host/api/HavrViewUserInterface.h"

namespace HavrViewUserInterface {

// True when a key, a click, a finished drawing or anything else waits until the present call-back returns.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1913, somethingWaits, bool());

}  // namespace HavrViewUserInterface
