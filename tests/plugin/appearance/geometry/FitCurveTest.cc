/*
 * Fits cubic Bezier curves to lists of points and checks how close they stay, how few they are,
 * and that awkward input still gives finite numbers. FitCurve returns four control points for each
 * curve in one flat vector. The helpers therefore walk it in steps of four.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "plugin/appearance/geometry/FitCurve.h"

namespace {

// Weighs the control points with the Bernstein polynomials; at t = 0.5 the weights are 1/8, 3/8,
// 3/8 and 1/8.
CFPPoint pointOn(const CFPPoint* c, double t) {
  const double s = 1 - t, w[] = {s * s * s, 3 * s * s * t, 3 * s * t * t, t * t * t};
  return {w[0] * c[0].h + w[1] * c[1].h + w[2] * c[2].h + w[3] * c[3].h,
          w[0] * c[0].v + w[1] * c[1].v + w[2] * c[2].v + w[3] * c[3].v};
}

// Measures to 201 samples of each curve, so the result can be slightly larger than the true
// distance.
double distanceFrom(const std::vector<CFPPoint>& curves, const CFPPoint& point) {
  double nearest = HUGE_VAL;
  for (std::size_t i = 0; i < curves.size(); i += 4)
    for (int step = 0; step <= 200; ++step)
      nearest = std::min(nearest, pointOn(&curves[i], step / 200.0).distanceTo(point));
  return nearest;
}

}  // namespace

TEST(FitCurve, TwoPointsGiveAStraightSegment) {
  EXPECT_EQ(FitCurve(std::vector<CFPPoint>{{0, 0}, {9, 0}}, 1),
            (std::vector<CFPPoint>{{0, 0}, {3, 0}, {6, 0}, {9, 0}}));
  EXPECT_TRUE(FitCurve(std::vector<CFPPoint>{{0, 0}}, 1).empty());
}

TEST(FitCurve, FollowsThePointsInFewSegments) {
  std::vector<CFPPoint> wave;
  for (int i = 0; i <= 3000; ++i) wave.push_back({i / 5.0, 60 * std::sin(i / 200.0)});
  const std::vector<CFPPoint> curves = FitCurve(wave, 1);
  ASSERT_EQ(curves.size() % 4, 0u);
  EXPECT_LT(curves.size(), 4 * 60u);
  EXPECT_EQ(curves.front(), wave.front());
  EXPECT_EQ(curves.back(), wave.back());
  // Neighbours repeat the point they share.
  for (std::size_t i = 4; i < curves.size(); i += 4) EXPECT_EQ(curves[i], curves[i - 1]);
  for (std::size_t i = 0; i < wave.size(); i += 25) EXPECT_LT(distanceFrom(curves, wave[i]), 1.5) << i;
}

TEST(FitCurve, EndsForAnyInput) {
  // Equal points give neither a direction nor a length to divide by.
  const std::vector<CFPPoint> same(50, CFPPoint{3, 4});
  std::vector<CFPPoint> backAndForth;
  for (int i = 0; i < 5000; ++i) backAndForth.push_back({i % 2 * 100.0, i % 3 * 50.0});
  for (const std::vector<CFPPoint>& points : {same, backAndForth})
    for (const CFPPoint& control : FitCurve(points, 1))
      EXPECT_TRUE(std::isfinite(control.h) && std::isfinite(control.v));
}
