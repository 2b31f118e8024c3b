#include "plugin/model/types/shapes/CloudUtil.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "plugin/model/types/PointLists.h"

namespace {

constexpr double kPi = std::numbers::pi;
constexpr double kRadiusOfSpacing = 0.6;  // so that neighbours overlap
constexpr double kHook = kPi / 8;         // how far a bump runs on into the next one: that makes the curls
constexpr double kSamePlace = 0.001;
constexpr int32_t kMostBumps = 10000;  // a large drawing has some hundreds

// Answers the way from A's centre to where its circle meets B's, as an angle to the line between the centres.
double meetingAngle(const FloatArc& a, const FloatArc& b) {
  const double distance = a.center.distanceTo(b.center);
  const double cosine = (distance * distance + a.radius * a.radius - b.radius * b.radius) / (2 * distance * a.radius);
  return std::acos(std::clamp(cosine, -1.0, 1.0));
}

double direction(const CFPPoint& from, const CFPPoint& to) { return std::atan2(to.v - from.v, to.h - from.h); }

void joinTo(FloatArc& bump, const FloatArc& before, const FloatArc& behind) {
  const double arrival = direction(before.center, bump.center);
  double turn = std::remainder(direction(bump.center, behind.center) - arrival, 2 * kPi);  // to the left
  if (turn > kPi - 1e-9) turn -= 2 * kPi;                                                  // round a tip
  bump.startAngle = arrival + kPi - meetingAngle(bump, before);
  bump.endAngle = arrival + turn + meetingAngle(bump, behind);
}

void joinClosed(std::vector<FloatArc>& bumps) {
  const std::size_t count = bumps.size();
  for (std::size_t i = 0; i < count; ++i) joinTo(bumps[i], bumps[(i + count - 1) % count], bumps[(i + 1) % count]);
}

// Twice the area, positive when the vertices run counterclockwise.
double signedAreaSum(std::span<const CFPPoint> vertices) {
  double sum = 0;
  for (std::size_t i = 0; i < vertices.size(); ++i) {
    const CFPPoint &a = vertices[i], &b = vertices[(i + 1) % vertices.size()];
    sum += a.h * b.v - b.h * a.v;
  }
  return sum;
}

// The vertices clockwise, without those that only repeat the one before.
std::vector<CFPPoint> cleaned(std::span<const CFPPoint> vertices) {
  std::vector<CFPPoint> clean;
  for (const CFPPoint& vertex : vertices)
    if (std::isfinite(vertex.h + vertex.v) && (clean.empty() || !clean.back().isNear(vertex, kSamePlace)))
      clean.push_back(vertex);
  if (clean.size() > 2 && signedAreaSum(clean) > 0) std::ranges::reverse(clean);
  return clean;
}

double lengthOf(std::span<const CFPPoint> vertices) {
  double length = 0;
  for (std::size_t i = 1; i < vertices.size(); ++i) length += vertices[i].distanceTo(vertices[i - 1]);
  return length;
}

// The middles of the bumps of one side, from its beginning on. Its end belongs to the next side.
void addCenters(const CFPPoint& from, const CFPPoint& to, double spacing, std::vector<CFPPoint>& centers) {
  const double length = from.distanceTo(to);
  centers.push_back(from);
  for (int32_t i = 1; i * spacing + kSamePlace < length; ++i) {
    const double part = i * spacing / length;
    centers.push_back({std::lerp(from.h, to.h, part), std::lerp(from.v, to.v, part)});
  }
}

// The point that lies one spacing further in the direction of a side.
CFPPoint goneOn(const CFPPoint& from, const CFPPoint& to, CFPPoint start, double spacing) {
  const double step = spacing / from.distanceTo(to);
  return start.offset((to.h - from.h) * step, (to.v - from.v) * step);
}

// Points on the ellipse about the origin, the same way apart from one another, clockwise from the right.
std::vector<CFPPoint> divideEllipse(double xRadius, double yRadius, int32_t count) {
  const int32_t steps = std::max(1000, 4 * count);
  const auto eval = [&](double t) {
    return CFPPoint{xRadius * std::cos(2 * kPi * t), -yRadius * std::sin(2 * kPi * t)};
  };
  std::vector<double> lengths{0};  // from the beginning to each step
  for (int32_t i = 1; i <= steps; ++i)
    lengths.push_back(lengths.back() + eval(double(i - 1) / steps).distanceTo(eval(double(i) / steps)));

  std::vector<CFPPoint> points;
  for (int32_t i = 0; i < count; ++i) {
    const double wanted = lengths.back() * i / count;
    const auto next = std::max(std::ranges::lower_bound(lengths, wanted), lengths.begin() + 1);
    const double before = *(next - 1), part = *next > before ? (wanted - before) / (*next - before) : 0;
    points.push_back(eval((double(next - 1 - lengths.begin()) + part) / steps));
  }
  return points;
}

}  // namespace

int32_t CloudUtil::calculateCloudsPerLength(double intensity, double length, double lineWidth) {
  const double count = std::ceil(length / (8 * intensity + lineWidth));
  return std::isfinite(count) ? int32_t(std::clamp(count, 0.0, double(INT32_MAX))) : 0;
}

std::vector<FloatArc> CloudUtil::cloudifyPolyLine(double intensity, double lineWidth,
                                                  std::span<const CFPPoint> vertices) {
  std::vector<CFPPoint> corners = cleaned(vertices);
  if (!(intensity > 0) || !(lineWidth >= 0) || corners.size() < 2) return {};
  const double radius = 4 * intensity + 0.5 * lineWidth, spacing = radius / kRadiusOfSpacing;
  if (lengthOf(corners) / spacing + double(corners.size()) > kMostBumps) return {};

  std::vector<CFPPoint> centers;
  for (std::size_t i = 1; i < corners.size(); ++i) addCenters(corners[i - 1], corners[i], spacing, centers);
  std::vector<FloatArc> bumps;
  for (const CFPPoint& center : centers) bumps.push_back({center, radius});
  joinClosed(bumps);
  if (!corners.front().isNear(corners.back(), kSamePlace)) {
    const std::size_t last = bumps.size() - 1;
    const FloatArc before{goneOn(corners[1], corners[0], corners[0], spacing), radius};
    const FloatArc behind{goneOn(corners.end()[-2], corners.back(), centers.back(), spacing), radius};
    joinTo(bumps[0], before, last > 0 ? bumps[1] : behind);
    joinTo(bumps[last], last > 0 ? bumps[last - 1] : before, behind);
  }
  return bumps;
}

std::vector<FloatArc> CloudUtil::cloudifyEllipse(double intensity, double lineWidth, const CFPRect& measured,
                                                 const CFPRect& drawn) {
  const double a = measured.height() / 2, b = measured.width() / 2;
  const double length = kPi * (3 * (a + b) - std::sqrt((3 * a + b) * (a + 3 * b)));  // Ramanujan's approximation
  const int32_t count = intensity > 0 ? calculateCloudsPerLength(intensity, length, lineWidth) : 0;
  if (count < 2 || count > kMostBumps) return {};

  std::vector<FloatArc> bumps;
  for (CFPPoint point : divideEllipse(drawn.width() / 2, drawn.height() / 2, count))
    bumps.push_back({point.offset(drawn.center().h, drawn.center().v)});
  for (std::size_t i = 0; i < bumps.size(); ++i) {
    const CFPPoint &before = bumps[(i + bumps.size() - 1) % bumps.size()].center,
                   &behind = bumps[(i + 1) % bumps.size()].center;
    const double spacing = std::max(bumps[i].center.distanceTo(before), bumps[i].center.distanceTo(behind));
    if (spacing < kSamePlace) return {};
    bumps[i].radius = kRadiusOfSpacing * spacing;
  }
  joinClosed(bumps);
  return bumps;
}

void CloudUtil::layOut(CLayout& layout, std::span<const FloatArc> bumps) {
  layout.setLineJoin(kRoundJoin);  // where two bumps all but coincide, a pointed one would be a long spike
  bool isFirst = true;
  for (const FloatArc& bump : bumps) {
    const auto [h, v] = bump.center;
    if (bump.endAngle > bump.startAngle) {
      layout.arcto(h, v, bump.radius, bump.startAngle, bump.endAngle, false, isFirst);
    } else {
      const double hook = bump.endAngle - kHook;
      layout.arcto(h, v, bump.radius, hook, bump.startAngle, true, isFirst);
      layout.arcto(h, v, bump.radius, hook, bump.endAngle, false, false);
    }
    isFirst = false;
  }
}
