// Views that hold and place other views.
#pragma once

#include "host/api/views/HVView.h"

enum HVContainerAlignment : int32_t { kAlignStart = 0, kAlignEnd = 1, kAlignCentre = 2, kAlignFill = 3 };
inline constexpr uint32_t kOneLine = 500;  // columns enough for any row

// A container has its children one below the other. Offsets and alignments are given to a child when it is made:
// they hold for the children that follow.
inline HFT gHVContainerViewFTab = nullptr;
namespace HVContainerView {
inline constexpr HostOperation<&gHVContainerViewFTab, 1000, HVView(HVView parent, uint32_t id)> create{"create"};

// These leave room round each child.
inline constexpr HostOperation<&gHVContainerViewFTab, 1, void(HVView view, int32_t pixels)> setTopOffset{
    "setTopOffset"};
inline constexpr HostOperation<&gHVContainerViewFTab, 2, void(HVView view, int32_t pixels)> setLeftOffset{
    "setLeftOffset"};
inline constexpr HostOperation<&gHVContainerViewFTab, 4, void(HVView view, int32_t pixels)> setRightOffset{
    "setRightOffset"};
inline constexpr HostOperation<&gHVContainerViewFTab, 1021,
                               void(HVView view, int32_t left, int32_t top, int32_t right, int32_t bottom)>
    setInnerMargins{"setInnerMargins"};
inline constexpr HostOperation<&gHVContainerViewFTab, 1022, void(HVView view)> resetOffsets{"resetOffsets"};
// This aligns a child in its cell. At first children stand at the left, half-way up.
inline constexpr HostOperation<&gHVContainerViewFTab, 6, void(HVView view, HVContainerAlignment alignment)>
    setHorizontalAlignment{"setHorizontalAlignment"};
inline constexpr HostOperation<&gHVContainerViewFTab, 1010, void(HVView view, HVContainerAlignment alignment)>
    setVerticalAlignment{"setVerticalAlignment"};
// The container itself takes the room that its parent has to spare.
inline constexpr HostOperation<&gHVContainerViewFTab, 18, void(HVView view, bool on)> setExpandAndPadHorizontally{
    "setExpandAndPadHorizontally"};
inline constexpr HostOperation<&gHVContainerViewFTab, 1012, void(HVView view, bool on)> setExpandAndPadVertically{
    "setExpandAndPadVertically"};

inline constexpr HostOperation<&gHVContainerViewFTab, 1013, void(HVView view, int32_t pixels)> setMinWidth{
    "setMinWidth"};
// The container has this width where there is room, and gives way where there is not.
inline constexpr HostOperation<&gHVContainerViewFTab, 1043, void(HVView view, int32_t pixels)> setUsualWidth{
    "setUsualWidth"};
// These leave room round all children together, outside the border.
inline constexpr HostOperation<&gHVContainerViewFTab, 1020,
                               void(HVView view, int32_t left, int32_t top, int32_t right, int32_t bottom)>
    setGlobalOffsets{"setGlobalOffsets"};
inline constexpr HostOperation<&gHVContainerViewFTab, 1030,
                               void(HVView view, int32_t left, int32_t top, int32_t right, int32_t bottom)>
    setBorderThicknesses{"setBorderThicknesses"};
inline constexpr HostOperation<&gHVContainerViewFTab, 1032, void(HVView view, const PDColorValue* color)>
    setBorderColor{"setBorderColor"};
inline constexpr HostOperation<&gHVContainerViewFTab, 1036, void(HVView view, HVBrush brush)> setBackgroundBrush{
    "setBackgroundBrush"};
inline constexpr HostOperation<&gHVContainerViewFTab, 1040, void(HVView view, HVCursor cursor)> setCursor{"setCursor"};
// Clicks that no child takes go on to the parent, and so up to the row of a panel. On at first.
inline constexpr HostOperation<&gHVContainerViewFTab, 1041, void(HVView view, bool on)> setForwardClicksToParent{
    "setForwardClicksToParent"};
// Gives the keyboard to the first child that takes it.
inline constexpr HostOperation<&gHVContainerViewFTab, 1042, void(HVView view)> setContainerFocus{"setContainerFocus"};
}  // namespace HVContainerView

// A container whose children fill cells, row by row. Those that are hidden take no cell.
inline HFT gHVTableContainerViewFTab = nullptr;
namespace HVTableContainerView {
inline constexpr HostOperation<&gHVTableContainerViewFTab, 0, void(HVView view, uint32_t columns)> setColumns{
    "setColumns"};
inline constexpr HostOperation<&gHVTableContainerViewFTab, 1, HVView(HVView parent, uint32_t id, int32_t option)>
    create{"create"};
// Makes the table if the window has no main view yet. Null when the main view is no table.
inline constexpr HostOperation<&gHVTableContainerViewFTab, 2, HVView(HVWindow window, int32_t option)> getWindowRoot{
    "getWindowRoot"};
inline constexpr HostOperation<&gHVTableContainerViewFTab, 1000, uint32_t(HVView view)> getColumns{"getColumns"};
inline constexpr HostOperation<&gHVTableContainerViewFTab, 1001,
                               void(HVView view, int32_t horizontal, int32_t vertical)>
    setGutters{"setGutters"};
}  // namespace HVTableContainerView

// A container that shows one child: the first, until another is shown, also by HVBaseView::showView.
inline HFT gHVFlipContainerViewFTab = nullptr;
namespace HVFlipContainerView {
inline constexpr HostOperation<&gHVFlipContainerViewFTab, 1000, HVView(HVView parent, int32_t option)> create{"create"};
inline constexpr HostOperation<&gHVFlipContainerViewFTab, 1001, void(HVView view, HVView child)> showChild{"showChild"};
}  // namespace HVFlipContainerView

// A view that shows nothing and only takes up room.
inline HFT gHVGapViewFTab = nullptr;
namespace HVGapView {
inline constexpr HostOperation<&gHVGapViewFTab, 1000, HVView(HVView parent, uint32_t id)> create{"create"};
inline constexpr HostOperation<&gHVGapViewFTab, 1010, void(HVView view, int32_t pixels)> setMinWidth{"setMinWidth"};
}  // namespace HVGapView

inline HFT gHVScrollViewFTab = nullptr;
namespace HVScrollView {
inline constexpr HostOperation<&gHVScrollViewFTab, 1000, HVView(HVView parent, uint32_t id)> create{"create"};
// Sets the view that is scrolled.
inline constexpr HostOperation<&gHVScrollViewFTab, 1001, void(HVView view, HVView child)> setDrawable{"setDrawable"};
// Without the horizontal bar the drawable is as wide as the room that there is.
inline constexpr HostOperation<&gHVScrollViewFTab, 1002, void(HVView view, bool on)> showHorizontalScrollBar{
    "showHorizontalScrollBar"};
}  // namespace HVScrollView

// Two parts with a bar between them that the user moves. Only the children that were put into a part show.
inline HFT gHVSplitterViewFTab = nullptr;
namespace HVSplitterView {
inline constexpr HostOperation<&gHVSplitterViewFTab, 1000, HVView(HVView parent)> create{"create"};
inline constexpr HostOperation<&gHVSplitterViewFTab, 1011, void(HVView view, HVView child)> setLeftView{"setLeftView"};
inline constexpr HostOperation<&gHVSplitterViewFTab, 1012, void(HVView view, HVView child)> setRightView{
    "setRightView"};
inline constexpr HostOperation<&gHVSplitterViewFTab, 1020, void(HVView view, int32_t pixels)> setLeftWidth{
    "setLeftWidth"};
inline constexpr HostOperation<&gHVSplitterViewFTab, 1021, int32_t(HVView view)> getLeftWidth{"getLeftWidth"};
}  // namespace HVSplitterView

inline HFT gHVTabStripViewFTab = nullptr;
namespace HVTabStripView {
inline constexpr HostOperation<&gHVTabStripViewFTab, 1000, HVView(HVView parent, bool vertical)> create{"create"};
inline constexpr HostOperation<&gHVTabStripViewFTab, 1001, void(HVView view, const HVRect* margins)> setMargins{
    "setMargins"};
inline constexpr HostOperation<&gHVTabStripViewFTab, 1002, void(HVView view, int32_t pixels)> setTabGap{"setTabGap"};
}  // namespace HVTabStripView

// One tab of a strip. It is drawn as the current one while its procedure says that it is marked.
inline HFT gHVGenericTabViewFTab = nullptr;
namespace HVGenericTabView {
inline constexpr HostOperation<&gHVGenericTabViewFTab, 1000, HVView(HVView strip, HSText title, HVIconBundle icon)>
    create{"create"};
inline constexpr HostOperation<&gHVGenericTabViewFTab, 1002, void(HVView view, bool on)> showTitle{"showTitle"};
inline constexpr HostOperation<&gHVGenericTabViewFTab, 1010,
                               void(HVView view, HavrView::ExecuteProcedure* procedure, void* clientData)>
    setExecuteProc{"setExecuteProc"};
inline constexpr HostOperation<&gHVGenericTabViewFTab, 1011,
                               void(HVView view, HavrView::ConditionProcedure* procedure, void* clientData)>
    setComputeMarkedProc{"setComputeMarkedProc"};
}  // namespace HVGenericTabView

// Shows a toolbar, which outlives the view, inside a window of views.
inline HFT gHVToolBarViewFTab = nullptr;
namespace HVToolBarView {
inline constexpr HostOperation<&gHVToolBarViewFTab, 1000, HVView(HVView parent, HVToolbar toolbar)> create{"create"};
inline constexpr HostOperation<&gHVToolBarViewFTab, 1001, HVToolbar(HVView view)> getToolBar{"getToolBar"};
inline constexpr HostOperation<&gHVToolBarViewFTab, 1002, HVDoc(HVView view)> getDocument{"getDocument"};
}  // namespace HVToolBarView
