// Real numbers to whole ones. What does not fit becomes the nearest number that does; no number becomes 0.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <limits>

namespace detail {
inline int32_t saturated(double whole) {
  using Limits = std::numeric_limits<int32_t>;
  return std::isnan(whole) ? 0 : int32_t(std::clamp<double>(whole, Limits::min(), Limits::max()));
}
}  // namespace detail

inline int32_t miFloor(double number) { return detail::saturated(std::floor(number)); }
inline int32_t miCeil(double number) { return detail::saturated(std::ceil(number)); }
// Rounds to the nearest whole number; halves go toward zero.
inline int32_t miRoundToInt(double number) {
  return detail::saturated(number > 0 ? std::ceil(number - 0.5) : std::floor(number + 0.5));
}
