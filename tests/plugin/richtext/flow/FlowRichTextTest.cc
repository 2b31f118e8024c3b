/*
 * Follows styled records through wrapping and drawing up to the page operators.
 */
#include <gtest/gtest.h>

#include "plugin/appearance/layout/CLayout.h"
#include "plugin/richtext/flow/FlowRichText.h"
#include "tests/plugin/richtext/runs/StyledText.h"

TEST(FlowRichText, LinesAreDrawnAsTheyWereWrapped) {
  const StyledText styled;
  std::vector<CAgg> records = StyledText::records("one |_two three/.|2");
  records[2][CRichTextRun::sm_superScriptKey] = true;
  records[2][CRichTextRun::sm_alignmentKey] = Core::atomFromText("right");
  // At 5 points a character nine fit, so the first line breaks after "two ", at 40.
  std::vector<RichTextLine> lines = FlowRichText(records, styled.objects(), points(45));
  ASSERT_EQ(lines.size(), 3u);

  CLayout layout;
  layout.beginText();
  std::size_t first = 0;
  const HSFixedRect box{.left = 0, .top = points(100), .right = points(45), .bottom = 0};
  EXPECT_EQ(layout.renderRichText(box, lines, first), points(30));
  layout.endText();
  // The underline of "two " ends at 35, before the blank. The raised 2 is 2.5 wide at half the
  // size, so it starts at 45 - 2.5 = 42.5.
  EXPECT_EQ(layout.getDesc(),
            "BT\n0 g\n/Cour 10 Tf\n1 0 0 1 0 90 Tm\n(one ) Tj\n1 0 0 1 20 90 Tm\n(two ) Tj\n"
            "1 0 0 1 0 80 Tm\n(three) Tj\n"
            "4 Ts\n/Cour 5 Tf\n1 0 0 1 42.5 68 Tm\n(2) Tj\nET\n"
            "0 G\n20 89 m\n35 89 l\nS\n0 79 m\n25 79 l\nS\nBT\nET\n");
}
