/*
 * Measures the distance from a point to a quad: 0 for a point inside, else the distance to the
 * nearest of the four edges. The inside has to be tested first, since the edges alone would give a
 * point in the middle a distance above 0.
 */
#include "plugin/model/types/marks/DistanceToQuad.h"

#include <algorithm>

#include "plugin/appearance/geometry/FixedQuadVector.h"
#include "plugin/appearance/geometry/HFLineToPointDist.h"

HSFixed DistanceToQuad(const HSFixedQuad& quad, HSFixedPoint point) {
  if (HFFixedPointInQuad(quad, point)) return 0;
  return std::min({HFLineToPointDistFixed(quad.bottomLeft, quad.topLeft, point),
                   HFLineToPointDistFixed(quad.bottomLeft, quad.bottomRight, point),
                   HFLineToPointDistFixed(quad.bottomRight, quad.topRight, point),
                   HFLineToPointDistFixed(quad.topRight, quad.topLeft, point)});
}
