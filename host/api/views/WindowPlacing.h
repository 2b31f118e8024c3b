// Windows of views on the desktop.
#pragma once

#include "host/api/views/ViewWindows.h"

namespace HavrView {
// Changes the rectangle into that of the monitor on which it lies.
HOST_OPERATION(gHavrViewHFT, 1211, desktopBounds, void(HVRect* rectangle));
// Called inside a click: from then on the lower right corner follows the pointer until the button is released.
HOST_OPERATION(gHavrViewHFT, 1221, beginResizingWindow, void(HVWindow window));
}  // namespace HavrView
