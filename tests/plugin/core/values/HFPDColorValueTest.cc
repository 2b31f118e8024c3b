/*
 * Checks color values made of fixed-point components: conversion between color spaces, the way to
 * bytes and back, the operators written for fill and stroke, and storage as arrays in a document.
 * Small constexpr builders make the values from fractions. Comparison goes through
 * HFPDColorValueEqual, and a failed conversion shows the color as its operator text.
 */
#include <gtest/gtest.h>

#include "host/api/Mox.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/values/HFPDColorValue.h"

namespace {
constexpr HSFixed fixed(double value) { return HSFixed(value * kFixedOne); }
constexpr PDColorValue gray(double g) { return HFPDColorValueSet(kColorGray, fixed(g)); }
constexpr PDColorValue rgb(double r, double g, double b) {
  return HFPDColorValueSet(kColorRGB, fixed(r), fixed(g), fixed(b));
}
constexpr PDColorValue cmyk(double c, double m, double y, double k) {
  return HFPDColorValueSet(kColorCMYK, fixed(c), fixed(m), fixed(y), fixed(k));
}
constexpr PDColorValue kNone = HFPDColorValueSet(kColorNone);
}  // namespace

TEST(HFPDColorValue, Converts) {
  // Black is added to each ink and the sum stops at 1: cmyk(1, 0, 0, 0.5) gives red 1 - 1 = 0, and
  // green and blue 1 - 0.5 = 0.5. The other way no black is taken out, so red becomes full magenta
  // and yellow. No color converts to middle gray.
  const std::pair<PDColorValue, PDColorValue> cases[] = {
      {cmyk(0, 0, 0, 1), gray(0)},      {cmyk(0, 0, 0, 0.25), gray(0.75)}, {cmyk(0.75, 0.75, 0.75, 0.75), gray(0)},
      {rgb(1, 0, 0), cmyk(0, 1, 1, 0)}, {gray(0.25), cmyk(0, 0, 0, 0.75)}, {cmyk(1, 0, 0, 0.5), rgb(0, 0.5, 0.5)},
      {kNone, rgb(0.5, 0.5, 0.5)},      {rgb(1, 1, 1), gray(1)},           {gray(0.5), kNone},
  };
  // color is a copy, because the conversion works in place.
  for (auto [color, expected] : cases) {
    EXPECT_TRUE(HFPDColorValueConvert(color, PDColorSpace(expected.space)));
    EXPECT_TRUE(HFPDColorValueEqual(color, expected)) << HFPDColorValueGetScript(color, HFPaint::fill);
  }
  PDColorValue color = gray(0.5);
  // A space it cannot convert to is refused, and the color must stay as it was.
  EXPECT_FALSE(HFPDColorValueConvert(color, PDColorSpace(3)));
  EXPECT_TRUE(HFPDColorValueEqual(color, gray(0.5)));
}

TEST(HFPDColorValue, BytesSurviveTheTrip) {
  // All 256 values are tried, since rounding to fixed point and back might miss by one for just a
  // few. Red and green run in opposite directions, so swapped channels would show.
  for (int byte = 0; byte < 256; ++byte) {
    const HFColorBytes bytes{uint8_t(byte), uint8_t(255 - byte), 128};
    EXPECT_EQ(HFPDColorValueGetRGB(HFPDColorValueFromRGB(bytes.red, bytes.green, bytes.blue)), bytes);
  }
  // Red is in the high byte: FF is 255, 80 is 128 and 00 is 0.
  EXPECT_EQ(HFPDColorValueGetRGB(HSInt32ToPDColorValue(0xFF8000, kColorRGB)), (HFColorBytes{255, 128, 0}));
}

TEST(HFPDColorValue, WritesOperators) {
  struct Case {
    PDColorValue color;
    HFPaint paint;
    const char* script;
  };
  // RGB with three equal components is written as gray. Capital operators are for stroking, and no
  // color writes nothing.
  const Case cases[] = {
      {rgb(0.5, 0.5, 0.5), HFPaint::fill, "0.5 g"},
      {rgb(1, 0, 0.25), HFPaint::stroke, "1 0 0.25 RG"},
      {gray(0), HFPaint::stroke, "0 G"},
      {cmyk(0, 0, 0, 1), HFPaint::stroke, "0 0 0 1 K"},
      {kNone, HFPaint::fill, ""},
  };
  for (const Case& c : cases) EXPECT_EQ(HFPDColorValueGetScript(c.color, c.paint), c.script);
}

TEST(HFPDColorValue, LivesInArrays) {
  CPDDoc document;
  document.create();
  const MoxDoc store = document.getMoxDoc();
  for (const PDColorValue& color : {gray(0.5), rgb(1, 0, 0.25), cmyk(0, 0.5, 0, 1), kNone})
    EXPECT_TRUE(HFPDColorValueEqual(HFPDColorValueFromMoxObj(HFPDColorValueGetMoxObj(store, color)).value(), color));
  // No color space has two components, so this array reads as no color. With a third element the
  // count fits RGB, but a string is not a component.
  const MoxObj two = Mox::newArray(store, false, 2);
  for (int32_t i : {0, 1}) Mox::putElement(two, i, Mox::newInteger(store, false, 0));
  EXPECT_TRUE(HFPDColorValueEqual(HFPDColorValueFromMoxObj(two).value(), kNone));
  Mox::putElement(two, 2, Mox::newString(store, false, "a", 1));
  EXPECT_TRUE(HFPDColorValueEqual(HFPDColorValueFromMoxObj(two).value(), kNone));
  // A dictionary gives no value at all, which is different from the value for no color.
  EXPECT_FALSE(HFPDColorValueFromMoxObj(Mox::newDictionary(store, false, 0)));
  document.close();
}
