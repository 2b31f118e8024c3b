/*
 * Checks the arithmetic that leads from a character index to a line and an offset in it, and back,
 * over text that is already wrapped into one string a line. The first test works with indexes, the
 * second with widths, and the last writes to a line that isn't there yet. Without a font a
 * character is one em wide, so the widths can be counted by hand.
 */
#include <gtest/gtest.h>

#include "plugin/richtext/flow/CEStrVector.h"

namespace {

constexpr auto kEnd = CaretDensity::kEndOfLine, kStart = CaretDensity::kStartOfNextLine;
constexpr HSFixed kFar = 100 * kFixedOne;

// A soft break is a character of its own: index 3 lies between the two lines of kSoft, and 5 is
// the end.
const std::vector<CEStr> kSoft{"ab\n", "cd"}, kHard{"a\r", "b"};

}  // namespace

TEST(CEStrVector, IndexesAndPlacesOnLines) {
  const struct {
    const std::vector<CEStr>& lines;
    int32_t index;
    CaretDensity density;
    bool crToNextLine;
    LineIndex place;
  } cases[] = {{kSoft, 0, kStart, false, {0, 0}}, {kSoft, 3, kEnd, false, {0, 3}},   {kSoft, 3, kStart, false, {1, 0}},
               {kSoft, 4, kEnd, false, {1, 1}},   {kSoft, 5, kStart, false, {1, 2}}, {kSoft, 9, kEnd, false, {2, 0}},
               {kHard, 2, kEnd, true, {1, 0}},    {kHard, 2, kEnd, false, {0, 2}}};
  for (const auto& [lines, index, density, crToNextLine, place] : cases)
    EXPECT_EQ(CEStrVectorGetLineIndexFromIndex(lines, index, density, crToNextLine), place) << index;

  // The flag tells whether soft breaks count: the place before d is 2 + 1 = 3 without them and 3 +
  // 1 = 4 with them.
  EXPECT_EQ(CEStrVectorGetIndexFromLineIndex(kSoft, {1, 1}, false), 3);
  EXPECT_EQ(CEStrVectorGetIndexFromLineIndex(kSoft, {1, 1}, true), 4);
  EXPECT_EQ(CEStrVectorGetIndexFromLineIndex(kSoft, {0, 9}, false), 2);
  EXPECT_EQ(CEStrVectorGetIndexFromLineIndex(kSoft, {-1, 0}, true), 0);
  EXPECT_EQ(CEStrVectorGetIndexFromLineIndex(kSoft, {7, 0}, true), 5);
  EXPECT_EQ(CEStrVectorCountLF(kSoft, 0, -1, true), 1);
  EXPECT_EQ(CEStrVectorCountLF(kSoft, 3, 5, true), 0);
}

TEST(CEStrVector, OffsetsLieOnTheirOwnLine) {
  EXPECT_EQ(CEStrVectorGetOffsetFromIndex(kSoft, {}, 4, kEnd, false), (TextPosition{4, kFixedOne, kFixedOne}));
  EXPECT_EQ(CEStrVectorGetOffsetFromIndex(kSoft, {}, 9, kEnd, false), (TextPosition{9, 0, -kFixedOne}));
  EXPECT_EQ(CEStrVectorGetIndexFromOffset(kSoft, {}, 1, kFixedOne, false, false).index, 4);
  EXPECT_EQ(CEStrVectorGetIndexFromOffset(kSoft, {}, 1, kFixedOne, false, true).index, 3);
  EXPECT_EQ(CEStrVectorGetIndexFromOffset(kSoft, {}, 0, kFar, false, true).index, 2);  // before the line end
  EXPECT_EQ(CEStrVectorGetIndexFromOffset(kHard, {}, 0, kFar, true, false).index, 1);
  EXPECT_EQ(CEStrVectorGetIndexFromOffset(kHard, {}, 5, kFar, true, true).index, 3);
}

TEST(CEStrVector, GrowsToTheLineThatIsSet) {
  std::vector<CEStr> lines;
  CEStrVectorSetUCSBytesWithSize(lines, u"x", 2);
  EXPECT_EQ(lines, (std::vector<CEStr>{"", "", "x"}));
}
