// The areas of one page under which everything is to go, in the page's user space.
#pragma once

#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "host/content/Plane.h"

namespace viewer::content {

// A convex area. What only touches its outline does not meet it. A margin makes it larger, a negative one smaller.
class Region {
 public:
  // Answers the hull of the points; nothing when that has no area. The number is the caller's.
  static std::optional<Region> of(const HSFixedQuad& quad, int32_t number);

  // Answers the region without its edge. A low region keeps at least half of its height.
  Region inner(double edge) const;

  int32_t number() const { return number_; }
  const Polygon& corners() const { return corners_; }  // anticlockwise
  const Box& box() const { return box_; }
  Point middle() const;

  bool contains(Point point, double margin = 0) const;
  bool meets(const Quad& convex) const;  // which may be no more than a line or a point
  // Answers the part of the line that lies inside, from where to where, as parts of its length.
  std::optional<std::pair<double, double>> stretchOf(Point from, Point to, double margin = 0) const;

  // True when anything lay under the region.
  bool hasCovered() const { return hasCovered_; }
  void noteCovering() { hasCovered_ = true; }

 private:
  Region(Polygon corners, int32_t number);
  double depthOf(Point point, size_t side) const { return dot(inwards_[side], point - corners_[side]); }

  Polygon corners_;
  std::vector<Point> inwards_;  // for the side that begins at each corner; of length 1
  Box box_;
  int32_t number_;
  bool hasCovered_ = false;
};

using SomeRegions = std::vector<Region*>;

class Regions {
 public:
  Regions() = default;
  static Regions everywhere();  // as far as pages go
  // Answers all that lies outside the box.
  static Regions allBut(const Box& box);
  Regions inner(double edge) const;

  void add(Region region);
  std::span<const Region> all() const { return all_; }
  std::span<Region> all() { return all_; }
  const Box& box() const { return box_; }

  SomeRegions near(const Box& box);
  SomeRegions meeting(const Quad& convex);
  // True when a region meets it; those regions note that they have covered something.
  bool take(const Quad& convex);
  // True when all of it lies under the regions.
  bool cover(const Quad& convex);
  // True when a letter in that place is to stay whole, although a region meets it: it reaches into the box.
  bool spare(const Quad& letter) const { return spared_ && spared_->meets(letter); }
  bool leaveABox() const { return spared_.has_value(); }

 private:
  std::vector<Region> all_;
  Box box_;
  std::optional<Region> spared_;
};

}  // namespace viewer::content
