// Windows of views on the desktop.
#pragma once

#include "host/api/views/ViewWindows.h"

namespace HavrView {
// Changes the rectangle into that of the monitor on which it lies.
inline constexpr HostOperation<&gHavrViewHFT, 1211, void(HVRect* rectangle)> desktopBounds{"desktopBounds"};
// Called inside a click: from then on the lower right corner follows the pointer until the button is released.
inline constexpr HostOperation<&gHavrViewHFT, 1221, void(HVWindow window)> beginResizingWindow{"beginResizingWindow"};
}  // namespace HavrView
