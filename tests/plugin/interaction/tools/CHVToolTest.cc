/*
 * Checks the base behaviour of a tool: the rubber band it draws during a drag, its state while a
 * click runs or fails, and which tool is active once a comment is made. For the rubber band the
 * test tool stores the size of a finished rectangle in sizes, and a cancelled drag stores nothing.
 * The other tests replace the click with one that raises an error or makes a comment.
 */
#include <optional>

#include "host/api/viewer/Tools.h"
#include "host/view/input/Tools.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/viewer/CHVRect.h"
#include "tests/plugin/interaction/tools/TestTool.h"
#include "tests/support/WindowDriver.h"
#include "tests/support/driver/InputDevices.h"

namespace {

class CHVToolTest : public WindowDriver {
 protected:
  // The click lambdas use members of this fixture, so another tool has to be active before it
  // goes.
  void TearDown() override {
    WindowDriver::TearDown();
    HavrView::setActiveTool(HavrView::defaultTool(), true);
  }

  void useRubberBand(std::optional<HVRect> proportions = {}) {
    // The proportions are copied into the lambda, as the argument is gone by the time of a click.
    // tool is read through this at that time too, because it is assigned only after activated()
    // returns.
    tool = &TestTool::activated([=, this](HVPageView pageView, CHVPoint point) {
      CHVRect rect = proportions.value_or(HVRect());
      if (tool->doClickAux2(pageView, point.x, point.y, rect, proportions.has_value()))
        sizes.emplace_back(rect.width(), rect.height());
    });
  }

  using Sizes = std::vector<std::pair<int, int>>;
  TestTool* tool = nullptr;
  Sizes sizes;
};

TEST_F(CHVToolTest, aRubberBandSpansTheDragAndLeavesNoTrace) {
  open({{}, {}});
  setZoom(0.25);
  useRubberBand();
  // The area reaches 70 pixels each way, more than any drag before the comparison, so a leftover
  // line would lie within it.
  const Spot start = at(300, 600), from = start.movedBy(-70, -70), to = start.movedBy(70, 70);
  const std::vector<uint32_t> before = pixels(from, to);

  click(start);
  drag(start, start.movedBy(-40, 25));
  drag(start, start.movedBy(-40, 25), "shift");
  mouseDown(start);
  moveTo(start.movedBy(30, 20));
  EXPECT_EQ(colorAt(start.movedBy(15, 0)), kBlack);
  moveTo(at(300, 400, 1));  // on another page it stays as it was
  mouseUp();
  // Sizes are positive whichever way the drag goes. With Shift the longer side decides, so 40 by
  // 25 becomes 40 by 40.
  EXPECT_EQ(sizes, (Sizes{{0, 0}, {40, 25}, {40, 40}, {30, 20}}));

  mouseDown(start);
  dragTo(start.movedBy(50, 50));
  press("Escape");
  mouseUp();
  EXPECT_EQ(sizes.size(), 4u);
  EXPECT_TRUE(pixels(from, to) == before);

  // The sides stand two to one. A drag of 10 by 30 takes its height of 30 and widens to 60.
  useRubberBand(HVRect{0, 0, 20, 10});
  drag(start, start.movedBy(10, 30));
  EXPECT_EQ(sizes.back(), std::pair(60, 30));
}

TEST_F(CHVToolTest, aRubberBandScrollsWithThePage) {
  open({{}});
  setZoom(2);
  useRubberBand();
  const Spot start = at(200, 550);
  mouseDown(start);
  moveTo(start.movedBy(60, 40));
  wheel(start.movedBy(60, 40), 1);
  // at() is asked again because the wheel has moved the page: the upper side of the band went
  // along with it, and its old place in the window is white.
  EXPECT_EQ(colorAt(at(200, 550).movedBy(30, 0)), kBlack);
  EXPECT_EQ(colorAt(start.movedBy(30, 0)), kWhite);
  mouseUp();
  ASSERT_EQ(sizes.size(), 1u);
  // The pointer stood still while the start moved up, so the height grows by the distance
  // scrolled.
  EXPECT_EQ(sizes[0].second, 40 + start.y - at(200, 550).y);
}

// A busy viewer comes to the first press when the hand is long done.
TEST_F(CHVToolTest, dragsThatAreOverBeforeTheyAreSeenCountInFull) {
  open({{}});
  useRubberBand();
  const Spot start = at(100, 700);
  for (const int size : {30, 50, 70}) {
    driver::movePointer(start.x, start.y);
    driver::setButton(1, true);
    driver::movePointer(start.x + size, start.y + size);
    // This Escape comes before the release and cancels the drag of 50. The one after the loop
    // comes when the drag of 70 is already over, and must not take it back.
    if (size == 50) driver::setKeys("Escape", true), driver::setKeys("Escape", false);
    driver::setButton(1, false);
  }
  driver::setKeys("Escape", true), driver::setKeys("Escape", false);
  driver::movePointer(0, 0);
  settle();
  EXPECT_EQ(sizes, (Sizes{{30, 30}, {70, 70}}));
}

TEST_F(CHVToolTest, aFailingClickIsToldOnceAndLeavesTheToolAsItWas) {
  open({{}});
  tool = &TestTool::activated([this](HVPageView, CHVPoint) {
    EXPECT_TRUE(tool->isInDoClick());
    EXPECT_EQ(tool->getDriver(), kNoAtom) << "the host's calls are no driver's";
    raiseHostError(kErrorBadParameter);
  });
  // The driver is set outside the click, so it has to be hidden while the click runs and be back
  // afterwards, even though the click ends in an exception.
  const CHVToolDriverScope driver(*tool, Stamp_K);
  click(at(100, 700));
  click("OK");
  EXPECT_FALSE(shows("OK"));
  EXPECT_FALSE(tool->isInDoClick());
  EXPECT_EQ(tool->getDriver(), HSAtom(Stamp_K));
}

TEST_F(CHVToolTest, afterItsCommentAToolStaysOrGivesThePageBack) {
  open({{}});
  HVTool* const select = HavrView::toolOfType(Select_K);
  // A tool stays active if it is both sticky and persistent; otherwise the one before it returns.
  // After the text edit tool, though, it is the hand that comes.
  const struct {
    HVTool* before;
    bool isSticky, isPersistent;
    const char* after;
  } cases[] = {{select, false, true, "Select"},
               {select, true, true, "Test"},
               {select, true, false, "Select"},
               {HavrView::toolOfType(TextEdits_K), false, true, "Hand"}};
  for (const auto& one : cases) {
    HavrView::setActiveTool(one.before, true);
    tool = &TestTool::activated([this](HVPageView pageView, CHVPoint) {
      tool->newAnnot(pageView, CAgg::HSAtomMap{{rect_K, CFPRect{10, 10, 50, 50}}});
      tool->maybePersistThisTool();  // as the creators do when they stop
    });
    tool->setIsSticky(one.isSticky);
    tool->setActive(true, one.isPersistent);
    click(at(300, 700));
    EXPECT_STREQ(Core::atomText(HavrView::toolType(HavrView::activeTool())), one.after);
  }
  // The four cases left one square each in the same document, and the tool's type is saved as /IT.
  const auto squares = saved(0, "/Square");
  ASSERT_EQ(squares.size(), std::size(cases));
  EXPECT_EQ(QPDFObjectHandle(squares[0]).getKey("/IT").unparse(), "/Test");
}

}  // namespace
