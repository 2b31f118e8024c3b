// A rectangle on a page view that converts to the page and back. Everything else that there is to do
// with it stands in HVRect.h.
#pragma once

#include <cstdint>
#include <cstdlib>

#include "host/api/HostTypes.h"
#include "plugin/core/geometry/CFPRect.h"

struct CHVRect : HVRect {
  constexpr CHVRect() = default;
  constexpr CHVRect(const HVRect& rect) : HVRect(rect) {}
  // Mind the order of the parameters: it is not that of the fields.
  constexpr CHVRect(int32_t bottom, int32_t left, int32_t right, int32_t top) : HVRect{left, top, right, bottom} {}
  CHVRect(HVPageView pageView, const CFPRect& rect);  // both conversions raise for a null page view

  CFPRect toUserSpace(HVPageView pageView) const;

  int32_t width() const { return std::abs(right - left); }
  int32_t height() const { return std::abs(bottom - top); }
};
