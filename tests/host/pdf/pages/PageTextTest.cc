#include <gtest/gtest.h>

#include "host/api/CoreTool.h"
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
  text.addStream("", "BT /F 10 Tf 100 200 Td (one two three) Tj 0 -50 Td (four five) Tj ET");
  return TextDocument(text, 1);
}

std::string textOf(PDTextSelect selection) {
  std::u16string units;
  PDModel::enumerateSelectionText(
      selection,
      [](const uint8_t* bytes, int32_t count, void* units) {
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

}  // namespace

TEST(PageText, wordsLieWhereTheyAreInUserSpaceHoweverThePageIsShown) {
  for (const char* entries : {"", "/Rotate 90", "/Rotate 180", "/Rotate 270 /CropBox [20 30 390 290]"}) {
    const TextDocument document = documentWith(entries);
    const PDWordFinder finder = PDModel::wordFinder(document, 0);
    PDModel::acquireWordList(finder, 0);
    const PDWord word = PDModel::wordAt(finder, 2);
    ASSERT_TRUE(word) << entries;
    EXPECT_EQ(PDModel::countWordCharacters(word), 5) << entries;
    HSFixedQuad quad;
    PDModel::wordQuad(word, 0, &quad);
    EXPECT_NEAR(toDouble(std::min(quad.topLeft.h, quad.bottomRight.h)), 148, 0.5) << entries;
    EXPECT_NEAR(toDouble(std::max(quad.topLeft.h, quad.bottomRight.h)), 178, 0.5) << entries;
    const double bottom = toDouble(std::min(quad.topLeft.v, quad.bottomRight.v));
    EXPECT_TRUE(bottom > 190 && bottom < 200) << entries << " " << bottom;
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
  text.addStream("", "BT /F 10 Tf 120 200 Td (here) Tj -900 3000 Td (there) Tj ET");
  const TextDocument document(text, 1);
  const int32_t pages[] = {0};
  const auto read = viewer::PageText::withHiddenText(viewer::documentOf(document), pages).at(0);
  const size_t place = read->characters().find(U"there");
  ASSERT_NE(place, std::u32string::npos);
  EXPECT_NEAR(toDouble(read->quad(int32_t(place)).bottomLeft.h), -780, 1);
  EXPECT_NEAR(toDouble(read->quad(int32_t(place)).bottomLeft.v), 3200, 4);
}

TEST(PageText, lettersOfAFontWithoutAHeightGetThatOfTheirSize) {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 /MediaBox [0 0 400 300] >>");
  text.add(
      "<< /Type /Page /Parent 2 0 R /Contents 4 0 R /Resources << /Font << /F << /Type /Font /Subtype /Type3 "
      "/FontMatrix "
      "[.01 0 0 .01 0 0] /FontBBox [0 0 0 0] /FirstChar 97 /LastChar 97 /Widths [60] /Encoding << /Differences [97 /a] "
      ">> /CharProcs << /a 5 0 R >> /Resources << >> >> >> >> >>");
  text.addStream("", "BT /F 20 Tf 100 200 Td (aaa) Tj ET");
  text.addStream("", "60 0 d0 5 0 50 70 re f");
  const TextDocument document(text, 1);
  const auto read = viewer::PageText::of(viewer::documentOf(document), 0);
  ASSERT_EQ(read->words().size(), 1u);
  const HSFixedQuad& quad = read->quad(0);
  EXPECT_NEAR(toDouble(quad.bottomLeft.v), 193, 7);
  EXPECT_NEAR(toDouble(quad.topLeft.v), 217, 7);  // only guessed at: the font could draw at any scale
}

// Neighbours are read together, and not all are kept.
TEST(PageText, eachPageHasItsOwnTextWhicheverWayOneGoes) {
  constexpr int kPages = 60;
  PdfText text;
  std::string pages;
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
  for (int page = kPages; page-- > 0;) check(page);
}

TEST(PageText, aDragSelectsFromCharacterToCharacterOverPages) {
  const TextDocument document = documentWith("");
  viewer::Document& opened = viewer::documentOf(document);
  const struct {
    viewer::TextPoint from, to;
    std::string text;
    Quads quads;
  } cases[] = {
      {at(0, 125, 203), at(0, 159, 203), "two th", {"0:124-148", "0:148-160"}},
      {at(0, 159, 203), at(0, 125, 203), "two th", {"0:124-148", "0:148-160"}},
      {at(0, 149, 203), at(0, 10, 140), "three\r\n", {"0:148-178"}},
      {at(0, 131, 153), at(1, 116, 220), "fiveone", {"0:130-154", "1:100-118"}},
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
  const HSFixedRect rect{90 * kFixedOne, 220 * kFixedOne, 145 * kFixedOne, 140 * kFixedOne};
  const PDTextSelect inRect = CoreTool::newTextSelectionInRect(document, 0, &rect);
  EXPECT_EQ(PDModel::countSelectionRanges(inRect), 2);
  EXPECT_EQ(textOf(inRect), "one twofour five");
  PDModel::destroyTextSelection(inRect);
}
