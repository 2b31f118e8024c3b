// What plug-ins draw on: page views and the areas of dialog items.
#pragma once

#include <cairo.h>

// The drawing area of a dialog item, in the item's own coordinates.
struct UITPortRec {
  cairo_t* cairo = nullptr;
};
