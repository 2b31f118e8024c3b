/*
 * Computes with points in doubles and goes through the host's fixed-point form only to convert and
 * to snap. The methods that change a point build the new one in full before they assign it, so
 * their formulas read the old h and v, and they return the point so that calls can be chained.
 */
#include "plugin/core/geometry/CFPPoint.h"

#include <cmath>

#include "host/api/HavrSupport.h"
#include "host/api/HavrView.h"
#include "plugin/core/HostExceptions.h"

CFPPoint CFPPoint::fromFixed(HSFixedPoint point) {
  return {HavrSupport::fixedToDouble(point.h), HavrSupport::fixedToDouble(point.v)};
}

HSFixedPoint CFPPoint::toFixedPoint() const { return {HavrSupport::doubleToFixed(h), HavrSupport::doubleToFixed(v)}; }

double CFPPoint::distanceTo(const CFPPoint& other) const { return std::hypot(other.h - h, other.v - v); }

CFPPoint& CFPPoint::offset(double dh, double dv) { return *this = {h + dh, v + dv}; }

CFPPoint& CFPPoint::transform(const CFPMatrix& m) {
  // A matrix that fits something into an empty box scales by infinity: zero stays zero.
  const auto product = [](double factor, double coordinate) {
    return factor == 0 || coordinate == 0 ? 0 : factor * coordinate;
  };
  return *this = {m.h + (product(m.a, h) + product(m.c, v)), m.v + (product(m.b, h) + product(m.d, v))};
}

CFPPoint& CFPPoint::quickRotate(int degrees) {
  switch (degrees) {
    case 0:
      return *this;
    case 90:
      // (1, 2) goes to (-2, 1).
      return *this = {-v, h};
    case 180:
      return *this = {-h, -v};
    case 270:
      return *this = {v, -h};
    default:
      raiseHostError(kErrorBadState);
  }
}

// The trip through fixed point happens only when snapping is on; otherwise the doubles keep their
// full precision. A null view raises even when it is off.
CFPPoint& CFPPoint::maybeSnapToGrid(HVPageView pageView, int8_t direction) {
  if (!pageView) raiseHostError(kErrorBadParameter);
  if (!HavrView::booleanPreference("Originals", "SnapToGrid", false)) return *this;
  HSFixedPoint point = toFixedPoint();
  HavrView::snapToGrid(pageView, &point, direction);
  return *this = fromFixed(point);
}
