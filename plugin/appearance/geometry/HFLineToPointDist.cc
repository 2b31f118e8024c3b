/*
 * Finds the nearest point of a segment by projection in doubles, then measures from there. The two
 * fixed-point functions differ in where they round: HFLineToPointDistFixed converts the finished
 * distance, while the fast one rounds the nearest point first and measures from that.
 */
#include "plugin/appearance/geometry/HFLineToPointDist.h"

#include <algorithm>

#include "host/api/HavrSupport.h"
#include "plugin/core/geometry/HFFixedNumber.h"

namespace {

CFPPoint nearestPoint(const CFPPoint& start, const CFPPoint& end, const CFPPoint& point) {
  const double dh = end.h - start.h, dv = end.v - start.v, lengthSquared = dh * dh + dv * dv;
  // A segment without length has no direction, and the division below would be by zero.
  if (lengthSquared <= 1e-30) return start;
  // The share of the way from start to end, held between 0 and 1 so that the result stays on the
  // segment. From (0, 0) to (10, 0), the point (14, 3) gives 1.4, cut to 1: the nearest point is
  // (10, 0), the distance 5.
  const double part = std::clamp(((point.h - start.h) * dh + (point.v - start.v) * dv) / lengthSquared, 0.0, 1.0);
  return {start.h + part * dh, start.v + part * dv};
}

HSFixedPoint nearestPoint(HSFixedPoint start, HSFixedPoint end, HSFixedPoint point) {
  return nearestPoint(CFPPoint::fromFixed(start), CFPPoint::fromFixed(end), CFPPoint::fromFixed(point)).toFixedPoint();
}

}  // namespace

double HFLineToPointDist(const CFPPoint& start, const CFPPoint& end, const CFPPoint& point, CFPPoint* nearest) {
  const CFPPoint found = nearestPoint(start, end, point);
  if (nearest) *nearest = found;
  return found.distanceTo(point);
}

HSFixed HFLineToPointDistFixed(HSFixedPoint start, HSFixedPoint end, HSFixedPoint point, HSFixedPoint* nearest) {
  CFPPoint found;
  const double distance =
      HFLineToPointDist(CFPPoint::fromFixed(start), CFPPoint::fromFixed(end), CFPPoint::fromFixed(point), &found);
  if (nearest) *nearest = found.toFixedPoint();
  return HavrSupport::doubleToFixed(distance);
}

HSFixed HFFastLineToPointDistFixedEx(HSFixedPoint start, HSFixedPoint end, HSFixedPoint point, HSFixedPoint* nearest) {
  const HSFixedPoint found = nearestPoint(start, end, point);
  if (nearest) *nearest = found;
  return HFFastFixedHypot(HFFixedDifference(point.h, found.h), HFFixedDifference(point.v, found.v));
}
