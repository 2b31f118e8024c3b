/*
 * Checks the widths, offsets and indexes of single strings, and the wrapping of a string into
 * lines.
 */
#include <gtest/gtest.h>

#include "plugin/richtext/flow/EStrWrap.h"
#include "tests/plugin/richtext/runs/StyledText.h"

namespace {

constexpr HSFixed em(double count) { return HSFixed(count * kFixedOne); }

}  // namespace

TEST(EStrWrap, MeasuresWithAndWithoutTheBlanksAtTheEnd) {
  const StyledText styled;
  const PDFont font = styled.font();  // half an em a character
  EXPECT_EQ(EStrMeasure("ab  ", font, true), em(2));
  EXPECT_EQ(EStrMeasure("ab  ", font, false), em(1));
  EXPECT_EQ(EStrGetOffsetFromIndexToEnd("ab c ", font, 1, false), em(1.5));
  EXPECT_EQ(EStrGetOffsetFromIndex("ab  c", font, 3, true), (TextPosition{3, em(1.5), em(0.5)}));
  // Between blanks, the ones before the index are left out, so only "ab" counts; in front of c
  // they count again.
  EXPECT_EQ(EStrGetOffsetFromIndex("ab  c", font, 3, false), (TextPosition{3, em(1), em(0.5)}));
  EXPECT_EQ(EStrGetOffsetFromIndex("ab  c", font, 4, false), (TextPosition{4, em(2), em(0.5)}));
  // The nearer edge of a character wins: between 0.5 and 1 the middle is 0.75.
  EXPECT_EQ(EStrGetIndexFromOffset("abc", font, em(0.7)), (TextPosition{1, em(0.5), em(0.5)}));
  EXPECT_EQ(EStrGetIndexFromOffset("abc", font, em(0.8)), (TextPosition{2, em(1), em(0.5)}));
  EXPECT_EQ(EStrGetIndexFromOffset("abc", font, em(9)).index, 3);
}

TEST(EStrWrap, LinesTellWhetherTheTextEndedThem) {
  std::vector<CEStr> lines;
  // Without a font a character is one em wide, so four fit. A soft break adds a line feed, a
  // return stays.
  EXPECT_EQ(EStrWrap("aaa bbb\rc", {}, em(4), lines), 3);
  EXPECT_EQ(lines, (std::vector<CEStr>{"aaa \n", "bbb\r", "c"}));
}
