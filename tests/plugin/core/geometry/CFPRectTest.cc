/*
 * Checks rectangle geometry with one upright rectangle, 10 wide and 20 high, whose lower left
 * corner is the origin. Failed preconditions, such as an odd angle or a ray that starts outside,
 * must raise.
 */
#include <gtest/gtest.h>

#include "host/api/Core.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/geometry/CFPRect.h"

namespace {
constexpr CFPRect kRect{.bottom = 0, .left = 0, .right = 10, .top = 20};
}

TEST(CFPRect, TurnsInQuarters) {
  // Turns go counterclockwise about the origin: at 90 degrees (h, v) becomes (-v, h), so the
  // corner (10, 20) lands on (-20, 10).
  const std::pair<int, CFPRect> cases[] = {
      {0, kRect},
      {90, {.bottom = 0, .left = -20, .right = 0, .top = 10}},
      {180, {.bottom = -20, .left = -10, .right = 0, .top = 0}},
      {270, {.bottom = -10, .left = 0, .right = 20, .top = 0}},
  };
  for (const auto& [degrees, expected] : cases) EXPECT_EQ(CFPRect(kRect).rotate(degrees), expected) << degrees;
  EXPECT_FALSE(guarded([] { CFPRect(kRect).rotate(45); }));
  EXPECT_EQ(Core::errorCode(), kErrorBadState);
}

TEST(CFPRect, KeepsPointsInside) {
  CFPPoint point{-5, 25};
  EXPECT_TRUE(kRect.constrain(point));
  EXPECT_EQ(point, (CFPPoint{0, 20}));
  // The point now lies on the corner, which counts as inside, so nothing moves.
  EXPECT_FALSE(kRect.constrain(point));

  struct Case {
    CFPPoint end, expected;
  };
  // The end slides back along the ray from (5, 10) and is not clamped side by side: (15, 20) meets
  // the right side at (10, 15), where clamping would give (10, 20).
  const Case cases[] = {
      {{25, 10}, {10, 10}}, {{5, 40}, {5, 20}}, {{15, 20}, {10, 15}}, {{-5, -10}, {0, 0}}, {{6, 1}, {6, 1}}};
  for (const Case& c : cases) {
    CFPPoint end = c.end;
    // The result tells whether the end was moved.
    EXPECT_EQ(kRect.constrainRaySegment({5, 10}, end), !(c.end == c.expected));
    EXPECT_TRUE(end.isNear(c.expected, 1e-9)) << end.h << " " << end.v;
  }
  CFPPoint end{1, 1};
  EXPECT_FALSE(guarded([&] { kRect.constrainRaySegment({11, 0}, end); }));
}

TEST(CFPRect, Intersects) {
  CFPRect common;
  EXPECT_TRUE(kRect.intersect({.bottom = 30, .left = 5, .right = 15, .top = 10}, common));  // sides out of order
  EXPECT_EQ(common, (CFPRect{.bottom = 10, .left = 5, .right = 10, .top = 20}));
  EXPECT_FALSE(kRect.intersect({.bottom = 0, .left = 10, .right = 20, .top = 20}, common));  // only touches
  EXPECT_EQ(kRect.diff(CFPRect(kRect).outset(1, 2)), (CFPRect{.bottom = 2, .left = 1, .right = 1, .top = 2}));
}
