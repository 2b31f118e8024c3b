/*
 * Checks freehand drawing and erasing, first with removeSegment alone and then with the mouse on a
 * page. Strokes that follow each other quickly share one /Ink comment, while a pause, another page
 * or an undo begins a new one. Results are read as the number of strokes in each saved comment, so
 * cutting a stroke in its middle raises a count by one.
 */
#include <unistd.h>

#include "plugin/platform/unix/Clock.h"
#include "plugin/tools/shapes/InkEraser.h"
#include "tests/plugin/tools/ToolDriver.h"
#include "tests/support/driver/InputDevices.h"

namespace {

// segmentEnd is the index of the point at which the removed segment ends. With 2, b-c goes and
// both halves stay; with 1 or 3 a single point would be left over, so it goes as well. A stroke of
// two points vanishes.
TEST(InkEraser, leavesNoStrokeWithOnePoint) {
  const CFPPoint a{0, 0}, b{1, 0}, c{2, 0}, d{3, 0};
  const struct {
    CFPPoints stroke;
    size_t segmentEnd;
    InkStrokes left;
  } cases[] = {
      {{a, b, c, d}, 1, {{b, c, d}}},
      {{a, b, c, d}, 2, {{c, d}, {a, b}}},
      {{a, b, c, d}, 3, {{a, b, c}}},
      {{a, b}, 1, {}},
  };
  for (const auto& [stroke, segmentEnd, left] : cases) {
    InkStrokes strokes{stroke};
    removeSegment(strokes, 0, segmentEnd);
    EXPECT_EQ(strokes, left) << segmentEnd << " of " << stroke.size();
  }
}

class Pencil : public ToolDriver {
 protected:
  // Upwards from 400 to 600, with a point every 20.
  static std::string ink(int x, const std::string& more = "") {
    std::string points;
    for (int y = 400; y <= 600; y += 20) points += std::to_string(x) + " " + std::to_string(y) + " ";
    return "/Subtype /Ink /C [1 0 0] /Rect [" + std::to_string(x - 1) + " 399 " + std::to_string(x + 1) +
           " 601] /InkList [[" + points + "]] " + more;
  }
  // How many strokes each comment of the saved page has.
  std::vector<int> strokes(int page = 0) {
    std::vector<int> counts;
    for (QPDFObjectHandle ink : saved(page, "/Ink")) counts.push_back(ink.getKey("/InkList").getArrayNItems());
    return counts;
  }
};

TEST_F(Pencil, putsQuickStrokesIntoOneCommentAndTheEraserSplitsThem) {
  open({{}});
  chooseTool("Pencil Tool");
  // A busy machine may pause for too long between the strokes: then it tries again.
  for (bool wasQuick = false; !wasQuick;) {
    mouseDown(at(100, 600));
    dragTo(at(300, 600));
    const int64_t start = mdGetMS();
    mouseUp();
    mouseDown(at(100, 500));
    // Kept below the 1500 that the test later waits to be sure of a new comment.
    wasQuick = mdGetMS() - start < 1400;
    dragTo(at(300, 500));
    mouseUp();
    // Both strokes have to be gone before the next try, or the count would be wrong.
    if (!wasQuick) press("ctrl+z", 2);
  }
  // Taken after the release, so the pause measured from here is never longer than the real one.
  const int64_t end = mdGetMS();
  ASSERT_EQ(strokes(), std::vector{2});

  chooseTool("Pencil Eraser Tool");
  // Crosses only the stroke at 600 and cuts it in two; with the one at 500 that makes three.
  drag(at(190, 630), at(190, 570));
  EXPECT_EQ(strokes(), std::vector{3});
  EXPECT_EQ(colorAt(190, 600), kWhite);

  chooseTool("Pencil Tool");
  ASSERT_TRUE(waitFor([&] { return mdGetMS() - end > 1500; }));
  drag(at(100, 450), at(300, 450));
  EXPECT_EQ(strokes(), (std::vector{3, 1}));
}

TEST_F(Pencil, beginsAnewOnAnotherPageAndAfterAnUndo) {
  open({{}, {}});
  setZoom(0.3);
  chooseTool("Pencil Tool");
  click(at(100, 700));                                           // no stroke
  drag(at(1, 700).movedBy(-40, 0), at(1, 600).movedBy(-40, 0));  // beside the page
  drag(at(100, 600), at(300, 600));
  drag(at(100, 700, 1), at(300, 700, 1));
  // The next stroke follows at once but must not join the comment that this takes away.
  press("ctrl+z");
  drag(at(100, 600, 1), at(300, 600, 1));
  EXPECT_EQ(strokes(0), std::vector{1});
  EXPECT_EQ(strokes(1), std::vector{1});
}

TEST_F(Pencil, erasesWithShiftAllThatItMayAsOneStep) {
  // The second is read-only (/F 64) and the fourth has a single segment. The last two have a
  // broken or no /InkList; firstFour leaves them out by their width of 612.
  open({{ink(100), ink(200, "/F 64"), ink(300), "/Subtype /Ink /Rect [390 490 410 520] /InkList [[400 500 400 510]]",
         "/Subtype /Ink /Rect [0 0 612 792] /InkList [[] [5]]", "/Subtype /Ink /Rect [0 0 612 792]"}});
  chooseTool("Pencil Tool");
  const std::vector<int> before = {1, 1, 1, 1};
  const auto firstFour = [&] {
    std::vector<int> counts;
    for (QPDFObjectHandle ink : saved(0, "/Ink"))
      if (boxOf(ink).width() < 600) counts.push_back(ink.getKey("/InkList").getArrayNItems());
    return counts;
  };

  hold("shift");
  mouseDown(at(50, 505));
  dragTo(at(450, 505));
  // With the button still down, this gives up the whole erasing.
  press("Escape");
  mouseUp();
  release("shift");
  EXPECT_FALSE(isModified());

  chooseTool("Pencil Tool");
  drag(at(50, 505), at(450, 505), "shift");  // in a few long steps, none of which ends on a stroke
  // The strokes at 100 and 300 are cut in two, the read-only one stays, and the one at 400 loses
  // its only segment and with it the comment.
  EXPECT_EQ(firstFour(), (std::vector{2, 1, 2}));
  undo();
  EXPECT_EQ(firstFour(), before);
}

// A busy viewer hears of the way later, and then of all of it.
TEST_F(Pencil, erasesAlongTheWayOfAQuickMouseAndNotAcrossIt) {
  open({{"/Subtype /Ink /Rect [140 560 160 580] /InkList [[145 575 155 565]]", ink(200)}});
  setZoom(1);
  chooseTool("Pencil Eraser Tool");
  mouseDown(at(100, 600));
  // The straight line from (100, 600) to (250, 500) passes x = 150 at about y = 567 and would cut
  // the short stroke. The real way, down and then across, meets only the one at x = 200.
  for (const Spot spot : {at(100, 550), at(100, 500), at(250, 500)}) {
    driver::movePointer(spot.x, spot.y);
    usleep(50'000);
  }
  settle();
  mouseUp();
  EXPECT_EQ(strokes(), (std::vector{1, 2}));
}

}  // namespace
