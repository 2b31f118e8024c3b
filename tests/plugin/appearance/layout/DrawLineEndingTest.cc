/*
 * Compares the path operators that DrawLineEnding adds to a layout, given the end to draw at, the
 * line's other end for the direction, and the style.
 */
#include <gtest/gtest.h>

#include "host/api/Core.h"
#include "plugin/appearance/layout/DrawLineEnding.h"

namespace {
constexpr HSFixedPoint point(int h, int v) { return {h * kFixedOne, v * kFixedOne}; }
}  // namespace

// At the end of a line that runs to the right, and one unit thick.
TEST(DrawLineEnding, EachStyleHasItsShape) {
  // Arrow sides are 9 long at 30 degrees to the line: from the tip at 99, 9 * cos 30 = 7.7942
  // leads back to 91.2058, and 4.5 up or down.
  const struct {
    const char* style;
    bool flip;
    const char* content;
  } cases[] = {
      {"None", false, ""},
      {"Square", false, "97 47 6 6 re\nB\n"},
      {"Diamond", false, "97 50 m\n100 53 l\n103 50 l\n100 47 l\nb\n"},
      {"OpenArrow", false, "91.2058 54.5 m\n99 50 l\n91.2058 45.5 l\nS\n"},
      {"ClosedArrow", false, "91.2058 54.5 m\n99 50 l\n91.2058 45.5 l\nb\n"},
      {"ROpenArrow", false, "108.7942 45.5 m\n101 50 l\n108.7942 54.5 l\nS\n"},
      {"ROpenArrow", true, "91.2058 54.5 m\n99 50 l\n91.2058 45.5 l\nS\n"},
      {"Butt", false, "100 53 m\n100 47 l\nS\n"},
      {"Slash", false, "104.5 57.7942 m\n95.5 42.2058 l\nS\n"},
  };
  for (const auto& [style, flip, content] : cases) {
    CLayout layout;
    DrawLineEnding(layout, point(100, 50), point(0, 50), Core::atomFromText(style), flip);
    EXPECT_EQ(layout.getDesc(), content) << style;
  }
}

TEST(DrawLineEnding, LinesWithoutWidthOrLengthHaveEndsToo) {
  CLayout layout;
  // Two equal points give no direction, yet the end is upright as on a level line, and 3 to either
  // side as for width 1.
  layout.setLineWidth(0);
  DrawLineEnding(layout, point(9, 9), point(9, 9), Butt_K);
  EXPECT_EQ(layout.getDesc(), "0 w\n9 12 m\n9 6 l\nS\n");
}
