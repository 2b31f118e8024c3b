// A point on a page view, in whole pixels: y grows downwards.
//
// Mouse positions come in this form. Conversions are for the page view's current page, and raise for a
// null page view.
#pragma once

#include <cstdint>

#include "host/api/HostTypes.h"
#include "plugin/core/geometry/CFPPoint.h"

struct CHVPoint {
  int32_t x = 0, y = 0;

  constexpr CHVPoint() = default;
  constexpr CHVPoint(int32_t x, int32_t y) : x(x), y(y) {}
  CHVPoint(HVPageView pageView, const CFPPoint& point);

  CFPPoint toUserSpace(HVPageView pageView) const;
  // Moved onto the grid of the page, when the user wants points to snap to it.
  CFPPoint toUserSpace(HVPageView pageView, int8_t direction) const;

  friend bool operator==(const CHVPoint&, const CHVPoint&) = default;
};

// Whether the point is on the current page. False when there is none.
bool isPointOnPage(HVPageView pageView, int32_t x, int32_t y);
