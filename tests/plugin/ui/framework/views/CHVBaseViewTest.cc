/*
 * Puts views into a window through their wrappers and checks what the wrappers report on layout,
 * clicks, scrolling and lifetime. Children are made under a parent's handle, show or settle then
 * lays them out, and only after that are rectangles and texts read or the mouse used. Click
 * procedures leave their trace in the shared string told, which takeTold reads and empties. The
 * last test works on a named window of its own beside the one from SetUp.
 */
#include "host/widgets/Theme.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/ui/framework/views/ControlViews.h"
#include "plugin/ui/framework/views/StaticViews.h"
#include "tests/plugin/ui/framework/views/WindowOfViews.h"

namespace {

class CHVBaseViewTest : public WindowOfViews {
 protected:
  // Answers the bare handle, so a caller may wrap it, or drop it and leave the view to its parent.
  static HVView text(const CHVBaseView& parent, const char* words) {
    const HVView made = HVStaticTextView::create(parent.view(), 0);
    HVStaticTextView::setText(made, CHSText(words).get());
    return made;
  }
  // The click data is the text to append, so told shows both which procedure ran and with which
  // data.
  static void tell(HVView, void* words) { told += static_cast<const char*>(words); }
};

TEST_F(CHVBaseViewTest, aWrapperOutlivesItsViewAndAHandleDoesNot) {
  const CHVTableContainerView row(HVTableContainerView::create(root.view(), 0, 0));
  const CHVCheckBoxView box(HVCheckBoxView::create(row.view(), viewId("swch")));
  const HVView handle = box.view();
  box.SetState(kChecked);
  EXPECT_EQ(HVBaseView::findViewById(root.view(), viewId("swch")), handle);
  // The views go with their window. This empties root as well, which is how TearDown knows that it
  // must not destroy the frame a second time.
  HavrView::destroyWindow(frame);

  EXPECT_FALSE(box.view());
  // Through an emptied wrapper a setter has no effect and the getters answer zero values:
  // unchecked, no columns, an empty rectangle.
  box.SetState(kChecked);
  EXPECT_EQ(box.GetState(), kUnchecked);
  EXPECT_EQ(row.GetNumColumns(), 0u);
  EXPECT_EQ(row.GetClientRect(), HVRect());
  // The handle was copied while the box lived and nothing empties the copy, so the host itself has
  // to refuse it, and guarded answers false.
  EXPECT_FALSE(guarded([&] { HVCheckBoxView::getState(handle); }));
}

TEST_F(CHVBaseViewTest, clickProceduresGetTheLatestDataAndEndWithTheirWrapper) {
  const HVView label = text(root, "here");
  show();
  {
    CHVStaticTextView wrapper(label);
    wrapper.SetClickProc(&tell);
    wrapper.SetRightClickProc(&tell);
    // The data is set after the procedures on purpose: the click must pass on what is set when it
    // happens, not what was there when the procedure was given.
    wrapper.SetClickData(const_cast<char*>("left "));
    wrapper.SetRightClickData(const_cast<char*>("right "));
    click("here");
    rightClick(at("here"));
    EXPECT_EQ(takeTold(), "left right ");
  }
  // The label is still in the window, but its wrapper went out of scope, and the procedures must
  // have gone with it.
  click("here");
  EXPECT_EQ(takeTold(), "");
}

TEST_F(CHVBaseViewTest, onlyWhatExpandsTakesSpareRoomAndOffsetsHoldForLaterChildren) {
  const CHVTableContainerView row(HVTableContainerView::create(root.view(), 0, 0));
  row.SetExpandAndPadHorizontally(true);
  row.SetNumColumns(kOneLine);
  row.SetHAlign(kAlignFill);
  row.SetGlobalOffsets({24, 0, 0, 0});
  const CHVStaticTextView first(text(row, "one"));
  // Set after the first label was made, so it only moves what follows: first stays at 24, and rest
  // begins 10 beyond the right edge of first.
  row.SetLeftOffset(10);
  const CHVFlipContainerView rest(HVFlipContainerView::create(row.view(), 0));
  rest.SetExpandAndPadHorizontally(true);
  show(500);
  EXPECT_EQ(first.GetParentRect().left, viewer::scaled(24));
  // The row is 500 wide, but first does not expand and so ends close behind its text. The spare
  // room goes to rest, which reaches 500.
  EXPECT_LT(first.GetParentRect().right, 80);
  EXPECT_EQ(rest.GetParentRect().left, first.GetParentRect().right + viewer::scaled(10));
  EXPECT_EQ(rest.GetParentRect().right, 500);
}

TEST_F(CHVBaseViewTest, aFlipContainerShowsOneChildAndMakesNoWidgetsForTheOthers) {
  const CHVFlipContainerView flip(HVFlipContainerView::create(root.view(), 0));
  show();
  const CHVStaticTextView first(text(flip, "one")), second(text(flip, "two")), third(text(flip, "three"));
  settle();
  EXPECT_EQ(texts(), std::vector<std::string>{"one"});
  second.Show(true);
  settle();
  EXPECT_EQ(texts(), std::vector<std::string>{"two"});
  // Asks with gtkIfMade because it reports a widget without requiring one. The third child was
  // never shown, so there must be none.
  EXPECT_EQ(viewer::widgetOf(third.view()).gtkIfMade(), nullptr);
}

TEST_F(CHVBaseViewTest, aSplitterKeepsWhereItsBarWasMovedAndAScrollViewScrolls) {
  const CHVSplitterView splitter(HVSplitterView::create(root.view()));
  const CHVTabStripView strip(HVTabStripView::create(splitter.view(), true));
  const CHVScrollView scroller(HVScrollView::create(splitter.view(), 0));
  const CHVTableContainerView list(HVTableContainerView::create(scroller.view(), 0, 0));
  for (int i = 0; i < 100; ++i) text(list, std::to_string(i).c_str());
  // Static, so that the procedures below can reach it without a capture, which a plain function
  // pointer could not carry.
  static const char* current = "First";
  for (const char* title : {"First", "Second"}) {
    const CHVGenericTabView tab(HVGenericTabView::create(strip.view(), CHSText(title).get(), nullptr));
    tab.SetExecuteProc([](void* own) { current = static_cast<const char*>(own); }, const_cast<char*>(title));
    tab.SetComputeProc([](void* own) { return std::string(current) == static_cast<const char*>(own); },
                       const_cast<char*>(title));
  }
  scroller.SetDrawable(list.view());
  splitter.SetLeftView(strip.view());
  splitter.SetRightView(scroller.view());
  splitter.SetLeftWidth(150);
  show();
  // The window starts at 20 and the left view is 150 wide, so 1 more hits the bar at 171. Dragging
  // by 60 makes the width 150 + 60 = 210.
  const Spot bar{20 + 151, at("Second").y + 100};
  drag(bar, bar.movedBy(60, 0));
  EXPECT_EQ(splitter.GetLeftWidth(), 210);

  click("Second");
  EXPECT_TRUE(gtk_toggle_button_get_active(GTK_TOGGLE_BUTTON(widget("Second"))));
  EXPECT_FALSE(gtk_toggle_button_get_active(GTK_TOGGLE_BUTTON(widget("First"))));

  // Taken before scrolling, since the label must move up by exactly the 300 that the aperture
  // moves down.
  const int before = at("50").y;
  list.ScrollTo(0, 300);
  settle();
  takePicture("splitter");
  EXPECT_EQ(list.GetAperture().top, 300);
  EXPECT_EQ(at("50").y, before - 300);
}

TEST_F(CHVBaseViewTest, aNamedWindowShowsAToolbarAndComesBackWhereItWas) {
  const auto openPalette = [this] {
    const HVWindow palette = HavrView::newNamedWindow("Palette", kFloatingLayer, kWindowResizable, nullptr, nullptr);
    HVToolBarView::create(HVTableContainerView::getWindowRoot(palette, 0), HavrView::toolbarNamed("Commenting"));
    HavrView::showWindow(palette);
    settle();
    return palette;
  };
  const HVRect place{100, 200, 700, 400};
  const HVWindow first = openPalette();
  HavrView::setWindowFrame(first, &place);
  settle();
  EXPECT_GT(texts().size(), 5u);
  // The first palette has to be gone before the second opens: the frame is expected to be
  // remembered under the name "Palette", not copied from a window still open.
  HavrView::destroyWindow(first);

  const HVWindow second = openPalette();
  HVRect shown;
  HavrView::windowFrame(second, &shown);
  EXPECT_EQ(shown, place);
  // TearDown only destroys the frame from SetUp, so the palettes must be destroyed here.
  HavrView::destroyWindow(second);
}

}  // namespace
