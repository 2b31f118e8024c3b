/*
 * Checks the search for phrases in documents whose page contents are written out here: the order
 * in which places are found, the spellings that count as equal, and words that adjoin in just one
 * reading order. findNext() selects what it finds and the next search starts from there, so the
 * steps of a test depend on their order. The results are read back from the selection.
 */
#include <gtest/gtest.h>

#include "host/core/Encodings.h"
#include "host/core/HostStart.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/window/Find.h"
#include "tests/support/TextDocument.h"

namespace {

using enum viewer::FindDirection;

// Answers where the selected text begins: page and word.
std::string found(HVDoc document) {
  if (HavrView::selectionType(document) != viewer::atom("Text")) return "";
  std::string place;
  PDTextSelectRange range;
  const auto selection = static_cast<PDTextSelect>(HavrView::selectionData(document));
  PDModel::selectionRange(selection, 0, &range);
  // Returning false after the first quadrilateral ends the walk, so place keeps the page on which
  // the selection begins.
  PDModel::enumerateSelectionQuads(
      selection,
      [](int32_t page, const HSFixedQuad*, void* text) {
        *static_cast<std::string*>(text) = std::to_string(page) + ":";
        return false;
      },
      &place);
  return place + std::to_string(range.firstWord);
}

}  // namespace

TEST(Find, goesRoundTheDocumentInBothDirections) {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /Kids [3 0 R 4 0 R] /Count 2 /MediaBox [0 0 400 800] >>");
  text.add("<< /Type /Page /Parent 2 0 R /Contents 5 0 R /Resources << /Font << /F 7 0 R >> >> >>");
  text.add("<< /Type /Page /Parent 2 0 R /Contents 6 0 R /Resources << /Font << /F 7 0 R >> >> >>");
  text.addStream("", "BT /F 20 Tf 30 TL 50 750 Td (One two one) Tj T* (two three) Tj ET");
  text.addStream("", "BT /F 20 Tf 50 50 Td (Only ONE here) Tj ET");
  text.add("<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>");
  const TextDocument model(text, 1);
  // Retained for the document opened below, whose closing gives a hold back; model keeps its own.
  PDModel::retainDocument(model);
  const HVOpenParameters invisible{.visible = false};
  const HVDoc document = HavrView::openDocumentWithParameters(model, nullptr, &invisible);

  // Words are counted from 0 on each page: "One two one" has the phrase at 0 and 2, and "Only ONE
  // here" at 1. The fourth search goes round to the start again.
  for (const char* place : {"0:0", "0:2", "1:1", "0:0"}) {
    EXPECT_TRUE(viewer::findNext(document, u"one", kForwards));
    EXPECT_EQ(found(document), place);
  }
  for (const char* place : {"1:1", "0:2"}) {
    EXPECT_TRUE(viewer::findNext(document, u"one", kBackwards));
    EXPECT_EQ(found(document), place);
  }
  EXPECT_TRUE(viewer::findNext(document, u"one two", kForwards));  // begins where we are, and runs over a line end
  EXPECT_EQ(found(document), "0:2");
  EXPECT_FALSE(viewer::findNext(document, u"four", kForwards));
  EXPECT_FALSE(viewer::findNext(document, u"", kForwards));
  EXPECT_FALSE(viewer::findNext(document, u"one", kForwards, viewer::FindIn::kComments));

  HavrView::goToPage(HavrView::pageViewOf(document), 1);
  EXPECT_TRUE(viewer::findNext(document, u"one", kForwards));
  EXPECT_EQ(found(document), "1:1");

  // Object 6 is the sixth one added, the contents of the second page. The change goes past the
  // model, so the notification has to follow, or the search would go on with the text read before.
  QPDFObjectHandle contents = viewer::documentOf(model).pdf().getObjectByID(6, 0);
  contents.replaceStreamData("BT /F 20 Tf 50 50 Td (Four now) Tj ET", QPDFObjectHandle(), QPDFObjectHandle());
  PDModel::notifyPageContentsChanged(TestPage(model, 1));
  EXPECT_TRUE(viewer::findNext(document, u"four", kForwards)) << "the texts that were read before are not all";
  HavrView::closeDocument(document, true);
}

TEST(Find, marksAllOfWhatItFindsHoweverItIsSet) {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 /MediaBox [0 0 400 300] >>");
  text.add(
      "<< /Type /Page /Parent 2 0 R /Contents 4 0 R /Resources << /Font << /F << /Type /Font /Subtype /Type1 /BaseFont "
      "/Helvetica /Encoding /WinAnsiEncoding >> >> >> >>");
  // In TJ, -111 moves right and 444 back to the left. The dieresis is 333 wide, so it ends up over
  // the middle of the u, and both together have to count as one letter.
  text.addStream("",
                 "BT /F 20 Tf 24 TL 50 200 Td [(Herr M) -111 (\\250) 444 (uller, M\\374ller)] TJ T* (We don\\222t, "
                 "\\223quoted\\224 instru-) Tj T* (ments, Stra\\337e) Tj ET");
  const TextDocument model(text, 1);
  PDModel::retainDocument(model);
  const HVOpenParameters invisible{.visible = false};
  const HVDoc document = HavrView::openDocumentWithParameters(model, nullptr, &invisible);
  const auto page = viewer::PageText::of(viewer::documentOf(model), 0);
  // Accents, kinds of quotation mark, a hyphen at a line end and ss for a sharp s make no
  // difference to the search, but the selected text keeps the spelling of the page.
  const struct {
    std::u16string phrase;
    std::vector<std::u16string> places;
  } cases[] = {
      {u"m\u00FCller", {u"Mu\u0308ller", u"M\u00FCller"}},
      {u"muller", {u"M\u00FCller", u"Mu\u0308ller"}},  // begins where we are
      {u"don't", {u"don\u2019t"}},
      {u"\"quoted\"", {u"\u201Cquoted\u201D"}},
      {u"instruments", {u"instru-\r\nments"}},
      {u"strasse", {u"Stra\u00DFe"}},
  };
  for (const auto& [phrase, places] : cases) {
    for (const std::u16string& place : places) {
      // An ASSERT, since after a failed search the selection read below would be an old one or
      // none.
      ASSERT_TRUE(viewer::findNext(document, phrase, kForwards)) << viewer::toUTF8(phrase);
      PDTextSelectRange range;
      PDModel::selectionRange(static_cast<PDTextSelect>(HavrView::selectionData(document)), 0, &range);
      EXPECT_EQ(viewer::toUTF8(page->text(page->beginOf(range), page->endOf(range))), viewer::toUTF8(place));
    }
  }
  HavrView::closeDocument(document, true);
}

TEST(Find, findsWhatStandsWholeOnlyInTheOtherOrderOfThePage) {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 /MediaBox [0 0 400 300] >>");
  text.add(
      "<< /Type /Page /Parent 2 0 R /Contents 4 0 R /Resources << /Font << /F << /Type /Font /Subtype /Type1 /BaseFont "
      "/Courier >> >> >> >>");
  // Two columns of three lines: the second Td goes 45 right and 24 up, so Miller stands beside
  // Ann. By columns "second" follows "first"; by rows "Miller" follows "Ann".
  text.addStream(
      "", "BT /F 10 Tf 12 TL 50 200 Td (Ann) Tj (first) ' (second) ' 45 24 Td (Miller) Tj (third) ' (fourth) ' ET");
  const TextDocument model(text, 1);
  PDModel::retainDocument(model);
  const HVOpenParameters invisible{.visible = false};
  const HVDoc document = HavrView::openDocumentWithParameters(model, nullptr, &invisible);
  // The text of the page goes by columns, so "first second" is one range, while "ann miller"
  // consists of two pieces that lie apart in it.
  for (const auto& [phrase, ranges] : {std::pair(u"first second", 1), {u"ann miller", 2}}) {
    ASSERT_TRUE(viewer::findNext(document, phrase, kForwards));
    EXPECT_EQ(PDModel::countSelectionRanges(static_cast<PDTextSelect>(HavrView::selectionData(document))), ranges);
  }
  HavrView::closeDocument(document, true);
}
