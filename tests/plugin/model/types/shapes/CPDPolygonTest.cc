// The shapes that are kept as points: Polygon, PolyLine, Ink and Line.
#include "plugin/core/HostExceptions.h"
#include "plugin/model/WithinReach.h"
#include "plugin/model/types/shapes/CPDPolyLine.h"
#include "plugin/model/types/shapes/CPDPolygon.h"
#include "tests/support/DrawnComments.h"

namespace {

class CPDPolygonTest : public WithPlugin {};

// Answers the points of a shape; for ink, those of its first stroke.
CFPPoints pointsOf(CPDAnnot* annot) {
  // Ink keeps a list of strokes and Line its two ends under points_K; the other two use
  // vertices_K. Comparing the first stroke is enough to see whether ink moved.
  if (annot->getSubtype() == Ink_K) return toPoints(annot->getParam(gestures_K)[0]);
  return toPoints(annot->getParam(annot->getSubtype() == Line_K ? points_K : vertices_K));
}

}  // namespace

TEST_F(CPDPolygonTest, theRectangleFollowsThePointsAndThePointsTheRectangle) {
  for (const std::string entries :
       {"/Polygon /Vertices [100 100 200 100 200 150]",
        "/PolyLine /Vertices [100 100 200 100 200 150 7]",  // a number too many
        "/Line /L [100 100 200 150]", "/Ink /InkList [[100 100 200 100 200 150 7] [150 120]]"}) {
    SCOPED_TRACE(entries);
    // The Rect given here is unrelated to the points, so the first drawing has to work it out from
    // them.
    const ShownComments document{{"/C [1 0 0] /BS << /W 2 >> /Rect [0 0 9 9] /Subtype " + entries}};
    CPDAnnot* const annot = document.comment(0, 0);
    annot->generateAppearance(true);
    const CFPRect drawn = annot->getParam(rect_K).toCFPRect();
    const CFPPoints points = pointsOf(annot);
    // Each side has to lie at least 1.9 beyond the points, which is more than half of the 2 point
    // line.
    EXPECT_TRUE(CFPRect(drawn).inset(1.9, 1.9).contains(CFPRect{100, 100, 200, 150}));

    CFPPoints moved = points;
    offsetPoints(moved, 10, 20);
    // Only the rectangle is set; the points have to follow by the same offset, and undo must bring
    // them back exactly.
    annot->setParam(rect_K, CFPRect(drawn).offset(10, 20), kUserEdit);
    EXPECT_EQ(pointsOf(annot), moved);
    document.history().undo();
    EXPECT_EQ(pointsOf(annot), points);

    CFPRect higher = drawn;
    higher.bottom -= drawn.height();  // the top left corner stays
    annot->setParam(rect_K, higher, kUserEdit);
    // Twice the height with the top fixed doubles each point's distance from the top. With a top
    // of 152, the first point at 100 would go to 152 - 2 * 52 = 48. The width is the same, so its
    // horizontal place stays at 100.
    EXPECT_NEAR(pointsOf(annot)[0].v, drawn.top - 2 * (drawn.top - 100), 0.001);
    EXPECT_NEAR(pointsOf(annot)[0].h, 100, 0.001);
    document.history().undo();
    EXPECT_EQ(pointsOf(annot), points);
    EXPECT_EQ(annot->getParam(rect_K).toCFPRect(), drawn);
  }
}

TEST_F(CPDPolygonTest, brokenPointsLeaveTheAnnotationWhereItIs) {
  // Covers missing lists, too few numbers, entries that are no numbers and values of the wrong
  // type. None of them leaves a point pair that can be drawn.
  for (const std::string entries :
       {"/Polygon", "/Polygon /Vertices [5]", "/PolyLine /Vertices [100 100]", "/PolyLine /Vertices [(a) 1 2 3]",
        "/Ink /InkList 7", "/Ink /InkList [[] 7 [(a)]]", "/Line /L [1 2 3]"}) {
    SCOPED_TRACE(entries);
    const ShownComments document{{"/C [1 0 0] /Rect [100 100 200 180] /Subtype " + entries}};
    CPDAnnot* const annot = document.comment(0, 0);
    annot->generateAppearance(true);
    EXPECT_EQ(numbersOf(annot, Rect_K), "100 100 200 180");
    // The point is the middle of Rect, 40 and 50 from its edges. An answer above 100 therefore
    // shows that the distance is not measured to Rect in place of the missing outline.
    EXPECT_GT(HavrSupport::fixedToDouble(annot->hitTest(fixedPoint(150, 140))), 100);
  }
}

TEST_F(CPDPolygonTest, anArrowPointsAlongItsLineAlsoWhenPointsAreRepeated) {
  // In the second shape the last step has no length and so no direction. The arrow must take it
  // from the last two points that differ; a head turned another way would give a different Rect.
  const ShownComments document{
      {"/C [0] /LE [/None /ClosedArrow] /Subtype /PolyLine /Vertices [100 100 100 200]",
       "/C [0] /LE [/None /ClosedArrow] /Subtype /PolyLine /Vertices [100 100 100 200 100 200]"}};
  for (int i = 0; i < 2; ++i) document.comment(0, i)->generateAppearance(true);
  EXPECT_EQ(numbersOf(document.comment(0, 1), Rect_K), numbersOf(document.comment(0, 0), Rect_K));
}

TEST_F(CPDPolygonTest, anAreaIsClosedWhetherItsListIsOrNot) {
  for (const std::string border : {"", "/BE << /S /C /I 1 >>", "/BE << /S /C /I 1 >> /BS << /W 0 >>"}) {
    const ShownComments document{
        {"/C [1 0 0] /IC [0 0 1] /Subtype /Polygon /Vertices [100 100 200 100 200 200 100 200] " + border}};
    CPDAnnot* const annot = document.comment(0, 0);
    annot->generateAppearance(true);
    SCOPED_TRACE(border);
    EXPECT_EQ(colorAt(document, 0, 150, 150), 0x0000FFu);
    const CFPRect rect = annot->getParam(rect_K).toCFPRect();
    // The list stops at (100, 200), so the side along x = 100 is the one the shape has to add. If
    // it lacked its line or bumps, the left margin would differ from the right one.
    EXPECT_NEAR(100 - rect.left, rect.right - 200, 0.1) << "the last side is drawn like the others";
    EXPECT_EQ(annot->hitTest(fixedPoint(150, 150)), 0);
    EXPECT_GT(annot->hitTest(fixedPoint(150, 250)), 0);
  }
}

TEST_F(CPDPolygonTest, whatIsDrawnIsHit) {
  const std::string wide = "/C [1 0 0] /BS << /W 8 >> /Subtype ";
  const struct {
    std::string entries;
    CFPPoint on, off;
  } cases[] = {
      // The middle of a star, where the outline runs round twice.
      {"/IC [1 0 0] /Subtype /Polygon /Vertices [100 100 150 240 200 100 70 190 230 190]", {150, 160}, {150, 110}},
      // A pointed corner would be a spike, cut off at the box.
      {wide + "/Polygon /Vertices [100 100 200 120 100 140]", {202, 120}, {206, 120}},
      {wide + "/PolyLine /Vertices [100 100 200 120 100 140]", {202, 120}, {206, 120}},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.entries);
    const ShownComments document{{one.entries}};
    CPDAnnot* const annot = document.comment(0, 0);
    annot->generateAppearance(true);
    EXPECT_EQ(colorAt(document, 0, one.on.h, one.on.v), 0xFF0000u);
    EXPECT_EQ(annot->hitTest(one.on.toFixedPoint()), 0);
    // Only the colour is checked here, since hitTest may answer a small distance for a point close
    // to the line.
    EXPECT_EQ(colorAt(document, 0, one.off.h, one.off.v), 0xFFFFFFu);
  }
}

TEST_F(CPDPolygonTest, cornersAreDraggedOnTurnedPages) {
  const ShownComments document{{"page /Rotate 270 /CropBox [50 50 500 500]"}};
  const HVPageView pageView = HavrView::pageViewOf(document.shown());
  const CFPPoints triangle{{100, 100}, {200, 100}, {200, 150}};
  CAgg params = CAgg::HSAtomMap{{type_K, Polygon_K}, {page_K, 0}};
  PDPolygonSetUpNewParams(PolygonCloud_K, params, CSmartPDPage(document, 0), triangle);
  CPDAnnot* const polygon = gCPDAnnotFactory->newAnnot(document, params, kNoTrace);
  PDPolygonDoVertexMove(*polygon, pageView, {100, 100}, {90, 80});
  // The outline is closed by repeating its first point, so moving that corner has to change both
  // ends of the list. The points stay in page coordinates although the page is turned.
  EXPECT_EQ(pointsOf(polygon), (CFPPoints{{90, 80}, {200, 100}, {200, 150}, {90, 80}}));
  // The annotation takes over the page's turn, which PDPolygonSetUpNewParams read from it.
  EXPECT_EQ(polygon->getParam(rotate_K), CAgg(270));
}

// Files from strangers: run with the sanitizers, this finds overflows and endless loops. What would reach further out
// than fixed-point numbers do is not drawn.
TEST_F(CPDPolygonTest, nonsenseIsDrawnWithoutHarm) {
  // Combined with each border below this makes 32 annotations: huge, flat, empty or repeated
  // points, with negative, enormous and tiny measures.
  const char* const shapes[] = {
      "/Square /Rect [-99999 -99999 99999 99999]",
      "/Circle /Rect [5 5 5 5]",
      "/Circle /Rect [-99999 0 99999 0.001]",
      "/Polygon /Vertices [-99999 -99999 99999 99999 -99999 99999 5 5 5 5]",
      "/PolyLine /Vertices [1e30 -1e30 0 0 0 0] /LE [/Circle /OpenArrow]",
      "/Ink /InkList [[-99999 -99999 99999 99999 -99999 99999] [1 1 1 1]]",
      "/Line /L [-99999 -99999 99999 99999] /LL -99999 /LLE 99999 /LLO 99999 /LE [/OpenArrow /OpenArrow]",
      "/Line /L [5 5 5 5] /LL 9 /Cap true /Contents (x) /CO [99999 -99999] /LE [/OpenArrow /OpenArrow]",
  };
  const char* const borders[] = {
      "/BS << /W -99999 >>",
      "/BS << /W 99999 /S /D /D [0 0 -5] >> /BE << /S /C /I 99999 >>",
      "/BS << /W 0 >> /BE << /S /C /I 0.0001 >> /CA 0.5",
      "/BS << /W 0.001 >> /BE << /S /C /I -1 >> /CA -7",
  };
  int drawn = 0;
  for (const std::string shape : shapes)
    for (const std::string border : borders) {
      SCOPED_TRACE(shape + border);
      const ShownComments document{{"/C [1 0 0] /IC [0 0 1] " + border + " /Subtype " + shape}};
      CPDAnnot* const annot = document.comment(0, 0);
      annot->generateAppearance(true);
      const bool isDrawn = bool(annot->getFace(N_K));
      drawn += isDrawn;
      // Having no face is a valid outcome; a face that was drawn has to be within reach.
      EXPECT_TRUE(!isDrawn || IsWithinReach(annot->getAnnot()));
      // The far corner of the fixed-point range, where a difference of coordinates overflows most
      // easily.
      annot->hitTest(fixedPoint(-32768, 32767));
      // The empty rectangle asks for scaling to no size at all. A refusal by exception is
      // accepted, so guarded keeps it from ending the test.
      for (const CFPRect& rect : {CFPRect{0, 0, 0, 0}, CFPRect{10, 10, 90, 90}})
        guarded([&] { annot->setParam(rect_K, rect, kNoTrace); });
      CLayout ghost;
      annot->doInMovementLayout(ghost, 1e9, -1e9, 1);
    }
  // Without this the test would also pass if every shape were refused.
  EXPECT_GT(drawn, 4);
}
