/*
 * Selects an annotation and then a word on a shown page, and checks what the document or the page
 * view gives back as the selection. Words are taken from where the select tool was clicked, so
 * they are asked for once before the click and once after it.
 */
#include "host/core/HostStart.h"
#include "plugin/viewer/HFHVSelection.h"
#include "tests/support/ShownPage.h"

TEST_F(ShownPage, annotationsAndWordsAreSelected) {
  ASSERT_TRUE(HFHVSelectAnnot(document, stamp()));
  EXPECT_EQ(HavrView::selectionType(document), viewer::atom("Annotation"));
  EXPECT_EQ(*static_cast<PDAnnot*>(HavrView::selectionData(document)), stamp());

  EXPECT_EQ(HFHVPageViewCreateSelectionFromWords(view), nullptr) << "nothing was clicked";
  const HVRect word = onScreen(400, 100, 430, 110);
  HVTool* tool = HavrView::toolOfType(viewer::atom("Select"));
  tool->doClick(tool, view, word.left + 10, word.top, 0, 1);
  const PDTextSelect selection = HFHVPageViewCreateSelectionFromWords(view);
  ASSERT_TRUE(selection);
  EXPECT_EQ(PDModel::countSelectionRanges(selection), 1);
}
