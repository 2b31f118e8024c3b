/*
 * Converts through the host, and works out quotients and lengths of raw fixed-point values in
 * types wider than 32 bits.
 */
#include "plugin/core/geometry/HFFixedNumber.h"

#include <cmath>
#include <cstdlib>

#include "host/api/HavrSupport.h"

double toDouble(HSFixed value) { return HavrSupport::fixedToDouble(value); }
HSFixed toFixed(double value) { return HavrSupport::doubleToFixed(value); }

HSFixed HFFixedMulDiv(HSFixed a, HSFixed b, HSFixed c) {
  if (c == 0) return HavrSupport::divideFixed(HavrSupport::multiplyFixed(a, b), 0);
  // a b / c of raw values is raw as well; dividing by kFixedOne gives the real number that
  // doubleToFixed takes.
  return HavrSupport::doubleToFixed(double(a) * b / c / kFixedOne);
}

HSFixed HFFixedHypot(HSFixed a, HSFixed b) { return HavrSupport::doubleToFixed(std::hypot(a, b) / kFixedOne); }

HSFixed HFFastFixedHypot(HSFixed a, HSFixed b) {
  const int64_t x = std::abs(int64_t{a}), y = std::abs(int64_t{b});
  // 300 and 400 give 700 - 150 = 550, where the exact length is 500.
  return HFFixedSaturate(x + y - std::min(x, y) / 2);
}
