/*
 * Puts a picture into a surface similar to the window, reusing the previous copy when its type and
 * size match. The pixels go to the X server directly in strips when its format agrees with ours.
 * Otherwise cairo paints them, and if that fails too, the caller gets a surface made from the
 * picture itself.
 */
#include "host/view/page/ScreenCopy.h"

#include <gdk/gdkx.h>

#include <algorithm>
#include <vector>

// Last: its macros have the names of other people's classes.
#include <cairo-xlib.h>

namespace viewer {
namespace {

constexpr int kBytesAtOnce = 1 << 18;

// The strips are sent without conversion, so red, green and blue have to lie where the picture has
// them.
bool hasSamePixels(const Visual* visual) {
  return visual && visual->red_mask == 0xFF0000 && visual->green_mask == 0xFF00 && visual->blue_mask == 0xFF;
}

// Piece by piece, through the connection: cairo would share memory with the display for it, and new memory is slower.
bool send(const Pixels& picture, cairo_surface_t* copy) {
  Visual* const visual = cairo_xlib_surface_get_visual(copy);
  if (!hasSamePixels(visual)) return false;
  // Kept from call to call, so that repeated copies need no new buffer.
  static std::vector<char> piece;
  // With a stride of 4000 bytes a strip has 65 rows. A row longer than the limit still goes as a
  // strip of one.
  const int rows = std::max(1, kBytesAtOnce / picture.stride());
  piece.resize(size_t(rows) * size_t(picture.stride()));
  Display* const display = cairo_xlib_surface_get_display(copy);
  XImage* const image = XCreateImage(display, visual, unsigned(cairo_xlib_surface_get_depth(copy)), ZPixmap, 0,
                                     piece.data(), unsigned(picture.width()), unsigned(rows), 32, picture.stride());
  if (!image) return false;
  const bool fits = image->bits_per_pixel == 32;
  // cairo has to finish its own drawing before Xlib draws on the same surface, and has to be told
  // afterwards that the content changed.
  cairo_surface_flush(copy);
  const Drawable drawable = cairo_xlib_surface_get_drawable(copy);
  const GC context = XCreateGC(display, drawable, 0, nullptr);
  for (int top = 0; fits && top < picture.height(); top += rows) {
    const int count = std::min(rows, picture.height() - top);
    picture.read(top, count, piece.data());
    XPutImage(display, drawable, context, image, 0, 0, 0, top, unsigned(picture.width()), unsigned(count));
  }
  XFreeGC(display, context);
  // XDestroyImage would otherwise free the vector's memory.
  image->data = nullptr;  // it is not the image's own
  XDestroyImage(image);
  cairo_surface_mark_dirty(copy);
  return fits;
}

bool paint(const Surface& picture, cairo_surface_t* copy) {
  cairo_t* const cairo = cairo_create(copy);
  cairo_set_source_surface(cairo, picture.get(), 0, 0);
  // Replaces what is there instead of blending, so an old picture in a reused copy cannot show
  // through.
  cairo_set_operator(cairo, CAIRO_OPERATOR_SOURCE);
  cairo_paint(cairo);
  const bool isDone = cairo_status(cairo) == CAIRO_STATUS_SUCCESS;
  cairo_destroy(cairo);
  return isDone;
}

}  // namespace

Surface copyForWindow(GdkWindow* window, const Pixels& picture, const Surface& old) {
  if (!window) return picture.surface();
  const bool fits = old && cairo_surface_get_type(old.get()) == CAIRO_SURFACE_TYPE_XLIB &&
                    cairo_xlib_surface_get_width(old.get()) == picture.width() &&
                    cairo_xlib_surface_get_height(old.get()) == picture.height();
  const Surface copy =
      fits ? old
           : Surface(gdk_window_create_similar_surface(window, CAIRO_CONTENT_COLOR, picture.width(), picture.height()));
  // Sending also fails for a surface that is not of Xlib, as it has no visual. Painting is then
  // the second way.
  if (send(picture, copy.get())) return copy;
  const Surface own = picture.surface();
  return paint(own, copy.get()) ? copy : own;
}

}  // namespace viewer
