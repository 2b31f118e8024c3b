// How large a file may be that the Synchronizer fetches. A larger one fails, and a larger feed is not published.
#pragma once

#include <cstdint>

inline constexpr int64_t kLargestFeed = 64 << 20, kLargestEnclosure = 1 << 30;

namespace ResourceStatus {
inline constexpr int32_t kTooLarge = 413;
}
