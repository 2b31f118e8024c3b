/*
 * Converts rectangles between the host's fixed-point form and doubles, tests points and other
 * rectangles against them, and builds moved, combined and turned ones. The tests, constrain and
 * unionWith take the sides as they stand and so need left <= right and bottom <= top; intersect
 * puts copies in order for itself. inset reads a CFPRect as four margins, which diff produces and
 * outset negates.
 */
#include "plugin/core/geometry/CFPRect.h"

#include <algorithm>
#include <cmath>

#include "host/api/HavrSupport.h"
#include "plugin/core/HostExceptions.h"

namespace {

double clampTo(double value, double low, double high) { return std::max(low, std::min(value, high)); }

bool isBetween(double value, double low, double high) { return low <= value && value <= high; }

// How much of the way a segment may go before the coordinate leaves the range; all of it when it stands still.
double partInside(double start, double end, double low, double high) {
  // From 2 to 10 in the range 0 to 6 this is (6 - 2) / (10 - 2) = 0.5. The test for equal ends
  // keeps 0 / 0 out.
  return end == start ? 1.0 : (clampTo(end, low, high) - start) / (end - start);
}

}  // namespace

CFPRect CFPRect::fromFixed(const HSFixedRect& rect) {
  return {.bottom = HavrSupport::fixedToDouble(rect.bottom),
          .left = HavrSupport::fixedToDouble(rect.left),
          .right = HavrSupport::fixedToDouble(rect.right),
          .top = HavrSupport::fixedToDouble(rect.top)};
}

HSFixedRect CFPRect::toFixedRect() const {
  return {.left = HavrSupport::doubleToFixed(left),
          .top = HavrSupport::doubleToFixed(top),
          .right = HavrSupport::doubleToFixed(right),
          .bottom = HavrSupport::doubleToFixed(bottom)};
}

HSFixedQuad CFPRect::toFixedQuad() const {
  const HSFixedRect r = toFixedRect();
  // The corners go row by row, upper left, upper right, lower left, lower right, and not around
  // the edge.
  return {{r.left, r.top}, {r.right, r.top}, {r.left, r.bottom}, {r.right, r.bottom}};
}

double CFPRect::width() const { return std::abs(right - left); }
double CFPRect::height() const { return std::abs(top - bottom); }

bool CFPRect::contains(const CFPPoint& point) const {
  return isBetween(point.h, left, right) && isBetween(point.v, bottom, top);
}

bool CFPRect::contains(const CFPRect& rect) const {
  return left <= rect.left && rect.right <= right && bottom <= rect.bottom && rect.top <= top;
}

// The tolerance counts only across the side; along it the point must lie between the corners
// exactly. The comparison is strict, so a tolerance of 0 matches nothing. The other three sides
// work alike.
bool CFPRect::pointLiesOnBottomSide(const CFPPoint& point, double tolerance) const {
  return std::abs(point.v - bottom) < tolerance && isBetween(point.h, left, right);
}

bool CFPRect::pointLiesOnTopSide(const CFPPoint& point, double tolerance) const {
  return std::abs(point.v - top) < tolerance && isBetween(point.h, left, right);
}

bool CFPRect::pointLiesOnLeftSide(const CFPPoint& point, double tolerance) const {
  return std::abs(point.h - left) < tolerance && isBetween(point.v, bottom, top);
}

bool CFPRect::pointLiesOnRightSide(const CFPPoint& point, double tolerance) const {
  return std::abs(point.h - right) < tolerance && isBetween(point.v, bottom, top);
}

bool CFPRect::constrain(CFPPoint& point) const {
  if (contains(point)) return false;
  point = {clampTo(point.h, left, right), clampTo(point.v, bottom, top)};
  return true;
}

bool CFPRect::constrainRaySegment(const CFPPoint& start, CFPPoint& end) const {
  if (!contains(start)) raiseHostError(kErrorBadState);
  if (contains(end)) return false;
  // The smaller part is used for both coordinates, which keeps the end on its line. In a box from
  // 0 to 10 each way, a segment from (5, 5) to (25, 15) may go 0.25 of its way in h and 0.5 in v,
  // so it ends at (10, 7.5).
  const double part = std::min(partInside(start.h, end.h, left, right), partInside(start.v, end.v, bottom, top));
  end = {start.h + part * (end.h - start.h), start.v + part * (end.v - start.v)};
  return true;
}

bool CFPRect::intersect(const CFPRect& other, CFPRect& result) const {
  // Both operands are copied before the result is written, so the result may be one of them.
  const CFPRect a = CFPRect(*this).normalize(), b = CFPRect(other).normalize();
  result = {.bottom = std::max(a.bottom, b.bottom),
            .left = std::max(a.left, b.left),
            .right = std::min(a.right, b.right),
            .top = std::min(a.top, b.top)};
  // Strict comparisons: rectangles that merely share an edge give false.
  return result.bottom < result.top && result.left < result.right;
}

// An all-zero rectangle is not neutral here: it pulls the origin into the union.
CFPRect CFPRect::unionWith(const CFPRect& other) const {
  return {.bottom = std::min(bottom, other.bottom),
          .left = std::min(left, other.left),
          .right = std::max(right, other.right),
          .top = std::max(top, other.top)};
}

// With left 2 and right 7 inside an outer 0 to 10, the margins are 2 and 3; inset then gets back 0
// + 2 and 10 - 3.
CFPRect CFPRect::diff(const CFPRect& outer) const {
  return {
      .bottom = bottom - outer.bottom, .left = left - outer.left, .right = outer.right - right, .top = outer.top - top};
}

CFPRect& CFPRect::normalize() {
  if (left > right) std::swap(left, right);
  if (bottom > top) std::swap(bottom, top);
  return *this;
}

CFPRect& CFPRect::offset(double dh, double dv) {
  return *this = {.bottom = bottom + dv, .left = left + dh, .right = right + dh, .top = top + dv};
}

CFPRect& CFPRect::inset(const CFPRect& margins) {
  return *this = {.bottom = bottom + margins.bottom,
                  .left = left + margins.left,
                  .right = right - margins.right,
                  .top = top - margins.top};
}

CFPRect& CFPRect::outset(const CFPRect& margins) {
  return inset({.bottom = -margins.bottom, .left = -margins.left, .right = -margins.right, .top = -margins.top});
}

CFPRect& CFPRect::expandToPoint(const CFPPoint& point) {
  return *this = unionWith({.bottom = point.v, .left = point.h, .right = point.h, .top = point.v});
}

CFPRect& CFPRect::rotate(int degrees) {
  // Two opposite corners determine the result. A bad angle raises here, before anything is
  // assigned.
  const CFPPoint a = CFPPoint{left, bottom}.quickRotate(degrees), b = CFPPoint{right, top}.quickRotate(degrees);
  // A quarter turn brings another corner to the lower left.
  const bool flipsH = degrees == 90 || degrees == 180, flipsV = degrees == 180 || degrees == 270;
  // At 90 degrees the corners (1, 0) and (3, 2) become (0, 1) and (-2, 3): left and right trade
  // places, bottom and top do not.
  return *this = {.bottom = flipsV ? b.v : a.v,
                  .left = flipsH ? b.h : a.h,
                  .right = flipsH ? a.h : b.h,
                  .top = flipsV ? a.v : b.v};
}
