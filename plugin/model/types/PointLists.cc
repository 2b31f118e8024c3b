/*
 * Carries points between number arrays in a document, property values and layouts, and moves or
 * stretches them. Arrays and properties hold fixed-point numbers while the points in between are
 * doubles, so each way back rounds to the fixed-point grid.
 */
#include "plugin/model/types/PointLists.h"

#include <algorithm>

#include "host/api/MoxNumbers.h"

CFPPoints readPoints(MoxObj array, std::size_t most) {
  CFPPoints points;
  if (Mox::objectType(array) != kMoxArray) return points;
  // Halving drops an odd number at the end: 7 entries give room for 6. The limit is applied before
  // doubling, as twice the default limit would overflow.
  std::vector<HSFixed> numbers(2 * std::min(most, std::size_t(Mox::arrayLength(array)) / 2));
  numbers.resize(std::size_t(Mox::readNumbers(array, numbers.data(), int32_t(numbers.size()))));
  points.reserve(numbers.size() / 2);
  // Counting by the second number of a pair skips a lone last one: if reading stopped after 5
  // numbers, 2 points result.
  for (std::size_t i = 1; i < numbers.size(); i += 2)
    points.push_back(CFPPoint::fromFixed({numbers[i - 1], numbers[i]}));
  return points;
}

MoxObj newPointArray(MoxDoc document, std::span<const CFPPoint> points) {
  std::vector<HSFixed> numbers;
  for (const CFPPoint& point : points) {
    const HSFixedPoint fixed = point.toFixedPoint();
    numbers.insert(numbers.end(), {fixed.h, fixed.v});
  }
  return Mox::newNumbers(document, numbers.data(), int32_t(numbers.size()));
}

CFPPoints toPoints(const CAgg& value) {
  CFPPoints points;
  CAgg copy = value;
  for (const CAgg& point : copy.toVectorOf(CAgg::kFixedPoint))
    points.push_back(CFPPoint::fromFixed(*point.getIf<CAgg::kFixedPoint>()));
  return points;
}

CAgg toAgg(std::span<const CFPPoint> points) {
  CAgg::Vector vector;
  for (const CFPPoint& point : points) vector.emplace_back(point.toFixedPoint());
  return vector;
}

CFPPoints withoutRepeated(CFPPoints points) {
  // Only neighbours are compared: A, A, B, A becomes A, B, A, so a chain that returns to its start
  // stays closed.
  points.erase(std::ranges::unique(points).begin(), points.end());
  return points;
}

void addLines(CLayout& layout, std::span<const CFPPoint> points) {
  if (points.size() > 2) layout.setLineJoin(kRoundJoin);
  bool isFirst = true;
  for (const CFPPoint& point : points) {
    isFirst ? layout.moveto(point.h, point.v) : layout.lineto(point.h, point.v);
    isFirst = false;
  }
}

void offsetPoints(std::span<CFPPoint> points, double dh, double dv) {
  for (CFPPoint& point : points) point.offset(dh, dv);
}

void fitPoints(std::span<CFPPoint> points, const CFPRect& from, const CFPRect& to) {
  // From a width of 10 at 0 to a width of 20 at 100, the scale is 2 and 5 becomes 110. Width 0
  // would divide by zero; with scale 1 the points just move along.
  const auto scale = [](double length, double newLength) { return length > 0 ? newLength / length : 1; };
  const double sh = scale(from.width(), to.width()), sv = scale(from.height(), to.height());
  for (CFPPoint& point : points) point = {to.left + (point.h - from.left) * sh, to.top + (point.v - from.top) * sv};
}
