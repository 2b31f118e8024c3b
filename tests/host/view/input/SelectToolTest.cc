/*
 * Drives the selection tool with clicks at known points of a small two-line page and reads back
 * the selected text. Clicks are given in page coordinates and converted through the view, which
 * matters because the page is rotated by 90 degrees. Most of the work runs on an invisible
 * document, and one test writes encrypted files to separate selecting from copying.
 */
#include <gtest/gtest.h>

#include <qpdf/QPDF.hh>
#include <qpdf/QPDFWriter.hh>

#include "host/api/HavrViewUserInterface.h"
#include "host/core/FixedNumbers.h"
#include "host/core/HostStart.h"
#include "host/view/input/SelectTool.h"
#include "host/view/input/Tools.h"
#include "host/view/menus/CommentCommands.h"
#include "host/view/page/ShownDocuments.h"
#include "tests/support/TextDocument.h"

namespace {

using viewer::atom;
using viewer::toFixed;

// The baselines are at 150 and, 30 lower, at 120. Both texts go unescaped into PDF strings, so
// they must not contain unbalanced parentheses or backslashes.
PdfText twoLines(const std::string& first = "First line here", const std::string& second = "second one") {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 /MediaBox [0 0 400 200] >>");
  text.add("<< /Type /Page /Parent 2 0 R /Contents 4 0 R /Rotate 90 /Resources << /Font << /F 5 0 R >> >> >>");
  text.addStream("", "BT /F 20 Tf 30 TL 50 150 Td (" + first + ") Tj T* (" + second + ") Tj ET");
  text.add("<< /Type /Font /Subtype /Type1 /BaseFont /Helvetica >>");
  return text;
}

// Gives an empty string when the selection is of another type than text, so "nothing selected" can
// be compared like any result.
std::string selected(HVDoc document) {
  if (HavrView::selectionType(document) != atom("Text")) return "";
  std::string text;
  PDModel::enumerateSelectionText(
      static_cast<PDTextSelect>(HavrView::selectionData(document)),
      [](const uint8_t* bytes, int32_t count, void* data) {
        // The text comes as two bytes a character, high byte first. Only the low one is kept: 00
        // 6C gives "l". This holds for characters below 256, which is all these pages use.
        for (int32_t i = 1; i < count; i += 2) *static_cast<std::string*>(data) += char(bytes[i]);
        return true;
      },
      &text);
  return text;
}

TEST(SelectTool, clicksSelectWordAndLine) {
  const TextDocument model(twoLines(), 1);
  PDModel::retainDocument(model);
  const HVOpenParameters invisible{.visible = false};
  const HVDoc document = HavrView::openDocumentWithParameters(model, nullptr, &invisible);
  const HVPageView view = HavrView::pageViewOf(document);
  HVTool* tool = HavrView::toolOfType(atom("Select"));
  // In Helvetica at size 20, "First " is about 44 wide, so "line" reaches from about 94 to 126 and
  // this point is inside it, 5 above the baseline.
  const HSFixedPoint inLine{toFixed(105), toFixed(155)};
  int32_t x = 0, y = 0;
  HavrView::pointToDevice(view, &inLine, &x, &y);

  const struct {
    int16_t clicks;
    // The single click comes last: it clears the selection and leaves the insertion point that the
    // next part needs.
    const char* text;
  } cases[] = {{2, "line"}, {3, "First line here"}, {1, ""}};
  for (const auto& [clicks, text] : cases) {
    EXPECT_TRUE(tool->doClick(tool, view, x, y, 0, clicks));
    EXPECT_EQ(selected(document), text) << clicks;
  }
  // The place of the last click is kept for those who select from it.
  HVInsertionPoint place = HavrViewUserInterface::insertionPoint(view);
  ASSERT_TRUE(place);
  // Starting and ending at the same place selects the word around it, as the double click did.
  HavrViewUserInterface::beginWordSelection(place, 0);
  HavrViewUserInterface::endWordSelection(place, 1);
  EXPECT_EQ(selected(document), "line");
  HavrView::closeDocument(document, true);
  EXPECT_FALSE(HavrViewUserInterface::insertionPoint(view));
}

TEST(SelectTool, textIsCopiedOnlyWhereTheDocumentAllowsIt) {
  for (const bool isAllowed : {true, false}) {
    const std::string path = viewer::temporaryPlatformPath("pdf");
    QPDF pdf;
    // QPDF reads from this memory without copying it, so the string must last until the file is
    // written.
    const std::string bytes = twoLines().file(1);
    pdf.processMemoryFile("two lines", bytes.data(), bytes.size());
    QPDFWriter writer(pdf, path.c_str());
    // Only the fourth argument changes, the permission to extract text.
    writer.setR6EncryptionParameters("", "owner", true, isAllowed, true, true, true, true, qpdf_r3p_full, true);
    writer.write();
    const HVDoc document = viewer::openShown(path);
    viewer::selectAllText(document);
    // Text can be selected either way; the permission decides only about copying.
    EXPECT_FALSE(selected(document).empty());
    EXPECT_EQ(viewer::canCopySelected(document), isAllowed);
    viewer::closeShown(document);
  }
}

// A hyphen at the end of a line joins the two halves, from whichever half is clicked, and the
// selection keeps the hyphen and the line break. The hyphen between spaces on the second line
// joins nothing, so "word" stands alone.
TEST(SelectTool, aWordThatIsDividedAtTheEndOfItsLineIsTakenWhole) {
  const TextDocument model(twoLines("a remark-", "able - word"), 1);
  PDModel::retainDocument(model);
  const HVOpenParameters invisible{.visible = false};
  const HVDoc document = HavrView::openDocumentWithParameters(model, nullptr, &invisible);
  const HVPageView view = HavrView::pageViewOf(document);
  HVTool* tool = HavrView::toolOfType(atom("Select"));
  for (const auto& [point, text] : {std::pair(HSFixedPoint{toFixed(100), toFixed(155)}, "remark-\r\nable"),
                                    {HSFixedPoint{toFixed(60), toFixed(125)}, "remark-\r\nable"},
                                    {HSFixedPoint{toFixed(120), toFixed(125)}, "word"}}) {
    int32_t x = 0, y = 0;
    HavrView::pointToDevice(view, &point, &x, &y);
    EXPECT_TRUE(tool->doClick(tool, view, x, y, 0, 2));
    EXPECT_EQ(selected(document), text);
  }
  HavrView::closeDocument(document, true);
}

}  // namespace
