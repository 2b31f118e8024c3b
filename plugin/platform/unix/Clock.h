// How long something took, and which of two dates is the later one.
#pragma once

#include <cstdint>

#include "host/api/HostTypes.h"

// Milliseconds of the clock on the wall.
int64_t mdGetMS();

// Seconds from the second to the first; their zones and milliseconds do not count.
int64_t mdDiffTime(const HSTimeRec& a, const HSTimeRec& b);
