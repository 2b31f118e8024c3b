/*
 * Builds quads for words at chosen angles and checks how they are sorted, joined into lines,
 * tested for points and written to and read from arrays. Expected results come from the same
 * builder as the input, so both go through the same rounding and can be compared exactly. Joining
 * takes two forms: one copes with shuffled words at any tested angle, the other is told the angle
 * and runs after a sort for that angle.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <random>

#include "host/api/Mox.h"
#include "plugin/appearance/geometry/FixedQuadVector.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/appearance/objects/MoxArrayQuads.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/HostExceptions.h"

namespace {

// A word of height 10 whose text runs at that angle.
HSFixedQuad word(double left, double top, double right, double degrees = 0) {
  const double angle = degrees * M_PI / 180;
  // Turns a corner about the origin, so at 90 degrees (h, v) goes to (-v, h), and rounds to the
  // nearest 16.16 number.
  const auto corner = [angle](double h, double v) {
    return HSFixedPoint{HSFixed(std::lround(65536 * (h * std::cos(angle) - v * std::sin(angle)))),
                        HSFixed(std::lround(65536 * (h * std::sin(angle) + v * std::cos(angle))))};
  };
  return {corner(left, top), corner(right, top), corner(left, top - 10), corner(right, top - 10)};
}

}  // namespace

TEST(FixedQuadVector, JoinsWordsToLinesAtAnyAngle) {
  for (double angle : {0, 45, 90, 200}) {
    const auto at = [angle](double left, double top, double right) { return word(left, top, right, angle); };
    // At top 100 the word from 5 to 20 lies inside the one from 0 to 30 and must not shorten the
    // line, which 35 to 60 extends to 60. At top 80 the gap from 20 to 25 is bridged, but the one
    // from 50 to 60 is not.
    FixedQuadVector quads{at(60, 80, 90), at(35, 100, 60), at(0, 80, 20),
                          at(0, 100, 30), at(5, 100, 20),  at(25, 80, 50)};
    FixedQuadVectorGlom(quads);
    // The last word of the second line stands a whole line height away.
    EXPECT_EQ(quads, (FixedQuadVector{at(0, 100, 60), at(0, 80, 50), at(60, 80, 90)})) << angle;
  }
}

// The words overlap and tilt by up to 5.7 degrees, so it is not clear-cut which line one belongs
// to. A sort whose comparison contradicts itself could lose or repeat quads on such input.
TEST(FixedQuadVector, SortsAnything) {
  std::mt19937 random(1);
  FixedQuadVector quads;
  for (int i = 0; i < 2000; ++i) {
    const double left = random() % 500;
    quads.push_back(word(left, random() % 700 / 8.0, left + random() % 30, random() % 20 * 0.3));
  }
  const auto key = [](const HSFixedQuad& q) { return std::pair(q.topLeft.h, q.topLeft.v); };
  const auto byKey = [&](const HSFixedQuad& a, const HSFixedQuad& b) { return key(a) < key(b); };
  FixedQuadVector sorted = quads;
  FixedQuadVectorSort(sorted);
  // Both lists are brought into the same order by key, so the test asks whether all quads
  // survived, not how they were sorted.
  std::sort(quads.begin(), quads.end(), byKey);
  std::sort(sorted.begin(), sorted.end(), byKey);
  EXPECT_TRUE(std::equal(quads.begin(), quads.end(), sorted.begin(), sorted.end(),
                         [&](const HSFixedQuad& a, const HSFixedQuad& b) { return key(a) == key(b); }));
}

TEST(FixedQuadVector, JoinsAlongTurnedPages) {
  FixedQuadVector across{word(25, 100, 50), word(0, 100, 20), word(50, 100, 60)};
  FixedQuadVectorXYSort(across, 0);
  FixedQuadVectorGlomQuads(across, 0);
  EXPECT_EQ(across, (FixedQuadVector{word(0, 100, 50), word(50, 100, 60)}));  // touching ones stay apart

  const auto box = [](int left, int bottom, int right, int top) {
    return HFFixedRectToFixedQuad(HFFixedRectSet(left << 16, bottom << 16, right << 16, top << 16));
  };
  // Text at 90 degrees runs upwards, so the boxes join along v: 0 to 20 and 25 to 50 become 0 to
  // 50.
  FixedQuadVector up{box(0, 25, 10, 50), box(0, 0, 10, 20)};
  FixedQuadVectorXYSort(up, 90);
  FixedQuadVectorGlomQuads(up, 90);
  EXPECT_EQ(up, FixedQuadVector{box(0, 0, 10, 50)});
}

TEST(FixedQuadVector, CentreAndInside) {
  const HSFixedQuad far = word(30000, 30000, 30010);
  EXPECT_EQ(FixedQuadCenter(far), (HSFixedPoint{30005 << 16, 29995 << 16}));  // the sum is beyond 32 bits
  for (double angle : {0, 30, 135}) {
    const HSFixedQuad quad = word(0, 10, 40, angle);
    EXPECT_TRUE(HFFixedPointInQuad(quad, FixedQuadCenter(quad)));
    // This point lies two units above the top edge and is turned along with the quad.
    EXPECT_FALSE(HFFixedPointInQuad(quad, word(0, 12, 1, angle).topLeft));
  }
  EXPECT_TRUE(HFFixedPointInQuad(word(0, 10, 40), word(0, 10, 40).bottomRight));
  // After half a turn the top left corner lies at (0, -10). Normalizing names the corners by where
  // they lie, which puts the top left at (-40, 0).
  HSFixedQuad turned = word(0, 10, 40, 180);
  HSFixedQuadQuickNormalize(turned);
  EXPECT_EQ(turned, word(-40, 0, 0));
}

TEST(MoxArrayQuads, KeepTheOrderOfTheFields) {
  CPDDoc document;
  document.create();
  const FixedQuadVector quads{word(0, 10, 40), word(1, 20, 30, 45)};
  const MoxObj array = MoxArrayFromFixedQuads(document.getMoxDoc(), quads);
  EXPECT_EQ(Mox::arrayLength(array), 16);
  // A quad takes eight numbers, so index 10 is the third number of the second quad.
  EXPECT_EQ(Mox::fixedValue(Mox::elementValue(array, 10)), quads[1].topRight.h);
  EXPECT_EQ(MoxArrayToFixedQuads(array), quads);
  // An element that is no number ends the list.
  Mox::putElement(array, 15, Mox::newBoolean(document.getMoxDoc(), false, true));
  // Index 15 is the last number of the second quad; without it that quad is incomplete and is
  // dropped whole.
  EXPECT_EQ(MoxArrayToFixedQuads(array), FixedQuadVector{quads[0]});
  EXPECT_TRUE(MoxArrayToFixedQuads({}).empty());
  document.close();
}
