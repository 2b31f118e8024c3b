#include "plugin/model/types/PointLists.h"

#include "host/api/Mox.h"

CFPPoints readPoints(MoxObj array) {
  CFPPoints points;
  if (Mox::objectType(array) != kMoxArray) return points;
  const int32_t length = Mox::arrayLength(array);
  for (int32_t i = 0; i + 1 < length; i += 2) {
    const MoxObj pair[] = {Mox::elementValue(array, i), Mox::elementValue(array, i + 1)};
    for (const MoxObj number : pair)
      if (const int32_t type = Mox::objectType(number); type != kMoxInteger && type != kMoxReal) return points;
    points.push_back(CFPPoint::fromFixed({Mox::fixedValue(pair[0]), Mox::fixedValue(pair[1])}));
  }
  return points;
}

MoxObj newPointArray(MoxDoc document, std::span<const CFPPoint> points) {
  const MoxObj array = Mox::newArray(document, false, int32_t(2 * points.size()));
  int32_t index = 0;
  for (const CFPPoint& point : points) {
    const HSFixedPoint fixed = point.toFixedPoint();
    Mox::putElement(array, index++, Mox::newFixed(document, false, fixed.h));
    Mox::putElement(array, index++, Mox::newFixed(document, false, fixed.v));
  }
  return array;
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
  const auto scale = [](double length, double newLength) { return length > 0 ? newLength / length : 1; };
  const double sh = scale(from.width(), to.width()), sv = scale(from.height(), to.height());
  for (CFPPoint& point : points) point = {to.left + (point.h - from.left) * sh, to.top + (point.v - from.top) * sv};
}
