/*
 * Draws the marks of a page one at a time into a cairo context. paintMark cuts a mark to its clip
 * and to the shown area, sets its colour and hands it on by kind, text going to the Typesetter.
 * The colour, the clip and the scaling of a picture all last only from its cairo_save to its
 * cairo_restore, so one mark cannot disturb the next.
 */
#include "host/html/PagePainting.h"

#include <cstring>
#include <numbers>

namespace viewer::html {
namespace {

using Mark = LaidOutPage::Mark;

void addRectangle(cairo_t* cairo, const Area& area) {
  cairo_rectangle(cairo, area.left, area.top, area.width(), area.height());
}

void paintBullet(cairo_t* cairo, const Mark& mark) {
  const double radius = mark.area.width() / 2.0;
  cairo_new_path(cairo);
  cairo_arc(cairo, mark.area.left + radius, mark.area.top + radius, radius, 0, 2 * std::numbers::pi);
  cairo_set_line_width(cairo, 1);
  mark.kind == Mark::kDisc ? cairo_fill(cairo) : cairo_stroke(cairo);
}

void paintPicture(cairo_t* cairo, const LaidOutPage& page, const Mark& mark) {
  const LaidOutPage::Picture& picture = page.pictures.at(mark.index);
  const std::string_view pixels = page[picture.pixels];
  // The copy below takes the size of the string, so it must be exactly four bytes a pixel: 10 by 5
  // pixels need 200. ARGB32 rows have no padding at four bytes a pixel, so one memcpy serves for
  // all rows.
  if (picture.width <= 0 || picture.height <= 0 || pixels.size() != size_t(picture.width) * picture.height * 4) return;
  cairo_surface_t* surface = cairo_image_surface_create(CAIRO_FORMAT_ARGB32, picture.width, picture.height);
  // The data is null when cairo could not make the surface; the picture is then left out, but the
  // surface still has to be destroyed.
  if (unsigned char* data = cairo_image_surface_get_data(surface)) {
    std::memcpy(data, pixels.data(), pixels.size());
    cairo_surface_mark_dirty(surface);
    cairo_translate(cairo, mark.area.left, mark.area.top);
    cairo_scale(cairo, double(mark.area.width()) / picture.width, double(mark.area.height()) / picture.height);
    cairo_set_source_surface(cairo, surface, 0, 0);
    cairo_paint(cairo);
  }
  cairo_surface_destroy(surface);
}

}  // namespace

void setColor(cairo_t* cairo, uint32_t color) {
  // The colour is packed with red in the highest byte and alpha in the lowest: 0xFF000080 is red
  // at 128/255 opacity.
  const auto part = [color](int shift) { return (color >> shift & 0xFF) / 255.0; };
  cairo_set_source_rgba(cairo, part(24), part(16), part(8), part(0));
}

void paintMark(cairo_t* cairo, Typesetter& typesetter, const LaidOutPage& page, const Mark& mark, const Area& shown) {
  const Area room = mark.clip.cutTo(shown), part = mark.area.cutTo(room);
  if (part.isEmpty()) return;
  cairo_save(cairo);
  setColor(cairo, mark.color);
  // A fill is simply drawn smaller, as `part`. Other kinds keep their full shape and need a clip,
  // but only when some of it is hidden.
  if (mark.kind != Mark::kFill && part != mark.area) {
    addRectangle(cairo, room);
    cairo_clip(cairo);
  }
  switch (mark.kind) {
    case Mark::kFill:
      addRectangle(cairo, part);
      cairo_fill(cairo);
      break;
    case Mark::kDisc:
    case Mark::kCircle:
      paintBullet(cairo, mark);
      break;
    case Mark::kText:
      typesetter.draw(cairo, page, mark);
      break;
    case Mark::kPicture:
      paintPicture(cairo, page, mark);
      break;
  }
  cairo_restore(cairo);
}

}  // namespace viewer::html
