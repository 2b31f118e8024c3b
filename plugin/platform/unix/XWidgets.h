// What Xlib has to know of a GTK widget. A widget that has no window yet gets one.
#pragma once

struct _GtkWidget;
struct _XDisplay;

_XDisplay* gtk_widget_get_xdisplay(_GtkWidget* widget);
unsigned long gtk_widget_get_xwindow(_GtkWidget* widget);  // that of the contents, where the widget scrolls
int gtk_widget_get_xscreen(_GtkWidget* widget);            // its number
