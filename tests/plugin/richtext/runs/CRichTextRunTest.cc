/*
 * Checks a single run of styled text: its measures, its splitting, the record it is kept in and
 * how its look is compared and handed on. Runs are made from one-line notation by StyledText,
 * whose font makes the expected numbers easy to work out: at 10 points a character is 5 points
 * wide, with 8 points above the baseline and 2 below. Where a test reads the change marker or a
 * void entry, the order of its calls is part of what it checks.
 */
#include <gtest/gtest.h>

#include "plugin/richtext/runs/CRichTextRun.h"
#include "plugin/richtext/runs/CRichTextState.h"
#include "tests/plugin/richtext/runs/StyledText.h"

namespace {

class CRichTextRunTest : public testing::Test {
 protected:
  CRichTextRun run(const char* text) const { return CRichTextRun(StyledText::record(text), 0, styled_.store()); }
  StyledText styled_;
};

HSAtom atom(const char* text) { return Core::atomFromText(text); }

}  // namespace

TEST_F(CRichTextRunTest, SuperAndSubscriptsAreSmallerAndLeaveTheBaseline) {
  const struct {
    double size;
    bool superscript;
    // The display size is half the size, and the rise is 0.4 of the size for a superscript and
    // -0.125 for a subscript. The descent is the rise less a fifth of the display size: for 12
    // points 4.8 - 1.2 = 3.6 above the baseline, or -1.5 - 1.2 = -2.7.
    double display, rise, descent;
  } cases[] = {{12, true, 6, 4.8, 3.6}, {12, false, 6, -1.5, -2.7}, {11, true, 5.5, 4.4, 3.3}};
  for (const auto& [size, superscript, display, rise, descent] : cases) {
    CRichTextRun one = run("ab");
    one.setFontSize(points(size));
    // The opposite of the wanted state is set first, so that the last call has something to end.
    one.setSuperscript(!superscript);
    one.setSubscript(superscript);
    superscript ? one.setSuperscript(true) : one.setSubscript(true);  // each ends the other
    EXPECT_NE(one.isSuperscript(), one.isSubscript());
    EXPECT_EQ(one.getDisplayFontSize(), points(display));
    EXPECT_EQ(one.getTextRise(), points(rise));
    EXPECT_NEAR(one.getDescent(), points(descent), 1);
    // The height stays that of the full size, while the width shrinks: two characters of half of 6
    // points make 6.
    EXPECT_EQ(one.getHeight(), points(size));
    EXPECT_EQ(one.getRunWidth(false), points(display));
  }
}

TEST_F(CRichTextRunTest, BoxesLeaveWhiteSpaceOutWhenAsked) {
  CRichTextRun one = run(" ab\t /");
  one.setOrigin({points(100), points(50)});
  // Five characters of 5 points make 25; the carriage return at the end has no width.
  EXPECT_EQ(one.getBBox(false), (HSFixedRect{points(100), points(58), points(125), points(48)}));
  // The space at either end is left out, but the tab counts as content: "ab" and the tab reach
  // from 105 to 120.
  EXPECT_EQ(one.getBBox(true), (HSFixedRect{points(105), points(58), points(120), points(48)}));
  // The nearest boundary wins: 8 points lie closer to 10, after two characters, than to 5.
  EXPECT_EQ(one.getIndexFromOffset(points(8)), 2);
  EXPECT_EQ(one.getOffsetFromIndex(2, true), points(10));
}

TEST_F(CRichTextRunTest, WithoutItsFontItIsAnEmWideAndHasNoHeight) {
  CRichTextRun one = run("ab");
  one.setFont(atom("Missing"));
  EXPECT_FALSE(one.getFontObj());
  EXPECT_EQ(one.getRunWidth(false), points(20));
  EXPECT_EQ(one.getHeight(), 0);
  EXPECT_EQ(one.getDisplayDescent(), 0);
}

TEST_F(CRichTextRunTest, SplittingKeepsTheEndsWithTheSecondPart) {
  CRichTextRun first = run("abcde/.");
  first.setIndices(10);
  // Kept under 15, the 3 belongs to the end of the run, so after the split it is found in the
  // second part only.
  first.setEndsLine(3, 15);
  const CRichTextRun second = first.split(2);
  EXPECT_EQ(first.getText(), "ab");
  EXPECT_EQ(second.getText(), "cde\r");
  EXPECT_EQ(second.getCharOffset(), 12);
  EXPECT_FALSE(first.getParagraphTag());
  EXPECT_TRUE(second.getParagraphTag());
  EXPECT_FALSE(first.getEndsLine(15));
  EXPECT_EQ(second.getEndsLine(15), 3);
}

TEST_F(CRichTextRunTest, RecordsComeBackAsTheyWere) {
  CAgg record = StyledText::record("_ab/.");
  // A key that the run does not know has to survive the way through it as well.
  record[atom("unknown")] = 5;
  record[CRichTextRun::sm_fontFamilyKey] = CAgg::Vector{atom("Arial"), atom("sans-serif")};
  const CRichTextRun one(record, 0, styled_.store());
  EXPECT_EQ(one.getRecord(), record);
  EXPECT_EQ(one.getFontFamily(), (std::vector<HSAtom>{atom("Arial"), atom("sans-serif")}));
}

// Rich contents come from the host with other kinds of values: maps with texts as keys, colours as lists.
TEST_F(CRichTextRunTest, LooksAreEqualWhateverTheirRecordsAreMadeOf) {
  const CAgg fromHost = CAgg::Map{
      {"text", "a"}, {"textSize", 12}, {"fontWeight", 700.0}, {"textColor", CAgg::Vector{"RGB", 1.0, 0.0, 0.0}}};
  CRichTextRun a(fromHost, 0, styled_.store()), b = a;
  // Going by way of 10 makes the second call a real change, so b's size comes from the setter and
  // not from the host's integer.
  b.setFontSize(points(10));
  b.setFontSize(points(12));
  b.setColor({kColorRGB, {kFixedOne, 0, 0, 0}});
  b.setWeight(700);
  EXPECT_TRUE(a == b);
  EXPECT_EQ(a.getWeight(), 700);
  EXPECT_EQ(a.getColor().value[0], kFixedOne);
  b.setUnderlined(true);
  EXPECT_FALSE(a.compareState(b));
}

TEST_F(CRichTextRunTest, OddDetailsThatOthersRelyOn) {
  CRichTextRun a = run("a"), b = run("a");
  EXPECT_EQ(a.getStyle(), atom("normal"));
  EXPECT_TRUE(a.compareState(b));
  // The order matters: getStyle() gave "normal" only because nothing had been compared yet.
  EXPECT_EQ(a.getStyle(), 0);  // comparing leaves void entries

  a.clearChangeMarker();
  a.setAlignment(RichTextAlignment(3));
  EXPECT_TRUE(a.hasChanged());
  // The value 3 marks the run as changed, yet it reads back as left.
  EXPECT_EQ(a.getAlignment(), RichTextAlignment::kLeft);

  b.setSynthBold(true);
  b.clearChangeMarker();
  b.setStyle(atom("italic"));  // needs another font
  EXPECT_EQ(b.getFont(), 0);
  EXPECT_FALSE(b.getSynthBold());
  // The marker was cleared after setSynthBold(), so this shows that setStyle() drops the font and
  // the synthetic bold without marking a change.
  EXPECT_FALSE(b.hasChanged());
}

TEST_F(CRichTextRunTest, AStateHoldsWhatRunsShareAndGivesItToOthers) {
  CRichTextRun first = run("_a"), second = run("_b"), other = run("c");
  second.setFontSize(points(20));
  CRichTextState state;
  state.set(first);
  state.update(second);
  EXPECT_TRUE(state.isUniform(RichTextProperty::kUnderline));
  EXPECT_FALSE(state.isUniform(RichTextProperty::kFontSize));
  EXPECT_FALSE(state.isUniform(RichTextProperty::kStretch));  // "Normal" here, "normal" there

  other.setFontSize(points(15));
  other.setState(state);
  EXPECT_TRUE(other.isUnderlined());
  // The sizes 10 and 20 did not agree, so the state leaves the size of the other run alone and
  // passes on just what is uniform, such as the underline.
  EXPECT_EQ(other.getFontSize(), points(15));
}

TEST(HSUns32ToColorValue, BytesAreRedGreenAndBlue) {
  const PDColorValue orange = HSUns32ToColorValue(0xFF8000), black = HSUns32ToColorValue(0xFFFFFFFF);
  EXPECT_EQ(orange.value[0], kFixedOne);
  EXPECT_NEAR(orange.value[1], points(128 / 255.0), 1);
  EXPECT_EQ(orange.value[2], 0);
  // With all bits set the value is black, although its lower three bytes alone would be white.
  EXPECT_EQ(black.value[0], 0);
}
