// Arithmetic with fixed-point numbers that come from files: whatever grows too large saturates.
// Products, quotients and conversions are the host's (HavrSupport).
#pragma once

#include <algorithm>
#include <cstdint>

#include "host/api/HostTypes.h"

constexpr HSFixed HFFixedSaturate(int64_t value) { return HSFixed(std::clamp<int64_t>(value, INT32_MIN, INT32_MAX)); }
constexpr HSFixed HFFixedSum(HSFixed a, HSFixed b) { return HFFixedSaturate(int64_t{a} + b); }
constexpr HSFixed HFFixedDifference(HSFixed a, HSFixed b) { return HFFixedSaturate(int64_t{a} - b); }
constexpr HSFixed HFFixedMean(HSFixed a, HSFixed b) { return HSFixed((int64_t{a} + b) / 2); }

double toDouble(HSFixed value);
HSFixed toFixed(double value);

HSFixed HFFixedMulDiv(HSFixed a, HSFixed b, HSFixed c);  // a b / c; saturates for c = 0
HSFixed HFFixedHypot(HSFixed a, HSFixed b);
// A quick estimate: never too small, and at most an eighth too large.
HSFixed HFFastFixedHypot(HSFixed a, HSFixed b);
