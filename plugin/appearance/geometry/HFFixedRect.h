// Rectangles in user space as PDF files and the host have them: top is the larger number.
#pragma once

#include "host/api/HostTypes.h"

// Mind the order of the parameters: it is not that of the fields.
constexpr HSFixedRect HFFixedRectSet(HSFixed left, HSFixed bottom, HSFixed right, HSFixed top) {
  return {.left = left, .top = top, .right = right, .bottom = bottom};
}

void HFFixedRectInset(HSFixedRect& rect, HSFixed dx, HSFixed dy);
void HFFixedRectOffset(HSFixedRect& rect, HSFixed dx, HSFixed dy);
void HFFixedRectDelta(HSFixedRect& rect, const HSFixedRect& delta);  // adds side by side

// Lines and points are not empty, and rectangles that only touch do intersect.
bool HFFixedRectEmpty(const HSFixedRect& rect);
bool HFFixedRectIntersect(HSFixedRect& result, const HSFixedRect& a, const HSFixedRect& b);
bool HFFixedPointInRect(const HSFixedRect& rect, HSFixedPoint point);  // the edges belong to it
// Moves the rectangle into the bounds. False when it is too large: then it lies at their upper left.
bool HFFixedRectContain(HSFixedRect& rect, const HSFixedRect& bounds);

HSFixedRect HSFixedRectUpright(const HSFixedRect& rect);              // with its sides in order
HSFixedRect HFFixedRectRotate(const HSFixedRect& rect, int degrees);  // the box round it, turned about the origin
HSFixedPoint HFFixedRectGetMidPoint(const HSFixedRect& rect);
HSFixedQuad HFFixedRectToFixedQuad(const HSFixedRect& rect);
