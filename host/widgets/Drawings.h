// Small areas that the host or a plug-in draws inside a button or a menu item.
#pragma once

#include <gtk/gtk.h>

#include <functional>

#include "host/api/HavrViewUserInterface.h"

namespace viewer {

// The ink is the colour that text has there at present, and is set as the source.
using InkPainter = std::function<void(cairo_t* cairo, int width, int height, const GdkColor& ink)>;

// Answers the colour for the widget's present state. What is disabled is drawn pale, in the usual colour.
GdkColor textColorOf(GtkWidget* widget);

// Makes a GTK widget of at least that size. It is pale while it is disabled.
GtkWidget* newDrawing(int width, int height, InkPainter painter);

// Paints a small solid triangle: down for a list, right for what comes next.
void paintArrow(cairo_t* cairo, double middleX, double middleY, bool pointsRight = false);
GtkWidget* newArrow();  // down

// After this, a frame in the colour of selections shows when the widget has the keyboard: themes hardly tell it.
void frameFocus(GtkWidget* widget);
void paintFocusFrame(cairo_t* cairo, const GdkRectangle& place);  // the same frame

// Makes a flat button with a cross, which leaves the keyboard where it is when it is clicked.
GtkWidget* newCloseButton(const char* name);

// Draws on what is exposed, in the coordinates of a window further out.
cairo_t* newCairoFor(const GdkEventExpose& event, GdkWindow* outer);

}  // namespace viewer
