// Rectangles of a page view, in whole pixels: top is the smaller number.
//
// A selected rectangle has four handles: squares of 6 x 6 inside its corners, numbered from 1 in the
// order top left, top right, bottom right, bottom left.
#pragma once

#include <array>
#include <cstdint>

#include "host/api/HostTypes.h"
#include "plugin/viewer/CHVPoint.h"

void HVRectInset(HVRect& rect, int32_t dx, int32_t dy);
void HVRectOffset(HVRect& rect, int32_t dx, int32_t dy);
HVRect HVRectUnion(const HVRect& a, const HVRect& b);
// False when they have no area in common. What comes out then is empty and lies in b.
bool HVRectIntersect(const HVRect& a, const HVRect& b, HVRect* common = nullptr);
void HFHVRectSanitize(HVRect& rect);  // puts the sides in order

constexpr bool PointInHVRect(int32_t x, int32_t y, const HVRect& r) {  // right and bottom edge do not belong to it
  return r.left <= x && x < r.right && r.top <= y && y < r.bottom;
}
constexpr bool RectInHVRect(const HVRect& inner, const HVRect& outer) {
  return outer.left <= inner.left && inner.right <= outer.right && outer.top <= inner.top &&
         inner.bottom <= outer.bottom;
}

std::array<HVRect, 4> HVRectGetHandles(const HVRect& rect);
// The number of the handle, 0 for none. Handles answer one pixel farther to the right and below.
int HFHVRectHitAHandle(const HVRect& rect, int32_t x, int32_t y);

// --- To and from fixed-point numbers -------------------------------------------------------------
HSFixed HVUnitsToFixed(int32_t units);    // what is too large becomes the largest number
int32_t HVUnitsFromFixed(HSFixed value);  // halves go up
HSFixedRect HVRectToFixedRect(const HVRect& rect);
HSFixedRect HVRectToFixedRectWithFlip(const HVRect& rect);  // top becomes the larger number
HVRect HSFixedRectRoundToHVRect(const HSFixedRect& rect);

// --- To and from a page --------------------------------------------------------------------------
struct HVQuad {
  CHVPoint topLeft, topRight, bottomLeft, bottomRight;
};
HVQuad HFHVRectToQuad(const HVRect& rect);
HSFixedQuad HFHVPageViewDeviceQuadToPage(HVPageView pageView, const HVQuad& quad);
HVRect HSFixedUserRectToHVDevRect(HVPageView pageView, const HSFixedRect& rect);
