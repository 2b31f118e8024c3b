/*
 * Does the arithmetic of boxes and matrices and writes numbers as content text. A new box has
 * infinite sides the wrong way round, so add() needs no special case for the first point, and
 * within() yields an empty box for boxes that lie apart. The text functions meet in numberText(),
 * which refuses what it cannot write; decimalsFor() gives the decimals that suit a scale.
 */
#include "host/content/Plane.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "host/core/FixedNumbers.h"
#include "host/core/Refusal.h"

namespace viewer::content {
namespace {

constexpr int kMostDecimals = 12;

}  // namespace

double lengthOf(Point vector) { return std::hypot(vector.x, vector.y); }

Box Box::around(std::span<const Point> points) {
  Box box;
  for (const Point point : points) box.add(point);
  return box;
}

Box Box::of(const HSFixedRect& rect) {
  return {toDouble(rect.left), toDouble(rect.bottom), toDouble(rect.right), toDouble(rect.top)};
}

std::optional<Box> Box::of(const Object& array) {
  const std::vector<double> sides = numbersOf(array);
  if (sides.size() < 4) return std::nullopt;
  // The corners may come in any order: 100 200 0 50 becomes 0 to 100 by 50 to 200.
  return around(std::array<Point, 2>{{{sides[0], sides[1]}, {sides[2], sides[3]}}});
}

void Box::add(Point point) { add(Box{point.x, point.y, point.x, point.y}); }

void Box::add(const Box& other) {
  // An empty box can have finite sides, as after within(), and these would stretch this one.
  if (other.isEmpty()) return;
  *this = {std::min(left, other.left), std::min(bottom, other.bottom), std::max(right, other.right),
           std::max(top, other.top)};
}

Box Box::within(const Box& other) const {
  return {std::max(left, other.left), std::max(bottom, other.bottom), std::min(right, other.right),
          std::min(top, other.top)};
}

Quad operator*(const Matrix& matrix, const Box& box) {
  Quad quad = box.corners();
  for (Point& corner : quad) corner = matrix * corner;
  return quad;
}

Matrix operator*(Matrix outer, const Matrix& inner) {
  outer.concat(inner);
  return outer;
}

Matrix shiftBy(Point offset) { return {1, 0, 0, 1, offset.x, offset.y}; }

Matrix matrixOf(const Object& array) {
  const std::vector<double> m = numbersOf(array);
  return m.size() == 6 ? Matrix(m[0], m[1], m[2], m[3], m[4], m[5]) : Matrix();
}

Matrix matrixOf(const HSFixedMatrix& m) {
  return {toDouble(m.a), toDouble(m.b), toDouble(m.c), toDouble(m.d), toDouble(m.h), toDouble(m.v)};
}

std::optional<Matrix> inverseOf(const Matrix& m) {
  const double area = m.a * m.d - m.b * m.c, scale = largestScaleOf(m);
  // The area over the squared scale is the ratio of the smallest stretch to the largest, so a
  // flattened matrix is turned away whatever its size. Written as a negation, the test also
  // catches undefined numbers.
  if (!(std::abs(area) > 1e-12 * scale * scale) || scale < 1e-12) return std::nullopt;
  return Matrix(m.d / area, -m.b / area, -m.c / area, m.a / area, (m.c * m.f - m.d * m.e) / area,
                (m.b * m.e - m.a * m.f) / area);
}

double largestScaleOf(const Matrix& m) {
  // This is the larger singular value, the most that a direction is stretched: for 3 0 0 2 it is
  // (5 + 1) / 2 = 3.
  return (std::hypot(m.a + m.d, m.b - m.c) + std::hypot(m.a - m.d, m.b + m.c)) / 2;
}

std::string numberText(double number, int decimals) {
  char digits[64];
  const auto [end, error] = std::to_chars(digits, std::end(digits), number, std::chars_format::fixed, decimals);
  if (error != std::errc() || !std::isfinite(number)) refuse("It has numbers that are too large.");
  std::string text(digits, end);
  // 1.500 becomes 1.5, and 2.000 keeps its point for the next step. With no decimals nothing may
  // be trimmed, or 100 would shrink to 1.
  if (decimals > 0) text.erase(text.find_last_not_of('0') + 1);
  // Whole numbers beyond 32 bits are more than some readers take; as real ones they pass.
  if (text.ends_with('.') && std::abs(number) < 1e9) text.pop_back();
  // A small negative number, such as -0.00001 at four decimals, arrives here as -0.
  return text == "-0" ? "0" : text;
}

int decimalsFor(const Matrix& matrix) {
  // A scale of 100 gives 4 + 2 = 6 decimals and one of 0.01 gives 2; the floor of 0.001 leaves at
  // least 1. The tiny subtraction keeps a logarithm just above a whole number from being rounded
  // up.
  const double digits = std::ceil(std::log10(std::max(largestScaleOf(matrix), 1e-3)) - 1e-9);
  return int(std::min<double>(4 + digits, kMostDecimals));
}

std::string pointText(Point point, int decimals) {
  return numberText(point.x, decimals) + ' ' + numberText(point.y, decimals);
}

std::string matrixText(const Matrix& m, int decimalsOfShift) {
  return pointText({m.a, m.b}, kMostDecimals) + ' ' + pointText({m.c, m.d}, kMostDecimals) + ' ' +
         pointText({m.e, m.f}, decimalsOfShift);
}

}  // namespace viewer::content
