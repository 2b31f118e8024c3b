// Comments are moved, stretched, reshaped and turned with the mouse, as a person does it.
#include <cmath>
#include <numbers>

#include "host/api/HavrViewUserInterface.h"
#include "host/pdf/documents/UndoHistory.h"
#include "plugin/interaction/dragging/AnnotRotater.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/viewer/CHVPoint.h"
#include "tests/plugin/interaction/tools/TestTool.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/WindowDriver.h"

namespace {

constexpr char kSquare[] = "/Subtype /Square /NM (square) /Rect [200 380 280 420] /C [1 0 0] /IC [1 0 0] /F 4";

class ManipulatorsTest : public WindowDriver {
 protected:
  CPDAnnot& comment(int index) { return *gCPDAnnotFactory->fromPDAnnot(0, annotation(0, index)); }
  CFPRect rectOf(int index) { return comment(index).getParam(rect_K).toCFPRect(); }
  std::string undoTitle() { return viewer::UndoHistory::of(document).undoTitle(); }

  // Reads a rectangle as it was saved, where the other overload asks the plug-in's live comment.
  // QPDF puts the corners in order, so left is at most right and bottom at most top.
  static CFPRect rectOf(QPDFObjectHandle annotation) {
    const QPDFObjectHandle::Rectangle rect = annotation.getKey("/Rect").getArrayAsRectangle();
    return {.bottom = rect.lly, .left = rect.llx, .right = rect.urx, .top = rect.ury};
  }
  // Compares to a pixel at 50 percent.
  static testing::AssertionResult isAt(const CFPRect& rect, double left, double bottom, double right, double top) {
    // The largest of the four differences decides, so one side that is off is enough to fail.
    if (std::max({std::abs(rect.left - left), std::abs(rect.bottom - bottom), std::abs(rect.right - right),
                  std::abs(rect.top - top)}) < 1.6)
      return testing::AssertionSuccess();
    return testing::AssertionFailure() << "it is at " << rect.left << " " << rect.bottom << " " << rect.right << " "
                                       << rect.top;
  }
};

struct View {
  int rotation;
  double zoom;
};
// GoogleTest finds this by its name and uses it to print the parameter: View{90, 0.5} reads
// "turned90at50".
void PrintTo(const View& view, std::ostream* out) { *out << "turned" << view.rotation << "at" << view.zoom * 100; }

class ManipulatorsInEveryView : public ManipulatorsTest, public testing::WithParamInterface<View> {
 protected:
  static std::string turned() { return "page /Rotate " + std::to_string(GetParam().rotation); }
};
// Each turn is paired with one or two zooms instead of trying all combinations. A turn of 180
// would need a case of its own in fromTop below.
INSTANTIATE_TEST_SUITE_P(, ManipulatorsInEveryView,
                         testing::Values(View{0, 0.5}, View{0, 4}, View{90, 0.5}, View{270, 4}));

TEST_P(ManipulatorsInEveryView, aNoteGoesToThePageAboveWithItsPopUp) {
  // Both pages are square, so that their middles lie above each other however they are turned.
  const std::string page = turned() + " /MediaBox [0 0 400 400] /CropBox [50 50 350 350]";
  const int turn = GetParam().rotation;
  // Gives the page point that lies so many points below the top edge as seen on the screen. The
  // crop box runs from 50 to 350, so 20 down is (200, 330) unturned, (70, 200) at 90 and (330,
  // 200) at 270.
  const auto fromTop = [turn](double down) {
    return turn == 0 ? CFPPoint{200, 350 - down} : CFPPoint{turn == 90 ? 50 + down : 350 - down, 200};
  };
  const CFPPoint corner = fromTop(20), target = fromTop(275);
  // The corner is the note's top left one, so the rectangle extends 20 to the right and 20 down
  // from it in page coordinates.
  const std::string rect = std::to_string(corner.h) + " " + std::to_string(corner.v - 20) + " " +
                           std::to_string(corner.h + 20) + " " + std::to_string(corner.v);
  open({{page},
        {page, "/Subtype /Text /NM (note) /F 28 /Popup A2 /Rect [" + rect + "]",
         "/Subtype /Popup /Parent A1 /F 28 /Rect [150 60 330 180]"}});
  setZoom(GetParam().zoom);
  // The note's flags keep it from being zoomed or rotated with the page, so it hangs from its top
  // left corner on the screen. A grip 8 pixels right and down of that corner hits it in every
  // view, and the same offset at the drop puts the corner on the target.
  const Spot grip = at(corner.h, corner.v, 1).movedBy(8, 8);
  mouseDown(grip);
  dragTo(at(target.h, target.v, 0).movedBy(8, 8));
  mouseUp();

  EXPECT_TRUE(saved(1).empty());
  const auto notes = saved(0, "/Text"), popups = saved(0, "/Popup");
  ASSERT_EQ(notes.size(), 1u);
  ASSERT_EQ(popups.size(), 1u);
  EXPECT_EQ(QPDFObjectHandle(notes[0]).getKey("/NM").getUTF8Value(), "note");
  EXPECT_TRUE(CFPPoint({rectOf(notes[0]).left, rectOf(notes[0]).top}).isNear(target, 2));
  // Moved as far as its note, the pop-up would leave the crop box: unturned, 255 points down takes
  // its bottom from 60 to -195. It has to be brought back in.
  EXPECT_TRUE(CFPRect({50, 50, 350, 350}).contains(rectOf(popups[0])));

  // One undo has to return both the note and its pop-up to the second page.
  press("ctrl+z");
  EXPECT_TRUE(saved(0).empty());
  ASSERT_EQ(saved(1).size(), 2u);
  EXPECT_NEAR(rectOf(saved(1, "/Text").at(0)).left, corner.h, 0.01);
}

TEST_P(ManipulatorsInEveryView, aStretchCountsAndACancelledOneLeavesNothing) {
  open({{turned(), kSquare}});
  setZoom(GetParam().zoom);
  click(at(270, 400));
  // The handles are there once the click has selected the square. This one is the bottom right
  // corner, so right and bottom change while left and top stay.
  drag(at(280, 380), at(300, 360));
  EXPECT_TRUE(isAt(rectOf(0), 200, 360, 300, 420));

  const Spot middle = at(250, 390), from = middle.movedBy(-300, -60), to = middle.movedBy(300, 300);
  // The region is cut off at the left and at the bottom so that it does not reach outside what can
  // be read from the screen.
  const auto picture = [&] { return pixels({std::max(from.x, 0), from.y}, {to.x, std::min(to.y, 780)}); };
  moveTo(middle);
  const std::vector<uint32_t> before = picture();
  // The first grip is a handle and stretches, the second is the middle and moves; both have to be
  // cancelled without a trace.
  for (const Spot grip : {at(300, 360), middle}) {
    mouseDown(grip);
    dragTo(grip.movedBy(40, 30));
    EXPECT_TRUE(picture() != before) << "a ghost shows";
    press("Escape");
    // The button is still down after Escape, so this movement and the release after it must not
    // start the drag again.
    dragTo(grip.movedBy(50, 50));
    mouseUp();
    EXPECT_TRUE(picture() == before);
  }
  EXPECT_TRUE(isAt(rectOf(saved(0, "/Square").at(0)), 200, 360, 300, 420));
  // One undo leads back to the original rectangle, so the two cancelled drags have left no steps
  // of their own above the stretch.
  press("ctrl+z");
  EXPECT_TRUE(isAt(rectOf(0), 200, 380, 280, 420));
}

// The square is 80 by 40. With shift a corner follows the smaller of the two scales: dragging the
// top left one to (150, 430) asks for 130 by 50, that is 1.625 and 1.25, and gives 100 by 50. A
// side handle moves its own side even with shift, and a side may be pulled past the opposite one.
// The last case asks for a right edge of 440, but the page ends at 400, so the scale is 200 / 80 =
// 2.5.
TEST_F(ManipulatorsTest, handlesMoveTheirSidesAndShiftKeepsTheProportions) {
  open({{"page /CropBox [100 300 400 500]", kSquare}});
  setZoom(1);
  const struct {
    CFPPoint from, to;
    const char* keys;
    double left, bottom, right, top;
  } cases[] = {
      {{200, 420}, {150, 430}, "", 150, 380, 280, 430},      {{200, 420}, {150, 430}, "shift", 180, 380, 280, 430},
      {{280, 380}, {300, 310}, "shift", 200, 370, 300, 420}, {{280, 400}, {320, 450}, "shift", 200, 380, 320, 420},
      {{240, 420}, {100, 350}, "", 200, 350, 280, 380},      {{280, 420}, {160, 340}, "shift", 160, 360, 200, 380},
      {{280, 420}, {440, 490}, "shift", 200, 380, 400, 480},
  };
  for (const auto& one : cases) {
    click(at(240, 400));
    mouseDown(at(one.from.h, one.from.v));
    // Shift goes down after the button and comes up after it, so it counts for the stretch and its
    // end but not for the press, where it would change the selection.
    hold(one.keys);
    dragTo(at(one.to.h, one.to.v));
    mouseUp();
    release(one.keys);
    EXPECT_TRUE(isAt(rectOf(0), one.left, one.bottom, one.right, one.top)) << one.to.h << " " << one.to.v << one.keys;
    press("ctrl+z");
  }
}

// These comments are so small that their handles crowd the middle. A drag from there must still
// move them and not stretch them.
TEST_F(ManipulatorsTest, aSmallCommentIsMovedByItsMiddleAndStretchedByItsHandles) {
  const std::string colors = " /C [1 0 0] /IC [1 0 0] /F 4";
  open({{"/Subtype /Square /Rect [200 400 208 408]" + colors, "/Subtype /Circle /Rect [200 500 300 506]" + colors,
         "/Subtype /Line /L [200 600 210 600] /Rect [199 599 211 601]" + colors}});
  setZoom(1);
  const CFPPoint middles[] = {{204, 404}, {250, 503}, {205, 600}};
  for (int index = 0; index < 3; ++index) {
    const CFPPoint middle = middles[index];
    click(at(middle.h, middle.v));
    const CFPRect before = rectOf(index);
    drag(at(middle.h, middle.v), at(middle.h + 60, middle.v - 40));
    EXPECT_TRUE(isAt(rectOf(index), before.left + 60, before.bottom - 40, before.right + 60, before.top - 40)) << index;
  }
  // The square was moved by 60 and -40, so its middle is now (264, 364) and its bottom right
  // handle (268, 360).
  click(at(264, 364));
  drag(at(268, 360), at(300, 330));
  EXPECT_TRUE(isAt(rectOf(0), 260, 330, 300, 368));
}

TEST_F(ManipulatorsTest, theGridHoldsWhatIsDrawnMovedAndStretched) {
  open({{"/Subtype /Square /Rect [200 380 280 420] /IC [1 0 0] /BS << /W 0 >> /F 4"}});
  setZoom(0.7);
  HavrViewUserInterface::setBooleanPreference("Originals", "SnapToGrid", true);
  const auto isOnGrid = [&](int index, const char* what) {
    const CFPRect rect = rectOf(index);
    // The grid is 9 points wide. The remainder is taken to the nearest multiple, so a side just
    // below a line gives a small negative number and not almost 9.
    for (const double side : {rect.left, rect.bottom, rect.right, rect.top})
      EXPECT_NEAR(std::remainder(side, 9), 0, 0.001) << what << " " << side;
  };
  click(at(240, 400));
  drag(at(280, 380), at(303, 347));
  // Dragging two opposite corners brings all four sides to the grid; the square began off it, as
  // 200 is 2 more than 198.
  drag(at(200, 420), at(150, 455));
  isOnGrid(0, "stretched");
  // The pointer goes 61 and 133 points, neither a multiple of 9, so a plain move would take the
  // sides off the grid again.
  drag(at(240, 400), at(301, 533));
  isOnGrid(0, "moved");
  run([] { viewer::pressToolButton("Marqel:Tool:Square"); });
  drag(at(400, 200), at(501, 101));
  // The preference belongs to the whole program, so it is removed before the last checks and later
  // tests draw without the grid.
  HavrViewUserInterface::removePreference("Originals", "SnapToGrid");
  const CFPRect drawn = CFPRect::fromFixed(comment(1).getRectRotatePair().rect);
  EXPECT_NEAR(std::remainder(drawn.left, 9), 0, 0.001);
  EXPECT_NEAR(std::remainder(drawn.top, 9), 0, 0.001);
}

TEST_F(ManipulatorsTest, whatIsDroppedStaysOnThePage) {
  open({{"page /CropBox [100 300 400 500]", kSquare, "/Subtype /Square /Rect [-900 310 30000 330] /IC [0 0 1]"}});
  setZoom(1);
  drag(at(240, 400), at(240, 400).movedBy(2, 1));
  EXPECT_FALSE(isModified()) << "a hand that trembles";
  drag(at(240, 400), at(450, 490));
  // Moved by 210 and 90 the square would reach 490 and 510, beyond the crop box at 400 and 500. It
  // is stopped 5 points short of both edges, with its size kept.
  EXPECT_TRUE(isAt(rectOf(0), 315, 455, 395, 495));

  const CFPRect wide = rectOf(1);
  mouseDown(at(240, 320));
  dragTo(at(240, 400));
  // The comment is 30,900 points wide on a page of 300, so no place would hold it. The drop is
  // refused even though this drag goes straight up.
  EXPECT_EQ(HavrView::currentCursor()->id, 1118) << "too wide for the page";
  mouseUp();
  EXPECT_EQ(rectOf(1), wide);
}

TEST_F(ManipulatorsTest, theSelectedCommentsMoveAsOneStep) {
  open({{kSquare, "/Subtype /Circle /Rect [300 380 340 420] /IC [0 0 1]"}});
  setZoom(0.4);
  click(at(240, 400));
  click(at(320, 400), "shift");
  const Spot grip = at(240, 400);
  mouseDown(grip);
  dragTo(at(240, 700));
  // This region closely surrounds the circle 300 points above its place. The circle was not the
  // one gripped, so anything there that is not white comes from the ghost.
  const std::vector<uint32_t> circle = pixels(at(298, 722), at(342, 678));
  EXPECT_LT(std::ranges::count(circle, kWhite), std::ssize(circle)) << "the ghost shows them all";
  EXPECT_TRUE(std::ranges::any_of(texts(), [](const std::string& text) { return text.find(" × ") != text.npos; }));
  mouseUp();
  EXPECT_NEAR(rectOf(0).bottom, 680, 2);
  EXPECT_NEAR(rectOf(1).bottom, 680, 2);
  EXPECT_EQ(undoTitle(), "&Undo Move");
  press("ctrl+z");
  EXPECT_EQ(rectOf(0).bottom, 380);
  EXPECT_EQ(rectOf(1).bottom, 380);
}

TEST_F(ManipulatorsTest, theEndOfALineTurnsRoundTheOtherWithShift) {
  open({{"/Subtype /Line /L [100 600 200 650] /Rect [95 595 205 655] /C [0 0 0]"}});
  // Point 1 is the end that is dragged; point 0 at (100, 600) is the one it turns about.
  const auto end = [this] { return CFPPoint::fromFixed(comment(0).getParam(points_K)[1].toFixedPoint()); };
  click(at(150, 625));
  mouseDown(at(200, 650));
  dragTo(at(300, 500));
  press("Escape");
  mouseUp();
  EXPECT_FALSE(isModified());

  mouseDown(at(200, 650));
  hold("shift");
  dragTo(at(300, 610));
  mouseUp();
  release("shift");
  // From (100, 600) to (300, 610) is a slope of about 3 degrees, which shift levels out, so the
  // end comes to (300, 600).
  EXPECT_TRUE(end().isNear({300, 600}, 1)) << end().h << " " << end().v;
}

// The expected turns count a degree for each point the pointer goes up or to the left on the
// screen, not its angle about the stamp: 42 up less 12 to the right makes 30. Shift leaves a
// multiple of 45. The turned pages show that the screen's directions count and not the page's.
TEST_F(ManipulatorsTest, aStampTurnsWithThePointer) {
  const struct {
    CFPPoint by;
    const char* keys;
    int rotation;
    const char* page = "page";
  } cases[] = {{{12, 42}, "", 30},
               {{-60, 0}, "shift", 45},
               {{0, -60}, "shift", 0},
               {{0, -102}, "shift", 315},
               {{0, -30}, "", 30, "page /Rotate 90"},  // to the left on the screen
               {{30, 0}, "", 30, "page /Rotate 180"},
               {{0, 30}, "", 30, "page /Rotate 270"}};
  for (const auto& one : cases) {
    SCOPED_TRACE(one.page);
    open({{one.page, "/Subtype /Stamp /Name /Draft /Rect [200 600 300 640]"}});
    TestTool::activated([this](HVPageView view, CHVPoint press) { AnnotRotater(view, press, &comment(0)).run(); });
    drag(at(400, 600), at(400 + one.by.h, 600 + one.by.v), one.keys);
    // Adding 360 brings a negative turn into the range: -45 becomes 315. A turn with shift must be
    // exact, while a free one may be a degree off.
    EXPECT_NEAR((comment(0).getRectRotatePair().rotation + 360) % 360, one.rotation, *one.keys ? 0 : 1);
    // A drag that ends at no turn must leave the document unmodified.
    EXPECT_EQ(isModified(), one.rotation != 0);
  }
  HavrView::setActiveTool(HavrView::defaultTool(), true);
}

TEST_F(ManipulatorsTest, aSlantingStampIsStretchedFromTheCornerThatIsDragged) {
  open({{"/Subtype /Stamp /Name /Draft /Rect [200 400 400 480]"}});
  for (const int16_t degrees : {30, 120, 200}) {
    SCOPED_TRACE(degrees);
    comment(0).setRectRotatePair(
        {CFPRect{.bottom = 400, .left = 200, .right = 400, .top = 480}.toFixedRect(), degrees});
    const CFPRect before = rectOf(0), unturned = CFPRect::fromFixed(comment(0).getRectRotatePair().rect);
    const CFPPoint middle = before.center();
    const double turn = degrees * std::numbers::pi / 180;
    const double h = unturned.width() / 2, v = unturned.height() / 2;
    // The half diagonal to the top right corner, turned about the middle. At 30 degrees (100, 40)
    // becomes about (66.6, 84.6).
    const CFPPoint corner{h * std::cos(turn) - v * std::sin(turn), h * std::sin(turn) + v * std::cos(turn)};
    const auto pointAt = [&](double scale) { return at(middle.h + scale * corner.h, middle.v + scale * corner.v); };
    // A click on the empty page first drops the selection left from the last round.
    click(at(50, 50));
    click(at(middle.h, middle.v));
    mouseDown(pointAt(1));
    dragTo(pointAt(1.5));
    takePicture("slanting-" + std::to_string(degrees));
    mouseUp();
    // The opposite corner stays. Seen from the middle the dragged one goes from 1 to 1.5, so the
    // diagonal grows from 2 to 2.5, which is 1.25 times, and the middle shifts by a quarter of the
    // corner's vector.
    EXPECT_NEAR(rectOf(0).width(), before.width() * 1.25, 3);
    EXPECT_NEAR(rectOf(0).center().h, middle.h + corner.h / 4, 3);
    EXPECT_NEAR(rectOf(0).center().v, middle.v + corner.v / 4, 3);
    press("ctrl+z");
  }
}

}  // namespace
