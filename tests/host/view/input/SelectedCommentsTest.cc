/*
 * Checks which comments a click selects, and what then happens to them. The first test offers
 * clicks straight to the comments of an invisible document and compares the result with annotation
 * indexes. The others use a window with real clicks and keys, where each step builds on the
 * selection or the undo history that the step before has left.
 */
#include <gtest/gtest.h>

#include "host/core/FixedNumbers.h"
#include "host/core/HostStart.h"
#include "host/view/comments/CommentPointer.h"
#include "host/view/input/SelectedComments.h"
#include "host/view/page/PageView.h"
#include "tests/support/TextDocument.h"
#include "tests/support/WindowDriver.h"

using viewer::toFixed;

// The small circle lies inside the polygon and must still be reachable. At 210, 210 a link and a
// hidden square (flag 2) cover the polygon; neither takes the click, so the polygon gets it.
TEST(SelectedComments, clicksReachWhatLiesInsideALargeShape) {
  PdfText text;
  text.add("<< /Type /Catalog /Pages 2 0 R >>");
  text.add("<< /Type /Pages /Kids [3 0 R] /Count 1 /MediaBox [0 0 400 400] >>");
  text.add(
      "<< /Type /Page /Parent 2 0 R /Annots ["
      " << /Subtype /Circle /Rect [100 100 140 140] >>"
      " << /Subtype /Polygon /Rect [50 50 350 350] >>"
      " << /Subtype /Link /Rect [200 200 220 220] >>"
      " << /Subtype /Square /F 2 /Rect [200 200 220 220] >>] >>");
  const TextDocument model(text, 1);
  PDModel::retainDocument(model);
  const HVOpenParameters invisible{.visible = false};
  const HVDoc document = HavrView::openDocumentWithParameters(model, nullptr, &invisible);
  viewer::PageView& view = viewer::pageViewOf(HavrView::pageViewOf(document));
  const TestPage page(model, 0);

  const struct {
    double h, v;
    // The index in the page's Annots array.
    int hit;  // -1: none
  } cases[] = {{120, 120, 0}, {300, 300, 1}, {210, 210, 1}, {20, 20, -1}};
  for (const auto& one : cases) {
    const HSFixedPoint point{toFixed(one.h), toFixed(one.v)};
    int32_t x = 0, y = 0;
    HavrView::pointToDevice(view.handle(), &point, &x, &y);
    EXPECT_EQ(viewer::offerClickToComments(view.handle(), viewer::atom("Hand"), x, y, 0, 1), one.hit >= 0);
    // The condition is also the length of the vector: one element for a hit and none for a miss.
    // The last case thus shows that a miss clears the selection of the case before.
    const std::vector<PDAnnot> expected(one.hit >= 0, one.hit >= 0 ? PDModel::annotationAt(page, one.hit) : PDAnnot());
    EXPECT_EQ(viewer::selectedComments(document), expected) << one.h;
  }
  HavrView::closeDocument(document, true);
}

using UnknownCommentTest = WindowDriver;

// The subtype is one that PDF does not define. Its popup goes and returns with it, so the count is
// 0 after deleting, 2 after undo and 0 again after redo.
TEST_F(UnknownCommentTest, deletingItCanBeUndone) {
  open({{"/Subtype /Odd /Rect [100 600 200 700] /Popup A2", "/Subtype /Popup /Parent A1 /Rect [300 600 400 700]"}});
  click(at(150, 650));
  for (const auto& [keys, left] : {std::pair{"Delete", 0u}, {"ctrl+z", 2u}, {"ctrl+shift+z", 0u}}) {
    press(keys);
    EXPECT_EQ(saved(0).size(), left) << keys;
  }
}

using SelectedCommentsTest = WindowDriver;

// The point at 250 lies in the gap between the squares, which end at 200 and begin at 300. With
// ctrl or shift held, a miss there keeps both selected. A plain click drops both, which also
// clears the way for the next round.
TEST_F(SelectedCommentsTest, aClickThatMissesTheNextOneLosesNone) {
  open({{"/Subtype /Square /IC [1 0 0] /Rect [100 600 200 700]",
         "/Subtype /Square /IC [1 0 0] /Rect [300 600 400 700]"}});
  for (const char* tool : {"Hand", "Select"}) {
    SCOPED_TRACE(tool);
    HavrView::setActiveTool(HavrView::toolOfType(viewer::atom(tool)), true);
    for (const char* keys : {"ctrl", "shift"}) {
      click(at(150, 650));
      click(at(350, 650), "ctrl");
      click(at(250, 650), keys);
      EXPECT_EQ(viewer::selectedComments(document).size(), 2u) << keys;
      click(at(250, 650));
      EXPECT_EQ(viewer::selectedComments(document).size(), 0u);
    }
  }
}
