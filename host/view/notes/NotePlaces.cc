/*
 * Converts between the rectangle of a pop-up in the file, in points, and the place of its note in
 * the view, in pixels. placeOfNote maps the corner through the page's matrix, or goes beside the
 * comment when the file gives no real place, then pushes the note into view and off its icon.
 * popupRectAt goes the other way. The size never passes through the matrix; it depends on the
 * screen's scale and the zoom of the rules.
 */
#include "host/view/notes/NotePlaces.h"

#include <algorithm>
#include <cmath>

#include "host/api/HavrView.h"
#include "host/core/FixedNumbers.h"
#include "host/view/notes/NoteContents.h"
#include "host/widgets/Theme.h"

namespace viewer {
namespace {

constexpr int kNarrowest = 160, kLowest = 90, kLargestIcon = 60, kDistance = 6;  // pixels
// Keeps the rounded number within int, with room for adding a size: twice this is still far below
// the limit of about 2.1e9.
constexpr double kFarthest = 1e8;
constexpr double kUsualWidth = 180, kUsualHeight = 120;  // points

int pixelOf(double place) { return int(std::lround(std::clamp(place, -kFarthest, kFarthest))); }

HVRect ownPlace(const PageView& view, int page, const HSFixedRect& rect, double zoom) {
  const cairo_matrix_t matrix = view.toDevice(page);
  double left = toDouble(rect.left), top = toDouble(rect.top), right = toDouble(rect.right),
         bottom = toDouble(rect.bottom);
  // Has to come before the corners are transformed, which overwrites these four variables. Taken
  // from the points, the width and height are not swapped on a turned page.
  const int width = pixelOf((right - left) * screenScale() * zoom),
            height = pixelOf((top - bottom) * screenScale() * zoom);
  cairo_matrix_transform_point(&matrix, &left, &top);
  cairo_matrix_transform_point(&matrix, &right, &bottom);
  const int x = pixelOf(std::min(left, right)), y = pixelOf(std::min(top, bottom));
  return withSizeOfNote(view, {x, y, x + width, y + height});
}

// Some programs leave the place of pop-ups to the viewer: they write none, or for each the same small rectangle in the
// corner of the page.
bool saysWhere(const HSFixedRect& popup) {
  constexpr HSFixed kNoNote = 100 * kFixedOne;
  // A rectangle of 0 0 20 20 says nothing, while 0 0 200 100 counts as a place because it is wider
  // than 100 points.
  return popup.left != 0 || popup.bottom != 0 || popup.right > kNoNote || popup.top > kNoNote;
}

HVRect placeBeside(const PageView& view, const HVRect& mark, double zoom) {
  const int left = mark.right + kDistance;
  return withSizeOfNote(view, {left, mark.top, left + pixelOf(kUsualWidth * screenScale() * zoom),
                               mark.top + pixelOf(kUsualHeight * screenScale() * zoom)});
}

}  // namespace

HVRect withSizeOfNote(const PageView& view, HVRect rect) {
  // The least width wins over the view. Where scaled changes nothing, a note of 1000 in a view of
  // 800 becomes 800 wide, but in a view of 120 it is 160.
  rect.right = rect.left + std::max(scaled(kNarrowest), std::min(rect.right - rect.left, view.width()));
  rect.bottom = rect.top + std::max(scaled(kLowest), std::min(rect.bottom - rect.top, view.height()));
  return rect;
}

HVRect placeOfComment(PageView& view, int page, PDAnnot comment) {
  // The conversion page belongs to the view and is shared, so the former one is put back
  // afterwards.
  const int before = view.setConversionPage(page);
  HVRect rect;
  HavrView::annotationToDevice(view.handle(), comment, &rect);
  view.setConversionPage(before);
  return rect;
}

HVRect placeOfNote(PageView& view, int page, PDAnnot comment, const NoteRules& rules) {
  const HSFixedRect given = popupRectOf(comment);
  const HVRect mark = placeOfComment(view, page, comment);
  const HVRect own = saysWhere(given) ? ownPlace(view, page, given, rules.zoom) : placeBeside(view, mark, rules.zoom);
  const int width = own.right - own.left, height = own.bottom - own.top;
  // A note 200 wide at 700 in a view of 800 moves to 600. One that is wider than the view starts
  // at 0.
  const int left = std::max(0, std::min(own.left, view.width() - width));
  const auto keptInView = [&](int top) {
    if (!rules.staysInView) return top;
    // The limits give way to a comment out of sight, so the note leaves the view with it. With a
    // view 600 high, a note 120 high and the comment at 300, a top of 550 becomes 480.
    return std::max(std::min(top, std::max(view.height(), mark.top) - height), std::min(0, mark.bottom));
  };
  int top = keptInView(own.top);
  const auto coversIcon = [&] {
    // Larger marks may be covered. Edges that merely touch do not count as covering.
    return mark.bottom - mark.top <= scaled(kLargestIcon) && left < mark.right && left + width > mark.left &&
           top < mark.bottom && top + height > mark.top;
  };
  // A note that lies where the file says may cover its icon; only one that was pushed is moved off
  // it. Below the icon is tried first, then above, and the last try stands even if it still
  // covers.
  if (left != own.left || top != own.top)
    for (const int other : {mark.bottom + kDistance, mark.top - kDistance - height})
      if (coversIcon()) top = keptInView(other);
  return {left, top, left + width, top + height};
}

// The note's top left corner is another corner of the rectangle on a page that is turned.
HSFixedRect popupRectAt(const PageView& view, int page, const HVRect& rect, const NoteRules& rules) {
  cairo_matrix_t matrix = view.toDevice(page);
  cairo_matrix_invert(&matrix);
  const int rotation = view.layout().shape(page).rotation;
  double x = rect.left, y = rect.top;
  cairo_matrix_transform_point(&matrix, &x, &y);
  const double scale = screenScale() * rules.zoom;
  const double width = (rect.right - rect.left) / scale, height = (rect.bottom - rect.top) / scale;
  // At 90 degrees the corner at the top left of the screen is the page's bottom left, so the
  // height is added to y. At 180 it is the bottom right, and at 270 the top right.
  const double left = rotation == 180 || rotation == 270 ? x - width : x;
  const double top = rotation == 90 || rotation == 180 ? y + height : y;
  return {toFixed(left), toFixed(top), toFixed(left + width), toFixed(top - height)};
}

}  // namespace viewer
