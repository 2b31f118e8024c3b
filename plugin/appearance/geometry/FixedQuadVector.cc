#include "plugin/appearance/geometry/FixedQuadVector.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <utility>

#include "plugin/core/geometry/CFPPoint.h"
#include "plugin/core/geometry/HFFixedNumber.h"

namespace {

constexpr double kSameAngle = 0.01;
constexpr double kLevelWhenSorting = 1.0 / 16;  // how far tops may differ on one line, in its height

double baselineAngle(const HSFixedQuad& quad) {
  return std::atan2(double(quad.topRight.v) - quad.topLeft.v, double(quad.topRight.h) - quad.topLeft.h);
}

// A quad as it looks when its text runs horizontally.
struct LevelQuad {
  CFPPoint topLeft, topRight, bottomLeft, bottomRight;

  LevelQuad(const HSFixedQuad& quad, double angle)
      : topLeft(turned(quad.topLeft, angle)),
        topRight(turned(quad.topRight, angle)),
        bottomLeft(turned(quad.bottomLeft, angle)),
        bottomRight(turned(quad.bottomRight, angle)) {}

  static CFPPoint turned(HSFixedPoint point, double angle) {
    const double cosine = std::cos(angle), sine = std::sin(angle), h = point.h, v = point.v;
    return {cosine * h + sine * v, cosine * v - sine * h};
  }
};

bool comesBefore(const HSFixedQuad& a, const HSFixedQuad& b) {
  const double angleA = baselineAngle(a), angleB = baselineAngle(b);
  if (std::abs(angleA - angleB) > kSameAngle) return angleA < angleB;
  const double angle = (angleA + angleB) / 2;
  const LevelQuad levelA(a, angle), levelB(b, angle);
  const double height = std::min(levelA.topLeft.v - levelA.bottomLeft.v, levelB.topLeft.v - levelB.bottomLeft.v);
  if (std::abs(levelA.topLeft.v - levelB.topLeft.v) > height * kLevelWhenSorting)
    return levelA.topLeft.v > levelB.topLeft.v;
  return levelA.topLeft.h < levelB.topLeft.h;
}

// The tolerances make comesBefore intransitive, which no sort of the standard library allows. This one
// ends with all quads whatever the comparison answers.
void mergeSort(FixedQuadVector& quads) {
  FixedQuadVector merged(quads.size());
  for (std::size_t run = 1; run < quads.size(); run *= 2) {
    for (std::size_t begin = 0; begin < quads.size(); begin += 2 * run) {
      const std::size_t middle = std::min(begin + run, quads.size()), end = std::min(middle + run, quads.size());
      std::size_t left = begin, right = middle;
      for (std::size_t out = begin; out < end; ++out) {
        const bool takesRight = left == middle || (right < end && comesBefore(quads[right], quads[left]));
        merged[out] = quads[takesRight ? right++ : left++];
      }
    }
    quads.swap(merged);
  }
}

// Joins each quad to the one before it where `absorb` can do so.
template <class Absorb>
void joinNeighbours(FixedQuadVector& quads, const Absorb& absorb) {
  FixedQuadVector joined;
  for (const HSFixedQuad& quad : quads)
    if (joined.empty() || !absorb(joined.back(), quad)) joined.push_back(quad);
  quads = std::move(joined);
}

bool absorbOnLine(HSFixedQuad& line, const HSFixedQuad& next, const GlomTolerance& allowed) {
  const double lineAngle = baselineAngle(line), nextAngle = baselineAngle(next);
  if (std::abs(lineAngle - nextAngle) > kSameAngle) return false;
  const double angle = (lineAngle + nextAngle) / 2;
  const LevelQuad a(line, angle), b(next, angle);
  const double height = std::min(a.topRight.v - a.bottomRight.v, b.topLeft.v - b.bottomLeft.v);
  const double tolerance = height * allowed.level;
  if (a.topRight.h + height * allowed.widestGap < b.topLeft.h || std::abs(a.topRight.v - b.topLeft.v) > tolerance ||
      std::abs(a.bottomRight.v - b.bottomLeft.v) > tolerance)
    return false;
  if (a.topRight.h < b.topRight.h) {
    line.topRight = next.topRight;
    line.bottomRight = next.bottomRight;
  }
  return true;
}

bool areLevel(HSFixedPoint a, HSFixedPoint b) {
  constexpr int64_t kTolerance = 0x7FFFF;  // just under 8
  return std::abs(int64_t{a.v} - b.v) <= kTolerance;
}

bool absorbHorizontally(HSFixedQuad& line, const HSFixedQuad& next) {
  const int64_t height = std::abs(int64_t{line.topLeft.v} - line.bottomRight.v);
  const auto isGap = [height](HSFixedPoint left, HSFixedPoint right) {
    const int64_t gap = int64_t{right.h} - left.h;
    return gap > 0 && gap < height;
  };
  for (const HSFixedQuad* quad : {&std::as_const(line), &next})
    if (!areLevel(quad->topLeft, quad->topRight) || !areLevel(quad->bottomLeft, quad->bottomRight)) return false;
  if (!areLevel(line.topLeft, next.topLeft) || !areLevel(line.bottomLeft, next.bottomLeft)) return false;

  if (isGap(next.topRight, line.topLeft) && isGap(next.bottomRight, line.bottomLeft)) {
    line.topLeft = next.topLeft;
    line.bottomLeft = next.bottomLeft;
  } else if (isGap(line.topRight, next.topLeft) && isGap(line.bottomRight, next.bottomLeft)) {
    line.topRight = next.topRight;
    line.bottomRight = next.bottomRight;
  } else {
    return false;
  }
  return true;
}

// Mirrors a quad so that text running up or down the page runs horizontally. Twice gives the quad again.
HSFixedQuad mirrored(const HSFixedQuad& quad) {
  const auto swapped = [](HSFixedPoint point) { return HSFixedPoint{point.v, point.h}; };
  return {.topLeft = swapped(quad.bottomRight),
          .topRight = swapped(quad.topRight),
          .bottomLeft = swapped(quad.bottomLeft),
          .bottomRight = swapped(quad.topLeft)};
}

bool absorbVertically(HSFixedQuad& line, const HSFixedQuad& next) {
  HSFixedQuad level = mirrored(line);
  if (!absorbHorizontally(level, mirrored(next))) return false;
  line = mirrored(level);
  return true;
}

// Smaller keys come first.
std::pair<int64_t, int64_t> readingKey(const HSFixedQuad& quad, int rotation) {
  switch (rotation) {
    case 90:
      return {quad.topRight.h, quad.topRight.v};
    case 180:
      return {quad.bottomRight.v, -int64_t{quad.bottomRight.h}};
    case 270:
      return {-int64_t{quad.bottomLeft.h}, -int64_t{quad.bottomLeft.v}};
    default:
      return {-int64_t{quad.topLeft.v}, quad.topLeft.h};
  }
}

}  // namespace

void FixedQuadVectorSort(FixedQuadVector& quads) { mergeSort(quads); }

void FixedQuadVectorGlom(FixedQuadVector& quads, const GlomTolerance& tolerance) {
  FixedQuadVectorSort(quads);
  joinNeighbours(quads,
                 [&](HSFixedQuad& line, const HSFixedQuad& next) { return absorbOnLine(line, next, tolerance); });
}

void FixedQuadVectorXYSort(FixedQuadVector& quads, int rotation) {
  std::sort(quads.begin(), quads.end(), [rotation](const HSFixedQuad& a, const HSFixedQuad& b) {
    return readingKey(a, rotation) < readingKey(b, rotation);
  });
}

void FixedQuadVectorGlomQuads(FixedQuadVector& quads, int rotation) {
  joinNeighbours(quads, rotation % 180 == 0 ? absorbHorizontally : absorbVertically);
}

HSFixedPoint FixedQuadCenter(const HSFixedQuad& quad) {
  const auto mean = [&quad](HSFixed HSFixedPoint::*side) {
    return HSFixed(
        (int64_t{quad.topLeft.*side} + quad.topRight.*side + quad.bottomLeft.*side + quad.bottomRight.*side) / 4);
  };
  return {mean(&HSFixedPoint::h), mean(&HSFixedPoint::v)};
}

void HSFixedQuadQuickNormalize(HSFixedQuad& quad) {
  if (quad.bottomLeft.h > quad.bottomRight.h) {
    std::swap(quad.topLeft, quad.topRight);
    std::swap(quad.bottomLeft, quad.bottomRight);
  }
  if (quad.bottomLeft.v > quad.topLeft.v) {
    std::swap(quad.topLeft, quad.bottomLeft);
    std::swap(quad.topRight, quad.bottomRight);
  }
}

bool HFFixedPointInQuad(const HSFixedQuad& quad, HSFixedPoint point) {
  const HSFixedPoint corners[] = {quad.topLeft, quad.topRight, quad.bottomRight, quad.bottomLeft, quad.topLeft};
  // The point lies ahead of every corner, seen along the edge that begins there.
  return std::adjacent_find(std::begin(corners), std::end(corners), [point](HSFixedPoint from, HSFixedPoint to) {
           return (double(to.h) - from.h) * (double(point.h) - from.h) +
                      (double(to.v) - from.v) * (double(point.v) - from.v) <
                  0;
         }) == std::end(corners);
}
