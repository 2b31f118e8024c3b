// A rectangle in user space, in double precision: top is the larger number.
//
// Nothing here puts the sides in order unless it says so. Operations that change a rectangle return it.
#pragma once

#include "host/api/HostTypes.h"
#include "plugin/core/geometry/CFPPoint.h"

struct CFPRect {
  double bottom = 0, left = 0, right = 0, top = 0;

  static CFPRect fromFixed(const HSFixedRect& rect);
  HSFixedRect toFixedRect() const;
  HSFixedQuad toFixedQuad() const;

  double width() const;  // never negative
  double height() const;
  CFPPoint center() const { return {(left + right) / 2, (bottom + top) / 2}; }

  // The edges belong to the rectangle.
  bool contains(const CFPPoint& point) const;
  bool contains(const CFPRect& rect) const;
  bool pointLiesOnBottomSide(const CFPPoint& point, double tolerance) const;
  bool pointLiesOnTopSide(const CFPPoint& point, double tolerance) const;
  bool pointLiesOnLeftSide(const CFPPoint& point, double tolerance) const;
  bool pointLiesOnRightSide(const CFPPoint& point, double tolerance) const;

  // Moves a point outside to the nearest one inside. True when it moved.
  bool constrain(CFPPoint& point) const;
  // Pulls the end of a segment back along it into the rectangle. True when it moved; raises when the
  // segment begins outside.
  bool constrainRaySegment(const CFPPoint& start, CFPPoint& end) const;

  // False when they have no area in common; the result then has none.
  bool intersect(const CFPRect& other, CFPRect& result) const;
  CFPRect unionWith(const CFPRect& other) const;
  CFPRect diff(const CFPRect& outer) const;  // the margins by which to inset the outer one to get this one

  CFPRect& normalize();  // puts the sides in order
  CFPRect& offset(double dh, double dv);
  CFPRect& inset(const CFPRect& margins);
  CFPRect& inset(double dh, double dv) { return inset(CFPRect{dv, dh, dh, dv}); }
  CFPRect& outset(const CFPRect& margins);
  CFPRect& outset(double dh, double dv) { return inset(-dh, -dv); }
  CFPRect& expandToPoint(const CFPPoint& point);
  CFPRect& rotate(int degrees);  // as CFPPoint::quickRotate; the sides stay in order

  friend bool operator==(const CFPRect&, const CFPRect&) = default;
};
