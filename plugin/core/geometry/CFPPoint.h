// A point in user space, in double precision: v grows upwards.
//
// Annotation code turns the host's fixed-point values into these, computes, and turns them back.
// Operations that change a point return it.
#pragma once

#include "host/api/HostTypes.h"
#include "plugin/core/geometry/CFPMatrix.h"

struct CFPPoint {
  double h = 0, v = 0;

  static CFPPoint fromFixed(HSFixedPoint point);
  HSFixedPoint toFixedPoint() const;

  double distanceTo(const CFPPoint& other) const;
  bool isNear(const CFPPoint& other, double tolerance) const { return distanceTo(other) < tolerance; }

  CFPPoint& offset(double dh, double dv);
  CFPPoint& transform(const CFPMatrix& matrix);
  CFPPoint& quickRotate(int degrees);  // about the origin, counterclockwise; raises unless in quarter turns below 360
  // Moves the point onto the grid of the page, when the user wants points to snap to it.
  CFPPoint& maybeSnapToGrid(HVPageView pageView, int8_t direction = 0);

  friend bool operator==(const CFPPoint&, const CFPPoint&) = default;
};
