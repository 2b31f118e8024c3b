/*
 * Sets, reads and chooses values in the pickers for colour, line style, line weight and opacity.
 * The value that a picker shows is read from its accessible description, while choices made by the
 * user arrive through execute procedures that write to told. Values set by code must leave told
 * empty. The pickers stand in one row, so the arrow keys can move between them and a change in
 * size shows as a shift of those behind.
 */
#include "host/api/Core.h"
#include "plugin/ui/framework/views/PickerViews.h"
#include "tests/plugin/ui/framework/views/WindowOfViews.h"

namespace {

class PickerViewsTest : public WindowOfViews {
 protected:
  void SetUp() override {
    WindowOfViews::SetUp();
    root.SetNumColumns(kOneLine);
  }
  static std::string valueOf(const CHVBaseView& picker) {
    return atk_object_get_description(gtk_widget_get_accessible(gtkOf(picker)));
  }
  // Two components are enough to tell the colours used here apart: with 65536 as full strength,
  // red gives "65536,0" and blue "0,65536".
  static void tellColor(const PDColorValue* color, void*) {
    told += color->space == kColorNone ? "none "
                                       : std::to_string(color->value[0]) + "," + std::to_string(color->value[2]) + " ";
  }
};

TEST_F(PickerViewsTest, showValuesThatAreNotInTheirListsAndKeepTheirSize) {
  const CHVColorSelectView color(HVColorSelectView::create(root.view(), kPickFillColor, 0));
  const CHVLineStyleSelectView style(HVLineStyleSelectView::create(root.view(), 0));
  const CHVLineWeightSelectView weight(HVLineWeightSelectView::create(root.view(), 0));
  const CHVTransparencySelectView opacity(HVTransparencySelectView::create(root.view(), 0));
  color.SetExecuteProc(&tellColor, nullptr);
  show();
  // Opacity is the last in the row, so it would move if one of the pickers before it changed its
  // width for a longer value.
  const HVRect place = opacity.GetParentRect();
  const auto values = [&] {
    settle();
    EXPECT_EQ(opacity.GetParentRect(), place);
    return valueOf(color) + "|" + valueOf(style) + "|" + valueOf(weight) + "|" + valueOf(opacity);
  };

  const PDColorValue cyan{kColorCMYK, {kFixedOne, 0, 0, 0}};
  // The dash array has ten places and the two unused here are not cut off: the description lists 1
  // and 2 and then eight zeros.
  const HVLineStyle dashes{Core::atomFromText("D"), 50, {kFixedOne, 2 * kFixedOne}};
  color.SetColor(&cyan);
  style.SetLineStyle(&dashes, false, false);
  weight.SetLineWeight(1000 * kFixedOne, false, false);
  // Shows as 50%, not rounded up to 51%.
  opacity.SetTransparency(0.505);
  EXPECT_EQ(values(), "Cyan|Dashed 1 2 0 0 0 0 0 0 0 0|1000 pt|50%");
  PDColorValue shown;
  color.GetColor(&shown);
  // The colour comes back in the space it was given in, not converted for display.
  EXPECT_EQ(shown.space, kColorCMYK);

  // For a colour, null alone means mixed. The others have a flag for it, which overrides the value
  // passed along, such as the 1 for opacity.
  color.SetColor(nullptr);
  style.SetLineStyle(nullptr, true, false);
  weight.SetLineWeight(0, true, false);
  opacity.SetTransparency(1, true);
  EXPECT_EQ(values(), "Mixed|Mixed|Mixed|Mixed");
  takePicture("pickers-mixed");
  EXPECT_EQ(takeTold(), "");
}

TEST_F(PickerViewsTest, aColorIsChosenByMouseByKeyboardAndFreely) {
  const CHVColorSelectView line(HVColorSelectView::create(root.view(), kPickStrokeColor, 0));
  const CHVColorSelectView fill(HVColorSelectView::create(root.view(), kPickFillColor, 0));
  line.SetExecuteProc(&tellColor, nullptr);
  fill.SetExecuteProc(&tellColor, nullptr);
  show();
  click("Line Color");
  // Only the fill may be empty here; the fill picker offers this entry below and reports it as
  // "none".
  EXPECT_FALSE(shows("No Color"));
  choose({"Red"});
  click("Fill Color");
  takePicture("palette");
  choose({"No Color"});
  EXPECT_EQ(takeTold(), "65536,0 none ");
  EXPECT_EQ(focused(), gtkOf(line)) << "a click leaves the keyboard where it was";

  press("space");
  // Within the open palette the arrows move between colours, five steps from Red to Blue. Once
  // Return has closed it, the same key moves on to the next picker.
  press("Right", 5);
  press("Return");
  EXPECT_EQ(valueOf(line), "Blue");
  press("Right");
  EXPECT_EQ(focused(), gtkOf(fill));
  press("Down");
  // Closes the palette without a choice, so told gains nothing from the fill picker.
  press("Escape");
  EXPECT_EQ(takeTold(), "0,65536 ");

  click("Fill Color");
  choose({"Other..."});
  press("alt+n");
  press("ctrl+a");
  // The tab leaves the field, so the typed code is taken over before OK is clicked. The green
  // part, 10, is not in what tellColor writes, so the description is checked too.
  type("#FF10FF\t");
  click("OK");
  EXPECT_EQ(valueOf(fill), "#FF10FF");
  EXPECT_EQ(takeTold(), "65536,65536 ");
}

TEST_F(PickerViewsTest, aLineStyleComesBackAsItWasAdded) {
  const CHVLineStyleSelectView style(HVLineStyleSelectView::create(root.view(), 0));
  static int drawings;
  const HVLineStyle own{.clientData = const_cast<char*>("cloud")};
  // Adds to the count only if the style to be drawn still carries its client data.
  style.AddLineStyle(&own, [](HVCanvas, int32_t, int32_t, const HVLineStyle* drawn, int32_t) {
    drawings += drawn->clientData != nullptr;
  });
  style.SetHasNoLine(true);
  style.SetNoLineText(CHSText("No Border").get());
  style.SetExecuteProc(
      [](const HVLineStyle* chosen, void*) { told += chosen ? static_cast<const char*>(chosen->clientData) : "none "; },
      nullptr);
  show();
  for (const char* entry : {"No Border", "Pattern 1"}) {
    click("Line Style");
    choose({entry});
  }
  EXPECT_EQ(takeTold(), "none cloud");
  EXPECT_GT(drawings, 0);
}

TEST_F(PickerViewsTest, mayBeDestroyedByTheirProcedureAndWhileTheirListIsOpen) {
  CHVLineWeightSelectView weight(HVLineWeightSelectView::create(root.view(), 0));
  // Destroys the picker from within its own call, so the picker must not use itself after the
  // procedure returns. The wrapper is the data and lives on in the test.
  weight.SetExecuteProc([](HSFixed, void* own) { static_cast<CHVLineWeightSelectView*>(own)->DestroyView(); }, &weight);
  const CHVColorSelectView color(HVColorSelectView::create(root.view(), kPickMarkupColor, 0));
  show();
  click("Line Width");
  choose({"3 pt"});
  EXPECT_FALSE(shows("Line Width"));

  click("Color");
  ASSERT_FALSE(menuItems().empty());
  // The list is a popup outside the window's own content, yet it must close with the window that
  // opened it.
  HavrView::destroyWindow(frame);
  settle();
  EXPECT_TRUE(menuItems().empty());
}

}  // namespace
