// Colours of PDF files on the screen.
#pragma once

#include <gdk/gdk.h>

#include "host/api/HostTypes.h"

namespace viewer {

// Answers black for "no colour".
GdkColor gdkColourOf(const PDColorValue& colour);
void setSourceColour(cairo_t* cairo, const PDColorValue& colour);
PDColorValue colourValueOf(const GdkColor& colour);

// Answers from 0 for black to 1 for white, as the eye has it.
double brightnessOf(const GdkColor& colour);

}  // namespace viewer
