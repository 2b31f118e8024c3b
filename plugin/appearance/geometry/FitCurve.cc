// Least-squares fitting with fixed end tangents, improved by Newton steps on the parameters. Where that
// is not enough, the span is divided at the worst point (P. J. Schneider, Graphics Gems, 1990).
#include "plugin/appearance/geometry/FitCurve.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <optional>

namespace {

constexpr int kImprovements = 4;
constexpr double kLongestHandle = 20;

using Vector = CFPPoint;
using Bezier = std::array<CFPPoint, 4>;
using Points = std::span<const CFPPoint>;
using Parameters = std::vector<double>;  // where on the curve each point belongs, from 0 to 1

Vector operator+(const Vector& a, const Vector& b) { return {a.h + b.h, a.v + b.v}; }
Vector operator-(const Vector& a, const Vector& b) { return {a.h - b.h, a.v - b.v}; }
Vector operator*(const Vector& a, double factor) { return {a.h * factor, a.v * factor}; }
double dot(const Vector& a, const Vector& b) { return a.h * b.h + a.v * b.v; }

Vector normalized(const Vector& vector) {
  const double length = std::hypot(vector.h, vector.v);
  return length == 0 ? vector : vector * (1 / length);
}

std::array<double, 4> bernstein(double u) {
  const double rest = 1 - u;
  return {rest * rest * rest, 3 * u * rest * rest, 3 * u * u * rest, u * u * u};
}

CFPPoint pointAt(const Bezier& curve, double u) {
  const std::array<double, 4> weights = bernstein(u);
  return curve[0] * weights[0] + curve[1] * weights[1] + curve[2] * weights[2] + curve[3] * weights[3];
}

Bezier withHandles(Points points, const Vector& startTangent, double startLength, const Vector& endTangent,
                   double endLength) {
  const CFPPoint start = points.front(), end = points.back();
  return {start, start + startTangent * startLength, end + endTangent * endLength, end};
}

Parameters byChordLength(Points points) {
  Parameters parameters(points.size());
  for (std::size_t i = 1; i < points.size(); ++i)
    parameters[i] = parameters[i - 1] + points[i].distanceTo(points[i - 1]);
  const double total = parameters.back();
  for (std::size_t i = 0; i < points.size(); ++i)
    parameters[i] = total > 0 ? parameters[i] / total : double(i) / double(points.size() - 1);
  return parameters;
}

Bezier fittedCurve(Points points, const Parameters& parameters, const Vector& startTangent, const Vector& endTangent) {
  double c00 = 0, c01 = 0, c11 = 0, x0 = 0, x1 = 0;
  for (std::size_t i = 0; i < points.size(); ++i) {
    const std::array<double, 4> weights = bernstein(parameters[i]);
    const Vector a0 = startTangent * weights[1], a1 = endTangent * weights[2];
    const Vector rest =
        points[i] - (points.front() * (weights[0] + weights[1]) + points.back() * (weights[2] + weights[3]));
    c00 += dot(a0, a0);
    c01 += dot(a0, a1);
    c11 += dot(a1, a1);
    x0 += dot(a0, rest);
    x1 += dot(a1, rest);
  }
  double determinant = c00 * c11 - c01 * c01;
  if (determinant == 0) determinant = c00 * c11 * 1e-11;
  const double startLength = determinant == 0 ? 0 : (x0 * c11 - x1 * c01) / determinant;
  const double endLength = determinant == 0 ? 0 : (c00 * x1 - c01 * x0) / determinant;

  const auto isSound = [](double length) { return length >= 0 && length <= kLongestHandle; };
  if (isSound(startLength) && isSound(endLength))
    return withHandles(points, startTangent, startLength, endTangent, endLength);
  const double third = points.front().distanceTo(points.back()) / 3;
  return withHandles(points, startTangent, third, endTangent, third);
}

struct WorstPoint {
  double squaredDistance;
  std::size_t index;  // never the first or the last point
};

WorstPoint worstPoint(Points points, const Bezier& curve, const Parameters& parameters) {
  WorstPoint worst{0, points.size() / 2};
  for (std::size_t i = 1; i + 1 < points.size(); ++i) {
    const Vector off = pointAt(curve, parameters[i]) - points[i];
    if (!(dot(off, off) < worst.squaredDistance)) worst = {dot(off, off), i};  // also when it is no number
  }
  return worst;
}

// One Newton step towards the place on the curve that is nearest to the point.
double improved(const Bezier& curve, const CFPPoint& point, double u) {
  const Vector slopes[] = {(curve[1] - curve[0]) * 3, (curve[2] - curve[1]) * 3, (curve[3] - curve[2]) * 3};
  const Vector bends[] = {(slopes[1] - slopes[0]) * 2, (slopes[2] - slopes[1]) * 2};
  const double rest = 1 - u;
  const Vector off = pointAt(curve, u) - point;
  const Vector slope = slopes[0] * (rest * rest) + slopes[1] * (2 * u * rest) + slopes[2] * (u * u);
  const Vector bend = bends[0] * rest + bends[1] * u;
  const double denominator = dot(slope, slope) + dot(off, bend);
  return denominator == 0 ? u : u - dot(off, slope) / denominator;
}

struct Span {
  Points points;
  Vector startTangent, endTangent;  // both point into the span
};

// The one curve through the span, or the place where to divide it.
struct Attempt {
  std::optional<Bezier> curve;
  std::size_t split = 0;
};

Attempt fit(const Span& span, double tolerance) {
  const auto& [points, startTangent, endTangent] = span;
  if (points.size() == 2) {
    const double third = points[0].distanceTo(points[1]) / 3;
    return {withHandles(points, startTangent, third, endTangent, third)};
  }
  Parameters parameters = byChordLength(points);
  Bezier curve = fittedCurve(points, parameters, startTangent, endTangent);
  WorstPoint worst = worstPoint(points, curve, parameters);
  const bool isClose = worst.squaredDistance < tolerance * tolerance;
  for (int i = 0; isClose && i < kImprovements && worst.squaredDistance >= tolerance; ++i) {
    for (std::size_t k = 0; k < points.size(); ++k) parameters[k] = improved(curve, points[k], parameters[k]);
    curve = fittedCurve(points, parameters, startTangent, endTangent);
    worst = worstPoint(points, curve, parameters);
  }
  if (worst.squaredDistance < tolerance) return {curve};
  return {std::nullopt, worst.index};
}

}  // namespace

std::vector<CFPPoint> FitCurve(std::span<const CFPPoint> points, double tolerance) {
  if (points.size() < 2) return {};
  std::vector<CFPPoint> result;
  // What is still to fit, the next span last.
  std::vector<Span> pending{
      {points, normalized(points[1] - points[0]), normalized(points[points.size() - 2] - points.back())}};
  while (!pending.empty()) {
    const Span span = pending.back();
    pending.pop_back();
    const auto& [curve, split] = fit(span, tolerance);
    if (curve) {
      result.insert(result.end(), curve->begin(), curve->end());
    } else {
      const Vector tangent = normalized(span.points[split - 1] - span.points[split + 1]);
      pending.push_back({span.points.subspan(split), tangent * -1, span.endTangent});
      pending.push_back({span.points.first(split + 1), span.startTangent, tangent});
    }
  }
  return result;
}
