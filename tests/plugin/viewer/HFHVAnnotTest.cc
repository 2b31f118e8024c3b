/*
 * Checks the helpers that find an annotation's page, scroll it into view and compute its rectangle
 * in the window. They work on the stamp of the shown page, whose dictionary the tests alter to
 * reach the special cases.
 */
#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "host/core/IdleCalls.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/viewer/HFHVAnnot.h"
#include "tests/support/ShownPage.h"

TEST_F(ShownPage, anAnnotationLearnsItsPageWithoutAMark) {
  const MoxObj object = PDModel::annotationObject(stamp());
  // Without this entry the page has to be found through the view. It is then written into the
  // annotation, and the document flags must not show that as a change.
  Mox::removeEntry(object, PageFromAnnot_K);
  PDModel::clearDocumentFlags(model, kDocNeedsSave);
  const uint32_t flags = PDModel::documentFlags(model);
  const PDPage page = HFHVPageViewGetPDPageFromAnnot(view, stamp());
  EXPECT_EQ(PDModel::pageNumber(page), 0);
  EXPECT_TRUE(Mox::isSameObject(Mox::entryValue(object, PageFromAnnot_K), PDModel::pageObject(page)));
  EXPECT_EQ(PDModel::documentFlags(model), flags);

  Mox::putEntry(object, PageFromAnnot_K, Mox::newDictionary(PDModel::objectStore(model), true, 0));
  EXPECT_FALSE(HFHVPageViewGetPDPageFromAnnot(view, stamp())) << "it says that it is on another page";
  EXPECT_FALSE(HFHVPageViewGetPDPageFromAnnot({}, stamp()));
  viewer::runIdleWork();
}

TEST_F(ShownPage, anAnnotationIsBroughtIntoSight) {
  HVRect before, after, area;
  HavrView::annotationToDevice(view, stamp(), &before);
  HFHVAnnotScrollIntoView(view, 0, stamp());
  HavrView::annotationToDevice(view, stamp(), &after);
  EXPECT_EQ(after, before) << "it was seen already";

  HavrView::goToPage(view, 2);
  HFHVAnnotScrollIntoView(view, 0, stamp());
  EXPECT_EQ(HavrView::pageNumberOfPageView(view), 0);
  HavrView::annotationToDevice(view, stamp(), &after);
  HavrView::visibleArea(view, &area);
  EXPECT_GE(after.top, area.top);
  EXPECT_LE(after.bottom, area.bottom);

  viewer::pageViewOf(view).setZoom(2.5);
  HavrView::annotationToDevice(view, stamp(), &before);
  // Moves the stamp's top to before.top - (before.top + 20 - area.bottom) = area.bottom - 20, and
  // its left edge to 20 columns before the view's. The call below must correct only the sideways
  // position, because some rows are seen already.
  HavrView::scrollToPoint(view, before.left + 20, before.top + 20 - area.bottom);  // 20 rows of it are seen
  HFHVAnnotScrollIntoView(view, 0, stamp());
  HavrView::annotationToDevice(view, stamp(), &after);
  EXPECT_GE(after.left, area.left);
  EXPECT_EQ(after.top, area.bottom - 20) << "it stays where it is found";
}

TEST_F(ShownPage, theMatrixMapsTheAppearanceOntoTheView) {
  HVRect rect, plain;
  HSFixedMatrix matrix;
  ASSERT_TRUE(HFHVPageViewGetAnnotRect(view, stamp(), plain));
  ASSERT_TRUE(HFHVPageViewGetAnnotRect(view, stamp(), rect, &matrix));
  EXPECT_EQ(rect, plain);
  // The corner (10, 10) in the form's own coordinates must land on the upper right of the
  // rectangle in the window, give or take a pixel.
  const HSFixedPoint upperRight{10 * kFixedOne, 10 * kFixedOne};  // of the form's box
  HSFixedPoint corner;
  HavrSupport::transformPoint(&corner, &matrix, &upperRight);
  EXPECT_NEAR(viewer::toDouble(corner.h), rect.right, 1);
  EXPECT_NEAR(viewer::toDouble(corner.v), rect.top, 1);

  // Without an appearance there is nothing to map, and the call reports failure.
  Mox::removeEntry(PDModel::annotationObject(stamp()), AP_K);
  EXPECT_FALSE(HFHVPageViewGetAnnotRect(view, stamp(), rect, &matrix));
}
