/*
 * Checks how the text of a page is read, ordered, located, selected and marked for redaction.
 * Small documents are built from PDF source, mostly in Courier, whose letters are all 0.6 of the
 * font size wide, so that expected positions can be worked out by hand. Points go in and quads
 * come out in the page's user space, whatever its rotation. Many tests draw the same contents
 * turned by several angles and turn the expected points along with them. Selections come from the
 * model and are destroyed by the test that made them.
 */
#include <gtest/gtest.h>

#include "host/api/CoreTool.h"
#include "host/api/viewer/RedactionAids.h"
#include "host/core/FixedNumbers.h"
#include "host/core/Texts.h"
#include "host/pdf/pages/PageText.h"
#include "host/pdf/pages/TextSelections.h"
#include "tests/support/TextDocument.h"

using viewer::toDouble;

namespace {

// Two pages with two lines each; the first as the given entries say.
TextDocument documentWith(const std::string& firstPage) {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add(
      "<< /Type /Pages /Kids [3 0 R 4 0 R] /Count 2 /MediaBox [0 0 400 300]"
      " /Resources << /Font << /F << /Type /Font /Subtype /Type1 /BaseFont /Courier >> >> >> >>");
  text.add("<< /Type /Page /Parent 2 0 R /Contents 5 0 R " + firstPage + " >>");
  text.add("<< /Type /Page /Parent 2 0 R /Contents 5 0 R >>");
  // A letter is 6 points wide at this size, so "one" begins at 100, "two" at 124 and "three" at
  // 148, where it ends at 178. The second line lies at 150, with "five" from 130 to 154. Both
  // pages show this stream, and the expected positions of several tests come from it.
  text.addStream("", "BT /F 10 Tf 100 200 Td (one two three) Tj 0 -50 Td (four five) Tj ET");
  return TextDocument(text, 1);
}

std::string textOf(PDTextSelect selection) {
  std::u16string units;
  PDModel::enumerateSelectionText(
      selection,
      [](const uint8_t* bytes, int32_t count, void* units) {
        // The count is in bytes, and each character unit takes two of them with the high one
        // first.
        for (int32_t i = 0; i < count; i += 2)
          *static_cast<std::u16string*>(units) += char16_t(bytes[i] << 8 | bytes[i + 1]);
        return true;
      },
      &units);
  return viewer::utf8Of(viewer::OwnedText(viewer::newText(units)).get());
}

// "page:text box" of each word.
std::vector<std::string> quadsOf(PDTextSelect selection) {
  std::vector<std::string> all;
  PDModel::enumerateSelectionQuads(
      selection,
      [](int32_t page, const HSFixedQuad* quad, void* all) {
        static_cast<std::vector<std::string>*>(all)->push_back(
            std::to_string(page) + ":" + std::to_string(int(toDouble(quad->bottomLeft.h) + 0.5)) + "-" +
            std::to_string(int(toDouble(quad->topRight.h) + 0.5)));
        return true;
      },
      &all);
  return all;
}

viewer::TextPoint at(int32_t page, int x, int y) { return {page, {x * kFixedOne, y * kFixedOne}}; }

using Quads = std::vector<std::string>;

// Object 7 is for a font that needs another stream.
TextDocument pageWith(const std::string& contents, const std::string& font = "/Subtype /Type1 /BaseFont /Courier",
                      const std::string& stream = "") {
  // Builds a page of 400 by 300 with the given contents. The entries of the font end up inside its
  // dictionary after the type, so a caller can add widths, an encoding or a reference to one of
  // the streams below.
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 /MediaBox [0 0 400 300] >>");
  text.add(
      "<< /Type /Page /Parent 2 0 R /Contents 4 0 R /Resources << /XObject << /Picture 6 0 R >> /Font << /F << "
      "/Type /Font " +
      font + " >> >> >> >>");
  text.addStream("", contents);
  // Object 5 is the drawing of a letter for Type 3 fonts: it advances by 60 and paints a box 50
  // wide and 70 high.
  text.addStream("", "60 0 d0 5 0 50 70 re f");
  // Object 6 is a picture of a single pixel, which the contents can stretch over the page like a
  // scan.
  text.addStream("/Subtype /Image /Width 1 /Height 1 /BitsPerComponent 8 /ColorSpace /DeviceGray", "x");
  text.addStream("", stream);
  return TextDocument(text, 1);
}

std::string wholeTextOf(const viewer::PageText& text) {
  const std::u16string units = text.text(0, text.length());
  std::string letters = viewer::utf8Of(viewer::OwnedText(viewer::newText(units)).get());
  // Lines end in a carriage return and a line feed; with the first removed, the expected texts can
  // be written with a plain \n.
  std::erase(letters, '\r');
  return letters;
}

}  // namespace

TEST(PageText, wordsLieWhereTheyAreInUserSpaceHoweverThePageIsShown) {
  for (const char* entries : {"", "/Rotate 90", "/Rotate 180", "/Rotate 270 /CropBox [20 30 390 290]"}) {
    const TextDocument document = documentWith(entries);
    const PDWordFinder finder = PDModel::wordFinder(document, 0);
    // The word below is looked up and used between acquiring and releasing the list of words.
    PDModel::acquireWordList(finder, 0);
    // Word 2 is "three", which reaches from 148 to 178 as drawn. Neither rotation nor crop box may
    // change these numbers.
    const PDWord word = PDModel::wordAt(finder, 2);
    ASSERT_TRUE(word) << entries;
    EXPECT_EQ(PDModel::countWordCharacters(word), 5) << entries;
    HSFixedQuad quad;
    PDModel::wordQuad(word, 0, &quad);
    // Taking the smaller and the larger of two opposite corners makes the check independent of
    // which corner is called left or top.
    EXPECT_NEAR(toDouble(std::min(quad.topLeft.h, quad.bottomRight.h)), 148, 0.5) << entries;
    EXPECT_NEAR(toDouble(std::max(quad.topLeft.h, quad.bottomRight.h)), 178, 0.5) << entries;
    const double bottom = toDouble(std::min(quad.topLeft.v, quad.bottomRight.v));
    EXPECT_TRUE(bottom > 190 && bottom < 200) << entries << " " << bottom;
    // The word has five characters, so 4 is the last valid number and 5 must be refused. In the
    // same way the page has the words 0 to 4, and asking for word 5 gives null.
    EXPECT_TRUE(PDModel::wordCharacterQuad(word, 4, &quad));
    EXPECT_FALSE(PDModel::wordCharacterQuad(word, 5, &quad));
    EXPECT_EQ(PDModel::wordAt(finder, 5), nullptr);
    PDModel::releaseWordList(finder, 0);
  }
}

// Programs that cut a sheet into pages leave the text of the whole sheet in each.
TEST(PageText, hiddenTextIsFoundBeyondTheEdgesOfThePaper) {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 >>");
  text.add(
      "<< /Type /Page /Parent 2 0 R /MediaBox [100 100 400 300] /Rotate 90 /Contents 4 0 R /Resources << /Font << /F "
      "<< "
      "/Type /Font /Subtype /Type1 /BaseFont /Courier >> >> >> >>");
  // The second Td counts from the start of the first text: 120 - 900 = -780 and 200 + 3000 = 3200,
  // far outside the media box.
  text.addStream("", "BT /F 10 Tf 120 200 Td (here) Tj -900 3000 Td (there) Tj ET");
  const TextDocument document(text, 1);
  const int32_t pages[] = {0};
  const auto read = viewer::PageText::withHiddenText(viewer::documentOf(document), pages).at(0);
  // The place found in the characters also serves as the position whose quad is asked for.
  const size_t place = read->characters().find(U"there");
  ASSERT_NE(place, std::u32string::npos);
  EXPECT_NEAR(toDouble(read->quad(int32_t(place)).bottomLeft.h), -780, 1);
  EXPECT_NEAR(toDouble(read->quad(int32_t(place)).bottomLeft.v), 3200, 4);
}

TEST(PageText, aWordWithTheBlankBehindItHasStraightEdges) {
  // The two fonts claim very different heights, one far above and one far below those of usual
  // letters. In both, the quad round "one" and its blank must have level edges, with no step where
  // the blank begins.
  for (const char* heights : {"/Ascent 1125 /Descent -400", "/Ascent 400 /Descent -10"}) {
    std::string widths;
    // Codes 32 to 122 need 91 widths, as /FirstChar and /LastChar say below.
    for (int code = 32; code <= 122; ++code) widths += " 500";
    const TextDocument document =
        pageWith("BT /F 20 Tf 100 200 Td (one two) Tj ET",
                 "/Subtype /Type1 /BaseFont /Odd /FirstChar 32 /LastChar 122 /Widths [" + widths +
                     "] /FontDescriptor << /Type /FontDescriptor /FontName /Odd /Flags 32 " + heights + " >>");
    const HSFixedQuad quad = viewer::PageText::of(viewer::documentOf(document), 0)->quadAround(0, 4);
    EXPECT_EQ(quad.topLeft.v, quad.topRight.v) << heights;
    EXPECT_EQ(quad.bottomLeft.v, quad.bottomRight.v) << heights;
  }
}

// Neighbours are read together, and not all are kept.
TEST(PageText, eachPageHasItsOwnTextWhicheverWayOneGoes) {
  constexpr int kPages = 60;
  PdfText text;
  std::string pages;
  // Pages and their contents alternate: page n is object 3 + 2 * n and its stream is the object
  // after it.
  for (int page = 0; page < kPages; ++page) pages += std::to_string(3 + 2 * page) + " 0 R ";
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /Kids [" + pages + "] /Count " + std::to_string(kPages) +
           " /MediaBox [0 0 400 300] /Resources << /Font << /F << /Type /Font /Subtype /Type1 /BaseFont /Courier >> >>"
           " >> >>");
  for (int page = 0; page < kPages; ++page) {
    text.add("<< /Type /Page /Parent 2 0 R /Contents " + std::to_string(4 + 2 * page) + " 0 R >>");
    text.addStream("", "BT /F 10 Tf 100 200 Td (page" + std::to_string(page) + ") Tj ET");
  }
  const TextDocument document(text, 1);
  const auto check = [&](int page) {
    const auto read = viewer::PageText::of(viewer::documentOf(document), page);
    const std::u16string units = read->text(0, read->length());
    EXPECT_EQ(std::string(units.begin(), units.end()), "page" + std::to_string(page));
  };
  for (int page = 0; page < kPages; ++page) check(page);
  // Going back asks again for pages read long ago, in the opposite direction. The condition
  // compares before it subtracts, so the loop runs from 59 down to 0.
  for (int page = kPages; page-- > 0;) check(page);
}

TEST(PageText, aDragSelectsFromCharacterToCharacterOverPages) {
  const TextDocument document = documentWith("");
  viewer::Document& opened = viewer::documentOf(document);
  // An end of the selection goes to the nearest gap between letters: 125 to 124, before "two", and
  // 159 to 160, after two letters of "three". Dragging backwards gives the same text. A point left
  // of the second line stands at its start, so the line break is included but no quad is added for
  // it. Equal points select nothing.
  const struct {
    viewer::TextPoint from, to;
    std::string text;
    Quads quads;
  } cases[] = {
      {at(0, 125, 203), at(0, 159, 203), "two th", {"0:124-148", "0:148-160"}},
      {at(0, 159, 203), at(0, 125, 203), "two th", {"0:124-148", "0:148-160"}},
      {at(0, 149, 203), at(0, 10, 140), "three\r\n", {"0:148-178"}},
      {at(0, 131, 153), at(1, 116, 220), "five\r\none", {"0:130-154", "1:100-118"}},
      {at(0, 131, 203), at(0, 131, 203), "", {}},
  };
  for (const auto& [from, to, text, quads] : cases) {
    const PDTextSelect selection = viewer::selectText(opened, from, to);
    EXPECT_EQ(textOf(selection), text);
    EXPECT_EQ(quadsOf(selection), quads) << text;
    PDModel::destroyTextSelection(selection);
  }
}

TEST(PageText, aRangeMayReachIntoTheNextWord) {
  const TextDocument document = documentWith("");
  // A range holds the first and last word, then the offsets in them. Offset 3 in "one" is the
  // blank behind it, so 3 to 4 is that blank, and 3 to 6 runs on into the next word as " tw".
  // Numbers far outside, such as -5 and 99, are cut down to the whole page.
  const PDTextSelectRange blank{0, 0, 3, 4};
  PDTextSelectRange before = blank, after = blank;
  before.startOffset = 0;
  after.endOffset += 2;
  const struct {
    PDTextSelectRange range;
    size_t words;
    std::string text;
  } cases[] = {
      {blank, 1, " "}, {before, 1, "one "}, {after, 2, " tw"}, {{-5, 99, -5, 99}, 5, "one two three\r\nfour five"}};
  for (const auto& [range, words, text] : cases) {
    PDTextSelectRec selection{{{0, viewer::PageText::of(viewer::documentOf(document), 0), {range}}}};
    EXPECT_EQ(quadsOf(&selection).size(), words) << text;
    EXPECT_EQ(textOf(&selection), text);
  }
  // The rectangle reaches from 90 to 145 and over both lines. "three" begins at 148 and stays out;
  // "five" reaches from 130 to 154 and is taken whole although it juts out. Each line gives one
  // range.
  const HSFixedRect rect{90 * kFixedOne, 220 * kFixedOne, 145 * kFixedOne, 140 * kFixedOne};
  const PDTextSelect inRect = CoreTool::newTextSelectionInRect(document, 0, &rect);
  EXPECT_EQ(PDModel::countSelectionRanges(inRect), 2);
  EXPECT_EQ(textOf(inRect), "one two\r\nfour five");
  PDModel::destroyTextSelection(inRect);
}

TEST(PageText, aWatermarkLeavesTheLinesOnItAlone) {
  // The slanted letters stand in the way of both lines, and are drawn between them.
  const TextDocument document = pageWith(
      "BT /F 10 Tf 100 160 Td (one two three four) Tj ET BT /F 90 Tf .7 .7 -.7 .7 110 100 Tm (DR) Tj ET BT /F 10 Tf "
      "100 "
      "140 Td (five six seven) Tj ET");
  viewer::Document& opened = viewer::documentOf(document);
  const auto text = viewer::PageText::of(opened, 0);
  // The large letters come last, although they are drawn between the two lines and cross them.
  EXPECT_EQ(wholeTextOf(*text), "one two three four\nfive six seven\nDR");
  // Both lines begin at 100 with letters of 6 points. So 125 is the place before "two", and 141 in
  // the second line is nearest to 142, after the seven letters of "five si".
  const struct {
    viewer::TextPoint from, to;
    std::string text;
  } cases[] = {
      {at(0, 125, 162), at(0, 141, 142), "two three four\r\nfive si"},
      {at(0, 125, 162), at(0, 141, 151), "two three four\r\nfive si"},  // between the lines, but nearer to the second
      {at(0, 125, 162), at(0, 137, 215), "tw"},                         // above all lines, on a slanted letter
      {at(0, 141, 142), at(0, 399, 1), "x seven"},
      {at(0, 72, 150), at(0, 137, 215), "DR"},
  };
  for (const auto& [from, to, selected] : cases) {
    const PDTextSelect selection = viewer::selectText(opened, from, to);
    EXPECT_EQ(textOf(selection), selected) << from.point.h / kFixedOne;
    PDModel::destroyTextSelection(selection);
  }
  EXPECT_TRUE(text->hasTextAt(at(0, 110, 130).point));
  EXPECT_FALSE(text->hasTextAt(at(0, 60, 110).point));  // in the box round the letter
}

// A turn of everything that follows, round the middle of the page.
struct Turn {
  const double cosine, sine;
  explicit Turn(double degrees) : cosine(std::cos(degrees * M_PI / 180)), sine(std::sin(degrees * M_PI / 180)) {}
  // Takes a point of the unturned page, which is 400 by 300, and tells where it lies after the
  // turn.
  std::pair<double, double> operator()(double x, double y) const {
    return {200 + cosine * (x - 200) - sine * (y - 150), 150 + sine * (x - 200) + cosine * (y - 150)};
  }
  // Gives the turn as a cm operator to put before the contents. Its last two numbers are where the
  // origin goes: for 180 degrees that is 400 and 300.
  std::string operation() const {
    std::string numbers;
    const auto [x, y] = (*this)(0, 0);
    for (const double number : {cosine, sine, -sine, cosine, x, y}) numbers += std::to_string(number) + " ";
    return numbers + "cm ";
  }
};

// The middle between two opposite corners is the same however the quad is turned, so one check
// serves for all angles.
void expectMiddle(const HSFixedQuad& quad, std::pair<double, double> middle) {
  EXPECT_NEAR((toDouble(quad.topLeft.h) + toDouble(quad.bottomRight.h)) / 2, middle.first, 1);
  EXPECT_NEAR((toDouble(quad.topLeft.v) + toDouble(quad.bottomRight.v)) / 2, middle.second, 1);
}

// Browsers embed many fonts as drawings.
TEST(PageText, lettersThatAreDrawingsAreAsHighAsTheTextWhicheverWayTheyAreDrawn) {
  // In all cases the text begins at 100, 200 on the unturned page and its letters are 12 wide. A
  // flipped page puts 100 at 300 - 100 = 200, and the negative font size with a negative Tz
  // mirrors the letters back to running right.
  const struct {
    std::string matrix, contents;
    double size;
  } cases[] = {
      {".01 0 0 .01", "BT /F 20 Tf 100 200 Td (abc) Tj ET", 20},
      {".01 0 0 -.01", "BT /F 20 Tf 100 200 Td (abc) Tj ET", 20},
      {".01 0 0 -.01", "1 0 0 -1 0 300 cm BT /F 20 Tf 100 100 Td (abc) Tj ET", 20},
      {".01 0 0 .01", "1 0 0 -1 0 300 cm BT /F -20 Tf -100 Tz 100 100 Td (abc) Tj ET", 20},
      {"1 0 0 1", "BT /F 1 Tf .2 0 0 .2 100 200 Tm (abc) Tj ET", 12},  // in dots; as high as the letters are wide
  };
  for (const double degrees : {0.0, 90.0, 180.0, 270.0}) {
    const Turn turn(degrees);
    for (const auto& [matrix, contents, size] : cases) {
      SCOPED_TRACE(matrix + " " + contents + " " + std::to_string(degrees));
      // The box of the font is all zeros, so the height of the letters has to come from elsewhere.
      const TextDocument document =
          pageWith(turn.operation() + contents,
                   "/Subtype /Type3 /FontMatrix [" + matrix +
                       " 0 0] /FontBBox [0 0 0 0] /FirstChar 97 /LastChar 99 /Widths [60 60 60] /Encoding << "
                       "/Differences [97 /a /b /c] >> /CharProcs << /a 5 0 R /b 5 0 R /c 5 0 R >> /Resources << >>");
      const auto text = viewer::PageText::of(viewer::documentOf(document), 0);
      EXPECT_EQ(wholeTextOf(*text), "abc");
      // The third letter reaches from 124 to 136, with its middle at 130. A quad is 1.15 times the
      // size high: at size 20 that is 23, from 5 below the baseline to 18 above it, so its middle
      // is 6.5 or 0.325 * 20 above.
      const HSFixedQuad& quad = text->quad(2);
      expectMiddle(quad, turn(130, 200 + 0.325 * size));
      // The distance between the two left corners is the height of the quad, whichever way the
      // page is turned.
      EXPECT_NEAR(std::hypot(toDouble(quad.topLeft.h) - toDouble(quad.bottomLeft.h),
                             toDouble(quad.topLeft.v) - toDouble(quad.bottomLeft.v)),
                  1.15 * size, 0.1);
    }
  }
}

// As on a scan that lay askew.
TEST(PageText, linesThatClimbOrFallAreReadAsLevelOnes) {
  for (const double degrees : {-6.0, -2.5, 0.0, 1.0, 3.0, 6.0}) {
    SCOPED_TRACE(degrees);
    const Turn turn(degrees);
    // The left column begins at 50 and the right one at 50 + 120 = 170, both with lines at 200 and
    // 188. The last text begins at 170 - 900 = -730, beyond the paper, and must not appear in what
    // is read.
    const TextDocument document = pageWith(
        turn.operation() +
        "BT /F 10 Tf 12 TL 50 200 Td (Settling in the) Tj (slow channels) ' 120 12 Td (The channel is) Tj (four "
        "metres) ' -900 0 Td (beyond the edge) Tj ET");
    const auto text = viewer::PageText::of(viewer::documentOf(document), 0);
    EXPECT_EQ(wholeTextOf(*text), "Settling in the\nslow channels\nThe channel is\nfour metres");
    // The last six characters are "metres". They begin after the five of "four " at 200 and end at
    // 236, so their middle is 218, which is 170 + 6 * 8.
    const HSFixedQuad word = text->quadAround(text->length() - 6, text->length());
    expectMiddle(word, turn(170 + 6 * 8, 190.5));
    // The word is 36 long, so on a climbing line its right end lies 36 times the sine higher than
    // its left.
    EXPECT_NEAR(toDouble(word.topRight.v) - toDouble(word.topLeft.v), 36 * turn.sine, 0.2);
  }
}

// From # to & it has the letters alef to dalet, ! is an Arabic beh, and * and + are a and b.
const std::string kHebrewFont =
    "/Subtype /Type1 /BaseFont /Courier /FirstChar 32 /LastChar 57 /Widths [600 600 600 600 600 600 600 600 600 600 "
    "600 600 600 600 600 600 600 600 600 600 600 600 600 600 600 600] /Encoding << /Differences [33 /afii57416 35 "
    "/afii57664 /afii57665 /afii57666 /afii57667 42 /a /b] >>";

// Codes in the strings take two bytes and are character numbers of the Japan1 collection. Of those
// used below, 0cd4 is 日, 0e8a is 本 and 07a0 is 語. With Identity-V the text runs downwards, with
// Identity-H to the right.
std::string japaneseFont(const std::string& encoding) {
  return "/Subtype /Type0 /BaseFont /Ryumin-Light /Encoding /" + encoding +
         " /DescendantFonts [<< /Type /Font /Subtype /CIDFontType0 /BaseFont /Ryumin-Light /CIDSystemInfo << /Registry "
         "(Adobe) /Ordering (Japan1) /Supplement 1 >> /DW 1000 >>]";
}

// Answers the line in which a click there puts the caret, with the caret; or the end of a selection that begins at the
// start.
std::u32string caretAt(const viewer::PageText& text, std::pair<double, double> place, int32_t start = -1) {
  const int32_t position = text.positionNear({viewer::toFixed(place.first), viewer::toFixed(place.second)},
                                             viewer::PageText::Among::kAll, start);
  const std::u32string& all = text.characters();
  const size_t end = std::min(all.find('\n', size_t(position)), all.size());
  // The search starts one character before the caret, so a caret at the end of a line belongs to
  // that line and not to the next. At position 0 there is no character before it, and subtracting
  // one would wrap round. If no line break is found, adding 1 to npos gives 0, the start of the
  // text.
  const size_t begin = position == 0 ? 0 : all.rfind('\n', size_t(position) - 1) + 1;
  return std::u32string(all, begin, end - begin).insert(size_t(position) - begin, 1, '|');
}

TextDocument pageOfTwoColumns(const Turn& turn) {
  return pageWith(
      turn.operation() +
      "BT /F 10 Tf 12 TL 102 224 Td (The rain of March) Tj -52 -24 Td (The rain had stopped) Tj (at last.) ' () ' (2 "
      "Floods) ' (They came each March) ' () ' (and left.) ' 130 72 Td (from beyond the hill) Tj 18 -12 Td (where snow "
      "lay on) Tj -18 0 Td (until May.) ' (Then it was all over) ' (in all of the low and) ' (wide valleys.) ' ET");
}

TEST(PageText, aPointBesideAShortLineBelongsToItsColumn) {
  // The middle of the gap is 175, so at the same height 173 goes to the left column and 177 to the
  // right. The heading is hit at (169 - 102) / 6, about 11 letters, which is after "The rain of".
  const struct {
    double x, y;
    const char32_t* line;
  } cases[] = {
      {110, 191, U"at last.|"},
      {165, 191, U"at last.|"},  // nearer to the other column
      {172, 191, U"at last.|"},  // in the gap
      {165, 167, U"2 Floods|"},
      {183, 191, U"|where snow lay on"},
      {290, 179, U"until May.|"},
      {169, 227, U"The rain of| March"},  // lies over both columns
      {173, 155, U"They came each March|"},
      {177, 155, U"|in all of the low and"},
      {165, 146, U"They came each Marc|h"},  // below the line, at the height of one in the other column
      {30, 191, U"|at last."},
      {390, 203, U"from beyond the hill|"},
      {165, 30, U"and left.|"},
  };
  for (const double degrees : {0.0, 3.0, 90.0, 180.0}) {
    SCOPED_TRACE(degrees);
    const Turn turn(degrees);
    const TextDocument document = pageOfTwoColumns(turn);
    const auto text = viewer::PageText::of(viewer::documentOf(document), 0);
    // The point is turned with the page, so the same line and caret are expected at each angle.
    for (const auto& [x, y, line] : cases) EXPECT_EQ(caretAt(*text, turn(x, y)), line) << x << " " << y;
  }
}

TEST(PageText, aSelectionEndsInItsColumnWhileThePointIsBesideThat) {
  // The column in which the selection began matters as long as the point is outside the text of
  // the other. So 177 still belongs to the left one if the start is there, though a plain click
  // would go right. At 183 the indented line has not begun yet and the left column holds on, while
  // 182 already lies on a line that begins at 180.
  const struct {
    double x, y;
    const char32_t *fromLeft, *fromRight;
  } cases[] = {
      {177, 155, U"They came each March|", U"|in all of the low and"},
      {173, 155, U"They came each March|", U"|in all of the low and"},
      {183, 191, U"at last.|", U"|where snow lay on"},
      {182, 155, U"|in all of the low and", U"|in all of the low and"},
      {390, 203, U"from beyond the hill|", U"from beyond the hill|"},
      {30, 191, U"|at last.", U"|at last."},
  };
  for (const double degrees : {0.0, 90.0}) {
    const Turn turn(degrees);
    const TextDocument document = pageOfTwoColumns(turn);
    const auto text = viewer::PageText::of(viewer::documentOf(document), 0);
    // One start lies in the left column, in "came", the other in the right, in "valleys"; the same
    // points are tried with both.
    const auto left = int32_t(text->characters().find(U"came")), right = int32_t(text->characters().find(U"valleys"));
    for (const auto& [x, y, fromLeft, fromRight] : cases) {
      EXPECT_EQ(caretAt(*text, turn(x, y), left), fromLeft) << x << " " << y;
      EXPECT_EQ(caretAt(*text, turn(x, y), right), fromRight) << x << " " << y;
    }
  }
}

TEST(PageText, aSelectionThatBeginsBetweenTwoColumnsGoesToTheOneThatItEndsIn) {
  const TextDocument document = pageOfTwoColumns(Turn(0));
  viewer::Document& opened = viewer::documentOf(document);
  // In the first case 177 is nearer to the right column, but the end lies in the left one, so the
  // text is taken from there: (98 - 50) / 6 is 8, the place after "The rain". In the second, 173
  // gives way to the right column in the same manner. With both points in the gap, the text comes
  // from the column that the first is nearer to.
  const struct {
    viewer::TextPoint from, to;  // the gap reaches from 170 to 180
    std::string text;
  } cases[] = {
      {at(0, 177, 155), at(0, 98, 203), " had stopped\r\nat last.\r\n2 Floods\r\nThey came each March"},
      {at(0, 173, 203), at(0, 204, 179), "from beyond the hill\r\nwhere snow lay on\r\nunti"},
      {at(0, 177, 167), at(0, 173, 155), "Then it was all over\r\n"},
  };
  for (const auto& [from, to, text] : cases) {
    const PDTextSelect selection = viewer::selectText(opened, from, to);
    EXPECT_EQ(textOf(selection), text);
    PDModel::destroyTextSelection(selection);
  }
  // Steps of 3 points cover both columns, the gap and the margins with 97 * 40 = 3880 clicks.
  for (int x = 30; x < 320; x += 3)
    for (int y = 120; y < 240; y += 3) {
      const auto [start, end] = viewer::placesNear(opened, at(0, x, y), at(0, x, y));
      EXPECT_EQ(start, end) << "a click selects nothing: " << x << " " << y;
    }
}

TEST(PageText, aPointBesideAShortCellBelongsToItsColumn) {
  // The first column has its widest cell in the last row, which ends at 50 + 14 * 6 = 134. The
  // column of numbers begins at 148, also in the last row. The middle row has "Ann" from 50 to 68
  // and "7" at 160.
  const TextDocument document = pageWith(
      "BT /F 10 Tf 50 200 Td (Josephine) Tj 104 0 Td (12) Tj 36 0 Td (North) Tj -140 -14 Td (Ann) Tj 110 0 Td (7) Tj "
      "-110 -14 Td (Bartholomew J.) Tj 98 0 Td (1234) Tj 42 0 Td (South) Tj ET");
  const auto text = viewer::PageText::of(viewer::documentOf(document), 0);
  // At 130 the number is nearer, 30 points away against 62, but the place is within the width of
  // the first column. The one at 144 is past the middle of the gap between 134 and 148.
  EXPECT_EQ(caretAt(*text, {130, 189}), U"Ann|");
  EXPECT_EQ(caretAt(*text, {144, 189}), U"|7");
}

TEST(PageText, columnsOfTextThatRunsAnotherWayAreColumnsToo) {
  // The right column reaches from 180 to 300, and its second line has three letters at its right
  // end, from 282. As it is read from the right, it ends at 282, and the free space left of it is
  // the column's own. The left column ends at 170, much nearer to the point at 188.
  const TextDocument hebrew = pageWith(
      "BT /F 10 Tf 12 TL 180 200 Td (#$%& #$%& #$%& #$%&#) Tj 102 -12 Td (%$#) Tj -232 12 Td (#$%& #$%& #$%& #$%&#) Tj "
      "(#$%& #$%& #$%& #$%&#) ' ET",
      kHebrewFont);
  EXPECT_EQ(caretAt(*viewer::PageText::of(viewer::documentOf(hebrew), 0), {188, 191}), U"אבג|");

  // Here text runs downwards, and the columns stand in two blocks above each other. The short one
  // has two signs, from 290 to 250, while its block goes down to 170. The point at 175 is nearer
  // to the lower block, which begins at 150, but belongs to the end of the short column.
  const TextDocument japanese = pageWith(
      "BT /F 20 Tf 200 290 Td <0cd40e8a07a00cd40e8a07a0> Tj -24 0 Td <0cd40e8a> Tj 24 -140 Td "
      "<07a00e8a0cd407a00e8a0cd4> Tj -24 0 Td <07a00e8a0cd407a00e8a0cd4> Tj ET",
      japaneseFont("Identity-V"));
  EXPECT_EQ(caretAt(*viewer::PageText::of(viewer::documentOf(japanese), 0), {176, 175}), U"日本|");
}

// Many programs draw them one by one, in a font for level lines.
TEST(PageText, signsOfVerticalTextStandInColumns) {
  // Both ways put three signs of 20 points below each other, with their middles near 190, 170 and
  // 150. In the second the font is for level text, and each sign is placed by itself with slightly
  // uneven steps of 20.4 and 19.6.
  for (const auto& [encoding, contents] :
       {std::pair("Identity-V", "200 200 Td <0cd40e8a07a0> Tj"),
        {"Identity-H", "190 182 Td <0cd4> Tj 0 -20.4 Td <0e8a> Tj 0 -19.6 Td <07a0> Tj"}})
    for (const double degrees : {0.0, 3.0, 30.0, 90.0}) {
      SCOPED_TRACE(encoding + (" " + std::to_string(degrees)));
      const Turn turn(degrees);
      const TextDocument document =
          pageWith(turn.operation() + "BT /F 20 Tf " + contents + " ET", japaneseFont(encoding));
      const auto text = viewer::PageText::of(viewer::documentOf(document), 0);
      // There is no line break between the signs, so they count as one line.
      EXPECT_EQ(text->characters(), U"日本語");
      for (int letter = 0; letter < text->length(); ++letter)
        expectMiddle(text->quad(letter), turn(200, 190 - 20 * letter));
    }
}

TEST(PageText, signsWithANeighbourInTheirRowStandInNoColumn) {
  // In the first two cases 本 and 語 touch in one row, so the sign above or below them is a line of
  // its own. In the third the signs of a row are 30 apart, which leaves a gap of 10, and they are
  // read as two columns, the right one first.
  const struct {
    std::string contents;
    const char32_t* text;
  } cases[] = {
      {"200 200 Td <0cd4> Tj 0 -24 Td <0e8a07a0> Tj", U"日\n本語"},
      {"200 200 Td <0e8a07a0> Tj 0 -24 Td <0cd4> Tj", U"本語\n日"},
      {"200 200 Td <0cd4> Tj 0 -20 Td <0e8a> Tj -30 20 Td <07a0> Tj 0 -20 Td <0cd4> Tj", U"日本\n語日"},
  };
  for (const auto& [contents, expected] : cases) {
    const TextDocument document = pageWith("BT /F 20 Tf " + contents + " ET", japaneseFont("Identity-H"));
    EXPECT_EQ(viewer::PageText::of(viewer::documentOf(document), 0)->characters(), expected) << contents;
  }
}

TEST(PageText, aLineWithoutAFontTakesNoOtherAway) {
  // The font is set after q, so Q takes it away again and "abc" is shown without one. That text
  // does not appear, but the column before it and the row after it must.
  const TextDocument document = pageWith(
      "q BT /F 20 Tf 190 182 Td <0cd4> Tj 0 -20.4 Td <0e8a> Tj 0 -19.6 Td <07a0> Tj ET Q BT 100 100 Td (abc) Tj ET "
      "BT /F 20 Tf 20 20 Td <0e8a07a0> Tj ET",
      japaneseFont("Identity-H"));
  EXPECT_EQ(viewer::PageText::of(viewer::documentOf(document), 0)->characters(), U"日本語\n本語");
}

TEST(PageText, hebrewIsReadFromTheRightWhicheverWayUpItIsDrawn) {
  // Except in the last case the letters are drawn from left to right, so the reading order is the
  // reverse of the string, while a number keeps the order of its digits. The /ActualText gives two
  // letters for one glyph; they are in reading order already and must not be reversed with the
  // line.
  for (const auto& [contents, expected] :
       {std::pair("100 200 Td (012345 &% $#)", U"אב גד 012345"),
        {"100 200 Td ($# 4 &%)", U"גד 4 אב"},
        {"100 200 Td (&) Tj /Span << /ActualText <FEFF05D105D2> >> BDC (#) Tj EMC (#)", U"אבגד"},
        {"-1 0 0 1 200 200 Tm 3 Tr (#$%& #$%&)", U"אבגד אבגד"}})  // recognised text is mirrored
    for (const double degrees : {0.0, 90.0, 180.0}) {
      const TextDocument document =
          pageWith(Turn(degrees).operation() + "BT /F 20 Tf " + contents + " Tj ET", kHebrewFont);
      const auto text = viewer::PageText::of(viewer::documentOf(document), 0);
      EXPECT_EQ(text->characters(), expected) << degrees;
      // Tells on which side of the lower left corner the upper left one lies, as two answers. A
      // difference of up to one point counts as none, so rounding does not matter.
      const auto upOf = [&](int32_t letter) {
        const HSFixedQuad& quad = text->quad(letter);
        return std::pair(quad.topLeft.h > quad.bottomLeft.h + kFixedOne,
                         quad.topLeft.v > quad.bottomLeft.v + kFixedOne);
      };
      // In the second case position 3 is the digit 4, whose box must stand the same way up as that
      // of the Hebrew letter at 0.
      EXPECT_EQ(upOf(3), upOf(0)) << "a mark would lie on its head";
    }
}

// Nobody can tell for sure which way a line runs, and where the numbers in it belong.
TEST(PageText, hebrewBesideLatinAndNumbersIsReadInTwoOrders) {
  // Strings are written as drawn, from left to right. In "+ 22 $#" the usual order takes "b 22" as
  // one piece that runs to the right, while the other reads the number first, as it stands next to
  // the Hebrew. A number with a hyphen stays whole beside Hebrew in both orders; beside Arabic its
  // halves change places in the other one.
  const struct {
    const char* contents;
    const char32_t *usual, *other;
  } cases[] = {
      {"22 $# ,*+*+ +* &%", U"22 אב ,abab ba גד", U"גד abab ba, אב 22"},
      {"$# *+*+* &%", U"גד ababa אב", U"גד ababa אב"},
      {"+ 22 $#", U"אב b 22", U"אב 22 b"},
      {"4567 123 05 $#", U"אב 4567 123 05", U"אב 05 123 4567"},
      {"05-4567 $#", U"אב 05-4567", U"אב 05-4567"},
      {"4567-05 !!", U"بب 4567-05", U"بب 05-4567"},
      {"12 5 $#", U"אב 12 5", U"אב 5 12"},
      {"05 ,4 $#", U"אב 05 ,4", U"אב 4, 05"},
  };
  for (const auto& [contents, usual, other] : cases) {
    const TextDocument document = pageWith(std::string("BT /F 10 Tf 100 200 Td (") + contents + ") Tj ET", kHebrewFont);
    const auto text = viewer::PageText::of(viewer::documentOf(document), 0);
    EXPECT_EQ(text->characters(), usual);
    // The other order may be null, and the lines below use it, so the test has to stop here if it
    // is missing.
    ASSERT_TRUE(text->inOtherOrder()) << contents;
    EXPECT_EQ(text->inOtherOrder()->characters(), other);
    // In these cases both orders hold the same characters in another sequence, so the positions of
    // one are valid in the other.
    for (int32_t position = 0; position < text->length(); ++position) {
      const HSFixedQuad& quad = text->inOtherOrder()->quad(position);
      EXPECT_GT(quad.topLeft.v, quad.bottomLeft.v) << contents << ": a mark would lie on its head";
    }
  }
}

TEST(PageText, arabicGlyphsMayStandForTwoLettersOrStandApart) {
  // The codes are octal: \010 is 8. Code 1 is seen, 2 is lam with alef in one glyph, 6 is lam and
  // 7 is alef. Lines are drawn from the left and read from the right, but the two letters of code
  // 2 keep their order. Codes 3 and 8 have no letter and come out as U+200D. The vowel signs,
  // codes 4 and 5, are left out, and the letters round them stay in one line.
  const std::pair<const char*, const char32_t*> cases[] = {
      {"(\\001\\003\\003\\002 \\001) Tj", U"س لا\u200D\u200Dس"},  // the third stretches a word, or is a blank
      // Vowel signs, one or two in a glyph, which are drawn lower.
      {"(\\001) Tj 10 -2.4 Td (\\004) Tj 0 2.4 Td (\\001) Tj", U"سس"},
      {"(\\001) Tj 10 -2.4 Td (\\005) Tj 0 2.4 Td (\\001) Tj", U"سس"},
      // An alef without a width behind its lam; the second has no letter either.
      {"20 0 Td (\\001) Tj -10 0 Td (\\006) Tj 0 0 Td (\\007) Tj -10 0 Td (\\001) Tj", U"سلاس"},
      {"20 0 Td (\\001) Tj -10 0 Td (\\006) Tj 0 0 Td (\\010) Tj -10 0 Td (\\001) Tj", U"سل\u200Dس"},
  };
  for (const auto& [contents, expected] : cases) {
    // The widths end at code 8, so the blank, code 32, takes the 300 of /MissingWidth. Codes 4, 5,
    // 7 and 8 have no width at all and lie where the glyph beside them does.
    const TextDocument document =
        pageWith(std::string("BT /F 20 Tf 100 200 Td ") + contents + " ET",
                 "/Subtype /TrueType /BaseFont /Odd /FirstChar 1 /LastChar 8 /Widths [500 500 200 0 0 500 0 0] "
                 "/ToUnicode 7 0 R /FontDescriptor << /Type /FontDescriptor /FontName /Odd /Flags 4 /MissingWidth 300 "
                 ">>",
                 "1 begincodespacerange <00> <FF> endcodespacerange 7 beginbfchar <01> <0633> <02> <06440627> <04> "
                 "<0651> <05> <0651064E> <06> <0644> <07> <0627> <20> <0020> endbfchar");
    EXPECT_EQ(viewer::PageText::of(viewer::documentOf(document), 0)->characters(), expected) << contents;
  }
}

TEST(PageText, whatStandsSideBySideIsReadOneAfterTheOther) {
  // In the first case the left column ends at 140 and the right one begins at 150. In the second
  // the right cell has lines at 206, 194 and 182 beside those at 200 and 188. The line numbers
  // stand at 20, left of the text, but are read after it. In the last the lines are 12 apart from
  // 128 down to 56 and are put in order by height.
  const struct {
    std::string contents, text;
  } cases[] = {
      // Columns with a narrow gap.
      {"BT /F 10 Tf 12 TL 50 200 Td (Settling in the) Tj (slow channels) ' 100 12 Td (The channel is) Tj (four metres) "
       "' "
       "ET",
       "Settling in the\nslow channels\nThe channel is\nfour metres"},
      // Cells whose lines stand at different heights.
      {"BT /F 10 Tf 12 TL 50 200 Td (Ann Josephine) Tj (Hartwell) ' 120 18 Td (Leads the work) Tj (and signs) ' (all "
       "of "
       "it) ' ET",
       "Ann Josephine\nHartwell\nLeads the work\nand signs\nall of it"},
      // Numbers of lines.
      {"BT /F 10 Tf 12 TL 50 200 Td (the difference) Tj (between theory) ' (and practice) ' -30 24 Td (1) Tj (2) ' (3) "
       "' "
       "ET",
       "the difference\nbetween theory\nand practice\n1\n2\n3"},
      // Drawn without any order.
      {"BT /F 10 Tf 50 80 Td (five) Tj 0 48 Td (one) Tj 0 -36 Td (four) Tj 0 24 Td (two) Tj 0 -12 Td (three) Tj 0 -36 "
       "Td "
       "(six) Tj 0 -12 Td (seven) Tj ET",
       "one\ntwo\nthree\nfour\nfive\nsix\nseven"},
  };
  for (const auto& [contents, expected] : cases) {
    const TextDocument document = pageWith(contents);
    EXPECT_EQ(wholeTextOf(*viewer::PageText::of(viewer::documentOf(document), 0)), expected);
  }
}

TEST(PageText, theOtherOrderIsThereForWhoeverMustNotMissAnything) {
  // A heading over two lines, each of which is drawn with the column below it.
  const TextDocument document = pageWith(
      "BT /F 10 Tf 12 TL 50 200 Td (Ann) Tj (first) ' (second) ' 45 24 Td (Miller) Tj (third) ' (fourth) ' ET");
  const auto text = viewer::PageText::of(viewer::documentOf(document), 0);
  const std::string one = wholeTextOf(*text);
  ASSERT_TRUE(text->inOtherOrder()) << one;
  // The bar between the two texts keeps a search from matching across the place where they meet.
  const std::string both = one + "|" + wholeTextOf(*text->inOtherOrder());
  EXPECT_NE(both.find("first\nsecond"), both.npos) << both;
  EXPECT_TRUE(both.find("Ann Miller") != both.npos || both.find("Ann\nMiller") != both.npos) << both;
}

TEST(PageText, lettersWithoutANameKeepTheirPlace) {
  // Code 13 is the letter a; codes 12 and 14 have names that stand for no character and become
  // U+FFFD. Four glyphs so give four characters, and positions still fit the glyphs.
  const TextDocument document = pageWith(  // as a letter, the first number would be a blank
      "BT /F 20 Tf 100 200 Td (\\015\\014\\016\\015) Tj ET",
      "/Subtype /Type3 /FontMatrix [.01 0 0 .01 0 0] /FontBBox [0 0 60 70] /FirstChar 12 /LastChar 14 /Widths [60 60 "
      "60] "
      "/Encoding << /Differences [12 /a12 /a /a14] >> /CharProcs << /a12 5 0 R /a 5 0 R /a14 5 0 R >> /Resources << "
      ">>");
  EXPECT_EQ(wholeTextOf(*viewer::PageText::of(viewer::documentOf(document), 0)), "a\uFFFD\uFFFDa");
}

// In a scan nobody knows where each letter stands.
TEST(PageText, inAScanWholeWordsAreMarkedForRedaction) {
  // The picture covers the whole page of 400 by 300. Text counts as recognised if it is invisible,
  // as with 3 Tr, or if the picture is painted over it; visible text on top of the picture does
  // not.
  const std::string words = "100 200 Td (to j.doe@mail.org now) Tj ET ",
                    picture = "q 400 0 0 300 0 0 cm /Picture Do Q ";
  for (const auto& [contents, expected] : {std::pair(picture + "BT /F 10 Tf 3 Tr " + words, "j.doe@mail.org"),
                                           {"BT /F 10 Tf " + words + picture, "j.doe@mail.org"},
                                           {picture + "BT /F 10 Tf " + words, "doe"}}) {
    const TextDocument document = pageWith(contents);
    const auto text = viewer::PageText::of(viewer::documentOf(document), 0);
    // Positions 5 to 8 are "doe", inside the address, which takes positions 3 to 16. In recognised
    // text the marking must grow to the whole address, elsewhere it stays as it was selected.
    PDTextSelectRec name{{{0, text, {text->rangeOf(5, 8)}}}};
    const PDTextSelect marked = PDModel::newSelectionToRedact(&name);
    EXPECT_EQ(textOf(marked), expected) << contents;
    const HSFixedQuad first = text->quad(3), last = text->quad(16);
    // The address begins at 100 + 3 * 6 = 118 and ends at 100 + 17 * 6 = 202. In recognised text
    // its outer quads must reach beyond both by a margin, but not as far as "now", which begins at
    // 208.
    const bool isWide = toDouble(first.bottomLeft.h) < 117.5 && toDouble(last.bottomRight.h) > 205;  // from 118 to 202
    EXPECT_EQ(isWide, text->isRecognised(3)) << contents;
    EXPECT_LT(toDouble(last.bottomRight.h), 208);  // where the next word begins
    PDModel::destroyTextSelection(marked);
  }
}
