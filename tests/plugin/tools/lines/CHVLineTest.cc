/*
 * Drives line annotations through the window with mouse, keys and menus, then reads back the
 * entries they ended up with: end points, leaders, captions and measurement labels. The tests on
 * Lines open a page made of kLine or similar shapes plus a few extra dictionary entries, and those
 * extras decide which commands the menu has. The last two tests open no page: one splits plain
 * strings into label and measurement, the other registers and unregisters a measure updater.
 */
#include "host/api/HavrTextServices.h"
#include "host/api/HavrViewUserInterface.h"
#include "plugin/tools/drawing/CHVMeasureLabels.h"
#include "plugin/tools/lines/MeasureUpdater.h"
#include "tests/plugin/tools/ToolDriver.h"

namespace {

class Lines : public ToolDriver {
 protected:
  static constexpr char kLine[] = "/Subtype /Line /C [1 0 0] /Rect [95 580 305 620] /L [100 600 300 600] ";
  bool isEditing() const { return HavrTextServices::activeEditSession(document); }
  bool offers(const std::string& item) const { return std::ranges::count(menuItems(), item); }
};

// The sign of /LL is relative to the direction from start to end. Once the ends swap, 20 has to
// become -20, or the leaders would jump to the other side.
TEST_F(Lines, flipWithTheirLeadersOnTheSameSide) {
  open({{kLine + std::string("/LL 20")}});
  rightClick(at(150, 620));
  EXPECT_FALSE(offers("Measure Preferences"));
  choose({"Flip Line"});
  EXPECT_EQ(pointsIn(only("/Line").getKey("/L")), (std::vector<CFPPoint>{{300, 600}, {100, 600}}));
  EXPECT_EQ(only("/Line").getKey("/LL").getNumericValue(), -20);
}

TEST_F(Lines, holdTheirEndsToADirection) {
  open({{kLine + std::string("/IT /LineDimension")}});
  click(at(150, 600));
  // From the fixed end at (100, 600) the pointer goes 105 across and 95 up. That is close to the
  // diagonal but not on it, so equal offsets can only come from Shift.
  drag(at(300, 600), at(205, 695), "shift");
  CFPPoint end = pointsIn(only("/Line").getKey("/L")).at(1);
  EXPECT_NEAR(end.h - 100, end.v - 600, 1);

  // (130, 630) lies on the diagonal on which the first drag left the line.
  rightClick(at(130, 630));
  choose({"Measure Preferences"});
  click(item("orth"));
  takePicture("measuring");
  click("OK");
  // 40 across and 140 up is nearer to the vertical, so the end has to land at h = 100 with no key
  // held.
  drag(at(end.h, end.v), at(140, 740));
  // Removed before the expectations, so that the setting does not reach later tests.
  HavrViewUserInterface::removePreference("Measuring", "UseOrtho");
  end = pointsIn(only("/Line").getKey("/L")).at(1);
  EXPECT_NEAR(end.h, 100, 1);
  EXPECT_GT(end.v, 730);
}

TEST_F(Lines, haveTheirCaptionEditedInPlace) {
  open({{kLine + std::string("/Cap true /Contents (Wall) /RC (<body><p><b>Wall</b></p></body>)")}});
  doubleClick(at(130, 600));
  ASSERT_TRUE(isEditing());
  type("dropped");
  press("Escape");
  EXPECT_FALSE(isEditing());
  EXPECT_TRUE(HavrViewUserInterface::annotationIsSelected(document, annotation(0, 0)));
  EXPECT_EQ(textIn(only("/Line")), "Wall");

  // Works without a click because Escape has left the line selected.
  press("Return");  // the default action
  type(" one");
  click(at(400, 500));
  EXPECT_EQ(textIn(only("/Line")), "Wall one");

  doubleClick(at(130, 600));
  press("ctrl+a");
  press("Delete");
  click(at(400, 500));
  // Joined so that one comparison covers both: rich text left in /RC would keep the old caption
  // alive.
  EXPECT_EQ(textIn(only("/Line")) + textIn(only("/Line"), "/RC"), "");
}

TEST_F(Lines, getTheirCaptionBackInPlace) {
  open({{kLine + std::string("/IT /LineDimension /Cap true /Contents (12.5 mm)")}});
  click(at(130, 600));
  // The drag starts at the middle of the line, where the caption sits, and so moves the caption
  // alone. /CO is the way it went: 230 - 200 = 30 and 640 - 600 = 40.
  drag(at(200, 600), at(230, 640));
  EXPECT_TRUE(isAt(pointsIn(only("/Line").getKey("/CO")).at(0), 30, 40));
  rightClick(at(130, 600));
  choose({"Restore Caption Placement"});
  EXPECT_FALSE(only("/Line").hasKey("/CO"));
  undo();
  EXPECT_TRUE(only("/Line").hasKey("/CO"));
}

TEST_F(Lines, withLockedContentsStayAsTheyAre) {
  // 512 is the LockedContents bit of /F.
  open({{kLine + std::string("/IT /LineDimension /Cap true /Contents (12.5 mm) /F 512")}});
  doubleClick(at(130, 600));
  EXPECT_FALSE(isEditing());
  rightClick(at(130, 600));
  EXPECT_TRUE(offers("Measure Preferences"));
  EXPECT_FALSE(offers("Add Label") || offers("Restore Caption Placement"));
  EXPECT_FALSE(gtk_widget_is_sensitive(widget("Flip Line")));
}

TEST_F(Lines, andOtherShapesThatMeasureTakeALabelInAnyScript) {
  const std::string corners = " /C [1 0 0] /Rect [99 499 301 601] /Vertices [100 600 300 600 300 500] ";
  for (const auto& [subtype, entries] : {std::pair("/Line", kLine + std::string("/IT /LineDimension")),
                                         {"/Polygon", "/Subtype /Polygon /IT /PolygonDimension" + corners},
                                         {"/PolyLine", "/Subtype /PolyLine /IT /PolyLineDimension" + corners}}) {
    SCOPED_TRACE(subtype);
    open({{entries + " /Contents (12.5 mm)"}});
    // All three shapes have an edge from (100, 600) to (300, 600), so one point serves for each of
    // them.
    rightClick(at(130, 600));
    choose({"Add Label"});
    type("Стена\n");
    EXPECT_EQ(getLabel(textIn(only(subtype))).label.utf8(), "Стена");

    rightClick(at(130, 600));
    choose({"Edit Label"});
    type("x");
    click("Cancel");
    EXPECT_EQ(getLabel(textIn(only(subtype))).label.utf8(), "Стена");

    rightClick(at(130, 600));
    choose({"Delete Label"});
    // The line break between label and measurement has to go too.
    EXPECT_EQ(textIn(only(subtype)), "12.5 mm");
  }
}

TEST_F(Lines, withoutAMeasurementTakeNoLabel) {
  // Empty contents have no measurement to put a label on; "Wall\n" has a label but nothing after
  // it.
  for (const auto& [contents, command] : {std::pair("", "Add Label"), {"Wall\n", "Edit Label"}}) {
    open({{kLine + std::string("/IT /LineDimension /Contents (") + contents + ")"}});
    rightClick(at(130, 600));
    EXPECT_TRUE(gtk_widget_is_sensitive(widget("Measure Preferences")));
    EXPECT_FALSE(gtk_widget_is_sensitive(widget(command))) << command;
    press("Escape");
  }
}

TEST_F(WithPlugin, aLabelIsTheFirstOfSeveralLines) {
  // The first line is a label only if a line break follows. "\r\n" counts as one break and the
  // blanks after it are dropped, while an empty first line gives no label and leaves the text
  // whole, break included.
  for (const auto& [contents, label, measurement] : {std::tuple("12 mm", "", "12 mm"),
                                                     {"Wall\r\n  12 mm\n3 m", "Wall", "12 mm\n3 m"},
                                                     {"\n12 mm", "", "\n12 mm"},
                                                     {"Wall\n", "Wall", ""},
                                                     {"", "", ""}}) {
    EXPECT_EQ(getLabel(contents).label.utf8(), label);
    EXPECT_EQ(getLabel(contents).measurement.utf8(), measurement);
  }
}

// A registration is known by the function and its data together, so the same function with &other
// can neither take the place nor free it.
TEST(MeasureUpdater, isOneAtATime) {
  const CommentMeasureUpdater updater = [](void*) {};
  int mine = 0, other = 0;
  EXPECT_TRUE(CommentRegisterMeasureUpdater(updater, &mine));
  EXPECT_FALSE(CommentRegisterMeasureUpdater(updater, &other));
  EXPECT_FALSE(CommentUnregisterMeasureUpdater(updater, &other));
  EXPECT_TRUE(CommentUnregisterMeasureUpdater(updater, &mine));
  EXPECT_TRUE(CommentRegisterMeasureUpdater(updater, &other));
}

}  // namespace
