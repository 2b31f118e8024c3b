// Takes regions out of polygons, by Clipper.
#pragma once

#include <vector>

#include "host/redaction/geometry/Regions.h"

namespace viewer::content {

// Cuts are made so far outside a region that no rounding brings a point back into it.
inline constexpr double kOverreach = 0.005;

enum class FillRule { kNonZero, kEvenOdd };

// Answers what is left of the polygon. The parts wind the way that it did, so that they can stand for it among other
// polygons of one path.
std::vector<Polygon> outside(const Polygon& polygon, const SomeRegions& regions, FillRule rule = FillRule::kEvenOdd);

// Answers how often the polygon goes round the point, anticlockwise.
int windingOf(const Polygon& polygon, Point point);
// True when all its points lie on one line.
bool isFlat(const Polygon& polygon);

}  // namespace viewer::content
