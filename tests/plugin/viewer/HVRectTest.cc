/*
 * Checks the arithmetic on rectangles: intersection, hits on the corner handles, containment, and
 * conversion to and from fixed numbers with its limits. The functions work on plain values, so the
 * tests need no fixture.
 */
#include <gtest/gtest.h>

#include "plugin/viewer/CHVRect.h"
#include "plugin/viewer/HVRect.h"

TEST(HVRect, intersectionsNeverTurnInsideOut) {
  // Without overlap the result shrinks to the corner of b that faces a. With a ending at 10 and b
  // starting at 20 both sides become 20; the other way round they become 10, where b ends.
  const struct {
    HVRect a, b, common;
    bool isThere;
  } cases[] = {
      {{0, 0, 10, 10}, {5, 6, 30, 8}, {5, 6, 10, 8}, true},
      {{0, 0, 10, 10}, {2, 3, 4, 5}, {2, 3, 4, 5}, true},
      {{0, 0, 10, 10}, {20, 20, 30, 30}, {20, 20, 20, 20}, false},
      {{20, 20, 30, 30}, {0, 0, 10, 10}, {10, 10, 10, 10}, false},
      {{0, 0, 10, 10}, {10, 0, 20, 10}, {10, 0, 10, 10}, false},  // only touches
  };
  for (const auto& [a, b, common, isThere] : cases) {
    HVRect result;
    EXPECT_EQ(HVRectIntersect(a, b, &result), isThere) << b.left;
    EXPECT_EQ(result, common) << b.left;
  }
}

TEST(HVRect, handlesAnswerOnSevenPixels) {
  const HVRect rect{100, 200, 150, 240};
  // Handles reach seven pixels inward with both ends counted, so 100 to 106 at the left and 144 to
  // 150 at the right. They are numbered clockwise from the left top, and 0 is a miss.
  const struct {
    int32_t x, y;
    int handle;
  } cases[] = {{100, 200, 1}, {106, 206, 1}, {107, 200, 0}, {99, 200, 0},  {144, 206, 2}, {150, 200, 2},
               {150, 240, 3}, {100, 240, 4}, {106, 234, 4}, {106, 233, 0}, {125, 240, 0}, {151, 240, 0}};
  for (const auto& [x, y, handle] : cases) EXPECT_EQ(HFHVRectHitAHandle(rect, x, y), handle) << x << " " << y;
  EXPECT_EQ(HFHVRectHitAHandle({0, 0, 3, 3}, 1, 1), 1) << "where they overlap, the first";
}

TEST(HVRect, edges) {
  EXPECT_TRUE(PointInHVRect(0, 0, {0, 0, 10, 10}));
  EXPECT_FALSE(PointInHVRect(10, 0, {0, 0, 10, 10}));
  EXPECT_TRUE(RectInHVRect({0, 0, 10, 10}, {0, 0, 10, 10}));
}

TEST(HVRect, fixedNumbers) {
  EXPECT_EQ(HVRectToFixedRect({40000, -40000, -32767, 3}),
            (HSFixedRect{.left = INT32_MAX, .top = INT32_MIN, .right = -32767 * kFixedOne, .bottom = 3 * kFixedOne}));
  // Halves go up, so 2.5 gives 3 and -2.5 gives -2. INT32_MAX lies just below 32768 and must reach
  // it without overflowing.
  EXPECT_EQ(HSFixedRectRoundToHVRect({.left = kFixedOne * 5 / 2, .top = -kFixedOne * 5 / 2, .right = INT32_MAX}),
            (HVRect{3, -2, 32768, 0}));
}

TEST(CHVRect, takesItsSidesInAnotherOrder) {
  // The arguments come as bottom, left, right, top.
  EXPECT_EQ(CHVRect(1, 2, 3, 4), (HVRect{.left = 2, .top = 4, .right = 3, .bottom = 1}));
}
