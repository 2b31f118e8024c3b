// Mouse pointers over page views. Plug-ins know them by number.
#pragma once

#include <gdk/gdk.h>

#include <cstdint>

#include "host/api/views/HVView.h"

namespace viewer {

inline constexpr int32_t kArrowCursor = 0;
inline constexpr int32_t kTextCursor = 1;
inline constexpr int32_t kOpenHandCursor = 2;
inline constexpr int32_t kClosedHandCursor = 3;

void setCursor(int32_t number);

// Answers a cursor for widgets outside the pages, which the host keeps. Null for no cursor, for a plug-in's own, and
// without a screen.
GdkCursor* gdkCursorOf(HVCursor cursor);
void setViewCursor(HVView view, HVCursor cursor);

}  // namespace viewer
