/*
 * Registers a handler that overrides little and checks what its base class supplies for a subtype
 * of its own: the drawing of the appearance stream, a cursor for each part of the rectangle, and
 * the name in the record's info. The click is made to raise an error, which must come out as a
 * single alert before the record is asked for its info.
 */
#include "host/api/viewer/CommentsOnPage.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/interaction/handlers/CHVAnnotHandler.h"
#include "resources/strings/comments-on-page.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/ShownComments.h"
#include "tests/support/WindowDriver.h"

namespace {

// It keeps every default but the click, which fails.
class PlainHandler : public CHVAnnotHandler {
 public:
  PlainHandler() { registerHandler(); }
  HSAtom handlesSubtype() const override { return Core::atomFromText("Plain"); }
  StrIDS getUINameID() const override { return IDS_GROUP_UINAME; }
  bool deleteAnnot(HVPageView, PDAnnot) override { return false; }
  bool doClickEx(PDAnnot, HVPageView, const HVClickParams&) override { raiseHostError(kErrorBadParameter); }
};

using CHVAnnotHandlerTest = WindowDriver;

}  // namespace

TEST_F(CHVAnnotHandlerTest, aPlainHandlerDrawsSetsCursorsAndSurvivesErrors) {
  static PlainHandler* const handler = new PlainHandler;  // the host keeps its record
  // The appearance names object 5, so the stream added next has to get that number.
  PdfText text = ShownComments::textOf({{"/Subtype /Plain /Rect [100 600 200 700] /AP << /N 5 0 R >>"}});
  // Turned by a quarter, the lower half of the form lies at the right.
  text.addStream("/Subtype /Form /BBox [0 0 10 10] /Matrix [0 1 -1 0 0 0]", "0 0 1 rg 0 0 10 5 re f");
  open(text);
  // The matrix takes (x, y) to (-y, x), so the fill from y 0 to 5 lands at x -5 to 0, the right
  // half of a box from -10 to 0. Stretched over the rectangle that is 150 to 200: blue at 175,
  // white at 125.
  EXPECT_EQ(colorAt(175, 650), kBlue);
  EXPECT_EQ(colorAt(125, 650), kWhite);

  // The first four places lie two points inside an edge or corner, the last in the middle, away
  // from the edges.
  const struct {
    double x, y;
    int32_t cursor;
  } places[] = {{102, 698, kCursorFallingDiagonal},
                {198, 698, kCursorRisingDiagonal},
                {150, 602, kCursorUpDown},
                {102, 650, kCursorLeftRight},
                {150, 650, kCursorPointAtComment}};
  for (const auto& place : places) {
    moveTo(at(place.x, place.y));
    EXPECT_EQ(HavrView::currentCursor()->id, place.cursor) << place.x << " " << place.y;
  }

  // The answer is queued first, because the alert comes up while the click is still running.
  viewer::answerNextAlert(1);
  click(at(150, 650));
  EXPECT_EQ(viewer::takeAlertLog().size(), 1u);

  HVAnnotHandler* const record = HavrView::annotationHandlerOfSubtype(handler->handlesSubtype());
  HVAnnotHandlerInfo* const info = record->getInfo(record);
  EXPECT_STREQ(info->name, "Group");
  record->deleteInfo(record, info);
}
