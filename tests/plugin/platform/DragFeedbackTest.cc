/*
 * Draws the lines, ellipses and arcs that follow the mouse and reads pixels back from a shown
 * page. Such drawing works only between mdBeginDrawDrag and mdEndDrawDrag, which also collect a
 * box around it; the page is restored once the updates are refreshed. mdDrawLine needs no drag and
 * keeps its own colour.
 */
#include <cmath>

#include "plugin/platform/unix/DragFeedback.h"
#include "tests/support/ShownPage.h"

TEST_F(ShownPage, whatFollowsTheMouseIsGoneAfterTheDrag) {
  const HVRect area = onScreen(200, 250, 300, 350);
  const int middle = (area.top + area.bottom) / 2;
  mdInvertLine(view, area.left, middle, area.right, middle);
  EXPECT_EQ(colorAt(area.left + 5, middle), kGreen) << "no drag is on";

  mdBeginDrawDrag();
  mdInvertLine(view, area.left, middle, area.right, middle);
  EXPECT_EQ(colorAt(area.left + 5, middle), kBlack);
  mdInvertEllipse(view, area);
  EXPECT_EQ(colorAt((area.left + area.right) / 2, area.top), kBlack);
  EXPECT_EQ(mdGetInvalidateRect(), area);
  mdEndDrawDrag(view);
  mdRefreshUpdates(view);
  EXPECT_EQ(colorAt(area.left + 5, middle), kGreen);
  EXPECT_EQ(colorAt((area.left + area.right) / 2, area.top), kGreen);
}

TEST_F(ShownPage, theBoxHoldsWhatWasDrawnAndNothingElse) {
  mdBeginDrawDrag();
  EXPECT_EQ(mdGetInvalidateRect(), HVRect());
  mdInvertEllipse(view, {10, 10, 10, 30});  // no width
  mdInvertLine(view, 10, 10, 10, 10);       // no length
  // X coordinates have 16 bits, so 100000 would wrap to -31072.
  mdInvertLine(view, 10, 10, 100000, 10);   // X would draw it elsewhere
  EXPECT_EQ(mdGetInvalidateRect(), HVRect());
  mdInvertLine(view, 10, 10, 20, 20);
  mdInvertLine(view, 8, 30, 5, 40);
  // The union of both lines: left 5 and bottom 40 come from the second, top 10 and right 20 from
  // the first.
  EXPECT_EQ(mdGetInvalidateRect(), (HVRect{5, 10, 20, 40}));
  mdEndDrawDrag(view);
}

TEST_F(ShownPage, anArcLeavesItsGapOpen) {
  const HVRect area = onScreen(200, 250, 300, 350);
  const int x = (area.left + area.right) / 2, y = (area.top + area.bottom) / 2, radius = 40;
  const struct {
    // Angles run counterclockwise from the right. From 0 to 3π/2 only the lower right quarter
    // stays open; with the two swapped the arc passes through the full turn and fills just that
    // quarter.
    double start, end;
    uint32_t right, top, left, bottom;  // just behind these points, counterclockwise
  } cases[] = {{0, 3 * M_PI / 2, kBlack, kBlack, kBlack, kGreen}, {3 * M_PI / 2, 0, kGreen, kGreen, kGreen, kBlack}};
  for (const auto& arc : cases) {
    mdBeginDrawDrag();
    mdInvertArc(view, x, y, radius, arc.start, arc.end);
    // The probes lie at 45 degrees: 40 × 0.7071 + 0.5 is cut to 28. `near` also looks one pixel to
    // each side, because rounding may shift the arc.
    const int d = int(radius * M_SQRT1_2 + 0.5);
    const auto near = [&](int dx, int dy) {
      for (int i = -1; i <= 1; ++i)
        if (colorAt(x + dx + i, y + dy) == kBlack) return kBlack;
      return kGreen;
    };
    EXPECT_EQ(near(d, -d), arc.right);
    EXPECT_EQ(near(-d, -d), arc.top);
    EXPECT_EQ(near(-d, d), arc.left);
    EXPECT_EQ(near(d, d), arc.bottom);
    // Without ending and refreshing here, the first arc would still be on the page for the second
    // case.
    mdEndDrawDrag(view);
    mdRefreshUpdates(view);
  }
}

TEST_F(ShownPage, aLineOfItsOwnColorStays) {
  const HVRect area = onScreen(200, 250, 300, 350);
  const int middle = (area.top + area.bottom) / 2;
  mdDrawLine(view, {kColorRGB, {kFixedOne, 0, kFixedOne, 0}}, 3, area.left, middle, area.right, middle);
  EXPECT_EQ(colorAt(area.left + 5, middle + 1), 0xFF00FFu);
  mdDrawLine(view, {kColorRGB, {0, 0, 0, 0}}, 3, 0, middle, area.right, middle);
  EXPECT_EQ(colorAt(area.left + 5, middle + 1), 0xFF00FFu) << "a line from the very edge is not drawn";
}
