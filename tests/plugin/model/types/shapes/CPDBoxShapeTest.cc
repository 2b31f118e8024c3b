/*
 * Checks squares and circles, with some polygons, for border, fill, cloud, hit distance and
 * creation by dragging. Rect in the dictionary includes room for drawing and RD records that room,
 * while the rect_K parameter stays at the shape itself. Many tests therefore draw repeatedly and
 * expect the same numbers each time. Others read pixels with colorAt, or call the PDSquare
 * functions that turn a drag into parameters and a preview.
 */
#include "host/pdf/objects/ObjectStore.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/model/types/shapes/CPDBoxShape.h"
#include "plugin/model/types/shapes/CPDSquare.h"
#include "tests/support/DrawnComments.h"

namespace {

class CPDBoxShapeTest : public WithPlugin {};

constexpr uint32_t kWhite = 0xFFFFFF, kRed = 0xFF0000, kBlue = 0x0000FF;

}  // namespace

TEST_F(CPDBoxShapeTest, theBorderLiesInsideAndTheRectangleGrowsOnlyOnce) {
  const std::string cloud = " /BE << /S /C /I 1 >>", red = " /C [1 0 0]", blue = " /IC [0 0 1]";
  // A 4 point border covers 100 to 104, so x = 103 is red; centred on the edge it would end at
  // 102. The 70 point border is more than half of the height of 80, so it fills the circle and
  // Rect does not grow.
  const struct {
    std::string entries;
    const char *rect, *margins;
    uint32_t border, middle;  // 3 points inside the left edge
  } cases[] = {
      {"/Square /BS << /W 4 >>" + red, "98 98 202 182", "2 2 2 2", kRed, kWhite},
      {"/Square /BS << /W 4 >>" + blue, "100 100 200 180", "", kBlue, kBlue},
      {"/Square /BS << /W 0 >>" + red + blue, "100 100 200 180", "", kBlue, kBlue},
      {"/Circle /BS << /W 4 >>" + red + blue, "98 98 202 182", "2 2 2 2", kRed, kBlue},
      {"/Circle /BS << /W 4 >>" + red, "98 98 202 182", "2 2 2 2", kRed, kWhite},
      {"/Circle /BS << /W 70 >>" + red + blue, "100 100 200 180", "", kRed, kRed},
      // The sides have room for a whole number of bumps.
      {"/Square /BS << /W 0 >>" + cloud + red + blue, "95.92 95.92 204.1 184.1", "4.078 4.078 4.078 4.078", kBlue,
       kBlue},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.entries);
    const ShownComments document{{"/Rect [100 100 200 180] /Subtype " + one.entries}};
    CPDAnnot* const annot = document.comment(0, 0);
    // The second pass has to take RD off Rect before adding it again. Otherwise 98 would become
    // 96.
    for (int i = 0; i < 2; ++i) {
      annot->generateAppearance(true);
      EXPECT_EQ(numbersOf(annot, Rect_K), one.rect);
      EXPECT_EQ(numbersOf(annot, RD_K), one.margins);
    }
    EXPECT_EQ(colorAt(document, 0, 103, 140), one.border);
    EXPECT_EQ(colorAt(document, 0, 150, 140), one.middle);
    EXPECT_EQ(colorAt(document, 0, 80, 140), kWhite);
  }
}

TEST_F(CPDBoxShapeTest, aThinShapeIsAsThinAsBeforeWhenItsBorderWasThickMeanwhile) {
  for (const std::string shape : {"/Circle", "/Square"}) {
    const ShownComments document{{"/Rect [100 100 160 104] /C [1 0 0] /BS << /W 1 >> /Subtype " + shape}};
    CPDAnnot* const annot = document.comment(0, 0);
    const CAgg before = annot->getParam(rect_K);
    // The shape is 4 high, so borders of 12 and 70 are thicker than the shape itself. The
    // parameter must survive them unchanged, or going back to 1 would give another shape.
    for (const double width : {12.0, 70.0, 1.0}) {
      annot->setParam(width_K, width, kUserEdit);
      EXPECT_EQ(annot->getParam(rect_K), before) << shape << " " << width;
    }
  }
}

TEST_F(CPDBoxShapeTest, withoutThicknessAndFillAThinLineShows) {
  for (const std::string shape : {"/Square", "/Circle", "/Polygon /Vertices [100 100 100 180 200 180 200 100]",
                                  "/Polygon /Vertices [100 100 100 180 200 180 200 100] /BE << /S /C /I 1 >>"}) {
    const ShownComments document{{"/Rect [100 100 200 180] /BS << /W 0 >> /C [1 0 0] /Subtype " + shape}};
    document.comment(0, 0)->generateAppearance(true);
    // Bumps move the outline off the side and a hairline may miss a sample, so 6 points to either
    // side are searched in half steps.
    for (const double side : {100.0, 200.0}) {
      bool shows = false;
      for (double x = side - 6; x < side + 6; x += 0.5) shows |= colorAt(document, 0, x, 140) != kWhite;
      EXPECT_TRUE(shows) << shape << " " << side;
    }
  }
}

TEST_F(CPDBoxShapeTest, theFillDoesNotShowThroughAPaleBorder) {
  const ShownComments document{
      {"/Subtype /Square /Rect [100 100 200 180] /C [1 0 0] /IC [0 0 1] /BS << /W 10 >> /CA 0.5"}};
  document.comment(0, 0)->generateAppearance(true);
  // The border covers 100 to 110. Were the fill to reach below part of it, blue would mix in at
  // 108 but not at 102.
  EXPECT_EQ(colorAt(document, 0, 108, 140), colorAt(document, 0, 102, 140));
}

TEST_F(CPDBoxShapeTest, drawingAgainAndAgainUsesTheOldFormsButNoneThatAnotherShows) {
  const ShownComments document{
      {"/Subtype /Square /Rect [100 100 200 180] /IC [0 0 1]", "/Subtype /Square /Rect [300 100 400 180]"}};
  CPDAnnot* const annot = document.comment(0, 0);
  // Reads the entry anew at each call, because drawing may put another form there.
  const auto form = [&] {
    return Mox::entryValue(Mox::entryValue(PDModel::annotationObject(annot->getAnnot()), AP_K), N_K);
  };
  annot->generateAppearance(true);
  const MoxObj twin = PDModel::annotationObject(document.comment(0, 1)->getAnnot());
  // Now both annotations show one form. Drawing the first again must not write into it, or the
  // twin would turn red as well.
  Mox::putEntry(PIMoxDictEnsure(twin, AP_K), N_K, form());

  annot->setParams(CAgg::HSAtomMap{{fillColor_K, CAgg::Vector{"RGB", 1.0, 0.0, 0.0}}}, kUserEdit);
  for (int i = 0; i < 2'000; ++i) annot->generateAppearance(true);
  // A new object for each of the 2000 drawings would push the number far beyond 600, so old forms
  // have to be used again.
  EXPECT_LT(viewer::objectOf(form()).getObjectID(), 600);
  EXPECT_EQ(colorAt(document, 0, 150, 140), kRed);
  EXPECT_EQ(colorAt(document, 0, 350, 140), kBlue);
}

TEST_F(CPDBoxShapeTest, withoutColorsTheLookOfOtherProgramsStays) {
  // With neither C nor IC there is nothing to draw the shape with, so even a new width keeps the
  // given face.
  const ShownComments document{{"/Subtype /Square /Rect [100 100 200 180] /AP << /N A2 >>", "/Subtype /Popup"}};
  CPDAnnot* const annot = document.comment(0, 0);
  const MoxObj before = annot->getFace(N_K);
  annot->setParam(width_K, 5.0, kUserEdit);
  EXPECT_EQ(annot->getFace(N_K), before);
}

TEST_F(CPDBoxShapeTest, onlyFilledShapesAreHitInside) {
  // The margin in RD counts as part of the line on both sides: from the centre of a 100 point
  // square with a margin of 2 it is 50 - 2 = 48. With a margin of 6, a point 5 outside is still a
  // hit. A fill makes the distance inside 0.
  const struct {
    const char* entries;
    CFPPoint point;
    double distance;
  } cases[] = {
      {"/Square /RD [2 2 2 2] /Rect [-2 -2 102 102]", {50, 50}, 48},
      {"/Square /RD [2 2 2 2] /Rect [-2 -2 102 102] /IC [1]", {50, 50}, 0},
      {"/Square /RD [6 6 6 6] /Rect [-6 -6 106 106]", {-5, 50}, 0},
      {"/Square /Rect [0 0 100 100]", {110, 50}, 10},
      {"/Square /Rect [100 100 0 0]", {110, 50}, 10},  // any two corners will do
      {"/Circle /Rect [0 0 20 20] /IC [1]", {10, 10}, 0},
      {"/Circle /Rect [0 0 20 20] /IC [1]", {50, 10}, 10},  // seems nearer than it is
      {"/Circle /Rect [0 0 20 20]", {10, 10}, 10},
      {"/Circle /Rect [0 0 20 20]", {20, 10}, 0},
      {"/Circle /Rect [0 0 20 20] /C [0] /BS << /W 15 >>", {10, 10}, 0},  // all border
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.entries);
    const ShownComments document{{std::string("/Subtype ") + one.entries}};
    EXPECT_NEAR(HavrSupport::fixedToDouble(document.comment(0, 0)->hitTest(one.point.toFixedPoint())), one.distance,
                0.01);
  }
}

TEST_F(CPDBoxShapeTest, aDragEndsAtTheEdgeOfThePage) {
  const ShownComments document{{"page /CropBox [50 60 500 700] /Rotate 90"}};
  const CSmartPDPage page(document, 0);
  CAgg params;
  PDSquareSetUpNewParams(page, {480, 100}, {600, 20}, params);
  // The crop box ends at 500 on the right and at 60 below, so the drag to (600, 20) is cut to
  // those edges. The page's turn of 90 goes into the parameters.
  EXPECT_EQ(params[rect_K].toCFPRect(), (CFPRect{.bottom = 60, .left = 480, .right = 500, .top = 100}));
  EXPECT_EQ(params[rotate_K].toHSInt32(), 90);
  // This drag lies wholly outside the crop box, which begins at (50, 60), so no square comes of
  // it.
  EXPECT_FALSE(guarded([&] { PDSquareSetUpNewParams(page, {0, 0}, {40, 40}, params); }));

  CLayout ghost;
  PDSquareDoLayout(page, {480, 100}, {600, 20}, ghost);
  // The preview is cut to the same rectangle and is half a point larger on each side, the outer
  // half of a 1 point line.
  EXPECT_EQ(ghost.getBBox(), box(479.5, 59.5, 500.5, 100.5));
}
