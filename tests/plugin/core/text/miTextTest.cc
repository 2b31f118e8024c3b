/*
 * Pins how marked UTF-16 text is measured and how numbers clamp instead of wrapping.
 */
#include <gtest/gtest.h>

#include "plugin/core/text/miText.h"

TEST(miText, TellsMarkedTextApart) {
  EXPECT_EQ(miStrlen("\xFE\xFF\0A\0\0"), 4u);
  EXPECT_TRUE(miStrEmpty("\xFE\xFF\0\0"));
}

TEST(miText, NumbersDoNotWrap) {
  EXPECT_EQ(miAtoi("-42x"), -42);
  EXPECT_EQ(miAtoi("20000000000"), 2147483647);
}
