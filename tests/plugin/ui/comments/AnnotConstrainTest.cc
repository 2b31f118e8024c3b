/*
 * Checks where AnnotConstrainBy puts a point dragged from an anchor, for each policy in the table
 * with and without shift. Targets are given as offsets from one anchor, and the result is turned
 * back into an offset before it is compared. The page has to be square, since one value, edge,
 * stands for the room both to the right and downwards.
 */
#include "plugin/ui/comments/AnnotConstrain.h"
#include "plugin/viewer/CHVRect.h"
#include "tests/support/WindowDriver.h"

namespace {

using AnnotConstrainTest = WindowDriver;

TEST_F(AnnotConstrainTest, bendsThePointAndKeepsItOnThePage) {
  open({{"page /CropBox [0 0 300 300]"}});
  setZoom(1);
  const CHVRect page(view, cropBoxOfCurrentPage(view));
  ASSERT_EQ(page.width(), page.height());
  const int32_t edge = page.width() - 100;  // from the anchor, to the right and downwards
  const CHVPoint anchor(page.left + 100, page.top + 100);
  // Dragging to 100, 41 stays below 22.5 degrees and becomes level, while 100, 42 lies above and
  // goes to the diagonal with its length kept: 108.46 / 1.4142 = 76.7, cut to 76. A square takes
  // the shorter side first and is held to the page afterwards, so -500, 150 becomes -150, 150 and
  // then -100, 100.
  const struct {
    ShiftKeyConstraintPolicy policy;
    const char* keys;
    CHVPoint from, to;
  } cases[] = {
      {ShiftConstrainNone, "shift", {30, 7}, {30, 7}},
      {ShiftConstrainNone, "", {900, -900}, {edge, -100}},
      {ShiftConstrain45, "", {30, 7}, {30, 7}},
      {ShiftConstrain45, "", {-200, 50}, {-100, 25}},  // back along its line
      {ShiftConstrain45, "shift", {100, 41}, {100, 0}},
      {ShiftConstrain45, "shift", {100, 42}, {76, 76}},
      {ShiftConstrain45, "shift", {-30, 40}, {-35, 35}},
      {ShiftConstrain45, "shift", {5, -60}, {0, -60}},
      {ShiftConstrain45, "shift", {-60, -5}, {-60, 0}},
      {ShiftConstrain45, "shift", {-300, 400}, {-100, 100}},
      {ShiftConstrain90, "", {40, 40}, {40, 0}},
      {ShiftConstrain90, "", {10, 40}, {0, 40}},
      {ShiftConstrain90, "shift", {30, -40}, {35, -35}},
      {ShiftConstrainSquare, "", {30, -70}, {30, -70}},
      {ShiftConstrainSquare, "shift", {30, -70}, {30, -30}},
      {ShiftConstrainSquare, "shift", {0, 50}, {0, 0}},
      {ShiftConstrainSquare, "shift", {-500, 150}, {-100, 100}},
  };
  for (const auto& one : cases) {
    hold(one.keys);
    const CHVPoint point = AnnotConstrainBy(one.policy, view, anchor, {anchor.x + one.from.x, anchor.y + one.from.y});
    release(one.keys);
    EXPECT_EQ(std::pair(point.x - anchor.x, point.y - anchor.y), std::pair(one.to.x, one.to.y))
        << "policy " << one.policy << " " << one.keys << " from " << one.from.x << ", " << one.from.y;
  }
  // The anchor lies one pixel left of the page here. A target that is on the page must still come
  // back unchanged.
  const CHVPoint justOutside(page.left - 1, page.top + 50);
  EXPECT_EQ(AnnotConstrainBy(ShiftConstrain45, view, justOutside, anchor), anchor) << "an anchor rounded off the page";
}

}  // namespace
