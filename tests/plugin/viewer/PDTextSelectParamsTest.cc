/*
 * Turns a text selection in a small document made on the spot into markup records: one for each
 * page, in page order, with one quad for each line and the text if it is wanted. The second test
 * puts its own functions into the host's table to make the work fail on a page, and checks that
 * the batch on the selection is ended all the same.
 */
#include <gtest/gtest.h>

#include "host/api/CoreTool.h"
#include "host/pdf/documents/Documents.h"
#include "host/pdf/pages/TextSelections.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/viewer/PDTextSelectParams.h"
#include "tests/support/TextDocument.h"

namespace {

// Two pages, each with two lines in letters 6 wide.
TextDocument twoPages() {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add(
      "<< /Type /Pages /Kids [3 0 R 4 0 R] /Count 2 /MediaBox [0 0 400 300]"
      " /Resources << /Font << /F << /Type /Font /Subtype /Type1 /BaseFont /Courier >> >> >> >>");
  text.add("<< /Type /Page /Parent 2 0 R /Contents 5 0 R >>");
  text.add("<< /Type /Page /Parent 2 0 R /Contents 5 0 R >>");
  // Courier letters are 0.6 of the font size wide. The first line thus runs from 100 to 178 with
  // its 13 letters, and "two" starts at 124, behind four of them.
  text.addStream("", "BT /F 10 Tf 100 200 Td (one two three) Tj 0 -50 Td (four five) Tj ET");
  return TextDocument(text, 1);
}

viewer::TextPoint at(int32_t page, int h, int v) { return {page, {h * kFixedOne, v * kFixedOne}}; }

// Global because the functions put into the table are template arguments, and a lambda with
// captures cannot be one.
int32_t lastStep = -1;  // of the work on a selection

double widthOf(const HSFixedQuad& quad) { return double(quad.topRight.h - quad.topLeft.h) / kFixedOne; }

}  // namespace

TEST(PDTextSelectParams, OneRecordAPageAndOneQuadALine) {
  const TextDocument document = twoPages();
  // The ends are given backwards, from behind "one two" on the second page (100 + 7 * 6 = 142) to
  // before "two" on the first. The records must come in page order nevertheless.
  const PDTextSelect selection = viewer::selectText(viewer::documentOf(document), at(1, 142, 203), at(0, 124, 203));
  std::vector<CAgg> records = markupParamsFromPDTextSelect(selection, true, true);
  ASSERT_EQ(records.size(), 2u);
  for (int32_t page : {0, 1}) EXPECT_EQ(records[std::size_t(page)][page_K].toHSInt32(), page);

  CAgg& quads = records[0][quads_K];
  ASSERT_EQ(quads.toVector().size(), 2u);
  EXPECT_NEAR(widthOf(quads[0].toFixedQuad()), 54, 1);  // "two three"
  EXPECT_NEAR(widthOf(quads[1].toFixedQuad()), 54, 1);  // "four five"
  EXPECT_EQ(records[1][quads_K].toVector().size(), 1u);

  const CEStr text = records[0][contents_K].toEStr();
  EXPECT_TRUE(text.startsWith("two three") && text.contains("four five")) << text.utf8();
  EXPECT_EQ(records[1][TargetText_K].toVector().size(), 1u);
  EXPECT_FALSE(markupParamsFromPDTextSelect(selection, false, false)[0].has(contents_K));
  PDModel::destroyTextSelection(selection);
}

TEST(PDTextSelectParams, AFailureEndsTheWorkOnTheSelectionToo) {
  const TextDocument document = twoPages();
  const PDTextSelect selection = viewer::selectText(viewer::documentOf(document), at(0, 100, 203), at(0, 124, 203));
  // The table is shared by the whole process, so the real entries are kept here and put back at
  // the end.
  const HostProcedure batch = gCoreToolHFT->entry(CoreTool::batchTextSelection.selector);
  const HostProcedure onPage = gCoreToolHFT->entry(CoreTool::textSelectionOnPage.selector);
  gCoreToolHFT->provide<CoreTool::batchTextSelection, [](PDTextSelect, int32_t when) { lastStep = when; }>();
  gCoreToolHFT->provide<CoreTool::textSelectionOnPage,
                        [](PDTextSelect, int32_t) -> PDTextSelect { raiseHostError(kErrorGeneric); }>();
  EXPECT_FALSE(guarded([&] { markupParamsFromPDTextSelect(selection, true, true); }));
  // It was -1 before, so 1 shows that the closing call came although the page lookup had raised an
  // error.
  EXPECT_EQ(lastStep, 1);
  gCoreToolHFT->setEntry(CoreTool::batchTextSelection.selector, batch);
  gCoreToolHFT->setEntry(CoreTool::textSelectionOnPage.selector, onPage);
  PDModel::destroyTextSelection(selection);
}
