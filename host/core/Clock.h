// Dates as the viewer and its plug-ins exchange them.
#pragma once

#include <ctime>

#include "host/api/HostTypes.h"

namespace viewer {

// Answers the moment on a local clock, with its offset. Offsets count in half hours: in the few zones in between, the
// clock is 15 minutes off, but the moment is right.
HSTimeRec localTime(std::time_t seconds, int milliseconds = 0);
// Does the same on a clock that is so many seconds ahead of Greenwich.
HSTimeRec timeInZone(std::time_t seconds, long secondsAhead, int milliseconds = 0);
// Answers what the clocks here show then, for a person to read. It is right also in those zones.
HSTimeRec localClock(std::time_t seconds);
HSTimeRec currentTime();
// Answers the seconds since 1970 began in Greenwich, by the record's own zone. What is not known counts as the first of
// its kind.
std::time_t momentOf(const HSTimeRec& record);

}  // namespace viewer
