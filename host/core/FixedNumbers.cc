/*
 * Calculates with numbers that have 16 binary places, and turns them into text and back. Products
 * are summed in 128 bits and rounded once at the end, by narrowed; quotients and inverses go
 * through double and toFixed. Both ways round halves away from zero and stop at the largest or
 * smallest value instead of wrapping. The matrix functions build on these, and provideFixedNumbers
 * puts them into the table for plug-ins.
 */
#include "host/core/FixedNumbers.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstdio>
#include <limits>

#include "host/api/HavrSupport.h"
#include "host/core/HostStart.h"

namespace viewer {
namespace {

constexpr HSFixed kLargest = std::numeric_limits<HSFixed>::max();
constexpr HSFixed kSmallest = std::numeric_limits<HSFixed>::min();

__extension__ using Wide = __int128;  // sums of products of two fixed numbers

// Goes from 32 binary places to 16; halves go away from zero, so that a mirrored shape stays mirrored.
HSFixed narrowed(Wide value) {
  // The magnitude is rounded and the sign put back after: 0x8000 gives 1 and -0x8000 gives -1,
  // where adding and shifting the negative value directly would give 0.
  const Wide magnitude = ((value < 0 ? -value : value) + 0x8000) >> 16;
  return HSFixed(std::clamp<Wide>(value < 0 ? -magnitude : magnitude, kSmallest, kLargest));
}

HSFixed multiply(HSFixed a, HSFixed b) { return narrowed(Wide(a) * b); }

HSFixed divide(HSFixed a, HSFixed b) {
  // Division by zero answers the limit on the side of the dividend's sign; 0 / 0 gives the largest
  // value.
  if (b == 0) return a < 0 ? kSmallest : kLargest;
  // The scale cancels out in the quotient: 3.0 / 2.0 is 196608 / 131072 = 1.5, which toFixed
  // scales again.
  return toFixed(double(a) / b);
}

HSFixed sumOfProducts(HSFixed a, HSFixed b, HSFixed c, HSFixed d, HSFixed offset = 0) {
  // A product has 32 binary places, so the offset is brought to as many before it is added.
  return narrowed(Wide(a) * b + Wide(c) * d + Wide(offset) * kFixedOne);
}

constexpr int kMostDigits = 9;
constexpr uint64_t kPowersOfTen[kMostDigits + 1] = {1,      10,      100,      1000,      10000,
                                                    100000, 1000000, 10000000, 100000000, 1000000000};

struct Decimal {
  uint32_t whole;
  uint64_t decimals;  // as a number of the given digits
  int digits;
};

Decimal rounded(uint32_t magnitude, int digits) {
  const uint64_t scale = kPowersOfTen[digits];
  // The fraction is scaled to the digits and rounded. Even with 9 digits the product stays far
  // below the limit of 64 bits.
  const uint64_t decimals = ((magnitude & 0xFFFF) * scale + 0x8000) >> 16;
  // Rounding may fill up the fraction: 0.5 with no digits gives 1 of 1, which is carried into the
  // whole part.
  return decimals == scale ? Decimal{(magnitude >> 16) + 1, 0, digits} : Decimal{magnitude >> 16, decimals, digits};
}

// Tells whether the decimal, rounded to 16 binary places, is the very number it was made from.
bool readsBackAs(const Decimal& decimal, uint32_t magnitude) {
  const uint64_t scale = kPowersOfTen[decimal.digits];
  return (uint64_t(decimal.whole) << 16) + ((decimal.decimals << 16) + scale / 2) / scale == magnitude;
}

}  // namespace

HSFixed toFixed(double value) {
  if (std::isnan(value)) return 0;
  // Limited before the cast, because casting a double outside the range of HSFixed is undefined.
  return HSFixed(std::clamp(std::round(value * kFixedOne), double(kSmallest), double(kLargest)));
}

std::string fixedText(HSFixed value, int digits) {
  digits = std::clamp(digits, 0, kMostDigits);
  // Negated without a sign, since the smallest value has no positive counterpart in HSFixed.
  const uint32_t magnitude = value < 0 ? 0u - uint32_t(value) : uint32_t(value);
  Decimal decimal = rounded(magnitude, 0);
  // Takes the fewest digits that still read back exactly, up to the limit given. 6554 fails as
  // "0", but ".1" reads back as 65541 / 10 = 6554, so the text is "0.1".
  for (int count = 1; count <= digits && !readsBackAs(decimal, magnitude); ++count) decimal = rounded(magnitude, count);
  // When the limit ends the search, the last digit may be a zero: 19654 with two digits gives 0.30
  // and is written as "0.3".
  while (decimal.digits > 0 && decimal.decimals % 10 == 0) {
    decimal.decimals /= 10;
    --decimal.digits;
  }

  char text[40];
  char* end = text;
  // A negative number that rounds to nothing is written "0", without a sign.
  if (value < 0 && (decimal.whole || decimal.decimals)) *end++ = '-';
  end = std::to_chars(end, std::end(text), decimal.whole).ptr;
  if (decimal.digits > 0) {
    *end++ = '.';
    // Goes by place and not by value, so that leading zeros stay: 5 with two digits becomes "05".
    for (int place = decimal.digits - 1; place >= 0; --place)
      *end++ = char('0' + decimal.decimals / kPowersOfTen[place] % 10);
  }
  return {text, end};
}

HSFixed fixedOfText(std::string_view text) {
  const size_t start = text.find_first_not_of(" \t\r\n");
  if (start == text.npos) return 0;
  text.remove_prefix(start);
  // from_chars does not accept a plus sign.
  if (text[0] == '+') text.remove_prefix(1);
  double value = 0;
  const auto result = std::from_chars(text.data(), text.data() + text.size(), value);
  if (result.ec == std::errc::result_out_of_range) return text[0] == '-' ? kSmallest : kLargest;
  // What follows the number is ignored, so "12pt" gives 12; text without a number leaves the value
  // at 0.
  return toFixed(value);
}

// The result applies "second" to a point first and "first" after it. Swapping the arguments gives
// another matrix in general.
HSFixedMatrix concatenated(const HSFixedMatrix& first, const HSFixedMatrix& second) {
  return {sumOfProducts(second.a, first.a, second.b, first.c),
          sumOfProducts(second.a, first.b, second.b, first.d),
          sumOfProducts(second.c, first.a, second.d, first.c),
          sumOfProducts(second.c, first.b, second.d, first.d),
          sumOfProducts(second.h, first.a, second.v, first.c, first.h),
          sumOfProducts(second.h, first.b, second.v, first.d, first.v)};
}

HSFixedMatrix inverse(const HSFixedMatrix& matrix) {
  // Doubles keep the determinant of a small scale: for 0.01 it is 0.0001, which is less than 7
  // units of a fixed number.
  const double a = toDouble(matrix.a), b = toDouble(matrix.b), c = toDouble(matrix.c), d = toDouble(matrix.d);
  const double h = toDouble(matrix.h), v = toDouble(matrix.v);
  const double determinant = a * d - b * c;
  // Such a matrix flattens the plane and has no inverse; this is not raised as an error.
  if (determinant == 0) return {};
  return {toFixed(d / determinant),
          toFixed(-b / determinant),
          toFixed(-c / determinant),
          toFixed(a / determinant),
          toFixed((c * v - d * h) / determinant),
          toFixed((b * h - a * v) / determinant)};
}

HSFixedPoint transformed(const HSFixedMatrix& matrix, HSFixedPoint point) {
  return {sumOfProducts(matrix.a, point.h, matrix.c, point.v, matrix.h),
          sumOfProducts(matrix.b, point.h, matrix.d, point.v, matrix.v)};
}

HSFixedRect transformed(const HSFixedMatrix& matrix, const HSFixedRect& rect) {
  // All four corners are needed, since a turn changes which of them lies outermost. Turned by a
  // quarter, the box from (0, 0) to (2, 1) reaches from (-1, 0) to (0, 2).
  const HSFixedPoint corners[] = {transformed(matrix, HSFixedPoint{rect.left, rect.top}),
                                  transformed(matrix, HSFixedPoint{rect.right, rect.top}),
                                  transformed(matrix, HSFixedPoint{rect.left, rect.bottom}),
                                  transformed(matrix, HSFixedPoint{rect.right, rect.bottom})};
  HSFixedRect box{corners[0].h, corners[0].v, corners[0].h, corners[0].v};
  for (const HSFixedPoint& corner : corners) {
    box.left = std::min(box.left, corner.h);
    box.right = std::max(box.right, corner.h);
    box.bottom = std::min(box.bottom, corner.v);
    box.top = std::max(box.top, corner.v);
  }
  return box;
}

void provideFixedNumbers() {
  HostTable& table = *gHavrSupportHFT;
  table.provide<HavrSupport::multiplyFixed, &multiply>();
  table.provide<HavrSupport::divideFixed, &divide>();
  table.provide<HavrSupport::fixedToText, [](HSFixed value, char* buffer, int32_t size, int32_t digits) {
    if (buffer && 0 < size) std::snprintf(buffer, size_t(size), "%s", fixedText(value, digits).c_str());
  }>();
  table.provide<HavrSupport::textToFixed, [](const char* text) { return text ? fixedOfText(text) : 0; }>();
  // The result is complete before it is stored, so it may be the same object as one of the
  // operands. The same holds for the three below.
  table.provide<HavrSupport::concatMatrices,
                [](HSFixedMatrix* result, const HSFixedMatrix* first, const HSFixedMatrix* second) {
                  *result = concatenated(*first, *second);
                }>();
  table.provide<HavrSupport::invertMatrix,
                [](HSFixedMatrix* result, const HSFixedMatrix* matrix) { *result = inverse(*matrix); }>();
  table.provide<HavrSupport::transformPoint,
                [](HSFixedPoint* result, const HSFixedMatrix* matrix, const HSFixedPoint* point) {
                  *result = transformed(*matrix, *point);
                }>();
  table.provide<HavrSupport::transformRect, [](HSFixedRect* result, const HSFixedMatrix* matrix,
                                               const HSFixedRect* rect) { *result = transformed(*matrix, *rect); }>();
  table.provide<HavrSupport::fixedToFloat, [](HSFixed value) { return float(toDouble(value)); }>();
  table.provide<HavrSupport::fixedToDouble, [](HSFixed value) { return toDouble(value); }>();
  table.provide<HavrSupport::doubleToFixed, &toFixed>();
}

}  // namespace viewer
