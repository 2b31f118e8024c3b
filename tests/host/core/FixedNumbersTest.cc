/*
 * Checks the arithmetic of HSFixed numbers and matrices: conversion to text and back, results at
 * the ends of the range, and the order in which matrices apply.
 */
#include <gtest/gtest.h>

#include <cstdint>
#include <string>

#include "host/api/HavrSupport.h"

namespace {

std::string textOf(HSFixed value, int32_t digits) {
  char buffer[34];
  HavrSupport::fixedToText(value, buffer, sizeof buffer, digits);
  return buffer;
}

TEST(FixedNumbers, areWrittenWithFewDigitsAndReadBack) {
  // The digits are an upper limit and trailing zeros go: 0.99999 with four digits becomes "1", and
  // -0.00002 becomes "0" without a sign.
  const struct {
    double value;
    int32_t digits;
    const char* text;
  } cases[] = {{0, 4, "0"},        {1, 4, "1"},         {-500, 4, "-500"},
               {0.5, 4, "0.5"},    {-0.25, 4, "-0.25"}, {1.0 / 3, 4, "0.3333"},
               {0.1, 9, "0.1"},    {12.05, 4, "12.05"}, {0.99999, 4, "1"},
               {-0.00002, 4, "0"}, {2.675, 0, "3"},     {32767.99998, 4, "32768"}};
  for (const auto& [value, digits, text] : cases) {
    const HSFixed fixed = HavrSupport::doubleToFixed(value);
    EXPECT_EQ(textOf(fixed, digits), text) << value;
    // Nine digits are enough to get the identical number back.
    EXPECT_EQ(HavrSupport::textToFixed(textOf(fixed, 9).c_str()), fixed) << value;
  }
}

TEST(FixedNumbers, everyColorStepSurvivesTheTripThroughText) {
  for (int step = 0; step <= 255; ++step) {
    const HSFixed value = HavrSupport::doubleToFixed(step / 255.0);
    const HSFixed again = HavrSupport::textToFixed(textOf(value, 4).c_str());
    // Four digits err by at most 0.00005, about 0.013 of a color step, so rounding finds the step
    // again.
    EXPECT_EQ(int(HavrSupport::fixedToDouble(again) * 255 + 0.5), step);
  }
}

TEST(FixedNumbers, saturateWhereOthersWouldWrapOrTrap) {
  const HSFixed thousand = HavrSupport::doubleToFixed(1000);
  // A million is beyond the range, so the result stops at its end. A division by zero goes to the
  // end that has the sign of the dividend.
  EXPECT_EQ(HavrSupport::multiplyFixed(thousand, thousand), INT32_MAX);
  EXPECT_EQ(HavrSupport::multiplyFixed(-thousand, thousand), INT32_MIN);
  EXPECT_EQ(HavrSupport::divideFixed(thousand, 0), INT32_MAX);
  EXPECT_EQ(HavrSupport::divideFixed(-thousand, 0), INT32_MIN);
  EXPECT_EQ(HavrSupport::doubleToFixed(-1e9), INT32_MIN);
}

TEST(Matrices, applyTheSecondFirstAndMayOverwriteAnOperand) {
  HSFixedMatrix move{kFixedOne, 0, 0, kFixedOne, 10 * kFixedOne, 20 * kFixedOne};
  const HSFixedMatrix quarterTurnTwice{0, 2 * kFixedOne, -2 * kFixedOne, 0, 0, 0};
  // The move takes effect first: (1, 0) goes to (11, 20), and the turn with doubling makes that
  // (-40, 22). The other order would give (10, 22).
  HavrSupport::concatMatrices(&move, &quarterTurnTwice, &move);
  HSFixedPoint point{kFixedOne, 0};
  HavrSupport::transformPoint(&point, &move, &point);
  EXPECT_EQ(point, (HSFixedPoint{-40 * kFixedOne, 22 * kFixedOne}));

  HSFixedMatrix back;
  HavrSupport::invertMatrix(&back, &move);
  HavrSupport::transformPoint(&point, &back, &point);
  EXPECT_EQ(point, (HSFixedPoint{kFixedOne, 0}));

  HSFixedRect box{0, 3 * kFixedOne, kFixedOne, 0};
  HavrSupport::transformRect(&box, &quarterTurnTwice, &box);
  // The turned corners are sorted again: heights 0 to 3 become x from -6 to 0, widths 0 to 1
  // become y from 0 to 2.
  EXPECT_EQ(box, (HSFixedRect{-6 * kFixedOne, 2 * kFixedOne, 0, 0}));
}

}  // namespace
