/*
 * Works on the four sides of fixed-point rectangles, one by one. Offset and inset only build a
 * delta and leave the sums to HFFixedRectDelta. The tests take the sides as they stand, so a
 * rectangle with crossed sides counts as empty and holds no point until HSFixedRectUpright has
 * ordered it.
 */
#include "plugin/appearance/geometry/HFFixedRect.h"

#include <algorithm>

#include "host/api/HavrSupport.h"
#include "plugin/appearance/geometry/HFFixedMatrix.h"
#include "plugin/core/geometry/HFFixedNumber.h"

void HFFixedRectDelta(HSFixedRect& rect, const HSFixedRect& delta) {
  rect = {.left = HFFixedSum(rect.left, delta.left),
          .top = HFFixedSum(rect.top, delta.top),
          .right = HFFixedSum(rect.right, delta.right),
          .bottom = HFFixedSum(rect.bottom, delta.bottom)};
}

void HFFixedRectOffset(HSFixedRect& rect, HSFixed dx, HSFixed dy) {
  HFFixedRectDelta(rect, {.left = dx, .top = dy, .right = dx, .bottom = dy});
}

void HFFixedRectInset(HSFixedRect& rect, HSFixed dx, HSFixed dy) {
  // Positive amounts shrink the rectangle, negative ones widen it. Sides may cross: 0 to 10 with
  // dx 6 becomes 6 to 4, which HFFixedRectEmpty reports as empty.
  HFFixedRectDelta(rect,
                   {.left = dx, .top = HFFixedDifference(0, dy), .right = HFFixedDifference(0, dx), .bottom = dy});
}

bool HFFixedRectEmpty(const HSFixedRect& rect) { return rect.left > rect.right || rect.bottom > rect.top; }

bool HFFixedRectIntersect(HSFixedRect& result, const HSFixedRect& a, const HSFixedRect& b) {
  // Without an overlap the sides come out crossed: 0 to 4 and 6 to 9 give left 6, right 4. The
  // result is written even then.
  result = {.left = std::max(a.left, b.left),
            .top = std::min(a.top, b.top),
            .right = std::min(a.right, b.right),
            .bottom = std::max(a.bottom, b.bottom)};
  return !HFFixedRectEmpty(result);
}

bool HFFixedPointInRect(const HSFixedRect& rect, HSFixedPoint point) {
  return rect.left <= point.h && point.h <= rect.right && rect.bottom <= point.v && point.v <= rect.top;
}

bool HFFixedRectContain(HSFixedRect& rect, const HSFixedRect& bounds) {
  HSFixed dx = 0, dy = 0;
  if (rect.right > bounds.right) dx = HFFixedDifference(bounds.right, rect.right);
  // Tested after the right side and with the shift already chosen, so the left side wins when both
  // cannot fit. In bounds 0 to 10, a rectangle from 5 to 17 first gets dx -7, which would put its
  // left at -2; dx becomes -5 and it ends at 0 to 12.
  if (HFFixedSum(rect.left, dx) < bounds.left) dx = HFFixedDifference(bounds.left, rect.left);
  if (rect.bottom < bounds.bottom) dy = HFFixedDifference(bounds.bottom, rect.bottom);
  // In the same way the top wins over the bottom.
  if (HFFixedSum(rect.top, dy) > bounds.top) dy = HFFixedDifference(bounds.top, rect.top);
  HFFixedRectOffset(rect, dx, dy);
  return HFFixedPointInRect(bounds, {rect.left, rect.bottom}) && HFFixedPointInRect(bounds, {rect.right, rect.top});
}

HSFixedRect HSFixedRectUpright(const HSFixedRect& rect) {
  // These names refer to the sides of rect itself; the result is a new object, so it can be
  // assigned back to the argument.
  const auto [left, right] = std::minmax(rect.left, rect.right);
  const auto [bottom, top] = std::minmax(rect.bottom, rect.top);
  return {.left = left, .top = top, .right = right, .bottom = bottom};
}

HSFixedRect HFFixedRectRotate(const HSFixedRect& rect, int degrees) {
  HSFixedMatrix rotation;
  HFFixedMatrixRotate(rotation, degrees);
  HSFixedRect result;
  HavrSupport::transformRect(&result, &rotation, &rect);
  return result;
}

HSFixedPoint HFFixedRectGetMidPoint(const HSFixedRect& rect) {
  return {HFFixedMean(rect.left, rect.right), HFFixedMean(rect.bottom, rect.top)};
}

HSFixedQuad HFFixedRectToFixedQuad(const HSFixedRect& rect) {
  return {.topLeft = {rect.left, rect.top},
          .topRight = {rect.right, rect.top},
          .bottomLeft = {rect.left, rect.bottom},
          .bottomRight = {rect.right, rect.bottom}};
}
