// How large a file may be that the Synchronizer fetches: a larger one fails with the status 413.
#pragma once

#include <cstdint>

inline constexpr int64_t kLargestFeed = 64 << 20, kLargestEnclosure = 1 << 30;
