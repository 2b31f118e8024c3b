// Draws text on the screen as it is set in lines for the page, so that nothing moves when an edit ends.
#pragma once

#include <cairo.h>

#include "host/text/TextLayout.h"

namespace viewer {

// The place is the line's left end and baseline, a point as one unit, downwards.
void paintLine(cairo_t* cairo, const TextLine& line, double left, double baseline);

}  // namespace viewer
