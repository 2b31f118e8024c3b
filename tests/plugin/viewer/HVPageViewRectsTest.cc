/*
 * Draws rectangles with handles on a shown page and reads single pixels back. Inverting undoes
 * itself when it is done twice, whereas the frame round an annotation stays until its area is
 * invalidated and drawn anew.
 */
#include "plugin/viewer/HVPageViewRects.h"
#include "tests/support/ShownPage.h"

namespace {
// Inverting flips each bit of the colour: 00FF00 becomes FF00FF.
constexpr uint32_t kInverted = 0xFF00FF;  // green
}

TEST_F(ShownPage, anInvertedRectangleIsEvenAllRound) {
  const HVRect rect = onScreen(200, 250, 300, 350);
  // The handle covers the offsets 0 to 5 from the corner, and 6 is already behind it. The corner
  // belongs to both the side and the handle; if each inverted it in turn, it would be green again.
  const struct {
    const char* place;
    int x, y;
    uint32_t color;
  } cases[] = {{"corner", rect.left, rect.top, kInverted},
               {"side", rect.left + 30, rect.top, kInverted},
               {"handle", rect.left + 5, rect.top + 5, kInverted},
               {"last handle", rect.left + 5, rect.bottom - 2, kInverted},
               {"behind the handle", rect.left + 6, rect.top + 6, kGreen},
               {"middle", rect.left + 30, rect.top + 30, kGreen}};
  HVPageViewInvertRectWithHandles(view, rect);
  HavrView::drawNow(view);
  for (const auto& [place, x, y, color] : cases) EXPECT_EQ(colorAt(x, y), color) << place;
  // The rectangle must be the same as before, or some pixels would stay inverted.
  HVPageViewInvertRectWithHandles(view, rect);
  HavrView::drawNow(view);
  for (const auto& [place, x, y, color] : cases) EXPECT_EQ(colorAt(x, y), kGreen) << place;
}

TEST_F(ShownPage, anAnnotationIsFramedAndFreedAgain) {
  HVRect rect;
  HavrView::annotationToDevice(view, stamp(), &rect);
  HVPageViewDrawAnnotRectWithHandles(view, stamp(), nullptr, 2);
  EXPECT_EQ(colorAt(rect.left + 30, rect.top + 1), kBlack);
  EXPECT_EQ(colorAt(rect.right - 5, rect.bottom - 5), kBlack);
  EXPECT_EQ(colorAt(rect.left + 30, rect.top + 30), kBlue);
  PDColorValue color;
  HavrView::drawingColor(view, &color);
  EXPECT_EQ(color.space, kColorGray) << "the view has its own colour again";

  HVPageViewInvalidateAnnotRectWithHandles(view, stamp(), 2);
  HavrView::drawNow(view);
  EXPECT_EQ(colorAt(rect.left + 30, rect.top + 1), kBlue);
  EXPECT_EQ(colorAt(rect.right - 5, rect.bottom - 5), kBlue);

  HVPageViewDrawAnnotRectWithHandles({}, stamp(), nullptr, 2);  // nothing to draw on, and nothing is raised
}
