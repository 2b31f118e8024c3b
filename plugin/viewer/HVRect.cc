/*
 * Calculates with pixel rectangles, finds their corner handles and converts between pixels,
 * fixed-point numbers and page coordinates. The conversions of rectangles build on HVUnitsToFixed
 * and HVUnitsFromFixed, which do one number each. Top and bottom change places where a rectangle
 * passes between the page's upward count and the downward count of pixels.
 */
#include "plugin/viewer/HVRect.h"

#include <algorithm>
#include <utility>

#include "host/api/HavrSupport.h"
#include "host/api/HavrView.h"

namespace {
constexpr int32_t kHandleSize = 6;
}

void HVRectInset(HVRect& rect, int32_t dx, int32_t dy) {
  // Negative numbers enlarge the rectangle. The sides may cross: a width of 6, inset by 4, leaves
  // left 2 larger than right.
  rect = {rect.left + dx, rect.top + dy, rect.right - dx, rect.bottom - dy};
}

void HVRectOffset(HVRect& rect, int32_t dx, int32_t dy) {
  rect = {rect.left + dx, rect.top + dy, rect.right + dx, rect.bottom + dy};
}

HVRect HVRectUnion(const HVRect& a, const HVRect& b) {
  return {std::min(a.left, b.left), std::min(a.top, b.top), std::max(a.right, b.right), std::max(a.bottom, b.bottom)};
}

bool HVRectIntersect(const HVRect& a, const HVRect& b, HVRect* common) {
  // The sides of a are clamped into b. With a from 0 to 10 and b from 20 to 30, left becomes 20
  // and right min(30, max(10, 20)) = 20, which is empty. All four are worked out before the result
  // is written, so common may point to a or b.
  const int32_t left = std::max(b.left, std::min(a.left, b.right));
  const int32_t top = std::max(b.top, std::min(a.top, b.bottom));
  const int32_t right = std::min(b.right, std::max(a.right, left));
  const int32_t bottom = std::min(b.bottom, std::max(a.bottom, top));
  if (common) *common = {left, top, right, bottom};
  return left < right && top < bottom;
}

void HFHVRectSanitize(HVRect& rect) {
  if (rect.left > rect.right) std::swap(rect.left, rect.right);
  if (rect.top > rect.bottom) std::swap(rect.top, rect.bottom);
}

std::array<HVRect, 4> HVRectGetHandles(const HVRect& rect) {
  const auto [left, top, right, bottom] = rect;
  return {{{left, top, left + kHandleSize, top + kHandleSize},
           {right - kHandleSize, top, right, top + kHandleSize},
           {right - kHandleSize, bottom - kHandleSize, right, bottom},
           {left, bottom - kHandleSize, left + kHandleSize, bottom}}};
}

int HFHVRectHitAHandle(const HVRect& rect, int32_t x, int32_t y) {
  const std::array<HVRect, 4> handles = HVRectGetHandles(rect);
  const auto* hit = std::ranges::find_if(handles, [=](const HVRect& handle) {
    return handle.left <= x && x <= handle.right && handle.top <= y && y <= handle.bottom;
  });
  // The order of the array is the numbering; where the handles of a small rectangle overlap, the
  // first one wins.
  return hit == handles.end() ? 0 : int(hit - handles.begin()) + 1;
}

HSFixed HVUnitsToFixed(int32_t units) {
  constexpr int32_t kLargest = 32767;
  if (units < -kLargest) return INT32_MIN;
  // 32767 x 65536 still fits into 32 bits, one more would not. For -32768, INT32_MIN is the exact
  // value.
  return units > kLargest ? INT32_MAX : units * kFixedOne;
}

int32_t HVUnitsFromFixed(HSFixed value) { return int32_t((int64_t{value} + kFixedOne / 2) >> 16); }

HSFixedRect HVRectToFixedRect(const HVRect& rect) {
  return {.left = HVUnitsToFixed(rect.left),
          .top = HVUnitsToFixed(rect.top),
          .right = HVUnitsToFixed(rect.right),
          .bottom = HVUnitsToFixed(rect.bottom)};
}

HSFixedRect HVRectToFixedRectWithFlip(const HVRect& rect) {
  HSFixedRect fixed = HVRectToFixedRect(rect);
  std::swap(fixed.top, fixed.bottom);
  return fixed;
}

HVRect HSFixedRectRoundToHVRect(const HSFixedRect& rect) {
  return {HVUnitsFromFixed(rect.left), HVUnitsFromFixed(rect.top), HVUnitsFromFixed(rect.right),
          HVUnitsFromFixed(rect.bottom)};
}

HVQuad HFHVRectToQuad(const HVRect& rect) {
  return {.topLeft = {rect.left, rect.top},
          .topRight = {rect.right, rect.top},
          .bottomLeft = {rect.left, rect.bottom},
          .bottomRight = {rect.right, rect.bottom}};
}

HSFixedQuad HFHVPageViewDeviceQuadToPage(HVPageView pageView, const HVQuad& quad) {
  // Each corner is mapped alone, so that a quad which stands turned on the page keeps its shape.
  const auto onPage = [pageView](const CHVPoint& corner) {
    HSFixedPoint point;
    HavrView::pointToPage(pageView, corner.x, corner.y, &point);
    return point;
  };
  return {.topLeft = onPage(quad.topLeft),
          .topRight = onPage(quad.topRight),
          .bottomLeft = onPage(quad.bottomLeft),
          .bottomRight = onPage(quad.bottomRight)};
}

HVRect HSFixedUserRectToHVDevRect(HVPageView pageView, const HSFixedRect& rect) {
  HSFixedMatrix toDevice;
  HavrView::pageToDeviceMatrix(pageView, &toDevice);
  HSFixedRect box;
  HavrSupport::transformRect(&box, &toDevice, &rect);
  HVRect device = HSFixedRectRoundToHVRect(box);
  std::swap(device.top, device.bottom);
  return device;
}
