// A path as content builds it, in user space.
#pragma once

#include <string>
#include <vector>

#include "host/content/Content.h"
#include "host/content/Plane.h"

namespace viewer::content {

struct Segment {
  Point end;
  bool isCurve = false;
  Point first = {}, second = {};  // the control points of a curve

  // Answers the points, without the start, of a polygon that looks the same at that scale.
  Polygon flattened(Point start, double scale) const;
};

struct Subpath {
  Point start;
  std::vector<Segment> segments = {};
  bool isClosed = false;

  Point end() const { return segments.empty() ? start : segments.back().end; }
  Polygon flattened(const Matrix& matrix) const;
  std::string text(int decimals) const;
};

class Path {
 public:
  // Answers false for an operation that builds no path.
  bool add(const Operation& operation);

  const std::vector<Subpath>& subpaths() const { return subpaths_; }
  Box boxUnder(const Matrix& matrix) const;
  std::string text(int decimals) const;

 private:
  void addSegment(const Segment& segment);

  std::vector<Subpath> subpaths_;
};

}  // namespace viewer::content
