/*
 * Checks that lines are drawn, hit and dragged by the same geometry. Most tests write a line as
 * PDF entries, have its appearance generated and then compare sampled colours, the distance from
 * hitTest and the handles from PDLineGetKeyPoints. Others move a line or one of its handles with
 * MoveComment and PDLineDoVertexMove and read the points back. Leaders, caption offsets and
 * endings are measured relative to the direction of the line, which is why several cases run it
 * backwards or upwards.
 */
#include "plugin/model/MoveComment.h"
#include "plugin/model/types/lines/CPDLine.h"
#include "plugin/model/types/lines/CPDLineTools.h"
#include "tests/support/DrawnComments.h"

namespace {

class CPDLineTest : public WithPlugin {};

constexpr uint32_t kWhite = 0xFFFFFF, kRed = 0xFF0000;

CFPPoints lineOf(CPDAnnot* annot) { return toPoints(annot->getParam(points_K)); }
// hitTest answers a fixed-point distance; 0 means that the point lies on the line, its leaders,
// endings or caption.
double distanceTo(CPDAnnot* annot, double h, double v) {
  return HavrSupport::fixedToDouble(annot->hitTest(fixedPoint(h, v)));
}

}  // namespace

TEST_F(CPDLineTest, whatIsDrawnIsHit) {
  const struct {
    const char* entries;
    CFPPoint on, off;
  } cases[] = {
      {"/L [100 100 200 100]", {150, 101}, {150, 110}},
      {"/L [100 100 200 100] /LL 20 /LLE 5 /LLO 5", {150, 125}, {150, 100}},
      {"/L [100 100 200 100] /LL 20 /LLE 5 /LLO 5", {100, 128}, {106, 112}},
      {"/L [100 100 200 100] /LL -20 /LLE 5 /LLO 5", {150, 75}, {150, 100}},
      {"/L [100 100 200 100] /LLO 10", {150, 110}, {150, 90}},
      {"/L [100 100 200 100] /LE [/None /ClosedArrow] /IC [1 0 0]", {190, 100}, {203, 100}},
      {"/L [100 100 200 100] /LE [7]", {101, 100}, {96, 100}},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.entries);
    const ShownComments document{{std::string("/Subtype /Line /C [1 0 0] /BS << /W 4 >> ") + one.entries}};
    CPDAnnot* const annot = document.comment(0, 0);
    annot->generateAppearance(true);
    EXPECT_EQ(colorAt(document, 0, one.on.h, one.on.v), kRed);
    EXPECT_EQ(distanceTo(annot, one.on.h, one.on.v), 0);
    EXPECT_EQ(colorAt(document, 0, one.off.h, one.off.v), kWhite);
    EXPECT_GT(distanceTo(annot, one.off.h, one.off.v), 0);
  }
}

TEST_F(CPDLineTest, theEndingsOfADashedLineAreSolid) {
  const ShownComments document{
      {"/Subtype /Line /C [1 0 0] /BS << /W 4 /S /D /D [4 12] >> /L [100 100 200 100] /LE [/None /Butt]"}};
  document.comment(0, 0)->generateAppearance(true);
  // This point lies beyond the end of the line at 200, on the outer half of the /Butt ending, so
  // the ending has to colour it without a gap from the dashes.
  EXPECT_EQ(colorAt(document, 0, 201, 100), kRed);
}

TEST_F(CPDLineTest, theCaptionIsWhereItsHandleIs) {
  const std::string line = "/Subtype /Line /C [1 0 0] /IT /LineDimension /Cap true /Contents (XXXXXXXX) ";
  // /CO is measured along the line and then to its left. The line from 300 to 100 with [10 0] has
  // its caption at 200 - 10 = 190, and the line that runs upwards with [0 30] has it at 100 - 30 =
  // 70. A caption shifted off the line leaves the line unbroken.
  const struct {
    std::string entries;
    CFPPoint middle;  // of the text, as far as the size of the font does not matter
    bool breaksLine;
  } cases[] = {
      {"/L [100 100 300 100] /BS << /W 2 >>", {200, 100}, true},
      {"/L [300 100 100 100] /CO [10 0] /BS << /W 2 >>", {190, 100}, true},
      {"/L [100 100 300 100] /CO [10 30] /BS << /W 2 >>", {210, 130}, false},
      {"/L [100 100 100 300] /CO [0 30] /BS << /W 2 >>", {70, 200}, false},
      {"/L [100 100 300 100] /BS << /W 7 >> /CO [0 30]", {200, 130}, false},  // too wide to lie in the line
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.entries);
    const ShownComments document{{line + one.entries}};
    CPDAnnot* const annot = document.comment(0, 0);
    annot->generateAppearance(true);
    const LineHandles handles = PDLineGetKeyPoints(*annot);
    ASSERT_TRUE(handles.caption);
    EXPECT_TRUE(handles.getCaptionHandle().isNear(one.middle, 0.01));
    EXPECT_EQ(distanceTo(annot, one.middle.h, one.middle.v), 0);
    const LineKeyPoints& points = handles.points;
    const uint32_t inLine =
        colorAt(document, 0, (points.start.h + points.end.h) / 2, (points.start.v + points.end.v) / 2);
    // The middle counts as line while red clearly outweighs blue, which allows for blended pixels.
    // In a gap the sample shows paper or text instead.
    const bool isReddish = inLine >> 16 > 0xC0 && (inLine & 0xFF) < 0xC0;
    EXPECT_EQ(isReddish, !one.breaksLine) << std::hex << inLine;

    const HVPageView pageView = HavrView::pageViewOf(document.shown());
    const CFPPoint from = handles.getCaptionHandle(), to = CFPPoint(from).offset(12, 40);
    // Moving the handle by (12, 40) has to turn into an offset that fits the direction of the
    // line, so that the handle ends up exactly where it was dropped.
    PDLineDoVertexMove(*annot, pageView, from, to);
    EXPECT_TRUE(PDLineGetKeyPoints(*annot).getCaptionHandle().isNear(to, 0.01));
  }
}

TEST_F(CPDLineTest, aTextOnTopIsReadFromBelowWhicheverWayTheLineRuns) {
  const std::string line = "/Subtype /Line /Cap true /Contents (XX) /CP /Top /L ";
  const ShownComments document{
      {line + "[100 100 300 100]", line + "[300 100 100 100]", line + "[300 100 100 100] /LL 20"}};
  // The first two lines are the same but for their direction, and both captions must be above. The
  // third runs to the left with /LL 20, which puts the line below its points, at 80, so its
  // caption belongs underneath.
  const auto middleOf = [&](int index) { return PDLineGetKeyPoints(*document.comment(0, index)).getCaptionHandle(); };
  EXPECT_GT(middleOf(0).v, 104);
  EXPECT_TRUE(middleOf(1).isNear(middleOf(0), 0.01));
  EXPECT_LT(middleOf(2).v, 76) << "away from the leaders";
}

TEST_F(CPDLineTest, aCaptionShowsTheNewContents) {
  const ShownComments document{{"/Subtype /Line /L [100 100 300 100] /C [1 0 0] /Cap true /Contents (1 m)"}};
  CPDAnnot* const annot = document.comment(0, 0);
  annot->generateAppearance(true);
  const MoxObj before = annot->getFace(N_K);
  annot->setParam(contents_K, "2 m", kUserEdit);
  // The caption is part of the picture, so new contents need a new face and not just a changed
  // entry.
  EXPECT_NE(annot->getFace(N_K), before);
  EXPECT_TRUE(annot->suppressPopup());
}

TEST_F(CPDLineTest, aMovedLineStaysStraightAndADraggedEndStaysOnThePage) {
  const ShownComments document{{"page /CropBox [50 50 400 400] /Rotate 90", "/Subtype /Line /L [100 100 300 100]"}};
  CPDAnnot* const annot = document.comment(0, 0);
  const HVPageView pageView = HavrView::pageViewOf(document.shown());
  // A move shifts both points alike, even to a height of 20 below the visible page that begins at
  // 50. Clipping them one by one would tilt or shorten the line.
  MoveComment(*annot, 0, {}, {150, -80});
  EXPECT_EQ(lineOf(annot), (CFPPoints{{250, 20}, {450, 20}}));
  PDLineDoVertexMove(*annot, pageView, {450, 20}, {300, 70});
  EXPECT_EQ(lineOf(annot), (CFPPoints{{250, 20}, {300, 70}})) << "the end that lies outside stays there";
  document.history().undo();
  document.history().undo();
  EXPECT_EQ(lineOf(annot), (CFPPoints{{100, 100}, {300, 100}}));

  // Only the dragged end is held on the page: 500 is cut to the right edge at 400, while 120 is
  // kept.
  PDLineDoVertexMove(*annot, pageView, {300, 100}, {500, 120});
  EXPECT_EQ(lineOf(annot), (CFPPoints{{100, 100}, {400, 120}}));
  annot->setParam(leaderLength_K, 10.0, kNoTrace);
  annot->setParam(points_K, toAgg(CFPPoints{{100, 100}, {300, 100}}), kNoTrace);
  // With a leader of 10 the line is drawn at 110, so its end is picked up there. Dropped at 88 it
  // is 12 below the points, which gives -12; the sideways part of the drag does not count.
  PDLineDoVertexMove(*annot, pageView, {100, 110}, {150, 88});
  EXPECT_EQ(annot->getParam(leaderLength_K), CAgg(-12.0)) << "on the other side now";

  CAgg params;
  PDLineSetUpNewParams(CSmartPDPage(document, 0), {100, 200}, {500, 80}, params);
  EXPECT_EQ(toPoints(params[points_K]), (CFPPoints{{100, 200}, {400, 80}}));
  // A new line may not start at (10, 10), outside the visible page, so the call fails instead of
  // moving the start. An end outside is merely cut off, as above.
  EXPECT_FALSE(guarded([&] { PDLineSetUpNewParams(CSmartPDPage(document, 0), {10, 10}, {100, 100}, params); }));
}

TEST_F(CPDLineTest, aLineWithoutPointsBeginsAnewInItsRectangle) {
  const ShownComments document{{"/Subtype /Line /L [7] /LE [/OpenArrow /Slash] /Rect [0 0 9 9]"}};
  CPDAnnot* const annot = document.comment(0, 0);
  annot->setParam(rect_K, CFPRect{100, 100, 200, 150}, kUserEdit);
  // The one number in /L makes no point, so the line is laid from upper left to lower right, 5
  // inside the new rectangle. The endings of the unusable line are not carried over.
  EXPECT_EQ(lineOf(annot), (CFPPoints{{105, 145}, {195, 105}}));
  EXPECT_EQ(annot->getParam(arrowBegin_K), CAgg(HSAtom(None_K)));
}

TEST_F(CPDLineTest, aNewLineNeedsTwoPoints) {
  const ShownComments document{{"page"}};
  const struct {
    CFPPoints given, line;
  } cases[] = {
      {{}, {{0, 0}, {100, 100}}}, {{{7, 7}}, {{0, 0}, {100, 100}}}, {{{10, 10}, {10, 10}}, {{10, 10}, {10, 10}}}};
  for (const auto& one : cases) {
    CAgg params;
    params[type_K] = HSAtom(Line_K);
    params[page_K] = 0;
    params[intent_K] = HSAtom(LineDimension_K);  // leaders and caption of a line without length
    params[contents_K] = "0 m";
    if (!one.given.empty()) params[points_K] = toAgg(one.given);
    EXPECT_EQ(lineOf(gCPDAnnotFactory->newAnnot(document, params, kNoTrace)), one.line);
  }
}

TEST_F(CPDLineTest, aLeaderStandsWhereItsArrowEnds) {
  const ShownComments document{
      {"/Subtype /Line /C [1 0 0] /BS << /W 6 >> /L [100 100 200 100] /LL 60 /LE [/None /OpenArrow]"}};
  // /LL 60 puts the line at 160, so the samples at 110 hit just the leaders. The arrow with a
  // width of 6 is drawn back from 200 to 194 and its leader goes with it, while the end without an
  // arrow keeps its leader at 100.
  document.comment(0, 0)->generateAppearance(true);
  EXPECT_EQ(colorAt(document, 0, 100, 110), kRed);
  EXPECT_EQ(colorAt(document, 0, 194, 110), kRed);
  EXPECT_EQ(colorAt(document, 0, 200, 110), kWhite);
}
