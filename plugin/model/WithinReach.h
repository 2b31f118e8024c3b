// Fixed-point numbers reach 32,767 points out from the origin of a page. Nobody can tell where an annotation further
// out lies: its place must not be written, and whoever wants to change it gets kErrorOutOfReach.
#pragma once

#include "host/api/PDModel.h"
#include "host/api/viewer/LongDrawings.h"

constexpr bool IsWithinReach(HSFixed number) { return number != INT32_MAX && number != INT32_MIN; }
constexpr bool IsWithinReach(const HSFixedRect& rect) {
  return IsWithinReach(rect.left) && IsWithinReach(rect.right) && IsWithinReach(rect.bottom) && IsWithinReach(rect.top);
}

inline bool IsWithinReach(PDAnnot annot) {
  HSFixedRect rect;
  PDModel::annotationRect(annot, &rect);
  return IsWithinReach(rect);
}
