/*
 * Draws forms and pages into a small pixmap and checks single pixels. The pixmap starts out black,
 * so black means untouched, white erased, and green or blue drawn. The last test needs no view, as
 * it only calculates sizes.
 */
#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "host/view/page/Canvases.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/viewer/HFHVDraw.h"
#include "tests/support/ShownPage.h"

namespace {

// Holds the pixmap and a port that draws on it. Both need the shown view, so they are made after
// the base's SetUp and released before its TearDown.
class HFHVDraw : public ShownPage {
 protected:
  void SetUp() override {
    ShownPage::SetUp();
    paper = gdk_pixmap_new(viewer::PageArea::of(view)->window(), 100, 100, -1);
    cairo_t* cairo = gdk_cairo_create(paper);
    cairo_paint(cairo);  // black
    port.cairo = cairo;
  }
  void TearDown() override {
    cairo_destroy(port.cairo);
    g_object_unref(paper);
    ShownPage::TearDown();
  }

  uint32_t at(int x, int y) const { return colorIn(paper, x, y); }
  // The normal appearance of the stamp, from /AP and /N.
  MoxObj icon() const { return Mox::entryValue(Mox::entryValue(PDModel::annotationObject(stamp()), AP_K), N_K); }

  GdkPixmap* paper = nullptr;
  UITPortRec port;
};

TEST_F(HFHVDraw, aFormFillsTheMiddle) {
  // The area is 80 by 40 and the form square, so it takes the 40 columns from 30 to 70. Column 25
  // is inside the area but stays black.
  HFHVDrawMoxObjEx(icon(), paper, {10, 0, 90, 40}, false);
  EXPECT_EQ(at(50, 20), kBlue);
  EXPECT_EQ(at(32, 2), kBlue);
  EXPECT_EQ(at(67, 37), kBlue);
  EXPECT_EQ(at(25, 20), kBlack);
}

TEST_F(HFHVDraw, theOldPictureIsErased) {
  const MoxObj empty = Mox::newStream(PDModel::objectStore(model), true, HavrSupport::openMemoryReadStream("", 0), 0,
                                      true, Mox::newDictionary(PDModel::objectStore(model), false, 0), {}, -1);
  HFHVDrawMoxObjEx(empty, paper, {0, 0, 40, 40}, true);
  EXPECT_EQ(at(20, 20), kBlack) << "a form without a size has no place";
  // With a box the form has a place, though still nothing to draw. Whether the area turns white
  // now depends on the last argument alone.
  Mox::putEntry(Mox::streamDictionary(empty), BBox_K, Mox::entryValue(Mox::streamDictionary(icon()), BBox_K));
  HFHVDrawMoxObjEx(empty, paper, {0, 0, 40, 40}, false);
  EXPECT_EQ(at(20, 20), kBlack);
  HFHVDrawMoxObjEx(empty, paper, {0, 0, 40, 40}, true);
  EXPECT_EQ(at(20, 20), kWhite);
  EXPECT_EQ(at(50, 20), kBlack);
}

TEST_F(HFHVDraw, aPageKeepsItsRotation) {
  HFHVDrawPage(TestPage(model, 0), paper, {0, 0, 80, 80});
  EXPECT_EQ(at(40, 20), kGreen) << "upper half";
  EXPECT_EQ(at(14, 53), kBlue);
  HFHVDrawPage(TestPage(model, 2), paper, {0, 0, 80, 80});
  // The green upper half of the first page lies on the right here.
  EXPECT_EQ(at(60, 40), kGreen) << "turned clockwise";
  EXPECT_EQ(at(20, 40), kBlack) << "paper is not painted";
}

TEST_F(HFHVDraw, samplesInDialogs) {
  // The first rectangle is the item, which is erased, and the second the place of the picture
  // within it. So (40, 40) is white, while (70, 20) is in neither.
  HVDrawMoxObjInUITPort(icon(), {0, 0, 60, 60}, {10, 10, 30, 30}, &port, true);
  EXPECT_EQ(at(20, 20), kBlue);
  EXPECT_EQ(at(40, 40), kWhite);
  EXPECT_EQ(at(70, 20), kBlack) << "outside the item";
  HVDrawMoxObjInUITPort({}, {0, 0, 60, 60}, {10, 10, 30, 30}, &port, true);
  EXPECT_EQ(at(20, 20), kWhite);
  HFHVDrawPageToUITPort(TestPage(model, 1), &port, {0, 0, 60, 60}, {0, 0, 60, 60});
  EXPECT_EQ(at(30, 20), kGreen);
  HFHVDrawPageToUITPort({}, &port, {0, 0, 60, 60}, {0, 0, 60, 60});  // raises nothing
}

TEST(GetScaledAndConstrainedDimensions, keepsProportions) {
  // Widths and heights are in points. 72 points become 110 pixels before the limits apply, so 144
  // by 72 would be 220 by 110 and is reduced to 100 by 50. A height or a limit of 0 must not lead
  // to a division by zero.
  const auto size = [](int width, int height) { return HFFixedRectSet(0, 0, width * kFixedOne, height * kFixedOne); };
  const struct {
    HSFixedRect rect;
    int32_t maxWidth, maxHeight;
    HVDimensions expected;
  } cases[] = {
      {size(72, 72), 1000, 1000, {110, 110}}, {size(72, 72), 1000, 55, {55, 55}}, {size(144, 72), 100, 100, {100, 50}},
      {size(72, 0), 50, 50, {50, 0}},         {size(72, 72), 0, 0, {0, 0}},
  };
  for (const auto& [rect, maxWidth, maxHeight, expected] : cases)
    EXPECT_EQ(GetScaledAndConstrainedDimensions(rect, maxWidth, maxHeight), expected) << maxWidth << " " << maxHeight;
}

}  // namespace
