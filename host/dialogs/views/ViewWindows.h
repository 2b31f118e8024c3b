// The windows of host/widgets/ as plug-ins know them. The main view of one is its first child.
#pragma once

#include "host/api/views/ViewWindows.h"
#include "host/widgets/Window.h"

namespace viewer {

// Answers the same handle each time, until the window is destroyed.
HVWindow handleOfWindow(Window& window);

}  // namespace viewer
