/*
 * Fills a rectangle through a cairo context made for this one call. Cairo takes colours from 0 to
 * 1, so a byte of 51 becomes 0.2.
 */
#include "plugin/platform/unix/mdFillWindowRect.h"

#include <gdk/gdk.h>

#include "plugin/core/values/HFPDColorValue.h"

void mdFillWindowRect(GdkDrawable* window, const HVRect& rect, const PDColorValue& color) {
  const HFColorBytes bytes = HFPDColorValueGetRGB(color);
  cairo_t* cairo = gdk_cairo_create(window);
  cairo_set_source_rgb(cairo, bytes.red / 255.0, bytes.green / 255.0, bytes.blue / 255.0);
  cairo_rectangle(cairo, rect.left, rect.top, rect.right - rect.left, rect.bottom - rect.top);
  cairo_fill(cairo);
  cairo_destroy(cairo);
}
