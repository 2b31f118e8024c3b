// Laying out text as the plug-in does, and reading the page with other programs.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <ctime>

#include "host/core/Errors.h"
#include "host/text/RichText.h"
#include "tests/host/text/TextPage.h"
#include "tests/support/PagePicture.h"
#include "tests/support/TestFonts.h"

using viewer::toDouble;
using viewer::toFixed;

namespace {

constexpr HSFixed kNoLimit = 0x7FFFFFFF;

// Holds the handle of the font and not the text behind it. A TestText made inside the argument
// ends with its statement, so attributes that are kept in a variable need a TestText with a name
// of its own.
ATSTextAttributesRec inSize(double size, HSText font = nullptr) { return {.font = font, .size = toFixed(size)}; }

// Tests count " Td" with it to get the number of lines, as one such operator places a line; an
// empty line has none.
int countOf(const std::string& text, const std::string& part) {
  int count = 0;
  for (size_t at = text.find(part); at != text.npos; at = text.find(part, at + 1)) ++count;
  return count;
}

// pdftotext puts line ends and form feeds where lines and pages end, and these would hide a word
// that was broken. Removing single bytes does not hurt UTF-8, where these values stand just for
// themselves.
std::string lettersOf(std::string text) {
  std::erase_if(text, [](char c) { return c == ' ' || c == '\n' || c == '\f'; });
  return text;
}

double widthOf(ATSContext context, const char* text, const ATSTextAttributesRec& attributes) {
  HSFixed width = 0, height = 0;
  HavrTextServices::measureText(context, TestText(text), &attributes, &width, &height);
  return toDouble(width);
}

}  // namespace

TEST(Layout, plainLatinTextNeedsNothingInTheFile) {
  TextPage page;
  const TestText times("Times");
  // The left edge gives the 20, and the baseline lies 9.05 units below the top at 100. Parentheses
  // need no escape in a hex string.
  EXPECT_EQ(page.flow("Hi (you)", boxOf(20, 100, 200, 50), inSize(10)),
            "q\nBT\n/T0 10 Tf\n20 90.95 Td\n<48692028796F7529> Tj\nET\nQ\n");
  page.flow("\u201CQuotes\u201D, dashes \u2014 and 5 \u20AC", boxOf(20, 100, 200, 50), inSize(10, times));
  QPDFObjectHandle fonts = page.fonts();
  // One entry for the default font and one for Times. Without a descriptor there is no font
  // program in the file, and the reader brings its own.
  EXPECT_EQ(fonts.getKeys().size(), 2u);
  for (const std::string& name : fonts.getKeys()) EXPECT_FALSE(fonts.getKey(name).hasKey("/FontDescriptor"));
}

// The same picture and the same text for everybody, whatever the script.
TEST(Layout, everyReaderSeesAndFindsTextOfAnyScript) {
  const struct {
    const char* text;
    const char* font;
    const char* found;  // by a search; readers of Arabic and Hebrew give back more than letters
  } cases[] = {
      {"Plain text that runs over several lines of its box.", "Helvetica",
       "Plaintextthatrunsoverseverallinesofitsbox."},
      {"Affluent \u0141\u00F3d\u017A, \u0395\u03BB\u03BB\u03AC\u03B4\u03B1 \u2192 \u041C\u043E\u0441\u043A\u0432\u0430",
       "DejaVu Serif",
       "Affluent\u0141\u00F3d\u017A,\u0395\u03BB\u03BB\u03AC\u03B4\u03B1\u2192\u041C\u043E\u0441\u043A\u0432\u0430"},
      {"\u0645\u0631\u062D\u0628\u0627 \u0628\u0643\u0645 (abc) 12", "Amiri", "\u0645\u0631\u062D\u0628\u0627"},
      {"\u05E9\u05DC\u05D5\u05DD \u05E2\u05D5\u05DC\u05DD", "Ezra SIL", "\u05E2\u05D5\u05DC\u05DD"},
      {"\u0E2A\u0E27\u0E31\u0E2A\u0E14\u0E35 \u0E19\u0E49\u0E33", "Loma",
       "\u0E2A\u0E27\u0E31\u0E2A\u0E14\u0E35\u0E19\u0E49\u0E33"},
      {"\u0928\u092E\u0938\u094D\u0924\u0947 \u0939\u093F\u0928\u094D\u0926\u0940", "Helvetica",
       "\u0928\u092E\u0938\u094D\u0924\u0947\u0939\u093F\u0928\u094D\u0926\u0940"},
      {"\u4F60\u597D\uFF0C\u4E16\u754C\u3002\u65E5\u672C\u8A9E\u306E\u6587\u7AE0 \uD55C\uAD6D\uC5B4", "Helvetica",
       "\u4F60\u597D\uFF0C\u4E16\u754C\u3002\u65E5\u672C\u8A9E\u306E\u6587\u7AE0\uD55C\uAD6D\uC5B4"},
      {"Well done \U0001F600\U0001F44D", "Helvetica", "Welldone\U0001F600\U0001F44D"},
  };
  for (const auto& [text, font, found] : cases) {
    TextPage page;
    page.flow(text, boxOf(20, 580, 200, 300), inSize(18, TestText(font)));
    const std::string file = page.save();
    printedBy("qpdf --check " + file);
    // With -raw the text comes in the order of the content and not of the page; lettersOf() then
    // joins the lines that the box has broken.
    EXPECT_NE(lettersOf(printedBy("pdftotext -raw " + file + " -")).find(found), std::string::npos)
        << text << "\n"
        << printedBy("pdftotext -raw " + file + " -");
    const PagePicture first = PagePicture::byPoppler(file), second = PagePicture::byMupdf(file);
    EXPECT_GT(first.sharedWith(second), 0.95) << text;
    EXPECT_GT(second.sharedWith(first), 0.95) << text;
  }
}

// Text from some computers has accents as characters of their own.
TEST(Layout, accentsStandOverTheirLetters) {
  const std::pair<const char*, const char*> cases[] = {
      {"Cafe\u0301 noe\u0308l", "Caf\u00E9 no\u00EBl"},
      {"Vie\u0323\u0302t Vie\u0302\u0323t Vi\u00EA\u0323t", "Vi\u1EC7t Vi\u1EC7t Vi\u1EC7t"},
      {"\U0001D400\u0301", "\U0001D400\u0301"},
  };
  TextPage page;
  const TestText sans("Helvetica"), serif("DejaVu Serif");
  for (const HSText font : {HSText(sans), HSText(serif)})
    for (const auto& [apart, joined] : cases) {
      // The contents are compared as strings, so font names and glyph codes must match too; both
      // texts go onto one page, where they draw on the same fonts.
      const ATSTextAttributesRec attributes = inSize(10, font);
      EXPECT_EQ(page.flow(apart, boxOf(20, 100, 90, 50), attributes),
                page.flow(joined, boxOf(20, 100, 90, 50), attributes));
    }
}

TEST(Layout, textKeepsToItsBoxOnTheSideThatItAsksFor) {
  const char* const arabic = "\u0645\u0631\u062D\u0628\u0627";
  // Three "m" at size 18 are about 45 units wide, so they begin near 100, 177.5 or 255 in a box
  // from 100 to 300, with the ink a little inside. Arabic with alignment 0 ends at the right edge:
  // 0 means the side where reading starts, not the left.
  const struct {
    const char* text;
    uint8_t alignment;
    double left, right;  // of the ink
  } cases[] = {{"mmm", 0, 101, 144}, {"mmm", 1, 179, 221}, {"mmm", 2, 256, 299}, {arabic, 0, 260, 299}};
  for (const auto& [text, alignment, left, right] : cases) {
    TextPage page;
    ATSTextAttributesRec attributes = inSize(18);
    attributes.alignment = alignment;
    page.flow(text, boxOf(100, 500, 300, 400), attributes);
    const HSFixedRect ink = PagePicture::byPoppler(page.save()).inkedBox();
    EXPECT_NEAR(toDouble(ink.left), left, 2) << text << " " << int(alignment);
    EXPECT_NEAR(toDouble(ink.right), right, 2) << text << " " << int(alignment);
    EXPECT_LT(toDouble(ink.top), 500);
    EXPECT_GT(toDouble(ink.bottom), 478);
  }
}

TEST(Layout, linesEndWhereTheBoxEndsAndWhereTheTextSaysSo) {
  TextPage page;
  const auto linesOf = [&page](const char* text, const HSFixedRect& box, bool onlyInside) {
    const ATSTextAttributesRec attributes = inSize(10);
    return countOf(page.add(HavrTextServices::flowText(page.context(), TestText(text), &attributes, &box, onlyInside)),
                   " Td");
  };
  // At size 10 "one two" takes about 35 units and "three" no longer fits into the 50, while "three
  // four" does fit into the second line.
  EXPECT_EQ(linesOf("one two three four", boxOf(0, 100, 50, 0), false), 2);
  EXPECT_EQ(linesOf("one\rtwo\r\nthree\n\nfour", boxOf(0, 100, 50, 0), false), 4);
  EXPECT_EQ(linesOf("one\rtwo\rthree", boxOf(0, 100, 50, 80), false), 3);
  // With lines of about 11.5 units the second begins at 88.5, above the bottom at 80, and is kept
  // although it does not end there. The third would begin at 77, and is dropped when onlyInside is
  // set.
  EXPECT_EQ(linesOf("one\rtwo\rthree", boxOf(0, 100, 50, 80), true), 2);
  const char* const longWord = "averyverylongword";
  // The word is about 84 units wide and has no place to break, so it is cut between letters; two
  // lines of 40 are too few.
  EXPECT_EQ(linesOf(longWord, boxOf(0, 100, 40, 0), false), 3);
  TextPage broken;
  broken.flow(longWord, boxOf(20, 100, 60, 0), inSize(10));
  EXPECT_EQ(lettersOf(printedBy("pdftotext -raw " + broken.save() + " -")), longWord) << "without hyphens";
  EXPECT_EQ(linesOf("", boxOf(0, 100, 40, 0), false), 0);
}

// Strangers write texts of a million lines, of which a box shows a few.
TEST(Layout, whatLiesBelowABoxCostsNothing) {
  TextPage page;
  const auto flow = [&page](const std::string& line, int count) {
    std::string text;
    for (int i = 0; i < count; ++i) text += line;
    const ATSTextAttributesRec attributes = inSize(10);
    const HSFixedRect box = boxOf(0, 100, 90, 0);
    return page.add(HavrTextServices::flowText(page.context(), TestText(text), &attributes, &box, true));
  };
  const std::clock_t begin = std::clock();
  // A box 100 units high has room for about nine lines, so 200 repetitions more than fill it, and
  // the content for 700,000 must be the same.
  for (const char* line : {"\r", "a\n", "words without end "}) EXPECT_EQ(flow(line, 700'000), flow(line, 200)) << line;
  EXPECT_LT(std::clock() - begin, 4 * CLOCKS_PER_SEC);
}

// Captions are measured on an endless line and then set into a box of just that size.
TEST(Layout, aTextFitsIntoItsOwnMeasure) {
  for (const char* text : {"12.5 in", "a rather long caption over the line", "\u0645\u0631\u062D\u0628\u0627 12"}) {
    TextPage page;
    ATSTextAttributesRec attributes = inSize(9);
    attributes.alignment = 1;
    // Left, top, right, bottom. The text is centred between 0 and the largest number, yet the
    // extent must be just as wide as the text.
    const HSFixedRect endless{0, kNoLimit, kNoLimit, 0};
    // The extent is what counts here. The caller owns the text that flowText() answers, and
    // destroys it.
    viewer::destroyText(HavrTextServices::flowText(page.context(), TestText(text), &attributes, &endless, false));
    HSFixedRect extent;
    HavrTextServices::textExtent(page.context(), &extent, 1, 0);
    const double width = toDouble(extent.right) - toDouble(extent.left);
    const double height = toDouble(extent.top) - toDouble(extent.bottom);
    EXPECT_NEAR(width, widthOf(page.context(), text, attributes), 0.01);
    EXPECT_NEAR(height, 10.3, 1);

    page.reopen();
    // No slack at all: what is lost in converting to HSFixed and back must not send the last word
    // to a second line.
    const HSFixedRect box{toFixed(30), toFixed(100), toFixed(30 + width), toFixed(100 - height)};
    EXPECT_EQ(countOf(page.flow(text, box, attributes), " Td"), 1);
    HavrTextServices::textExtent(page.context(), &extent, 1, 0);
    EXPECT_NEAR(toDouble(extent.left), 30, 0.01);
    EXPECT_NEAR(toDouble(extent.bottom), 100 - height, 0.01);
  }
}

// Other programs round what they measure; a word more than that goes into the next line.
TEST(Layout, aBoxMayBeAHairNarrowerThanItsText) {
  TextPage page;
  const char* const text = "Hello World";
  const double width = widthOf(page.context(), text, inSize(20));
  for (const auto& [missing, lines] : {std::pair{0.4, 1}, {1.0, 2}})
    EXPECT_EQ(countOf(page.flow(text, boxOf(20, 500, 20 + width - missing, 400), inSize(20)), " Td"), lines) << missing;
}

TEST(Layout, fontsDrawnAfterTheStandardOnesAreAsWide) {
  TextPage page;
  const std::pair<const char*, const char*> cases[] = {{"ArialMT", "Helvetica"},
                                                       {"Arial-BoldMT", "Helvetica-Bold"},
                                                       {"Arial,BoldItalic", "Helvetica-BoldOblique"},
                                                       {"TimesNewRomanPSMT", "Times-Roman"},
                                                       {"TimesNewRomanPS-ItalicMT", "Times-Italic"},
                                                       {"Times New Roman", "Times-Roman"},
                                                       {"CourierNewPSMT", "Courier"}};
  for (const auto& [name, standard] : cases)
    EXPECT_EQ(widthOf(page.context(), "Hamburgefonts", inSize(12, TestText(name))),
              widthOf(page.context(), "Hamburgefonts", inSize(12, TestText(standard))))
        << name;
}

TEST(Layout, findsTheLargestSizeThatFits) {
  TextPage page;
  const ATSTextAttributesRec attributes = inSize(4);
  const struct {
    const char* text;
    double width, height;
    bool multiline;
    double minimum, maximum, size;
  } cases[] = {
      {"CONFIDENTIAL", 200, 100, false, 0, 0, 27.2},  // as wide as the box
      {"A", 200, 20, false, 0, 0, 17.4},              // as high
      {"A", 2000, 2000, false, 0, 0, 144},
      {"some words that wrap", 90, 40, true, 0, 0, 12},  // large enough for reading
      {"some words that wrap", 60, 30, true, 0, 40, 11.1},
      {"some words that wrap", 10, 10, true, 6, 40, 6},  // nothing fits
      {"anything", 0, 0, false, 0, 0, 4},
  };
  for (const auto& [text, boxWidth, boxHeight, multiline, minimum, maximum, size] : cases) {
    HSFixed width = toFixed(boxWidth), height = toFixed(boxHeight);
    const HSFixed found = HavrTextServices::fittingSize(page.context(), TestText(text), &attributes, &width, &height,
                                                        multiline, toFixed(minimum), toFixed(maximum));
    EXPECT_NEAR(toDouble(found), size, 0.2) << text << " " << boxWidth;
  }
}

TEST(Layout, aLongTextFlowsThroughManyBoxes) {
  TextPage page;
  std::u16string numbered;
  // "\r" comes after the multiples of 9: word0 is a paragraph by itself, then word1 to word9,
  // word10 to word18 and so on.
  for (int i = 0; i < 200; ++i) numbered += viewer::fromUTF8("word" + std::to_string(i) + (i % 9 ? " " : "\r"));
  const viewer::OwnedCabinet runs = viewer::cabinetOf({{numbered, {}, false}});
  const ATSTextAttributesRec attributes = inSize(10);
  // The text remembers how far it has been set, and flowNextPiece() goes on from there; it has to
  // be destroyed at the end.
  const ATSRichText text = HavrTextServices::newRichText(page.context(), runs.get(), &attributes);
  bool overflow = true;
  int boxes = 0;
  HSFixed height = 0;
  // The second box is too low for any line, the third too: there one goes in all the same.
  for (const double room : {50, 5, 5}) {
    const HSFixedRect box = boxOf(20, 500, 200, 500 - room);
    page.add(HavrTextServices::flowNextPiece(page.context(), text, &box, 1, &overflow, &height));
    // The used height over 11.5 is the number of lines: four take 46 of the 50 units. If low boxes
    // went on taking nothing, a caller that repeats while there is overflow would not come to an
    // end.
    EXPECT_EQ(int(std::lround(toDouble(height) / 11.5)), boxes == 0 ? 4 : boxes == 1 ? 0 : 1);
    EXPECT_TRUE(overflow);
    ++boxes;
  }
  // The bound of 100 turns a text that does not end into a failure instead of a hang. Each box is
  // a unit wider than the one before, so the rest has to be broken into lines anew.
  for (; overflow && boxes < 100; ++boxes) {
    const HSFixedRect box = boxOf(20, 400, 150 + boxes, 300);
    page.add(HavrTextServices::flowNextPiece(page.context(), text, &box, 1, &overflow, &height));
    EXPECT_LE(toDouble(height), 100);
  }
  HavrTextServices::destroyRichText(text);
  EXPECT_FALSE(overflow);
  const std::string found = printedBy("pdftotext -raw " + page.save() + " -");
  for (int i = 0; i < 200; ++i) EXPECT_NE(found.find("word" + std::to_string(i)), std::string::npos) << i;
}

TEST(Layout, stylesComeFromTheRuns) {
  TextPage page;
  viewer::RunStyle red, small, under;
  red.size = 20;
  // small and under name no size and take the 10 of the attributes; superscript halves it to 5 and
  // raises the text by 4.
  small.superscript = under.underline = true;
  red.color = PDColorValue{kColorRGB, {kFixedOne, 0, 0, 0}};
  red.weight = 700;
  const viewer::OwnedCabinet runs = viewer::cabinetOf({{u"A", red, false}, {u"2", small, false}, {u"b", under, false}});
  const ATSTextAttributesRec attributes = inSize(10);
  const HSFixedRect box = boxOf(0, 100, 100, 0);
  // The baseline at 81.89 goes by the largest run. The line under "b" starts at 17.22, because "A"
  // is 14.44 wide at size 20 and "2" is 2.78 at size 5. "0 g" is needed to end the red.
  EXPECT_EQ(
      page.add(HavrTextServices::flowRichText(page.context(), runs.get(), &attributes, &box, true)),
      "q\nBT\n/T0 20 Tf\n1 0 0 rg\n0 81.89 Td\n<41> Tj\n/T1 5 Tf\n0 g\n4 Ts\n<32> Tj\n/T1 10 Tf\n0 Ts\n<62> Tj\nET\n"
      "17.22 80.83 5.56 0.73 re f\nQ\n");
  QPDFObjectHandle bold = page.fonts().getKey("/T0");
  EXPECT_EQ(bold.getKey("/BaseFont").getName(), "/Helvetica-Bold");
}

// Ten thousand comments in one font bring it along once, and what was written first stays readable as it grows.
TEST(Layout, appearancesShareTheirFonts) {
  TextPage page;
  const TestText dejavu("DejaVu Sans");
  page.flow("first", boxOf(20, 500, 300, 400), inSize(12, dejavu));
  page.reopen();
  const size_t size = viewer::readWholeFile(page.save()).size();
  // The first 26 rounds bring a new letter each, so the font in the file has to grow while earlier
  // texts use it; later rounds need no new glyph.
  for (int i = 0; i < 300; ++i) {
    const std::string letter{char('A' + i % 26), ' '};
    page.flow((letter + "\u0416").c_str(), boxOf(20 + i, 300, 400, 200), inSize(12, dejavu));
    page.reopen();
  }
  const std::string file = page.save();
  EXPECT_EQ(page.fonts().getKeys().size(), 1u);
  EXPECT_EQ(countOf(printedBy("pdffonts " + file), "DejaVuSans"), 1);
  EXPECT_NE(printedBy("pdftotext -raw " + file + " -").find("first"), std::string::npos);
  EXPECT_LT(viewer::readWholeFile(file).size(), size + 100000);
}

TEST(Layout, neverEmbedsAFontAgainstItsLicence) {
  for (const auto& [family, isTaken] :
       {std::pair("Locked Sans", false), {"Viewed Sans", false}, {"Entire Sans", true}}) {
    TextPage page;
    page.flow("Text in a font with a licence", boxOf(20, 500, 300, 400), inSize(12, TestText(family)));
    const std::string file = page.save(), fonts = printedBy("pdffonts " + file);
    // Takes the first six letters, so a family added here needs a first word of that length.
    const std::string name = std::string(family, 6) + "Sans";
    // Where the licence forbids it, the name is missing in the file, yet the next check still
    // finds the text, set in another font.
    EXPECT_EQ(fonts.find(name) != fonts.npos, isTaken) << family << "\n" << fonts;
    EXPECT_NE(printedBy("pdftotext " + file + " -").find("Text in a font"), std::string::npos);
    // A font that may not be cut comes with all its glyphs.
    EXPECT_EQ(viewer::readWholeFile(file).size() > 50000, isTaken);
  }
}

TEST(Layout, strangeNumbersDoNoHarm) {
  TextPage page;
  for (const HSFixed size : {1, 0x7FFFFFFF, -5})
    for (const HSFixedRect& box : {HSFixedRect{0, 0, 0, 0}, HSFixedRect{kNoLimit, kNoLimit, 0, 0},
                                   HSFixedRect{-kNoLimit, -kNoLimit, kNoLimit, kNoLimit}}) {
      const ATSTextAttributesRec attributes{.size = size, .lineSpacing = size};
      const std::string content = page.flow("a b\tc\u200D\u0301 \uFFFF \u05D0", box, attributes);
      // Glyphs are written as hex digits, so these letters could come only from a number that went
      // wrong.
      EXPECT_EQ(content.find("nan"), std::string::npos);
      EXPECT_EQ(content.find("inf"), std::string::npos);
    }
  // 77777 stands for no document that this test has opened; shielded() answers false when the call
  // inside ends in an error.
  EXPECT_FALSE(viewer::shielded([] { HavrTextServices::openContext(MoxDoc{77777, 3}, 0, 1); }));
}

// The order matters: text is set while the document is open, then the document goes, and from then
// on the context must answer with errors. closeContext() still has to work, as the context belongs
// to the caller.
TEST(Layout, aContextOutlivesItsDocument) {
  const PDDoc document = PDModel::newDocument();
  const ATSContext context = HavrTextServices::openContext(PDModel::objectStore(document), 0, 1);
  const ATSTextAttributesRec attributes = inSize(10);
  const HSFixedRect box = boxOf(0, 100, 100, 0);
  viewer::destroyText(HavrTextServices::flowText(context, TestText("a"), &attributes, &box, false));
  PDModel::closeDocument(document);
  int32_t count = 0;
  EXPECT_FALSE(viewer::shielded([&] { HavrTextServices::contextResources(context, &count); }));
  EXPECT_FALSE(viewer::shielded([&] { HavrTextServices::flowText(context, TestText("a"), &attributes, &box, false); }));
  HavrTextServices::closeContext(context);
}
