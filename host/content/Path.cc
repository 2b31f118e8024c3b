/*
 * Collects the path operations of a content stream into subpaths and turns these into polygons,
 * boxes or content text. The current point is not stored: it is the last subpath's end, or its
 * start once that subpath is closed. Flattening takes its precision from the matrix but cuts the
 * curves in their own space and maps the points afterwards.
 */
#include "host/content/Path.h"

#include <algorithm>
#include <cmath>

namespace viewer::content {

Polygon Segment::flattened(Point start, double scale) const {
  constexpr double kTolerance = 0.01, kMostPieces = 256;
  if (!isCurve) return {end};
  // The larger second difference bounds how far a cubic strays from its chords: with n pieces by
  // at most 0.75 * bend / (n * n). Solved for a hundredth of a unit, a bend of 12 needs the root
  // of 900, so 30 pieces.
  const double bend = scale * std::max(lengthOf(start - 2 * first + second), lengthOf(first - 2 * second + end));
  const double needed = std::ceil(std::sqrt(0.75 * bend / kTolerance));
  // Limited before the conversion, since a huge or undefined number does not fit an int. A bend of
  // 0 gives 0 pieces and leaves the end point alone.
  const int pieces = int(needed < kMostPieces ? needed : kMostPieces);
  Polygon points;
  for (int i = 1; i < pieces; ++i) {
    const double t = double(i) / pieces, s = 1 - t;
    points.push_back(s * s * s * start + 3 * s * s * t * first + 3 * s * t * t * second + t * t * t * end);
  }
  points.push_back(end);
  return points;
}

Polygon Subpath::flattened(const Matrix& matrix) const {
  const double scale = largestScaleOf(matrix);
  Polygon points{matrix * start};
  Point from = start;
  for (const Segment& segment : segments)
    for (const Point point : segment.flattened(std::exchange(from, segment.end), scale))
      points.push_back(matrix * point);
  return points;
}

std::string Subpath::text(int decimals) const {
  std::string text = pointText(start, decimals) + " m\n";
  for (const Segment& segment : segments) {
    if (segment.isCurve) text += pointText(segment.first, decimals) + ' ' + pointText(segment.second, decimals) + ' ';
    text += pointText(segment.end, decimals) + (segment.isCurve ? " c\n" : " l\n");
  }
  return isClosed ? text + "h\n" : text;
}

bool Path::add(const Operation& operation) {
  const std::string& name = operation.name;
  const auto point = [&](size_t index) { return Point{operation.number(2 * index), operation.number(2 * index + 1)}; };
  if (name == "m") {
    subpaths_.push_back({point(0)});
  } else if (name == "l") {
    addSegment({point(0)});
  } else if (name == "c") {
    addSegment({point(2), true, point(0), point(1)});
  } else if (name == "v") {
    const Subpath* last = subpaths_.empty() ? nullptr : &subpaths_.back();
    // The operands of v leave out the first control point, which is the current point. Without any
    // subpath the first operand stands in, as addSegment() then starts there too.
    addSegment({point(1), true, !last ? point(0) : last->isClosed ? last->start : last->end(), point(0)});
  } else if (name == "y") {
    addSegment({point(1), true, point(0), point(1)});
  } else if (name == "re") {
    // The second pair is width and height: 10 20 30 40 runs through (10, 20), (40, 20), (40, 60)
    // and (10, 60).
    const Point from = point(0), to = from + point(1);
    subpaths_.push_back({from, {{{to.x, from.y}}, {to}, {{from.x, to.y}}}, true});
  } else if (name == "h" || name == "s" || name == "b" || name == "b*") {
    if (!subpaths_.empty()) subpaths_.back().isClosed = true;
    // The other three close the path but also paint it, so they are not answered as mere path
    // building.
    return name == "h";
  } else {
    return false;
  }
  return true;
}

void Path::addSegment(const Segment& segment) {
  if (subpaths_.empty()) subpaths_.push_back({segment.isCurve ? segment.first : segment.end});
  // After closing, the current point is the start of the closed subpath, so a segment without a
  // new m opens another subpath there.
  if (subpaths_.back().isClosed) subpaths_.push_back({subpaths_.back().start});
  subpaths_.back().segments.push_back(segment);
}

// A curve lies within the hull of its four points, so the box holds it but may be larger than what
// is drawn.
Box Path::boxUnder(const Matrix& matrix) const {
  Box box;
  for (const Subpath& subpath : subpaths_) {
    box.add(matrix * subpath.start);
    for (const Segment& segment : subpath.segments) {
      box.add(matrix * segment.end);
      if (!segment.isCurve) continue;
      box.add(matrix * segment.first);
      box.add(matrix * segment.second);
    }
  }
  return box;
}

std::string Path::text(int decimals) const {
  std::string text;
  for (const Subpath& subpath : subpaths_) text += subpath.text(decimals);
  return text;
}

}  // namespace viewer::content
