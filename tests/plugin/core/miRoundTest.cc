/*
 * Runs one table through all three roundings.
 */
#include <gtest/gtest.h>

#include "plugin/core/miRound.h"

TEST(miRound, RoundsAndSaturates) {
  // Halves go toward zero when rounding to the nearest: 2.5 gives 2 and -1.5 gives -1. Values too
  // large for int32_t stop at its maximum.
  const struct {
    double number;
    int32_t floor, ceil, nearest;
  } cases[] = {
      {-0.5, -1, 0, 0},
      {2.0, 2, 2, 2},
      {-1.5, -2, -1, -1},
      {2.5, 2, 3, 2},
      {2.51, 2, 3, 3},
      {-2.51, -3, -2, -3},
      {1e12, 2147483647, 2147483647, 2147483647},
  };
  for (const auto& [number, floor, ceil, nearest] : cases) {
    EXPECT_EQ(miFloor(number), floor) << number;
    EXPECT_EQ(miCeil(number), ceil) << number;
    EXPECT_EQ(miRoundToInt(number), nearest) << number;
  }
}
