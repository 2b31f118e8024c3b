// Mouse pointers over page views. Plug-ins know them by number.
#pragma once

#include <cstdint>

namespace viewer {

inline constexpr int32_t kArrowCursor = 0;
inline constexpr int32_t kTextCursor = 1;
inline constexpr int32_t kOpenHandCursor = 2;
inline constexpr int32_t kClosedHandCursor = 3;

void setCursor(int32_t number);

}  // namespace viewer
