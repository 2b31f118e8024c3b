// Colours of PDF files on the screen.
#pragma once

#include <gdk/gdk.h>

#include "host/api/HostTypes.h"

namespace viewer {

// Answers black for "no colour".
GdkColor gdkColorOf(const PDColorValue& color);
void setSourceColor(cairo_t* cairo, const PDColorValue& color);
PDColorValue colorValueOf(const GdkColor& color);

// Answers from 0 for black to 1 for white, as the eye has it.
double brightnessOf(const GdkColor& color);

}  // namespace viewer
