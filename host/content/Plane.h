// Points, boxes and matrices in real numbers, and how they are written into content.
#pragma once

#include <array>
#include <limits>
#include <optional>
#include <qpdf/QPDFMatrix.hh>
#include <span>
#include <string>
#include <vector>

#include "host/api/HostTypes.h"
#include "host/pdf/objects/Entries.h"

namespace viewer::content {

struct Point {
  double x = 0, y = 0;
  friend auto operator<=>(const Point&, const Point&) = default;
};
inline Point operator+(Point a, Point b) { return {a.x + b.x, a.y + b.y}; }
inline Point operator-(Point a, Point b) { return {a.x - b.x, a.y - b.y}; }
inline Point operator*(double factor, Point point) { return {factor * point.x, factor * point.y}; }
inline double dot(Point a, Point b) { return a.x * b.x + a.y * b.y; }
inline double cross(Point a, Point b) { return a.x * b.y - a.y * b.x; }
double lengthOf(Point vector);

using Polygon = std::vector<Point>;
using Quad = std::array<Point, 4>;  // round the outline

struct Box {
  static constexpr double kFar = std::numeric_limits<double>::infinity();
  double left = kFar, bottom = kFar, right = -kFar, top = -kFar;  // holds nothing

  static Box around(std::span<const Point> points);
  static Box of(const HSFixedRect& rect);
  static std::optional<Box> of(const Object& array);

  void add(Point point);
  void add(const Box& other);
  bool isEmpty() const { return left > right || bottom > top; }
  bool meets(const Box& other) const { return !within(other).isEmpty(); }
  bool contains(Point point) const {
    return left <= point.x && point.x <= right && bottom <= point.y && point.y <= top;
  }
  Box within(const Box& other) const;
  Box grown(double margin) const { return {left - margin, bottom - margin, right + margin, top + margin}; }
  double width() const { return right - left; }
  double height() const { return top - bottom; }
  Point middle() const { return {(left + right) / 2, (bottom + top) / 2}; }
  Quad corners() const { return {{{left, bottom}, {right, bottom}, {right, top}, {left, top}}}; }
};

using Matrix = QPDFMatrix;
inline Point operator*(const Matrix& m, Point point) {
  return {m.a * point.x + m.c * point.y + m.e, m.b * point.x + m.d * point.y + m.f};
}
Quad operator*(const Matrix& matrix, const Box& box);
Matrix operator*(Matrix outer, const Matrix& inner);  // the inner one is applied first
Matrix shiftBy(Point offset);
Matrix matrixOf(const Object& array);  // the identity for anything but six numbers
Matrix matrixOf(const HSFixedMatrix& matrix);
std::optional<Matrix> inverseOf(const Matrix& matrix);
double largestScaleOf(const Matrix& matrix);

// Writes at most that many decimals.
std::string numberText(double number, int decimals);
// Answers how many decimals make a length under that matrix right to a ten-thousandth of a point.
int decimalsFor(const Matrix& matrix);
std::string pointText(Point point, int decimals);
std::string matrixText(const Matrix& matrix, int decimalsOfShift);

}  // namespace viewer::content
