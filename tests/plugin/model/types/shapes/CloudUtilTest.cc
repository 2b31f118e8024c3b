/*
 * Checks the arcs that CloudUtil lays along polygons and ellipses to make a cloudy border. The
 * helpers build a closed rectangle and find the widest gap between one arc's end and the next
 * one's start, treating the list as a ring. The tests cover the places and number of the bumps, an
 * unbroken chain over many sizes, and input that gives no cloud.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "plugin/model/types/shapes/CloudUtil.h"

namespace {

std::vector<CFPPoint> rectangle(double width, double height) {
  // Runs clockwise from the upper left corner and repeats it at the end, which closes the outline.
  return {{0, height}, {width, height}, {width, 0}, {0, 0}, {0, height}};
}

CFPPoint at(const FloatArc& bump, double angle) {
  return {bump.center.h + bump.radius * std::cos(angle), bump.center.v + bump.radius * std::sin(angle)};
}

// How far the worst bump begins from where the one before it ended.
double widestGap(const std::vector<FloatArc>& bumps) {
  double widest = 0;
  for (std::size_t i = 0; i < bumps.size(); ++i) {
    // The first bump is compared with the last. Adding the size before taking 1 away keeps the
    // unsigned index from wrapping at 0.
    const FloatArc &bump = bumps[i], &before = bumps[(i + bumps.size() - 1) % bumps.size()];
    widest = std::max(widest, at(bump, bump.startAngle).distanceTo(at(before, before.endAngle)));
  }
  return widest;
}

}  // namespace

TEST(CloudUtilTest, bumpsLieAtEqualDistancesFromTheCorners) {
  const std::vector<FloatArc> bumps = CloudUtil::cloudifyPolyLine(1, 1, rectangle(32, 20));
  // Each side begins at its corner and steps by 7.5: five bumps fit on 32 and three on 20, so 2 *
  // (5 + 3) = 16.
  ASSERT_EQ(bumps.size(), 16u);
  for (int i = 0; i < 5; ++i) EXPECT_TRUE(bumps[size_t(i)].center.isNear({7.5 * i, 20}, 1e-9)) << i;
  EXPECT_EQ(bumps[5].center, (CFPPoint{32, 20}));
  EXPECT_DOUBLE_EQ(bumps[2].radius, 4.5);

  std::vector<CFPPoint> counterclockwise = rectangle(32, 20);
  std::ranges::reverse(counterclockwise);
  EXPECT_EQ(CloudUtil::cloudifyPolyLine(1, 1, counterclockwise).size(), 16u);
}

// The last bump of a side used to land on the next corner for every fifth size.
TEST(CloudUtilTest, everySizeGivesAnUnbrokenChain) {
  for (const double intensity : {0.5, 1.0, 2.0})
    for (const double lineWidth : {0.0, 1.0, 2.0, 4.0})
      for (int width = 5; width < 200; ++width) {
        const std::vector<FloatArc> square = CloudUtil::cloudifyPolyLine(intensity, lineWidth, rectangle(width, 40));
        // An empty list has a gap of 0 and would pass the next check unnoticed.
        ASSERT_FALSE(square.empty()) << width;
        ASSERT_LT(widestGap(square), 1e-6) << intensity << " " << lineWidth << " " << width;
        const CFPRect box{0, 0, double(width), 40};
        const std::vector<FloatArc> ellipse = CloudUtil::cloudifyEllipse(intensity, lineWidth, box, box);
        ASSERT_LT(widestGap(ellipse), 1e-6) << intensity << " " << lineWidth << " " << width;
      }
}

TEST(CloudUtilTest, bumpsOfAnEllipseAreCountedByItsLength) {
  const CFPRect circle{0, 0, 10, 10};
  const std::vector<FloatArc> bumps = CloudUtil::cloudifyEllipse(1, 1, circle, circle);
  // The circle is about 31.4 long, room for four steps of 7.5. They start at the right and go
  // clockwise.
  ASSERT_EQ(bumps.size(), 4u);
  const CFPPoint middles[] = {{10, 5}, {5, 0}, {0, 5}, {5, 10}};
  for (size_t i = 0; i < 4; ++i) EXPECT_TRUE(bumps[i].center.isNear(middles[i], 0.01)) << i;
}

TEST(CloudUtilTest, withoutACloudTheOutlineStaysPlain) {
  const CFPRect tiny{0, 0, 2, 2}, page{0, 0, 600, 800};
  EXPECT_TRUE(CloudUtil::cloudifyPolyLine(0, 1, rectangle(30, 20)).empty());
  // Three equal points make an outline without length.
  EXPECT_TRUE(CloudUtil::cloudifyPolyLine(1, 1, std::vector<CFPPoint>(3)).empty());
  EXPECT_TRUE(CloudUtil::cloudifyPolyLine(1e-5, 0, rectangle(600, 800)).empty()) << "millions of bumps";
  // This circle is about 6.3 long, less than one step of 7.5.
  EXPECT_TRUE(CloudUtil::cloudifyEllipse(1, 1, tiny, tiny).empty());
  EXPECT_TRUE(CloudUtil::cloudifyEllipse(1e-5, 0, page, page).empty()) << "millions of bumps";
}
