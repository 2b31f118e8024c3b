/*
 * Checks fixed-point rectangles, matrices, lengths and distances from a point to a line against
 * values worked out by hand. Small helpers turn ordinary numbers into fixed-point ones, so the
 * tables can be read in page units. Several cases go to the edge of the 32-bit range, where an
 * intermediate sum, product or square no longer fits.
 */
#include <gtest/gtest.h>

#include "plugin/appearance/geometry/HFFixedMatrix.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/appearance/geometry/HFLineToPointDist.h"
#include "plugin/core/geometry/HFFixedNumber.h"

namespace {

// The cast cuts off towards zero, so fractions such as 5.5 are exact but 0.1 is not.
constexpr HSFixed fixed(double value) { return HSFixed(value * kFixedOne); }
constexpr HSFixedPoint at(double h, double v) { return {fixed(h), fixed(v)}; }
constexpr HSFixedRect rect(double left, double bottom, double right, double top) {
  return HFFixedRectSet(fixed(left), fixed(bottom), fixed(right), fixed(top));
}

}  // namespace

TEST(HFFixedRect, MovesIntoBounds) {
  struct Case {
    HSFixedRect rect, expected;
    bool fits;
  };
  const HSFixedRect bounds = rect(0, 0, 10, 10);
  // The first rectangle is 5 by 4 and sticks out by 3 at the left and 2 at the top, so it moves to
  // 0 6 5 10 and keeps its size.
  const Case cases[] = {
      {rect(-3, 8, 2, 12), rect(0, 6, 5, 10), true},
      {rect(8, -5, 12, 3), rect(6, 0, 10, 8), true},
      {rect(5, 5, 25, 6), rect(0, 5, 20, 6), false},    // too wide: at the left
      {rect(5, 5, 6, 25), rect(5, -10, 6, 10), false},  // too high: at the top
  };
  // Taken by value because HFFixedRectContain moves the rectangle it is given.
  for (Case c : cases) {
    EXPECT_EQ(HFFixedRectContain(c.rect, bounds), c.fits);
    EXPECT_EQ(c.rect, c.expected);
  }
}

TEST(HFFixedRect, TouchingIsIntersecting) {
  HSFixedRect common;
  // The shared edge at 10 counts as a common rectangle of width 0.
  EXPECT_TRUE(HFFixedRectIntersect(common, rect(0, 0, 10, 10), rect(10, 0, 20, 10)));
  EXPECT_EQ(common, rect(10, 0, 10, 10));
  EXPECT_FALSE(HFFixedRectIntersect(common, rect(0, 0, 10, 10), rect(11, 0, 20, 10)));

  HSFixedRect huge = rect(0, 0, 32767, 32767);
  HFFixedRectOffset(huge, fixed(32767), fixed(1));
  EXPECT_EQ(huge.right, INT32_MAX);  // no wrap to the other side of the page
}

TEST(HFFixedMatrix, ChangesApplyAfterTheMatrix) {
  HSFixedMatrix matrix;
  HFFixedMatrixScale(matrix, fixed(2), fixed(3));
  HFFixedMatrixTranslate(matrix, fixed(10), fixed(20));
  // (1, 1) is scaled to (2, 3) and then moved to (12, 23).
  EXPECT_EQ(HFFixedMatrixTransformPoint(matrix, at(1, 1)), at(12, 23));
  HFFixedMatrixRotate(matrix, 90);
  // The origin is first moved to (10, 20) and then turned to (-20, 10); turning first would have
  // left it at (10, 20).
  EXPECT_EQ(HFFixedMatrixTransformPoint(matrix, at(0, 0)), at(-20, 10));
  EXPECT_EQ(HFFixedRectRotate(rect(0, 0, 10, 20), 90), rect(-20, 0, 0, 10));
}

TEST(HFFixedNumber, Lengths) {
  EXPECT_EQ(HFFixedHypot(fixed(3), fixed(4)), fixed(5));
  // 5.5 is the larger leg plus half the smaller, 4 + 3 / 2, where the exact length is 5.
  EXPECT_EQ(HFFastFixedHypot(fixed(-3), fixed(4)), fixed(5.5));
  EXPECT_EQ(HFFixedMulDiv(fixed(300), fixed(400), fixed(1000)), fixed(120));  // the product alone is too large
  // A negative product over zero gives the lowest number instead of a trap.
  EXPECT_EQ(HFFixedMulDiv(fixed(-3), fixed(4), 0), INT32_MIN);
}

TEST(HFLineToPointDist, FindsTheNearestPoint) {
  struct Case {
    HSFixedPoint start, end, point, nearest;
    double distance, fastDistance;
  };
  // A point beyond an end is measured to that end: (13, 4) is 3 and 4 away from (10, 0), hence 5.
  // A line without length is measured to its one point.
  const Case cases[] = {
      {at(0, 0), at(10, 0), at(5, 3), at(5, 0), 3, 3},         {at(0, 0), at(10, 0), at(13, 4), at(10, 0), 5, 5.5},
      {at(0, 0), at(10, 0), at(-3, 4), at(0, 0), 5, 5.5},      {at(7, 7), at(7, 7), at(10, 11), at(7, 7), 5, 5.5},
      {at(-30000, 0), at(30000, 0), at(5, 3), at(5, 0), 3, 3},  // its square is no fixed-point number
  };
  for (const Case& c : cases) {
    HSFixedPoint nearest;
    EXPECT_EQ(HFLineToPointDistFixed(c.start, c.end, c.point, &nearest), fixed(c.distance));
    EXPECT_EQ(nearest, c.nearest);
    EXPECT_EQ(HFFastLineToPointDistFixedEx(c.start, c.end, c.point), fixed(c.fastDistance));
  }
}
