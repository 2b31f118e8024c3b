#include "host/widgets/Drawings.h"

#include "host/widgets/controls/PictureArea.h"

namespace viewer {
namespace {

gboolean draw(GtkWidget* area, GdkEventExpose* event, InkPainter* painter) {
  const GdkColor ink = area->style->fg[gtk_widget_is_sensitive(area) ? gtk_widget_get_state(area) : GTK_STATE_NORMAL];
  paintPicture(area, event, [&, paint = *painter](cairo_t* cairo, int width, int height) {
    gdk_cairo_set_source_color(cairo, &ink);
    paint(cairo, width, height, ink);
  });
  return TRUE;
}

}  // namespace

GtkWidget* newDrawing(int width, int height, InkPainter painter) {
  GtkWidget* const area = gtk_image_new();
  gtk_widget_set_size_request(area, width, height);
  g_signal_connect_data(
      area, "expose-event", G_CALLBACK(&draw), new InkPainter(std::move(painter)),
      [](gpointer kept, GClosure*) { delete static_cast<InkPainter*>(kept); }, GConnectFlags(0));
  return area;
}

cairo_t* newCairoFor(const GdkEventExpose& event, GdkWindow* outer) {
  cairo_t* const cairo = gdk_cairo_create(event.window);
  gdk_cairo_region(cairo, event.region);
  cairo_clip(cairo);
  for (GdkWindow* window = event.window; window && window != outer; window = gdk_window_get_parent(window)) {
    int x = 0, y = 0;
    gdk_window_get_position(window, &x, &y);
    cairo_translate(cairo, -x, -y);
  }
  return cairo;
}

}  // namespace viewer
