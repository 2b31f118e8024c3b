/*
 * Holds the regions as convex polygons, wound anticlockwise, each side with a normal that points
 * inwards. Region answers geometric questions about one of them: whether it holds a point, meets a
 * shape or crosses a line. Regions narrows its collection by boxes first and by exact shape after,
 * then either notes what was met (take) or tests whether a shape is wholly hidden (cover).
 * Comparisons allow for the rounding of fixed numbers.
 */
#include "host/redaction/geometry/Regions.h"

#include <algorithm>
#include <cmath>

#include "host/core/FixedNumbers.h"
#include "host/redaction/geometry/Polygons.h"

namespace viewer::content {
namespace {

// Marks come in 16.16 numbers: what was meant to touch one may reach so far into it.
constexpr double kRounding = 1e-4;

// Builds the lower half of the hull from the sorted points, then the upper half from the same
// points reversed. Points that coincide or lie along a side are dropped, so points on one line
// leave fewer than three corners.
Polygon hullOf(Polygon points) {
  std::ranges::sort(points);
  Polygon hull;
  for (int half = 0; half < 2; ++half) {
    const size_t start = hull.size();
    for (const Point point : points) {
      // Counting from start keeps the second half from taking away corners of the first.
      while (hull.size() >= start + 2 && cross(hull.back() - hull[hull.size() - 2], point - hull.back()) <= 0)
        hull.pop_back();
      hull.push_back(point);
    }
    // The last point of each half is the first of the other.
    hull.pop_back();
    std::ranges::reverse(points);
  }
  return hull;
}

// The direction must have length 1 if the answers are to be compared with kRounding, which is in
// points.
std::pair<double, double> extentOf(std::span<const Point> points, Point direction) {
  double least = Box::kFar, most = -Box::kFar;
  for (const Point point : points) {
    least = std::min(least, dot(point, direction));
    most = std::max(most, dot(point, direction));
  }
  return {least, most};
}

// Must stay below 32,768, where 16.16 numbers end.
constexpr double kFar = 30'000;

std::optional<Region> regionOf(const Box& box) {
  HSFixedQuad quad;
  HSFixedPoint* const points[] = {&quad.bottomLeft, &quad.bottomRight, &quad.topRight, &quad.topLeft};
  for (size_t i = 0; i < std::size(points); ++i)
    *points[i] = {toFixed(box.corners()[i].x), toFixed(box.corners()[i].y)};
  return Region::of(quad, 0);
}

// For an anticlockwise polygon, left of a side is inside. The vector must not be zero, since its
// length divides.
Point leftOf(Point vector) { return 1 / lengthOf(vector) * Point{-vector.y, vector.x}; }

}  // namespace

// The corners may come in any order, as the hull sorts them out. A quad without area gives no
// region.
std::optional<Region> Region::of(const HSFixedQuad& quad, int32_t number) {
  Polygon points;
  for (const HSFixedPoint point : {quad.topLeft, quad.topRight, quad.bottomLeft, quad.bottomRight})
    points.push_back({toDouble(point.h), toDouble(point.v)});
  Polygon hull = hullOf(std::move(points));
  if (hull.size() < 3) return std::nullopt;
  return Region(std::move(hull), number);
}

Region::Region(Polygon corners, int32_t number)
    : corners_(std::move(corners)), box_(Box::around(corners_)), number_(number) {
  // Entry i belongs to the side from corner i to the next one; the other methods count sides the
  // same way.
  for (size_t i = 0; i < corners_.size(); ++i)
    inwards_.push_back(leftOf(corners_[(i + 1) % corners_.size()] - corners_[i]));
}

Point Region::middle() const {
  Point sum;
  for (const Point corner : corners_) sum = sum + corner;
  return 1.0 / double(corners_.size()) * sum;
}

// A positive margin widens the region. Without one, a point on the edge is outside, and so is one
// that lies no deeper than kRounding.
bool Region::contains(Point point, double margin) const {
  for (size_t side = 0; side < corners_.size(); ++side)
    if (depthOf(point, side) + margin <= kRounding) return false;
  return true;
}

// Two convex shapes are apart when they are so across one of their sides.
bool Region::meets(const Quad& convex) const {
  const auto areApart = [&](Point direction) {
    const auto [least, most] = extentOf(convex, direction);
    const auto [ownLeast, ownMost] = extentOf(corners_, direction);
    return most <= ownLeast + kRounding || least >= ownMost - kRounding;
  };
  if (std::ranges::any_of(inwards_, areApart)) return false;
  // The sides of the other shape must be tried too, since the gap may show only across one of
  // them. Sides without length are passed over, as they have no direction.
  for (size_t i = 0; i < convex.size(); ++i)
    if (const Point side = convex[(i + 1) % convex.size()] - convex[i]; side != Point() && areApart(leftOf(side)))
      return false;
  return true;
}

// Answers which part of the line lies inside, as fractions of its length. In a square from 0 to
// 10, the line from (-5, 5) to (5, 5) gives about 0.5 to 1.
std::optional<std::pair<double, double>> Region::stretchOf(Point from, Point to, double margin) const {
  double begin = 0, end = 1;
  for (size_t side = 0; side < corners_.size(); ++side) {
    const double first = depthOf(from, side) + margin - kRounding, last = depthOf(to, side) + margin - kRounding;
    if (first <= 0 && last <= 0) return std::nullopt;
    // The divisor cannot be zero here or below: one end is negative and the other, after the test
    // above, positive.
    if (first < 0) begin = std::max(begin, first / (first - last));
    if (last < 0) end = std::min(end, first / (first - last));
  }
  return begin < end ? std::optional(std::pair(begin, end)) : std::nullopt;
}

Region Region::inner(double edge) const {
  Polygon corners = corners_;
  for (size_t i = 0, count = corners.size(); i < count; ++i)
    for (const size_t neighbour : {(i + 1) % count, (i + count - 1) % count}) {
      const Point side = corners_[neighbour] - corners_[i];
      // Each end moves by at most a quarter of the side, so at least half of it remains. In a
      // rectangle of 10 by 1 with an edge of 2, the corner (0, 0) goes to (2, 0.25).
      corners[i] = corners[i] + std::min(edge / lengthOf(side), 0.25) * side;
    }
  return {std::move(corners), number_};
}

Regions Regions::inner(double edge) const {
  Regions regions;
  for (const Region& region : all_) regions.add(region.inner(edge));
  return regions;
}

Regions Regions::everywhere() {
  Regions regions;
  regions.add(*regionOf({-kFar, -kFar, kFar, kFar}));
  return regions;
}

Regions Regions::allBut(const Box& box) {
  constexpr double kEdge = 1;  // so that pixels at the edge show as they did
  // A box from 0 to 100 is spared from -1 to 101. The strips at left and right take the full
  // height, those below and above only the width between them.
  const Box inner = box.grown(kEdge);
  Regions regions;
  for (const Box& side :
       {Box{-kFar, -kFar, inner.left, kFar}, Box{inner.right, -kFar, kFar, kFar},
        Box{inner.left, -kFar, inner.right, inner.bottom}, Box{inner.left, inner.top, inner.right, kFar}})
    if (auto region = regionOf(side)) regions.add(std::move(*region));
  regions.spared_ = regionOf(box);
  return regions;
}

// May move the regions already held, so pointers from near or meeting should not be kept across
// it.
void Regions::add(Region region) {
  box_.add(region.box());
  all_.push_back(std::move(region));
}

// Compares boxes only, so it may answer regions that a slanted shape does not touch; meeting sorts
// those out.
SomeRegions Regions::near(const Box& box) {
  SomeRegions found;
  if (box_.meets(box))
    for (Region& region : all_)
      if (region.box().meets(box)) found.push_back(&region);
  return found;
}

SomeRegions Regions::meeting(const Quad& convex) {
  SomeRegions found = near(Box::around(convex));
  std::erase_if(found, [&](const Region* region) { return !region->meets(convex); });
  return found;
}

// Notes the covering on every region that is met, even if the shape is only partly under it.
bool Regions::take(const Quad& convex) {
  const SomeRegions met = meeting(convex);
  for (Region* region : met) region->noteCovering();
  return !met.empty();
}

// Unlike take, this notes nothing. The cheap test of the corners comes first, but they may lie
// under different regions with a gap between, so outside must also find nothing left. Its knives
// grow by the same kOverreach.
bool Regions::cover(const Quad& convex) {
  const SomeRegions met = meeting(convex);
  const auto isUnder = [&](Point corner) {
    return std::ranges::any_of(met, [&](const Region* region) { return region->contains(corner, kOverreach); });
  };
  return std::ranges::all_of(convex, isUnder) && outside({convex.begin(), convex.end()}, met).empty();
}

}  // namespace viewer::content
