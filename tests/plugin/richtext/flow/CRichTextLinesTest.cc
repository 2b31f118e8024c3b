/*
 * Checks how a line is measured and aligned from its runs, what the extents of several lines are,
 * and that copied lines are independent. A character of the sample text is 5 points wide.
 */
#include <gtest/gtest.h>

#include "plugin/richtext/flow/CRichTextLines.h"
#include "tests/plugin/richtext/runs/StyledText.h"

TEST(CRichTextLines, LinesStandInTheBoxAsTheyAreAligned) {
  const StyledText styled;
  CRichTextRunVector line = styled.runs("ab|_cd  ");
  const HSFixedRect box{.left = points(10), .top = points(50), .right = points(50), .bottom = 0};
  const std::pair<RichTextAlignment, double> cases[] = {
      {RichTextAlignment::kLeft, 0}, {RichTextAlignment::kRight, 20}, {RichTextAlignment::kCenter, 10}};
  // Blanks at the end don't count in alignment: "abcd" is 20 wide in a box of 40, which leaves 20
  // on the left, or 10 when centred. The first run's alignment decides for the line.
  for (const auto& [alignment, start] : cases) {
    line.front().setAlignment(alignment);
    EXPECT_EQ(line.getTweak(box), points(start));
  }
  EXPECT_EQ(line.getLineWidth(false), points(30));
  EXPECT_EQ(line.getLineHeight(), points(10));
  EXPECT_EQ(line.getLineDescent(), points(-2));
  EXPECT_EQ(line.front().getXHeight(), points(2.5));  // over the run's lower edge
  line.front().setSubscript(true);
  EXPECT_LT(line.getLineDescent(), points(-2));
  EXPECT_EQ(line.getLineDisplayDescent(), points(-2));
  line.front().setOrigin({points(10), points(20)});
  line.back().setOrigin({points(20), points(30)});
  EXPECT_EQ(line.getLineBBox().left, points(10));
  // The last run starts at 20 and has four characters, blanks included: 20 + 4 * 5 = 40.
  EXPECT_EQ(line.getLineBBox().right, points(40));
  EXPECT_EQ(line.getLineBBox().top, points(38));
}

TEST(CRichTextLines, TogetherTheyAreAsWideAsTheWidest) {
  const StyledText styled;
  CRichTextLines lines;
  lines.append(styled.runs("ab"), {});
  lines.append(styled.runs("_abcd"), {});
  lines[1].front().setAlignment(RichTextAlignment::kCenter);
  HSFixed width, height;
  EXPECT_EQ(GetExtentsForRichTextLines(lines, width, height), RichTextAlignment::kCenter);
  EXPECT_EQ(width, points(20) + 1);
  EXPECT_EQ(height, points(24));
  lines.append(styled.runs("a/"), {});  // an empty line follows
  GetExtentsForRichTextLines(lines, width, height);
  EXPECT_EQ(height, points(44));
}

TEST(CRichTextLines, CopiesAreTheirOwn) {
  const StyledText styled;
  CRichTextLines lines;
  lines.setData(styled.runs("c"), styled.store(), 2);
  ASSERT_EQ(lines.size(), 3);
  CRichTextLines copy;
  copy.assign(lines, 1, 2);
  copy[1].front().setText(u"changed");
  lines.erase(0);
  EXPECT_EQ(lines[1].getLineText(), "c");
  EXPECT_EQ(lines.getXObjApp(1), styled.store());
  EXPECT_EQ(copy.size(), 2);
}
