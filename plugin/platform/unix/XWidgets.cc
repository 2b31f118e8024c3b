/*
 * Gives the X display, window and screen of a GTK widget. All three go through windowOf, which
 * realizes the widget first if need be, since it has no X window before that.
 */
#include "plugin/platform/unix/XWidgets.h"

#include <gdk/gdkx.h>
#include <gtk/gtk.h>

namespace {

GdkWindow* windowOf(GtkWidget* widget) {
  if (!gtk_widget_get_realized(widget)) gtk_widget_realize(widget);
  // A GtkLayout draws its contents in a bin window of their own, which moves as it scrolls.
  return GTK_IS_LAYOUT(widget) ? gtk_layout_get_bin_window(GTK_LAYOUT(widget)) : gtk_widget_get_window(widget);
}

}  // namespace

_XDisplay* gtk_widget_get_xdisplay(GtkWidget* widget) { return GDK_WINDOW_XDISPLAY(windowOf(widget)); }
unsigned long gtk_widget_get_xwindow(GtkWidget* widget) { return GDK_WINDOW_XID(windowOf(widget)); }
int gtk_widget_get_xscreen(GtkWidget* widget) {
  return gdk_x11_screen_get_screen_number(gdk_drawable_get_screen(windowOf(widget)));
}
