// How long something took, and how far two readings of one clock lie apart.
#pragma once

#include <cstdint>

#include "host/api/HostTypes.h"

// Milliseconds of the clock on the wall.
int64_t mdGetMS();

// Seconds from the second to the first; their zones and milliseconds do not count. Dates of comments and of versions
// are compared with miTimeSeconds.
int64_t mdDiffTime(const HSTimeRec& a, const HSTimeRec& b);
