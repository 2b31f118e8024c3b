/*
 * Converts between PDF arrays, written left, bottom, right, top, and rectangles, which go left,
 * top, right, bottom, and puts rectangles in order or cuts them with one another.
 */
#include "host/pdf/objects/Rectangles.h"

#include <algorithm>

#include "host/core/FixedNumbers.h"
#include "host/pdf/objects/Numbers.h"

namespace viewer {

std::optional<HSFixedRect> rectOf(QPDFObjectHandle array) {
  if (!array.isArray() || array.getArrayNItems() != 4) return std::nullopt;
  HSFixed sides[4];
  for (int i = 0; i < 4; ++i) {
    QPDFObjectHandle side = array.getArrayItem(i);
    if (!side.isNumber()) return std::nullopt;
    sides[i] = toFixed(numberOf(side));
  }
  // [10 20 5 40] becomes 10, 40, 5, 20 here and, with its sides put in order, 5, 40, 10, 20.
  return normalised({sides[0], sides[3], sides[2], sides[1]});
}

QPDFObjectHandle arrayOf(const HSFixedRect& rect) {
  constexpr int kExactDigits = 5;
  QPDFObjectHandle array = QPDFObjectHandle::newArray();
  for (HSFixed side : {rect.left, rect.bottom, rect.right, rect.top})
    array.appendItem(QPDFObjectHandle::newReal(fixedText(side, kExactDigits)));
  return array;
}

HSFixedRect normalised(const HSFixedRect& rect) {
  return {std::min(rect.left, rect.right), std::max(rect.top, rect.bottom), std::max(rect.left, rect.right),
          std::min(rect.top, rect.bottom)};
}

// Rectangles that lie apart give left beyond right or bottom beyond top, which isEmpty() tells;
// normalised() would hide that.
HSFixedRect intersected(const HSFixedRect& a, const HSFixedRect& b) {
  return {std::max(a.left, b.left), std::min(a.top, b.top), std::min(a.right, b.right), std::max(a.bottom, b.bottom)};
}

}  // namespace viewer
