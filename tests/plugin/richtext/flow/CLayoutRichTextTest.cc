/*
 * Draws lines of made-up runs and of real, wrapped contents, and compares the page operators or
 * the pixels that come out. The helpers build runs with round sizes, so places can be worked out
 * by hand. renderRichText fills a box from the top, writes places back into the runs and moves
 * `first` past the lines it is done with, so a caller goes on with the same `first` in another
 * box. Text is opened before the rendering and closed after it.
 */
#include <gtest/gtest.h>

#include "host/api/Core.h"
#include "host/api/Mox.h"
#include "plugin/appearance/layout/CLayout.h"
#include "plugin/richtext/flow/FlowRichText.h"
#include "plugin/richtext/flow/RichTextLine.h"
#include "plugin/richtext/fonts/FontStore.h"
#include "plugin/richtext/runs/RichTextFormat.h"
#include "tests/support/DrawnPage.h"

namespace {

constexpr PDColorValue kBlack{kColorGray, {}}, kRed{kColorRGB, {kFixedOne, 0, 0, 0}};

// A run that is as wide as it has letters times ten, and inked from 2 below the baseline to 8 above.
RichTextRun run(const DrawnPage& page, const char* text, const PDColorValue& color = kBlack) {
  const HSAtom name = Core::atomFromText("Helv");
  const HSFixed width = fixed(10.0 * double(std::string_view(text).size()));
  return {.text = text,
          .font = name,
          .fontObject = FontGetOrNew(FontGetDefaultStore(page.objects()), name),
          .size = fixed(10),
          .color = color,
          .width = width,
          .descent = fixed(-2),
          .inkedBox = {.left = 0, .top = fixed(8), .right = width, .bottom = fixed(-2)}};
}

RichTextLine line(std::vector<RichTextRun> runs) {
  RichTextLine line{.runs = std::move(runs), .height = fixed(12), .descent = fixed(-2)};
  for (const RichTextRun& run : line.runs) line.width += run.width;
  return line;
}

}  // namespace

TEST(CLayoutRichText, RunsFollowEachOtherAndLinesLieUnderAndThroughThem) {
  const DrawnPage page;
  RichTextRun slanted = run(page, "it", kRed);
  slanted.isSynthItalic = slanted.isUnderlined = true;
  RichTextRun struck = run(page, "no");
  struck.isStruckThrough = true;
  RichTextRun end = run(page, "\r");
  end.isUnderlined = true;  // nothing to see
  std::vector<RichTextLine> lines{line({run(page, "a"), slanted, struck, end})};
  // The runs are 10, 20, 20 and 10 wide, so the line of 60 begins at 40 in a box of 100. The
  // return takes part in that width although no text is written for it.
  lines[0].alignment = 2;

  CLayout layout;
  layout.beginText();
  std::size_t first = 0;
  EXPECT_EQ(layout.renderRichText(box(0, 0, 100, 50), lines, first), fixed(12));
  layout.endText();
  EXPECT_EQ(first, 1u);
  // Lines under and through text are paths, which PDF doesn't allow inside a text object. So they
  // come after an ET, in the colours of their runs, and the BT that follows them is closed by
  // endText with nothing in it.
  EXPECT_EQ(layout.getDesc(),
            "BT\n/Helv 10 Tf\n1 0 0 1 40 38 Tm\n(a) Tj\n"
            "1 0 0 rg\n1 0 0.2847 1 50 38 Tm\n(it) Tj\n"
            "0 g\n1 0 0 1 70 38 Tm\n(no) Tj\nET\n"
            "1 0 0 RG\n50 37 m\n70 37 l\nS\n0 G\n70 40.6667 m\n90 40.6667 l\nS\nBT\nET\n");
  EXPECT_TRUE(lines[0].runs[2].isPlaced);
  EXPECT_EQ(lines[0].runs[2].place.h, fixed(70));
}

TEST(CLayoutRichText, WhatDoesNotFitGoesOnInTheNextBox) {
  const DrawnPage page;
  std::vector<RichTextLine> lines{line({run(page, "one")}), line({}), line({run(page, "two")}),
                                  line({run(page, "three")})};
  CLayout layout;
  layout.beginText();
  std::size_t first = 0;
  // The box is 20 high and takes one line of 12. The empty line after it counts as done without
  // adding height, so `first` becomes 2.
  EXPECT_EQ(layout.renderRichText(box(0, 30, 100, 50), lines, first), fixed(12));
  EXPECT_EQ(first, 2u);
  EXPECT_EQ(layout.renderRichText(box(0, 0, 100, 100), lines, first), fixed(24));
  EXPECT_EQ(first, 4u);
  // "two" is at the top of the new box: 100 - 12 + 2 = 90.
  EXPECT_EQ(lines[2].runs[0].place.v, fixed(90));
}

TEST(CLayoutRichText, ALineBecomesAForm) {
  const DrawnPage page;
  RichTextLine one = line({run(page, "form")});
  const MoxObj form = CLayout::createXObjForRichText(one, box(0, 0, 60, 20), page.objects());
  ASSERT_TRUE(form);
  CLayout layout;
  layout.addXObjectResource(Core::atomFromText("L"), kNoAtom, form);
  layout.doForm(Core::atomFromText("L"), true);
  // The form is as wide as the box, but 14 high and not 20.
  EXPECT_EQ(layout.getBBox(), box(0, 0, 60, 14));
}

// From rich contents to the page: two lines, the second one red and at the right side.
TEST(CLayoutRichText, ContentsAreWrappedAndDrawn) {
  const DrawnPage page;
  const auto record = [](const char* text, const PDColorValue& color, const char* alignment) {
    CAgg::HSAtomMap run;
    run[RichTextFormat::sm_textKey] = text;
    run[RichTextFormat::sm_textSizeKey] = 20.0;
    run[RichTextFormat::sm_textColorKey] = color;
    run[RichTextFormat::sm_alignmentKey] = Core::atomFromText(alignment);
    return CAgg(run);
  };
  const HSFixedRect all = box(0, 0, 100, 100);
  std::vector<RichTextLine> lines =
      FlowRichText({record("III\r", kBlack, "left"), record("III", kRed, "right")}, page.objects(), fixed(100));
  ASSERT_EQ(lines.size(), 2u);
  CLayout layout;
  layout.beginText();
  std::size_t first = 0;
  layout.renderRichText(all, lines, first);
  layout.endText();
  EXPECT_EQ(first, 2u);
  layout.addPageContents(page);

  const auto darkest = [&page](double left, double right, double y) {
    // Compared as numbers, RGB values sink from white to full red and on to black, so the minimum
    // is the most strongly inked pixel of the row.
    uint32_t color = 0xFFFFFF;
    for (double x = left; x < right; ++x) color = std::min(color, page(x, y));
    return color;
  };
  EXPECT_LT(darkest(0, 18, 84), 0x404040u);
  EXPECT_EQ(darkest(40, 100, 84), 0xFFFFFFu);
  EXPECT_EQ(darkest(0, 60, 60), 0xFFFFFFu);
  const uint32_t second = darkest(82, 100, 60);
  EXPECT_EQ(second >> 16, 0xFFu);
  EXPECT_LT(second & 0xFFFF, 0x4040u);
}
