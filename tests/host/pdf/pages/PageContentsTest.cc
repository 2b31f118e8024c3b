/*
 * Adds content to pages, and turns a page into a form drawn on a page of another document, then
 * reads the words back with their horizontal positions. A wrong font, a leftover transformation or
 * a lost resource shows as another word or another number. The documents are written as PDF
 * source, where objects are numbered in the order in which they are added.
 */
#include <gtest/gtest.h>

#include "host/api/Mox.h"
#include "host/core/Encodings.h"
#include "host/core/FixedNumbers.h"
#include "host/core/HostStart.h"
#include "host/core/Texts.h"
#include "host/pdf/pages/PageContents.h"
#include "host/pdf/pages/PageText.h"
#include "tests/support/TextDocument.h"

using viewer::atom;
using viewer::toDouble;

namespace {

// "word@x,y" of each word, the lower left corner rounded.
std::string wordsOf(PDDoc document, int32_t page) {
  std::string all;
  const auto text = viewer::PageText::of(viewer::documentOf(document), page);
  for (const PDWordRec& word : text->words()) {
    const HSFixedQuad quad = text->quadAround(word.begin, word.end);
    all += viewer::toUTF8(text->text(word.begin, word.end)) + "@" +
           std::to_string(int(toDouble(quad.bottomLeft.h) + 0.5)) + " ";
  }
  return all;
}

constexpr const char* kCourier = "<< /Font << /F << /Type /Font /Subtype /Type1 /BaseFont /Courier >> >> >>";

}  // namespace

TEST(PageContents, whatIsAddedKeepsItsFontsAndItsPlaceWhateverThePageLeftBehind) {
  PdfText text;
  text.add(
      "<< /Type /Catalog /Pages 2 0 R /Mine << /Font << /F << /Type /Font /Subtype /Type1 /BaseFont /Helvetica >> >>"
      " >> >>");
  // Both pages inherit a Courier named /F, while the added text brings a Helvetica of the same
  // name. If the names were mixed up, ten letters and a blank of 6 points would put the second
  // word at 266 and not at 225.
  text.add("<< /Type /Pages /Kids [3 0 R 4 0 R] /Count 2 /MediaBox [0 0 400 300] /Resources " + std::string(kCourier) +
           " >>");
  text.add("<< /Type /Page /Parent 2 0 R /Contents 5 0 R >>");
  text.add("<< /Type /Page /Parent 2 0 R >>");
  // The q is never closed, so a scale of 2 and a shift of 50 are still in force at the end: 10
  // becomes 2 * 10 + 50 = 70. What is added afterwards must land at its own 200 all the same.
  text.addStream("", "q 2 0 0 2 50 0 cm BT /F 10 Tf 10 100 Td (mmm) Tj ET");
  const TextDocument document(text, 1);
  const MoxObj mine = Mox::entryValue(Mox::documentCatalog(PDModel::objectStore(document)), atom("Mine"));
  const std::string added = "BT /F 10 Tf 200 50 Td (iiiiiiiiii added) Tj ET";
  // Reading the text once before the change lets the checks below notice if an outdated text were
  // answered.
  EXPECT_EQ(wordsOf(document, 0), "mmm@70 ");
  for (int32_t number : {0, 1}) {
    const TestPage page(document, number);
    PDModel::appendPageContents(page, added.data(), int32_t(added.size()), mine);
  }
  // Ten letters i and a blank take 25 points in Helvetica.
  EXPECT_EQ(wordsOf(document, 0), "mmm@70 iiiiiiiiii@200 added@225 ");
  EXPECT_EQ(wordsOf(document, 1), "iiiiiiiiii@200 added@225 ");
}

TEST(PageContents, aPageBecomesAFormWithItsFieldsButWithoutItsComments) {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 /MediaBox [0 0 400 300] /Resources << /Font 7 0 R >> >>");
  text.add(
      "<< /Type /Page /Parent 2 0 R /Contents 4 0 R /Annots ["
      " << /Subtype /Widget /F 4 /Rect [100 100 200 120] /AP << /N 5 0 R >> >>"
      " << /Subtype /Stamp /F 4 /Rect [100 100 200 120] /AP << /N 6 0 R >> >>] >>");
  text.addStream("", "BT /F 10 Tf 10 200 Td (page) Tj ET");
  const std::string form = "/Type /XObject /Subtype /Form /BBox [0 0 100 20] /Resources " + std::string(kCourier);
  text.addStream(form, "BT /F 10 Tf 0 5 Td (field) Tj ET");
  text.addStream(form, "BT /F 10 Tf 0 5 Td (stamp) Tj ET");
  text.add("<< /F 8 0 R >>");
  // The font reaches its encoding through two more indirect objects. Code 112, the letter p, is
  // shown as P there, so the word "page" reads "Page" only if the whole chain has been copied.
  text.add("<< /Type /Font /Subtype /Type1 /BaseFont /Courier /Encoding 9 0 R >>");
  text.add("<< /Type /Encoding /Differences 10 0 R >>");
  text.add("[112 /P]");  // what is made for the form must not take its place
  const TextDocument source(text, 1);
  const PDDoc target = PDModel::newDocument();
  // The order is left, top, right, bottom. A width of 500 has room for the form of 400 moved by
  // 100.
  constexpr HSFixedRect box{0, 300 * kFixedOne, 500 * kFixedOne, 0};
  const PDPage page = PDModel::newPage(target, -1, &box);
  const MoxDoc store = PDModel::objectStore(target);
  viewer::ObjectStore& objects = viewer::ObjectStore::of(store);
  const MoxObj made = objects.handleOf(viewer::formOfPage(viewer::pageOf(TestPage(source, 0)), objects.pdf()));
  // Making the form must not mark the source document as changed.
  EXPECT_EQ(PDModel::documentFlags(source) & kDocNeedsSave, 0u);
  const MoxObj forms = Mox::newDictionary(store, false, 1), resources = Mox::newDictionary(store, false, 1);
  Mox::putEntry(forms, atom("P"), made);
  Mox::putEntry(resources, atom("XObject"), forms);
  // The shift turns 10 into 110 for the text of the page. The field's appearance is as large as
  // its rectangle, which begins at 100, so its text lands at 200.
  const std::string draw = "1 0 0 1 100 0 cm /P Do";
  PDModel::appendPageContents(page, draw.data(), int32_t(draw.size()), resources);
  EXPECT_EQ(wordsOf(target, 0), "Page@110 field@200 ");
  PDModel::releasePage(page);
  PDModel::closeDocument(target);
}
