/*
 * Draws polygons and polygon lines corner by corner and checks how a shape ends, what interrupts
 * it and how a corner moves afterwards. While a shape is being drawn, clicks add corners and
 * editing keys do nothing; once it is finished, keys act on the shape or choose a tool again.
 */
#include "tests/plugin/tools/ToolDriver.h"

namespace {

class Polygons : public ToolDriver {};

TEST_F(Polygons, needThreeCornersAndCloseAtTheFirst) {
  open({{}});
  chooseTool("Polygon Tool");
  click(at(100, 600));
  doubleClick(at(200, 600));  // too early
  click(at(200, 500));
  // Four pixels beside the first corner is near enough to close the shape. The first point is then
  // stored again as the last, hence four for three corners.
  click(at(100, 600).movedBy(4, -4));
  const std::vector<CFPPoint> corners = pointsIn(only("/Polygon").getKey("/Vertices"));
  ASSERT_EQ(corners.size(), 4u);
  EXPECT_EQ(corners.front(), corners.back());

  chooseTool("Polygon Line Tool");
  click(at(300, 600));
  rightClick(at(400, 600));
  EXPECT_EQ(menuItems(), std::vector<std::string>{"Cancel"});
  choose({"Cancel"});
  EXPECT_TRUE(saved(0, "/PolyLine").empty());
}

TEST_F(Polygons, endWithADoubleClickAndTheNextKeyTakesItsTool) {
  open({{}});
  chooseTool("Polygon Tool");
  click(at(100, 600));
  click(at(200, 600));
  doubleClick(at(200, 500));
  EXPECT_EQ(saved(0, "/Polygon").size(), 1u);
  press("s");
  EXPECT_TRUE(waitFor([] { return HavrView::toolType(HavrView::activeTool()) == Core::atomFromText("Text"); }));
}

TEST_F(Polygons, moveOneCornerByItsHandle) {
  for (const std::string subtype : {"/Polygon", "/PolyLine"}) {
    open({{"/Subtype " + subtype + " /C [1 0 0] /Rect [99 499 201 601] /Vertices [100 600 200 600 200 500]"}});
    click(at(150, 600));
    drag(at(200, 600), at(260, 640));
    const std::vector<CFPPoint> corners = pointsIn(only(subtype).getKey("/Vertices"));
    ASSERT_GE(corners.size(), 3u);
    EXPECT_EQ(corners[0], (CFPPoint{100, 600}));
    EXPECT_TRUE(isAt(corners[1], 260, 640));
    EXPECT_EQ(corners[2], (CFPPoint{200, 500}));
  }
}

TEST_F(Polygons, keysBetweenTheCornersAreNotForTheShape) {
  open({{}});
  chooseTool("Polygon Tool");
  click(at(100, 600));
  // None of these may remove a corner or end the drawing; the same Delete further down removes the
  // finished shape.
  for (const char* key : {"Delete", "BackSpace", "ctrl+z"}) press(key);
  click(at(200, 600));
  click(at(200, 500));
  click(at(100, 600));
  EXPECT_EQ(saved(0, "/Polygon").size(), 1u);

  click(at(150, 600));
  press("Delete");
  EXPECT_TRUE(saved(0, "/Polygon").empty());
}

}  // namespace
