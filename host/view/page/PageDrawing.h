// What plug-ins draw on page views: with the view's own operations, on a canvas, or with Xlib.
#pragma once

#include "host/api/HavrView.h"

namespace viewer {

// While the view is painted, after all that the host draws.
void runDrawingProcedures(HVPageView view, const HVRect& updateRectangle);

}  // namespace viewer
