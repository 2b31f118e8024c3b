/*
 * Draws an image, a painter's work, or both, on a windowless GTK image widget. An expose event
 * reaches draw(), which first lets the owner renew an image made for the old theme. It then goes
 * through paintPicture(), which adds paleness, to paintWidget(), which sets up cairo and calls the
 * painter. The two paint functions and drawImage() keep no state, so other widgets can use them
 * too.
 */
#include "host/widgets/controls/PictureArea.h"

#include <algorithm>

namespace viewer {

void paintWidget(GtkWidget* widget, const GdkEventExpose* event, const PictureArea::Painter& painter) {
  if (!painter || event->window != gtk_widget_get_window(widget)) return;
  const GtkAllocation place = widget->allocation;
  cairo_t* cairo = gdk_cairo_create(event->window);
  gdk_cairo_region(cairo, event->region);
  cairo_clip(cairo);
  // A widget without a window of its own draws in that of its parent, so the origin moves to the
  // widget's corner.
  if (!gtk_widget_get_has_window(widget)) cairo_translate(cairo, place.x, place.y);
  cairo_rectangle(cairo, 0, 0, place.width, place.height);
  cairo_clip(cairo);
  // The copy keeps the painter alive while it runs, even if the call replaces the original.
  shielded([&, painter = painter] { painter(cairo, place.width, place.height); });
  cairo_destroy(cairo);
}

void paintPicture(GtkWidget* widget, const GdkEventExpose* event, const PictureArea::Painter& painter) {
  constexpr double kPaleness = 0.4;
  if (!painter || gtk_widget_is_sensitive(widget)) return paintWidget(widget, event, painter);
  paintWidget(widget, event, [painter](cairo_t* cairo, int width, int height) {
    // The group makes the drawing pale as a whole; painted pale one by one, overlapping shapes
    // would show through each other.
    cairo_push_group(cairo);
    painter(cairo, width, height);
    cairo_pop_group_to_source(cairo);
    cairo_paint_with_alpha(cairo, kPaleness);
  });
}

void drawImage(cairo_t* cairo, GdkPixbuf* image, const HVRect& rectangle) {
  const int width = gdk_pixbuf_get_width(image), height = gdk_pixbuf_get_height(image);
  const double roomAcross = rectangle.right - rectangle.left, roomDown = rectangle.bottom - rectangle.top;
  // An image of 64 by 32 in a room of 32 by 32 gets the scale 0.5. It is drawn 32 by 16, and 8
  // below the top.
  const double scale = std::min({1.0, roomAcross / width, roomDown / height});
  // An empty or reversed rectangle ends here; a scale of 0 would put the cairo context into an
  // error state.
  if (scale <= 0) return;
  cairo_save(cairo);
  cairo_translate(cairo, rectangle.left + int(roomAcross - width * scale) / 2,
                  rectangle.top + int(roomDown - height * scale) / 2);
  cairo_scale(cairo, scale, scale);
  gdk_cairo_set_source_pixbuf(cairo, image, 0, 0);
  cairo_paint(cairo);
  cairo_restore(cairo);
}

void PictureArea::setImage(GdkPixbuf* image) {
  // Taking the new reference first keeps the image alive when the same one is set again.
  if (image) g_object_ref(image);
  if (image_) g_object_unref(image_);
  image_ = image;
  refresh();
}

void PictureArea::setPainter(Painter painter) {
  painter_ = std::move(painter);
  redraw();
}

GtkWidget* PictureArea::build() {
  GtkWidget* area = gtk_image_new();
  listen<&PictureArea::draw>(area, "expose-event");
  listen<&PictureArea::restyled>(area, "style-set");
  return area;
}

Widths PictureArea::measureWidths() {
  const int width = placement().width >= 0 ? placement().width : image_ ? gdk_pixbuf_get_width(image_) : 0;
  return {width, width};
}

int PictureArea::measureHeight(int) { return image_ ? gdk_pixbuf_get_height(image_) : 0; }

gboolean PictureArea::draw(GdkEventExpose* event) {
  // The picture has the colours of another widget. A new theme comes to one widget after the other, so the picture is
  // made anew only now, when it is drawn.
  if (std::exchange(isOutdated_, false) && whenThemeChanges) whenThemeChanges();
  paintPicture(gtk(), event, [this, painter = painter_](cairo_t* cairo, int width, int height) {
    if (image_) drawImage(cairo, image_, {0, 0, width, height});
    if (painter) painter(cairo, width, height);
  });
  // TRUE keeps GTK's own drawing of the image widget from running after this.
  return TRUE;
}

}  // namespace viewer
