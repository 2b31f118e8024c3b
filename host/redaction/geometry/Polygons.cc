/*
 * Cuts regions out of a polygon with Clipper, which calculates in whole numbers. Points are scaled
 * up by inUnits, cut with slightly grown regions as knives, and scaled back by inPoints. For the
 * non-zero rule the cut is repeated for each layer of winding, so that the pieces together wind as
 * the polygon did. The two tests at the end work on the unscaled points.
 */
#include "host/redaction/geometry/Polygons.h"

#include <algorithm>
#include <cmath>
#include <polyclipping/clipper.hpp>

#include "host/core/Refusal.h"

namespace viewer::content {
namespace {

namespace clipper = ClipperLib;

// The farthest number allowed becomes 1e17 units, which still fits in 64 bits.
constexpr double kUnitsOfPoint = 10'000, kFarthest = 1e13;

clipper::Path inUnits(const Polygon& polygon) {
  clipper::Path path;
  for (const Point point : polygon) {
    // Written as a negated "less than" so that NaN, for which every such comparison is false, is
    // refused too.
    if (!(std::abs(point.x) < kFarthest && std::abs(point.y) < kFarthest)) refuse("It has numbers that are too large.");
    path.emplace_back(std::llround(point.x * kUnitsOfPoint), std::llround(point.y * kUnitsOfPoint));
  }
  return path;
}

// Begins at its least point: where Clipper begins may depend on what it has cut away.
Polygon inPoints(const clipper::Path& path) {
  Polygon polygon;
  for (const clipper::IntPoint& point : path)
    polygon.push_back({double(point.X) / kUnitsOfPoint, double(point.Y) / kUnitsOfPoint});
  // Rotating changes only where the polygon begins, not which way it winds.
  std::ranges::rotate(polygon, std::ranges::min_element(polygon));
  return polygon;
}

clipper::Paths knivesOf(const SomeRegions& regions) {
  clipper::ClipperOffset growing;
  for (const Region* region : regions)
    growing.AddPath(inUnits(region->corners()), clipper::jtMiter, clipper::etClosedPolygon);
  clipper::Paths knives;
  // Grows by 0.005 × 10,000 = 50 units.
  growing.Execute(knives, kOverreach * kUnitsOfPoint);
  return knives;
}

}  // namespace

std::vector<Polygon> outside(const Polygon& polygon, const SomeRegions& regions, FillRule rule) {
  const clipper::Path whole = inUnits(polygon);
  const clipper::Paths knives = knivesOf(regions);
  std::vector<Polygon> rest;
  // Answers false when nothing is left. Each frame round the polygon takes one turn off its winding.
  const auto addRest = [&](clipper::PolyFillType filled, int frames) {
    clipper::Clipper cutter(filled == clipper::pftNegative ? clipper::ioReverseSolution : 0);
    if (!cutter.AddPath(whole, clipper::ptSubject, true)) return false;  // it has no area
    Quad frame = Box::around(polygon).grown(1).corners();
    // The frame has to wind against the side that is asked for: one clockwise frame turns a
    // winding of 2 into 1, which stays, and 1 into 0, which drops out.
    if (filled == clipper::pftPositive) std::ranges::reverse(frame);
    for (int i = 0; i < frames; ++i) cutter.AddPath(inUnits({frame.begin(), frame.end()}), clipper::ptSubject, true);
    cutter.AddPaths(knives, clipper::ptClip, true);
    clipper::Paths parts;
    if (!cutter.Execute(clipper::ctDifference, parts, filled, clipper::pftNonZero)) refuse("A drawing cannot be cut.");
    std::ranges::transform(parts, std::back_inserter(rest), inPoints);
    return !parts.empty();
  };
  constexpr int kMostTurns = 4;
  if (rule == FillRule::kEvenOdd) {
    addRest(clipper::pftEvenOdd, 0);
  } else {
    // A polygon that goes twice round anticlockwise gives its area at turns 0 and 1 and nothing at
    // 2, which ends the loop. The lobes of a figure of eight wind opposite ways, so each is found
    // on its own side.
    for (const clipper::PolyFillType side : {clipper::pftPositive, clipper::pftNegative})
      for (int turns = 0; turns < kMostTurns && addRest(side, turns);) ++turns;
  }
  std::ranges::sort(rest);
  return rest;
}

// Counts the sides that cross the height of the point to its right, upwards as +1 and downwards as
// -1. Each side includes its lower end but not its upper, so a corner at exactly that height is
// not counted twice.
int windingOf(const Polygon& polygon, Point point) {
  int winding = 0;
  for (size_t i = 0; i < polygon.size(); ++i) {
    const Point from = polygon[i], to = polygon[(i + 1) % polygon.size()];
    const double side = cross(to - from, point - from);
    if (from.y <= point.y && to.y > point.y && side > 0) ++winding;
    if (from.y > point.y && to.y <= point.y && side < 0) --winding;
  }
  return winding;
}

// Needs at least one point. The distance from the line is compared without dividing by its length,
// so points that all coincide pass as flat.
bool isFlat(const Polygon& polygon) {
  const auto [first, last] = std::ranges::minmax(polygon);
  const Point along = last - first;
  return std::ranges::all_of(polygon, [&, first = first](Point point) {
    return std::abs(cross(along, point - first)) <= 2 / kUnitsOfPoint * lengthOf(along);
  });
}

}  // namespace viewer::content
