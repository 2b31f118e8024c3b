// Rectangles in PDF files: arrays of four numbers, two opposite corners in any order.
#pragma once

#include <optional>
#include <qpdf/QPDFObjectHandle.hh>

#include "host/api/HostTypes.h"

namespace viewer {

// Normalised; none when the object is anything but four numbers.
std::optional<HSFixedRect> rectOf(QPDFObjectHandle array);
// Reads back with the same numbers. For those that there are many of, NumberArrays.h has another.
QPDFObjectHandle arrayOf(const HSFixedRect& rect);

HSFixedRect normalised(const HSFixedRect& rect);
inline bool isEmpty(const HSFixedRect& rect) { return rect.left >= rect.right || rect.bottom >= rect.top; }
HSFixedRect intersected(const HSFixedRect& a, const HSFixedRect& b);

}  // namespace viewer
