// How box and line of a callout find together, and what the tools do with them.
#include "plugin/model/MoveComment.h"
#include "plugin/model/types/freetext/CPDFreeTextTools.h"
#include "tests/support/DrawnComments.h"

namespace {

class CPDFreeTextCalloutTest : public WithPlugin {};

constexpr CFPRect kBox{100, 100, 200, 150};  // bottom, left, right, top

// Four significant digits are enough to tell places apart and hide small rounding errors.
std::string textOf(const CFPPoint& point) {
  char text[64];
  std::snprintf(text, sizeof text, "%.4g %.4g", point.h, point.v);
  return text;
}
std::string textOf(const CalloutLine& line) {
  return textOf(line.start) + ", " + textOf(line.knee) + ", " + textOf(line.end);
}
// Reads start, knee and end as the callout code understands them, not as the raw CL array has
// them.
std::string calloutOf(const CPDAnnot* annot) { return textOf(PDFreeTextCalloutGetParams(*annot).line); }

std::string callout(const std::string& line, const std::string& rect = "[100 100 200 150]") {
  return "/Subtype /FreeText /IT /FreeTextCallout /Contents (a) /Rect " + rect + " /CL " + line;
}

}  // namespace

TEST_F(CPDFreeTextCalloutTest, theLineFindsAWayRoundTheBox) {
  // The line ends at the middle of the side that faces the start, with its knee 12 units before
  // it: from the left, 100 - 12 = 88. A start inside the box has no good side. The call then
  // returns false but still leaves a line, by way of the right side.
  const struct {
    CFPPoint start;
    const char* line;
    bool isGood = true;
  } cases[] = {
      {{50, 125}, "50 125, 88 125, 100 125"},           {{250, 125}, "250 125, 212 125, 200 125"},
      {{150, 300}, "150 300, 150 162, 150 150"},        {{150, 20}, "150 20, 150 88, 150 100"},
      {{150, 125}, "150 125, 212 125, 200 125", false},
  };
  for (const auto& one : cases) {
    CalloutLine line{one.start, {}, {}};
    EXPECT_EQ(calculateCalloutLineForTextBox(line, kBox, true), one.isGood);
    EXPECT_EQ(textOf(line), one.line);
    EXPECT_EQ(isCalloutLineWellBehaved(line, kBox), one.isGood);
  }
  // A box that grows keeps its line as long as it can.
  CalloutLine line{{50, 125}, {88, 125}, {100, 125}};
  // The left side now spans 110 to 160 and still holds the end at 125, so nothing changes. In the
  // next call it spans 130 to 160, and knee and end go to its middle, 145.
  EXPECT_TRUE(calculateCalloutLineForTextBox(line, CFPRect{110, 100, 200, 160}, false));
  EXPECT_EQ(textOf(line), "50 125, 88 125, 100 125");
  EXPECT_TRUE(calculateCalloutLineForTextBox(line, CFPRect{130, 100, 200, 160}, false));
  EXPECT_EQ(textOf(line), "50 125, 88 145, 100 145");
}

TEST_F(CPDFreeTextCalloutTest, aNewOneLiesOnItsPageAndLeavesItsTargetFree) {
  for (const int rotation : {0, 90, 180, 270}) {
    const ShownComments document{{"page /CropBox [50 50 500 500] /Rotate " + std::to_string(rotation)}};
    const CSmartPDPage page(document, 0);
    // The target is (100, 100), and these are the wished middles of the box. Around (490, 490) a
    // box 108 wide would reach 544, beyond the crop box's edge at 500, and around (101, 101) it
    // would cover the target. Both have to give way.
    for (const CFPPoint& middle : {CFPPoint{300, 300}, {490, 490}, {60, 60}, {101, 101}, {250, 100}}) {
      SCOPED_TRACE(std::to_string(rotation) + ": " + textOf(middle));
      CAgg params;
      PDFreeTextCalloutSetUpNewParams(page, {100, 100}, middle, params);
      params[type_K] = FreeText_K;
      params[intent_K] = FreeTextCallout_K;
      params[page_K] = 0;
      const CPDAnnot* const annot = gCPDAnnotFactory->newAnnot(document, params, kNoTrace);
      const auto [line, box, turned] = PDFreeTextCalloutGetParams(*annot);
      EXPECT_EQ(turned, rotation);
      // The width of 108 is meant as the reader sees it, so on pages turned sideways it is the
      // height in user space.
      EXPECT_NEAR(rotation % 180 == 0 ? box.width() : box.height(), 108, 0.001);
      EXPECT_TRUE((CFPRect{50, 50, 500, 500}.contains(box)));
      EXPECT_FALSE(box.contains(line.start));
      EXPECT_TRUE(isCalloutLineWellBehaved(line, box)) << textOf(line);
    }
  }
}

TEST_F(CPDFreeTextCalloutTest, theLineGoesWithABoxThatIsMoved) {
  const ShownComments document{{callout("[50 125 88 125 100 125]")}};
  CPDAnnot* const annot = document.comment(0, 0);
  // A rectangle of the same size counts as a move: knee and end shift by (10, -5), while the start
  // stays on what it points at.
  annot->setParam(rect_K, CFPRect(kBox).offset(10, -5), kUserEdit);
  EXPECT_EQ(calloutOf(annot), "50 125, 98 120, 110 120");
  document.history().undo();
  EXPECT_EQ(calloutOf(annot), "50 125, 88 125, 100 125");
  // One unit wider is a change of size and no move. The left side is where it was, so the line
  // stays whole.
  annot->setParam(rect_K, CFPRect{100, 100, 201, 150}, kUserEdit);
  EXPECT_EQ(calloutOf(annot), "50 125, 88 125, 100 125");
}

TEST_F(CPDFreeTextCalloutTest, itsHandlesAreDragged) {
  // The start goes anywhere. The knee follows the pointer in one direction, so 88 becomes 70 and
  // the height stays 125. A drag from within the box takes box, knee and end along, and a place
  // away from all handles does nothing.
  const struct {
    CFPPoint from, to;
    const char* line;
  } cases[] = {
      {{50, 125}, {40, 300}, "40 300, 88 125, 100 125"},
      {{88, 125}, {70, 300}, "50 125, 70 125, 100 125"},  // stays at a right angle to the side
      {{150, 125}, {170, 125}, "50 125, 108 125, 120 125"},
      {{1, 1}, {2, 2}, "50 125, 88 125, 100 125"},
  };
  for (const auto& one : cases) {
    // Other programs write knee and end the other way round.
    for (const char* line : {"[50 125 88 125 100 125]", "[50 125 100 125 88 125]"}) {
      const ShownComments document{{callout(line)}};
      CPDAnnot* const annot = document.comment(0, 0);
      // The side must be found whichever of the two points is written last.
      EXPECT_EQ(PDFreeTextCalloutGetAttachmentType(*annot), PDFreeTextCalloutLineAttachmentType::kLeft);
      PDFreeTextCalloutDoVertexMove(*annot, one.from, one.to);
      EXPECT_EQ(calloutOf(annot), one.line);
    }
  }
}

TEST_F(CPDFreeTextCalloutTest, oneStepTakesItToAnotherPageAndBack) {
  // The page is 130 by 130 and the box 100 by 50, so box and line hardly fit together.
  const std::string small = "page /MediaBox [0 0 130 130] /Rotate 90";
  // The second ends on no side of the box, and there is no room beside it.
  for (const char* line : {"[50 125 88 125 100 125]", "[50 125 70 300 88 140]"}) {
    SCOPED_TRACE(line);
    const ShownComments document{{callout(line)}, {small}};
    CPDAnnot* const annot = document.comment(0, 0);
    const std::string before = calloutOf(annot);
    // The start of the line is the point held, so it has to land exactly on (60, 95), whatever
    // becomes of the rest.
    MoveComment(*annot, 1, {50, 125}, {60, 95});
    EXPECT_EQ(annot->getPage(), 1);
    EXPECT_EQ(annot->getParam(rotate_K), CAgg(90));
    EXPECT_EQ(PDFreeTextCalloutGetParams(*annot).line.start, (CFPPoint{60, 95}));
    document.history().undo();
    EXPECT_EQ(annot->getPage(), 0);
    EXPECT_EQ(annot->getParam(rotate_K), CAgg(0));
    EXPECT_EQ(calloutOf(annot), before);
    EXPECT_EQ(annot->getParam(rect_K).toCFPRect(), kBox);
    // Page, angle, line and box came back with one undo, and no part of the move is left behind as
    // a step of its own.
    EXPECT_FALSE(document.history().canUndo());
  }
  // Three numbers make no line. The box must still move as that of any other comment.
  const ShownComments document{{callout("[1 2 3]")}};
  MoveComment(*document.comment(0, 0), 0, {}, {10, 0});
  EXPECT_EQ(document.comment(0, 0)->getParam(rect_K).toCFPRect(), CFPRect(kBox).offset(10, 0));
}

TEST_F(CPDFreeTextCalloutTest, theTypewriterBeginsOnTheBaseline) {
  for (const int rotation : {0, 90, 180, 270}) {
    const ShownComments document{{"page /Rotate " + std::to_string(rotation)}};
    CAgg params;
    PDFreeTextCTTSetUpNewParams(CSmartPDPage(document, 0), {100, 700}, params);
    // Shifts the clicked point to the origin and turns the box back, so the checks can be the same
    // for all rotations. The remainder makes 360 into 0 for the unturned page.
    const CFPRect seen = params[rect_K].toCFPRect().offset(-100, -700).rotate((360 - rotation) % 360);
    EXPECT_NEAR(seen.left, 0, 0.001);
    // The click is on the baseline: the box begins there at the left, reaches a little below it
    // for descending letters and more than twice as far above.
    EXPECT_LT(seen.bottom, -1);
    EXPECT_GT(seen.top, -2 * seen.bottom);
    EXPECT_GT(seen.right, 9);
  }
}
