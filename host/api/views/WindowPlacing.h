// Windows of views on the desktop.
#pragma once

#include "host/api/views/ViewWindows.h"

namespace HavrView {
// The rectangle becomes that of the monitor on which it lies.
inline constexpr HostOperation<&gHavrViewHFT, 1211, void(HVRect* rectangle)> desktopBounds{"desktopBounds"};
// Inside a click: the lower right corner follows the pointer until the button is released.
inline constexpr HostOperation<&gHavrViewHFT, 1221, void(HVWindow window)> beginResizingWindow{"beginResizingWindow"};
}  // namespace HavrView
