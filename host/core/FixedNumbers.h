// Fixed-point numbers (16.16), their text, and matrices of them. Whatever is too large saturates.
#pragma once

#include <string>
#include <string_view>

#include "host/api/HostTypes.h"

namespace viewer {

HSFixed toFixed(double value);  // rounded to nearest
constexpr double toDouble(HSFixed value) { return value / 65536.0; }

// The one way in which numbers are written into PDF files: at most that many decimals, fewer when
// they say the same, and never a comma or an exponent.
std::string fixedText(HSFixed value, int digits = 4);
HSFixed fixedOfText(std::string_view text);

// Applies the second matrix first.
HSFixedMatrix concatenated(const HSFixedMatrix& first, const HSFixedMatrix& second);
HSFixedMatrix inverse(const HSFixedMatrix& matrix);  // the identity when there is none
HSFixedPoint transformed(const HSFixedMatrix& matrix, HSFixedPoint point);
HSFixedRect transformed(const HSFixedMatrix& matrix, const HSFixedRect& rect);  // the box round the four corners

}  // namespace viewer
