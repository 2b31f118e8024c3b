// Rectangles in PDF files: arrays of four numbers, two opposite corners in any order.
#pragma once

#include <optional>
#include <qpdf/QPDFObjectHandle.hh>

#include "host/api/HostTypes.h"

namespace viewer {

// Answers a normalised rectangle; none when the object is anything but four numbers.
std::optional<HSFixedRect> rectOf(QPDFObjectHandle array);
// The array reads back with the same numbers. For arrays of which there are many, NumberArrays.h has another function.
QPDFObjectHandle arrayOf(const HSFixedRect& rect);

HSFixedRect normalised(const HSFixedRect& rect);
inline bool isEmpty(const HSFixedRect& rect) { return rect.left >= rect.right || rect.bottom >= rect.top; }
HSFixedRect intersected(const HSFixedRect& a, const HSFixedRect& b);

// True when the number may have been larger, so that the rectangle lies further out than fixed-point numbers reach.
constexpr bool isSaturated(HSFixed number) { return number == INT32_MAX || number == INT32_MIN; }
constexpr bool isSaturated(const HSFixedRect& rect) {
  return isSaturated(rect.left) || isSaturated(rect.right) || isSaturated(rect.bottom) || isSaturated(rect.top);
}

}  // namespace viewer
