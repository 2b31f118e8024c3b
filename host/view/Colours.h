// Colours of PDF files on the screen.
#pragma once

#include <cairo.h>

#include "host/api/HostTypes.h"

namespace viewer {

// Black for "no colour".
void setSourceColour(cairo_t* cairo, const PDColorValue& colour);

}  // namespace viewer
