// Paths and shapes of CLayout, and how they are painted.
#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <numbers>

#include "host/api/HavrSupport.h"
#include "plugin/appearance/layout/CLayout.h"
#include "plugin/core/geometry/CFPPoint.h"
#include "plugin/core/geometry/CFPRect.h"
#include "plugin/core/geometry/HFFixedNumber.h"

namespace {

// Writes path operators into the content and keeps the current point, the start of the subpath and
// the bounding box in step with them. Shapes given in doubles are broken down into moves, lines
// and curves, which are turned into fixed numbers just before they are written; rectangles have an
// operator of their own. Curves and bulges start from the current point, so a move has to come
// first. A path is ended by one of the painting methods or by newPath, and paint picks the
// operator by the colours that are set.
HSFixed fixed(double value) { return HavrSupport::doubleToFixed(value); }
double number(HSFixed value) { return double(value) / kFixedOne; }

}  // namespace

// --- Lines and curves ------------------------------------------------------------------------------

void CLayout::goTo(HSFixedPoint point) {
  state_.point = point;
  updateBBox(point.h, point.v, true);
}

void CLayout::moveto(HSFixed x, HSFixed y) {
  addPoint(x, y);
  addOperator("m");
  goTo({x, y});
  // closePath goes back to this point, as the PDF operator does.
  state_.subpathStart = {x, y};
}

void CLayout::lineto(HSFixed x, HSFixed y) {
  addPoint(x, y);
  addOperator("l");
  goTo({x, y});
}

void CLayout::addCurve(std::initializer_list<HSFixedPoint> points, std::string_view name) {
  for (const HSFixedPoint point : points) {
    addPoint(point.h, point.v);
    // Control points count for the box too. A Bézier curve stays inside the hull of its points, so
    // the box surely holds it, though it may be larger than needed. The last point is the end of
    // the curve and stays as the current one.
    goTo(point);
  }
  addOperator(name);
}

void CLayout::curveto(HSFixedPoint control1, HSFixedPoint control2, HSFixedPoint to) {
  addCurve({control1, control2, to}, "c");
}
// With "v" the current point serves as the first control point; with "y" the end point serves as
// the second.
void CLayout::curvetoV(HSFixedPoint control2, HSFixedPoint to) { addCurve({control2, to}, "v"); }
void CLayout::curvetoY(HSFixedPoint control1, HSFixedPoint to) { addCurve({control1, to}, "y"); }

void CLayout::closePath() {
  addOperator("h");
  state_.point = state_.subpathStart;
}

void CLayout::newPath() { addOperator("n"); }
// Clipping takes effect only with the operator that ends the path, so a painting method or newPath
// has to follow.
void CLayout::clip() { addOperator("W"); }
void CLayout::eoclip() { addOperator("W*"); }

void CLayout::moveto(double x, double y) { moveto(fixed(x), fixed(y)); }
void CLayout::lineto(double x, double y) { lineto(fixed(x), fixed(y)); }
void CLayout::linetoEx(std::initializer_list<CFPPoint> points) {
  for (const CFPPoint& point : points) lineto(point.h, point.v);
}
void CLayout::curveto(HSFixed x1, HSFixed y1, HSFixed x2, HSFixed y2, HSFixed x3, HSFixed y3) {
  curveto({x1, y1}, {x2, y2}, {x3, y3});
}
void CLayout::curveto(double x1, double y1, double x2, double y2, double x3, double y3) {
  curveto(fixed(x1), fixed(y1), fixed(x2), fixed(y2), fixed(x3), fixed(y3));
}

// --- Rectangles and ellipses -------------------------------------------------------------------------

void CLayout::rect(const HSFixedRect& r) {
  // The sides may come in either order. With left 10 and right 4 the corner is at 4 and the width
  // is 6, so no negative size is written.
  const HSFixedPoint corner{std::min(r.left, r.right), std::min(r.bottom, r.top)};
  addPoint(corner.h, corner.v);
  addPoint(HFFixedDifference(std::max(r.left, r.right), corner.h),
           HFFixedDifference(std::max(r.bottom, r.top), corner.v));
  addOperator("re");
  updateBBox(r.left, r.bottom, true);
  updateBBox(r.right, r.top, true);
  state_.point = state_.subpathStart = corner;
}

void CLayout::rect(HSFixed x, HSFixed y, HSFixed width, HSFixed height) {
  rect({.left = x, .top = HFFixedSum(y, height), .right = HFFixedSum(x, width), .bottom = y});
}
void CLayout::rect(double x, double y, double width, double height) {
  rect({.left = fixed(x), .top = fixed(y + height), .right = fixed(x + width), .bottom = fixed(y)});
}

void CLayout::ellipse(double x, double y, double width, double height) {
  const double centerX = x + width / 2, centerY = y + height / 2, right = x + width, top = y + height;
  // For a width of 90 the radius is 45 and dx is 20, so a control point lies 25 from the end of
  // its curve. That is 0.556 of the radius, close to the 0.552 usual for a quarter of a circle.
  const double dx = width / 4.5, dy = height / 4.5;  // from the corners to the control points
  // Starts at the middle of the top and goes clockwise in four quarters, each ending where the
  // next begins.
  moveto(centerX, top);
  curveto(right - dx, top, right, top - dy, right, centerY);
  curveto(right, y + dy, right - dx, y, centerX, y);
  curveto(x + dx, y, x, y + dy, x, centerY);
  curveto(x, top - dy, x + dx, top, centerX, top);
  closePath();
}

void CLayout::ellipse(HSFixed x, HSFixed y, HSFixed width, HSFixed height) {
  ellipse(number(x), number(y), number(width), number(height));
}
void CLayout::ellipse(const HSFixedRect& rect) {
  const CFPRect box = CFPRect::fromFixed(rect).normalize();
  ellipse(box.left, box.bottom, box.width(), box.height());
}

void CLayout::roundRect(double x, double y, double width, double height, double radius) {
  const double largest = std::min(width, height) / 2;
  // A negative radius asks for the roundest corners. In a box of 100 by 40 the largest radius is
  // 20, so 30 is cut to 20, and the lines on the short sides shrink to nothing.
  const double r = radius < 0 ? largest : std::min(radius, largest);
  const double d = r / 2.25;  // from the corners to the control points
  const double right = x + width, top = y + height;
  moveto(right - r, top);
  curveto(right - d, top, right, top - d, right, top - r);
  lineto(right, y + r);
  curveto(right, y + d, right - d, y, right - r, y);
  lineto(x + r, y);
  curveto(x + d, y, x, y + d, x, y + r);
  lineto(x, top - r);
  curveto(x, top - d, x + d, top, x + r, top);
  closePath();
}

void CLayout::roundRect(HSFixed x, HSFixed y, HSFixed width, HSFixed height, HSFixed radius) {
  roundRect(number(x), number(y), number(width), number(height), number(radius));
}
void CLayout::roundRect(const HSFixedRect& rect, HSFixed radius) {
  const CFPRect box = CFPRect::fromFixed(rect).normalize();
  roundRect(box.left, box.bottom, box.width(), box.height(), number(radius));
}

// --- Arcs ------------------------------------------------------------------------------------------------

namespace {

constexpr double kTurn = 2 * std::numbers::pi;

// The way from the start to the end, at most two turns.
double sweepBetween(double start, double end) {
  // From 0 to -π/2 the way is 3π/2, and from 0 to 5π it is 3π: whole turns beyond the first are
  // dropped. Exactly one turn forward stays a full circle, but exactly one turn back gives 0.
  const double sweep = end - start, rest = std::fmod(sweep, kTurn);
  if (sweep > kTurn) return rest + kTurn;
  return sweep < 0 && rest < 0 ? rest + kTurn : std::max(sweep, 0.0);
}

// How many pieces of equal size the arc gets: each is an eighth of a turn at most.
int countPieces(double sweep) {
  // Doubling gives 2 pieces for a quarter turn and 8 for a full one. The small allowance in the
  // test keeps rounding from splitting an exact eighth once more.
  int count = 1;
  while (sweep / count > kTurn / 8 + 1e-9) count *= 2;
  return count;
}

}  // namespace

void CLayout::arcto(double x, double y, double radius, double start, double end, bool reverse, bool moveFirst) {
  // A NaN or an infinity in any of the five carries over into the sum, so one test covers them and
  // nothing is written, not even the move.
  if (!std::isfinite(x + y + radius + start + end)) return;
  const double sweep = sweepBetween(start, end);
  // Backwards the arc begins at start + sweep and not at the given end, because sweepBetween may
  // have changed the number of turns.
  const double from = reverse ? start + sweep : start, direction = reverse ? -1 : 1;
  // The distance is in radii: 1 is on the circle, and the control points lie a little outside it.
  const auto at = [&](double distance, double angle) {
    return CFPPoint{x + radius * distance * std::cos(angle), y + radius * distance * std::sin(angle)}.toFixedPoint();
  };
  if (moveFirst) moveto(at(1, from));
  if (sweep == 0) return;
  const int count = countPieces(sweep);
  const double step = direction * sweep / count;
  // The control points lie on the tangents at both ends.
  const double tangent = 4.0 / 3 * std::tan(std::abs(step) / 4);
  // The tangent stands at a right angle to the radius, so the control point is the far corner of a
  // right triangle with sides 1 and tangent. For an eighth of a turn the tangent is 0.265, the
  // distance 1.035 and the angle about 14.9 degrees.
  const double distance = std::hypot(1, tangent), angle = direction * std::atan(tangent);
  for (int i = 0; i < count; ++i) {
    // Worked out from i each time, so that rounding errors do not add up along the arc.
    const double begin = from + i * step, next = begin + step;
    curveto(at(distance, begin + angle), at(distance, next - angle), at(1, next));
  }
}

void CLayout::arc(double x, double y, double radius, double start, double end) {
  arcto(x, y, radius, start, end, false, true);
  // Closes with a straight line from the end of the arc to its start, not through the centre.
  closePath();
}

void CLayout::arcto(HSFixedPoint center, HSFixed radius, HSFixed start, HSFixed end, bool reverse, bool moveFirst) {
  arcto(number(center.h), number(center.v), number(radius), number(start), number(end), reverse, moveFirst);
}
void CLayout::arc(HSFixedPoint center, HSFixed radius, HSFixed start, HSFixed end) {
  arc(number(center.h), number(center.v), number(radius), number(start), number(end));
}

namespace {

struct BulgeControls {
  HSFixedPoint first, second;
};

// The arm is a share of the distance between the points, and the angle is in radians from the line
// between them. From 0,0 to 100,0 with arm 0.3 and angle π/4 the controls are about 21.2,21.2 and
// 78.8,21.2, mirrored about the middle. A positive angle bulges to the left of the way.
BulgeControls bulgeControls(HSFixedPoint from, HSFixedPoint to, double arm, double angle) {
  const double dx = number(to.h) - number(from.h), dy = number(to.v) - number(from.v);
  const double length = arm * std::hypot(dx, dy), direction = std::atan2(dy, dx);
  const auto reach = [length](HSFixedPoint start, double towards) {
    return CFPPoint::fromFixed(start).offset(length * std::cos(towards), length * std::sin(towards)).toFixedPoint();
  };
  return {reach(from, direction + angle), reach(to, direction + std::numbers::pi - angle)};
}

}  // namespace

void CLayout::bulgeto(HSFixedPoint to, double arm, double angle) {
  const auto [first, second] = bulgeControls(state_.point, to, arm, angle);
  curveto(first, second, to);
}

void CLayout::updateBulgeto(HSFixedPoint from, HSFixedPoint to, double arm, double angle) {
  const auto [first, second] = bulgeControls(from, to, arm, angle);
  // Takes the same points as bulgeto would draw with, so the box can be made to hold a bulge
  // without drawing it.
  for (const HSFixedPoint point : {first, second, to, from}) updateBBox(point.h, point.v, true);
}

// --- Painting ----------------------------------------------------------------------------------------------

// The operators that fill, stroke, and do both; empty ones are not wanted. Where there is no colour for
// either, the path still has to end.
void CLayout::paint(std::string_view fill, std::string_view stroke, std::string_view both, bool closes) {
  const bool fills = !fill.empty() && state_.fill.isReal(), strokes = !stroke.empty() && state_.stroke.isReal();
  // fillStroke without a real fill colour becomes "S", and without either colour "n".
  addOperator(fills && strokes ? both : fills ? fill : strokes ? stroke : "n");
  if (!strokes) return;
  // A line width counts only once something is really stroked with it.
  maxLineWidth_ = std::max(maxLineWidth_, state_.lineWidth);
  if (closes) state_.point = state_.subpathStart;
}

void CLayout::stroke() { paint("", "S", ""); }
void CLayout::fill() { paint("f", "", ""); }
void CLayout::fillStroke() { paint("f", "S", "B"); }
void CLayout::eofill() { paint("f*", "", ""); }
void CLayout::eofillStroke() { paint("f*", "S", "B*"); }
void CLayout::closePathStroke() { paint("", "s", "", true); }
// With no stroke colour this falls back to plain "f", which is enough because filling closes open
// subpaths by itself.
void CLayout::closePathFillStroke() { paint("f", "s", "b", true); }
void CLayout::closePathEOFillStroke() { paint("f*", "s", "b*", true); }
