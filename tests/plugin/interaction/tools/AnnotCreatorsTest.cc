/*
 * Drives the creators that turn clicks, drags and keys into a point, a rectangle, two points or a
 * list of corners. The test tool hands a click on the page to the creator in use, and the
 * creator's callbacks write into one log. Tests read and empty that log with taken(), so its text
 * shows both what was made and in which order create and stop came. Colours on the page show
 * whether the ghost is there.
 */
#include <cmath>

#include "host/core/IdleCalls.h"
#include "host/view/input/Input.h"
#include "host/view/page/PageView.h"
#include "plugin/appearance/layout/CLayout.h"
#include "plugin/interaction/tools/AnnotCreators.h"
#include "tests/plugin/interaction/tools/TestTool.h"
#include "tests/support/WindowDriver.h"
#include "tests/support/driver/InputDevices.h"

namespace {

// What the creators call is written down, with points to the nearest ten. Their ghost is a red box.
class AnnotCreatorsTest : public WindowDriver {
 protected:
  // The test tool keeps lambdas that point into this fixture, so it must not stay active when the
  // fixture goes.
  void TearDown() override {
    WindowDriver::TearDown();
    HavrView::setActiveTool(HavrView::defaultTool(), true);
  }

  // Mouse positions are whole pixels, so a place seldom comes back exactly. Rounding to tens hides
  // that: 699.6 and 703 are both written as 700.
  void note(const char* what, const CFPPoints& points = {}) {
    log += what;
    for (const CFPPoint& point : points)
      log +=
          " " + std::to_string(std::lround(point.h / 10) * 10) + "," + std::to_string(std::lround(point.v / 10) * 10);
    log += ";";
  }
  // The log is emptied as it is read, so a check sees what happened since the one before.
  std::string taken() { return std::exchange(log, {}); }

  // The fields of CFPRect run bottom, left, right, top. A drag down or to the left gives them in
  // the wrong order, which normalize() puts right before the box is drawn.
  static void fillBox(CLayout& layout, const CFPPoint& a, const CFPPoint& b) {
    layout.setFillRGB(kFixedOne, 0, 0);
    layout.rect(CFPRect{a.v, a.h, b.h, b.v}.normalize().toFixedRect());
    layout.fill();
  }

  void useTwoClicks() {
    TestTool::activated([this](HVPageView pageView, CHVPoint point) { twoClicks.run(pageView, point.x, point.y); });
  }
  // The creator is held by reference, so it has to live as long as the tool can be clicked.
  void use(CHVAnnotTool::MultiClickAnnotCreator& creator) {
    TestTool::activated([&creator](HVPageView pageView, CHVPoint point) { creator.run(pageView, point.x, point.y); });
  }

  std::string log;
  bool ghostFails = false;
  CHVAnnotTool::TwoClickAnnotCreator twoClicks{
      nullptr,
      ShiftConstrainSquare,
      {.create =
           [this](HVPageView, const CFPPoint& a, const CFPPoint& b) {
             note("create", {a, b});
           },
       .layOutGhost =
           [this](PDPage, const CFPPoint& a, const CFPPoint& b, CLayout& layout) {
             if (ghostFails) raiseHostError(kErrorBadState);
             fillBox(layout, a, b);
           },
       .stop = [this] { note("stop"); }}};
  // This has to stand before polygon and polyLine, since members are initialised in the order of
  // their declaration and both take it.
  const CHVAnnotTool::MultiClickAnnotCreator::Callbacks corners{
      .create = [this](HVPageView, const CFPPoints& points) { note("create", points); },
      .layOutGhost = [](PDPage, const CFPPoints& points, const CFPPoint& pointer,
                        CLayout& layout) { fillBox(layout, points.front(), pointer); },
      .stop = [this] { note("stop"); }};
  // The flag tells a closed shape from an open one; 3 is the least number of corners that can be
  // completed.
  CHVAnnotTool::MultiClickAnnotCreator polygon{true, 3, corners}, polyLine{false, 3, corners};
};

TEST_F(AnnotCreatorsTest, oneClickMakesAtAPointOrInARectangle) {
  open({{}});
  CHVAnnotTool::OneClickAnnotCreator creator({
      .createAtPoint = [this](HVPageView, const CFPPoint& point) { note("point", {point}); },
      .createInRect =
          [this](HVPageView, const CFPRect& r) {
            note("rect", {{r.left, r.bottom}, {r.right, r.top}});
          },
  });
  TestTool::activated([&](HVPageView pageView, CHVPoint point) { creator.run(pageView, point.toUserSpace(pageView)); });
  click(at(100, 700));
  // Dragged from the top right to the bottom left, the rectangle still arrives with its left and
  // bottom sides first.
  drag(at(200, 700), at(100, 600));
  EXPECT_EQ(taken(), "point 100,700;rect 100,600 200,700;");

  mouseDown(at(100, 700));
  dragTo(at(200, 600));
  dragTo(at(100, 700));
  mouseUp();
  mouseDown(at(300, 700));
  press("Escape");
  mouseUp();
  EXPECT_EQ(taken(), "") << "a drag that returns to its start, and one that is cancelled";
}

// A busy viewer comes to the press when the hand is long done.
TEST_F(AnnotCreatorsTest, aDragThatIsOverBeforeItIsSeenHasBothPoints) {
  open({{}});
  useTwoClicks();
  // The places are worked out beforehand and the input is sent without settling in between, so the
  // button is up again before the creator's first look at the pointer.
  const Spot from = at(100, 700), to = at(200, 650);
  driver::movePointer(from.x, from.y);
  driver::setButton(1, true);
  driver::movePointer(to.x, to.y);
  driver::setButton(1, false);
  settle();
  EXPECT_EQ(taken(), "create 100,700 200,650;stop;");
}

TEST_F(AnnotCreatorsTest, twoPointsComeFromADragOrFromTwoClicks) {
  open({{}});
  useTwoClicks();
  drag(at(100, 700), at(200, 650));
  EXPECT_EQ(taken(), "create 100,700 200,650;stop;");
  // With Shift the shorter side decides: 100 across and 50 down become 50 by 50, so the second
  // point is 150,650.
  drag(at(100, 700), at(200, 650), "shift");
  EXPECT_EQ(taken(), "create 100,700 150,650;stop;");
  click(at(100, 700));
  click(at(300, 600));
  EXPECT_EQ(taken(), "create 100,700 300,600;stop;");
  // The second half of the double click must not count as the second point, or the shape would end
  // with no size where it began.
  doubleClick(at(100, 700));
  click(at(300, 600));
  EXPECT_EQ(taken(), "create 100,700 300,600;stop;");
  drag(at(100, 700), at(100, 700).movedBy(2, 2));  // a hand that trembles
  click(at(300, 600));
  EXPECT_EQ(taken(), "create 100,700 300,600;stop;");

  // Unlike the trembling hand above, this drag went far before it came back. It is therefore no
  // first click that waits for a second one: the run stops and makes nothing.
  mouseDown(at(100, 700));
  dragTo(at(200, 650));
  dragTo(at(100, 700));
  mouseUp();
  EXPECT_EQ(taken(), "stop;");
  click(at(100, 700));
  click("Select text");
  EXPECT_EQ(taken(), "stop;") << "a click elsewhere ends the run";
  EXPECT_EQ(HavrView::toolType(HavrView::activeTool()), HSAtom(Select_K)) << "and is not lost";
}

TEST_F(AnnotCreatorsTest, savingAndWhatComesFromOutsideEndTheRunToo) {
  open({{}});
  useTwoClicks();
  // Without this mark the document would count as unmodified from the start, and the check after
  // ctrl+s would show nothing.
  PDModel::setDocumentFlags(model, kDocNeedsSave);
  click(at(100, 700));
  press("ctrl+z");
  EXPECT_EQ(taken(), "") << "other keys are for the shape alone";
  press("ctrl+s");
  EXPECT_EQ(taken(), "stop;");
  EXPECT_FALSE(isModified());

  click(at(100, 700));
  // It is static because the deferred call takes a plain function pointer, so its lambda cannot
  // capture a local variable.
  static int opened = 0;
  run([] {  // as when another start hands over a file
    viewer::callDeferred([](void*) { ++opened; }, nullptr);
    EXPECT_TRUE(viewer::endShape());
  });
  ASSERT_TRUE(waitFor([] { return opened == 1; }));
  EXPECT_EQ(taken(), "stop;");
}

TEST_F(AnnotCreatorsTest, theGhostLiesWhereTheCommentWouldAndGoesWithTheRun) {
  for (const char* page : {"page /Rotate 0", "page /Rotate 90"})
    for (const double zoom : {0.5, 4.0}) {
      SCOPED_TRACE(page + (" at " + std::to_string(zoom)));
      open({{page}});
      setZoom(zoom);
      useTwoClicks();
      at(600, 10);  // from far away, the next place comes into the middle
      at(330, 385);
      mouseDown(at(300, 400));
      dragTo(at(360, 370));
      // The ghost spans 300 to 360 across and 370 to 400 up. Places three points inside two
      // opposite corners are red, and places three points outside the four sides stay white, so a
      // shift or a wrong size shows at either zoom and rotation.
      for (const auto& [x, y] : {std::pair{303, 397}, {357, 373}}) EXPECT_EQ(colorAt(x, y), kRed);
      for (const auto& [x, y] : {std::pair{297, 385}, {363, 385}, {330, 403}, {330, 367}})
        EXPECT_EQ(colorAt(x, y), kWhite);
      press("Escape");
      EXPECT_EQ(colorAt(330, 385), kWhite);
      mouseUp();
      EXPECT_EQ(taken(), "stop;");
      EXPECT_FALSE(isModified());
    }
}

TEST_F(AnnotCreatorsTest, anErrorEndsTheRun) {
  open({{}});
  useTwoClicks();
  mouseDown(at(100, 700));
  dragTo(at(200, 600));
  // The ghost has already been drawn once, so the failure comes in the middle of a drag and the
  // old box has to be removed as well.
  ghostFails = true;
  moveTo(at(210, 590));
  mouseUp();
  click("OK");
  EXPECT_TRUE(twoClicks.isStopped());
  EXPECT_EQ(colorAt(150, 650), kWhite);
  ghostFails = false;
  drag(at(100, 700), at(200, 650));
  // The log was not emptied after the error, so this also shows that the failed run called neither
  // create nor stop.
  EXPECT_EQ(taken(), "create 100,700 200,650;stop;");
}

TEST_F(AnnotCreatorsTest, thePageScrollsUnderADragAndItsStartStays) {
  open({{}, {}});
  setZoom(1);
  useTwoClicks();
  const viewer::PageView& shown = viewer::pageViewOf(view);
  const Spot start = at(100, 700);
  mouseDown(start);
  // Just at the edge, where it scrolls slowly: it must not get past the end of the page before the mouse is back.
  int32_t x = 0, y = 0;
  HavrView::pointerPosition(view, &x, &y);
  // The target is two pixels above the lower edge of the view. If the view is 600 high and the
  // drag starts at 80, the pointer moves down by 518 and ends at 598.
  dragTo(start.movedBy(100, shown.height() - 2 - y));
  ASSERT_TRUE(waitFor([&] { return shown.firstShownPage() == 1 || shown.lastShownPage() == 1; }));
  // Going back from the edge ends the scrolling, so that the last place is worked out on a page
  // that rests.
  moveTo(start.movedBy(100, 0));
  moveTo(at(200, 50));
  mouseUp();
  EXPECT_EQ(taken(), "create 100,700 200,50;stop;");
}

TEST_F(AnnotCreatorsTest, cornersAreCompletedInFourWays) {
  open({{}});
  const auto clickTwoCorners = [this] { click(at(100, 700)), click(at(200, 700)); };
  use(polygon);
  clickTwoCorners();
  // The double click sets the third corner itself and then completes, which just reaches the
  // minimum.
  doubleClick(at(200, 600));
  EXPECT_EQ(taken(), "create 100,700 200,700 200,600;stop;");
  clickTwoCorners();
  // Nine pixels from the first corner is near enough to close the shape. The closing click counts
  // as a corner too, so two clicks before it suffice.
  click(at(100, 700).movedBy(9, -9));
  EXPECT_EQ(taken(), "create 100,700 200,700 100,700;stop;");

  use(polyLine);
  click(at(100, 700));
  // One corner and the place of this click make two, fewer than three, so Complete is not offered.
  rightClick(at(150, 650));
  EXPECT_EQ(menuItems(), std::vector<std::string>{"Cancel"});
  press("Escape");  // only the menu
  doubleClick(at(200, 700));
  click(at(100, 700));
  EXPECT_EQ(taken(), "") << "too few corners for the double click, and an open shape is not closed";
  rightClick(at(150, 600));
  choose({"Complete"});
  // The first right click left no corner behind, while Complete takes the place of its own right
  // click as the last one.
  EXPECT_EQ(taken(), "create 100,700 200,700 100,700 150,600;stop;");

  clickTwoCorners();
  rightClick(at(150, 600));
  choose({"Cancel"});
  clickTwoCorners();
  press("Escape");
  EXPECT_EQ(taken(), "stop;stop;");

  click(at(100, 700));
  click("Select text");
  EXPECT_EQ(taken(), "stop;") << "one corner is nothing yet";
  use(polygon);
  clickTwoCorners();
  click(at(200, 600));
  click("Select text");
  EXPECT_EQ(taken(), "create 100,700 200,700 200,600;stop;") << "nobody loses what is drawn so far";
  EXPECT_EQ(HavrView::toolType(HavrView::activeTool()), HSAtom(Select_K));
}

}  // namespace
