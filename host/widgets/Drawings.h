// Small areas that the host or a plug-in draws inside a button or a menu item.
#pragma once

#include <gtk/gtk.h>

#include <functional>

#include "host/api/HavrViewUserInterface.h"

namespace viewer {

// The ink is the colour that text has there at present, and is set as the source.
using InkPainter = std::function<void(cairo_t* cairo, int width, int height, const GdkColor& ink)>;

// A GTK widget of at least that size. It is pale while it is disabled.
GtkWidget* newDrawing(int width, int height, InkPainter painter);

// Draws on what is exposed, in the coordinates of a window further out.
cairo_t* newCairoFor(const GdkEventExpose& event, GdkWindow* outer);

}  // namespace viewer
