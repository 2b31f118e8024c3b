// Copies pictures to where the window lies, so that showing them again costs next to nothing.
#pragma once

#include <gdk/gdk.h>

#include "host/view/render/Pixels.h"

namespace viewer {

// The copy stays in this process when there is no window, or no room there. It takes the place of `old` when that is as
// large: the display is spared new memory.
Surface copyForWindow(GdkWindow* window, const Pixels& picture, const Surface& old);

}  // namespace viewer
