/*
 * Checks the text operators that CLayout writes and the text state it keeps beside them, mostly by
 * comparing getDesc with the exact operators. The layout remembers font, leading, spacing and text
 * matrix and leaves out what would change nothing, so the order of calls decides what is written.
 * The fixture's font has even widths, which lets positions and sizes be worked out by hand.
 */
#include <gtest/gtest.h>

#include <cstring>

#include "host/api/Core.h"
#include "host/api/Mox.h"
#include "plugin/appearance/layout/CLayout.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/richtext/fonts/FontStore.h"
#include "tests/support/DrawnPage.h"

namespace {

HSAtom atom(const char* text) { return Core::atomFromText(text); }

// Every character is half as wide as the font is high; a line is as high, a quarter of it below the baseline.
MoxObj simpleFont(MoxDoc document) {
  const MoxObj font = FontNew(FontGetDefaultStore(document), atom("Cour"));
  const MoxObj widths = PIMoxArrayEnsure(font, atom("Widths")),
               descriptor = PIMoxDictEnsure(font, atom("FontDescriptor"));
  for (int i = 0; i < 256; ++i) Mox::putElement(widths, i, Mox::newInteger(document, false, 500));
  PIMoxPutRect(descriptor, atom("FontBBox"), box(0, -250, 500, 750));
  Mox::putEntry(descriptor, atom("Descent"), Mox::newInteger(document, false, -250));
  return font;
}

// The members are made in the order of their declaration, and that must stay: courier_ needs
// page_, and font_ needs courier_.
class CLayoutText : public testing::Test {
 protected:
  DrawnPage page_;
  MoxObj courier_ = simpleFont(page_.objects());
  PDFont font_ = PDModel::fontFromObject(courier_);
  CLayout layout_;
};

// A font of that collection, whose codes are Unicode or not.
PDFont eastAsianFont(MoxDoc document, const char* collection, const char* encoding) {
  const auto name = [document](const char* text) { return Mox::newName(document, false, atom(text)); };
  const MoxObj font = Mox::newDictionary(document, true, 4), descendant = Mox::newDictionary(document, false, 1);
  const MoxObj descendants = Mox::newArray(document, false, 1), system = Mox::newDictionary(document, false, 1);
  Mox::putEntry(system, atom("Ordering"), Mox::newString(document, false, collection, int32_t(strlen(collection))));
  Mox::putEntry(descendant, atom("CIDSystemInfo"), system);
  Mox::putElement(descendants, 0, descendant);
  Mox::putEntry(font, atom("DescendantFonts"), descendants);
  Mox::putEntry(font, Type_K, name("Font"));
  Mox::putEntry(font, Subtype_K, name("Type0"));
  Mox::putEntry(font, Encoding_K, name(encoding));
  return PDModel::fontFromObject(font);
}

}  // namespace

TEST_F(CLayoutText, FollowsTheTextMatrix) {
  const HSFixedMatrix upright{.h = fixed(10), .v = fixed(20)};
  layout_.beginText();
  // BT starts with the identity, so this writes nothing; nor does a matrix that is set twice in a
  // row.
  layout_.setTextMatrix({});
  layout_.setTextMatrix(upright);
  layout_.setTextMatrix(upright);
  layout_.show("a");
  layout_.setTextMatrix(upright);  // the text has moved it
  layout_.textMoveTo(fixed(5), 0);
  layout_.setTextMatrix({.h = fixed(15), .v = fixed(20)});
  // TD goes down from 20 to 8 and makes the leading 12, and T* goes on to -4. Setting the leading
  // to 12 afterwards therefore writes nothing.
  layout_.textMoveToSetLeading(0, fixed(-12));
  layout_.nextLine();
  EXPECT_EQ(layout_.getTextMatrix(), (HSFixedMatrix{.h = fixed(15), .v = fixed(-4)}));
  layout_.setTextLeading(fixed(12));
  layout_.endText();
  EXPECT_EQ(layout_.getDesc(), "BT\n1 0 0 1 10 20 Tm\n(a) Tj\n1 0 0 1 10 20 Tm\n5 0 Td\n0 -12 TD\nT*\nET\n");
}

TEST_F(CLayoutText, ShowsStrings) {
  layout_.show("abc", fixed(6));  // no font yet, nothing to measure with
  layout_.setTextFont(atom("Cour"), fixed(12));
  layout_.setTextFont(atom("Cour"), fixed(12));
  // TJ counts in thousandths of the font size and moves left for positive numbers: -500 at size 12
  // puts the text 6 to the right.
  layout_.show("abc", fixed(6));
  // The accented i becomes octal 357 and the euro 240. The line break drops out, and the
  // Devanagari letter is replaced by 200, the bullet of PDFDocEncoding.
  layout_.showUnicode("na\xC3\xAFve\r\n5 \xE2\x82\xAC \xE0\xA4\x95", font_);  // the font has no such letter
  layout_.showGlyphs(std::vector<uint16_t>{1, 0x1234});
  EXPECT_EQ(layout_.getDesc(), "(abc) Tj\n/Cour 12 Tf\n[-500 (abc) ] TJ\n(na\\357ve5 \\240 \\200) Tj\n<00011234> Tj\n");
}

TEST_F(CLayoutText, SpacesStrings) {
  layout_.setTextLeading(fixed(12));
  layout_.xShow(std::vector<CLayout::_XShowRec>{{"To", fixed(80)}, {"day", 0}});
  // The double quote operator goes down by the leading and sets both spacings, so the two calls
  // after it add nothing.
  layout_.nextLineSetWordCharSpacingShow(fixed(2), fixed(1), "a b");
  layout_.setTextWordSpacing(fixed(2));
  layout_.setTextCharacterSpacing(fixed(1));
  EXPECT_EQ(layout_.getDesc(), "12 TL\n[(To) 80 (day) 0 ] TJ\n2 1 (a b) \"\n");
  EXPECT_EQ(layout_.getTextMatrix().v, fixed(-12));
}

TEST_F(CLayoutText, GoesOnWhereOperatorsHaveBegun) {
  const std::string begun = "BT\n/Cour 12 Tf\n(a) Tj\n";
  layout_.catString(begun);
  // Tells the layout which font is in force, so setting it again writes nothing. The text matrix
  // is not known, so even the identity is written.
  layout_.doFudgeState(atom("Cour"), fixed(12));
  EXPECT_TRUE(layout_.inTextBlock());
  layout_.setTextFont(atom("Cour"), fixed(12));
  layout_.setTextMatrix({});
  layout_.show("b", fixed(6));
  layout_.endText();
  EXPECT_EQ(layout_.getDesc(), begun + "1 0 0 1 0 0 Tm\n[-500 (b) ] TJ\nET\n");
  EXPECT_FALSE(layout_.inTextBlock());
}

TEST_F(CLayoutText, EastAsianFontsHaveSignsOfTheirOwn) {
  // The backslash becomes a yen sign in Japan1 and a full-width won sign in Korea1, but stays as
  // it is in GB1. The pound is full-width in the latter two.
  const struct {
    const char *collection, *encoding, *shown;
  } cases[] = {
      {"Japan1", "UniJIS-UCS2-H", "<00A500A500A3>"},
      {"Korea1", "UniKS-UTF16-H", "<FFE6FFE5FFE1>"},
      {"GB1", "UniGB-UCS2-H", "<005C00A5FFE1>"},
  };
  for (const auto& [collection, encoding, shown] : cases) {
    CLayout layout;
    layout.showUnicode("\\\xC2\xA5\xC2\xA3", eastAsianFont(page_.objects(), collection, encoding));
    EXPECT_EQ(layout.getDesc(), std::string(shown) + " Tj\n") << collection;
  }
}

TEST_F(CLayoutText, FlowsIntoABox) {
  HSFixed height = 0;
  EXPECT_EQ(layout_.flow("a b", courier_, box(0, 0, 100, 100), Quadding::left, true, &height), 0) << "without a font";
  layout_.setTextFont(atom("Cour"), fixed(10));
  // Letters are 5 wide, so 40 hold eight and the line breaks after "be". The space at its end does
  // not count: 50 - 25 = 25 is the start. The second line starts at 30, hence the step of 5.
  layout_.flow("to be able", courier_, box(10, 0, 50, 100), Quadding::right, true, &height);
  EXPECT_EQ(height, fixed(20));
  // The text is 15 wide and leaves 1.5 on either side. The box is lower than the line, which then
  // stands on the lower edge, its baseline 2.5 above.
  layout_.flow("low", courier_, box(0, 50, 18, 52), Quadding::centered, false);
  EXPECT_EQ(layout_.getDesc(),
            "/Cour 10 Tf\n25 90 Td\n(to be ) Tj\n5 0 Td\n10 TL\n(able) '\n"
            "1.5 52.5 Td\n(low) Tj\n");
}

TEST_F(CLayoutText, FindsTheSizeThatFits) {
  // Five letters take 2.5 times the size: a width of 25 gives 10, while 9 would need 3.6, below
  // the smallest, hence -1. Three lines at size 4 need 12, too much for a height of 9.
  const struct {
    const char* text;
    double width, height;
    bool multiline;
    double smallest, largest, expected, tolerance;
  } cases[] = {
      {"abcde", 25, 100, false, 4, 72, 10, 0.1},   {"abcde", 30, 5, false, 4, 72, 5, 0.1},
      {"abcde", 300, 100, false, 4, 12, 12, 0},    {"abcde", 9, 100, false, 4, 72, -1, 0},
      {"ab cd ef", 12, 40, true, 4, 72, 10, 1.01}, {"ab cd ef", 12, 9, true, 4, 72, -1, 0},
      {"abcde", 30, 100, false, 0, 0, 0, 0},
  };
  for (const auto& c : cases) {
    const HSFixed size = CLayout::stringMaxFontSize(c.text, font_, fixed(c.width), fixed(c.height), c.multiline,
                                                    fixed(c.smallest), fixed(c.largest));
    EXPECT_NEAR(size < 0 ? -1 : double(size) / kFixedOne, c.expected, c.tolerance) << c.text << " " << c.width;
  }
}

TEST_F(CLayoutText, PutsCharactersIntoCells) {
  // Four cells in 80 are 20 wide, and a letter 5 wide stands 7.5 into its cell. Centred, two
  // letters leave one cell free before them: 5 + 20 + 7.5 = 32.5. Letters beyond the last cell are
  // dropped.
  const struct {
    const char* text;
    int32_t cells;
    Quadding quadding;
    const char* content;
  } cases[] = {
      {"12", 4, Quadding::centered, "32.5 10 Td\n(1) Tj\n20 0 Td\n(2) Tj\n"},
      {"12", 4, Quadding::right, "52.5 10 Td\n(1) Tj\n20 0 Td\n(2) Tj\n"},
      {"123", 2, Quadding::right, "22.5 10 Td\n(1) Tj\n40 0 Td\n(2) Tj\n"},
      {"123", 0, Quadding::left, ""},
  };
  for (const auto& [text, cells, quadding, content] : cases) {
    CLayout layout;
    layout.comb(text, font_, fixed(10), box(5, 10, 85, 15), cells, quadding);
    EXPECT_EQ(layout.getDesc(), content) << cells;
  }
}

// A font that the content names by itself has to reach the reader, too.
TEST_F(CLayoutText, TextThatFitsItsBoxIsSeen) {
  layout_.beginText();
  layout_.flowEx("\xE2\x80\xA2", courier_, box(0, 0, 100, 100), Quadding::centered, false, fixed(4), fixed(400));
  layout_.endText();
  layout_.addPageContents(page_);
  EXPECT_EQ(page_(50, 45), 0x000000u);
  CLayout lines;
  const CEStr marks[] = {"\xE2\x80\xA2", "\xE2\x80\xA2"};
  // Lines of size 40 lie 40 apart, so the marks are looked for at heights 72 and 32.
  lines.flowXObjVector(marks, courier_, fixed(40), box(0, 0, 24, 90), Quadding::left);
  EXPECT_EQ(lines.getMatrix(), HSFixedMatrix());
  const DrawnPage other;
  lines.addPageContents(other);
  EXPECT_EQ(other(12, 72), 0x000000u);
  EXPECT_EQ(other(12, 32), 0x000000u);
}
