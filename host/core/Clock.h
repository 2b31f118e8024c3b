// Dates as the viewer and its plug-ins exchange them.
#pragma once

#include <ctime>

#include "host/api/HostTypes.h"

namespace viewer {

// The moment on a local clock, with its offset. Offsets count in half hours: in the few zones in
// between, the clock is 15 minutes off, but the moment is right.
HSTimeRec localTime(std::time_t seconds, int milliseconds = 0);
// The same on a clock that is so many seconds ahead of Greenwich.
HSTimeRec timeInZone(std::time_t seconds, long secondsAhead, int milliseconds = 0);
HSTimeRec currentTime();

}  // namespace viewer
