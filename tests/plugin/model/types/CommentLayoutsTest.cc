/*
 * Calls the layout functions for lines, polylines and polygons directly and looks at the form and
 * bounds they hand back. One part checks on which side of its anchor a measure label stands on
 * turned pages, the other what comes of clouds, arrows and missing arguments. Points and bounds
 * are fixed-point numbers in user space.
 */
#include "plugin/core/HostStream.h"
#include "plugin/model/types/CommentLayouts.h"
#include "tests/support/DrawnComments.h"

namespace {

class CommentLayoutsTest : public WithPlugin {};

constexpr HSFixedPoint kPoints[] = {{200 * kFixedOne, 300 * kFixedOne}, {300 * kFixedOne, 300 * kFixedOne}};

}  // namespace

TEST_F(CommentLayoutsTest, theMeasureStandsToTheLowerRightOnTurnedPagesToo) {
  const CHSText measure("12.75 cm");
  // On a page turned by 90, right on the screen is up in user space and down is right. The lower
  // right therefore lies at larger values both ways, and the text runs upwards, which makes its
  // box higher than wide.
  const struct {
    const char* page;
    bool isRight, isAbove, isUpright;  // in user space
  } cases[] = {{"page", true, false, true},
               {"page /Rotate 90", true, true, false},
               {"page /Rotate 180", false, true, true},
               {"page /Rotate 270", false, false, false}};
  for (const bool snaps : {false, true})
    for (const auto& one : cases) {
      SCOPED_TRACE(one.page);
      const ShownComments document{{one.page}};
      CommentLineProperties properties;
      properties.moxDoc = PDModel::objectStore(document);
      properties.measureText = measure.get();
      properties.labelAnchor = kPoints[0];
      // With a snap point at the anchor the bounds must take in that point; without one the label
      // stands clear of it.
      if (snaps) properties.snapPoint = &kPoints[0];
      MoxObj form;
      HSFixedRect bounds;
      // No points at all are allowed here, as the label alone gives something to draw.
      CommentDoPolyLineLayout(HavrView::pageViewOf(document.shown()), nullptr, 0, &properties, &form, &bounds);
      ASSERT_TRUE(form);
      const CFPRect box = CFPRect::fromFixed(bounds);
      EXPECT_EQ(box.center().h > 200, one.isRight);
      EXPECT_EQ(box.center().v > 300, one.isAbove);
      EXPECT_EQ(box.width() > box.height(), one.isUpright);
      EXPECT_EQ(box.contains(CFPPoint{200, 300}), snaps);
    }
}

TEST_F(CommentLayoutsTest, shapesAreDrawnAndMissingArgumentsAreNot) {
  const ShownComments document{{"page"}};
  const HVPageView pageView = HavrView::pageViewOf(document.shown());
  CommentLineProperties properties;
  properties.intent = PolygonCloud_K;
  properties.moxDoc = PDModel::objectStore(document);
  properties.layOutShape = true;
  MoxObj form;
  HSFixedRect bounds;
  CommentDoPolygonLayout(pageView, kPoints, 2, &properties, &form, &bounds);
  EXPECT_TRUE(form);
  // Both points lie at a height of 300, so a top above 308 can come only from the bumps of the
  // cloud.
  EXPECT_GT(bounds.top, 308 * kFixedOne) << "no bumps";
  properties.intent = LineArrow_K;
  CommentDoLineLayout(pageView, &kPoints[0], &kPoints[1], &properties, &form, nullptr);
  EXPECT_TRUE(form);

  const auto drawn = [&] { return HostStream(Mox::openStream(form, kMoxStreamDecoded)).readToEnd(); };
  // A missing point still gives a form, but an empty one. Missing properties, further down, give
  // no form at all.
  CommentDoLineLayout(pageView, &kPoints[0], nullptr, &properties, &form, &bounds);
  EXPECT_EQ(drawn(), "");
  CommentDoPolyLineLayout(pageView, nullptr, 5, &properties, &form, &bounds);
  EXPECT_EQ(drawn(), "");
  CommentDoPolygonLayout(pageView, kPoints, 2, nullptr, &form, &bounds);
  EXPECT_FALSE(form);
  // Without a page view and without places for the results, the call just has to return.
  CommentDoPolygonLayout({}, kPoints, 2, &properties, nullptr, nullptr);
}
