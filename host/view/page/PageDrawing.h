// Runs the procedures of plug-ins that draw on page views: with the view's own operations, on a canvas, or with Xlib.
#pragma once

#include "host/api/HavrView.h"

namespace viewer {

// Called while the view is painted, after all that the host draws.
void runDrawingProcedures(HVPageView view, const HVRect& updateRectangle);

}  // namespace viewer
