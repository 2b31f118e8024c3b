// Views that hold and place other views.
#pragma once

#include "host/api/views/HVView.h"

enum HVContainerAlignment : int32_t { kAlignStart = 0, kAlignEnd = 1, kAlignCentre = 2, kAlignFill = 3 };
inline constexpr uint32_t kOneLine = 500;  // columns enough for any row

// A container has its children one below the other. Offsets and alignments are given to a child when it is made:
// they hold for the children that follow.
inline HFT gHVContainerViewFTab = nullptr;
namespace HVContainerView {
HOST_OPERATION(gHVContainerViewFTab, 1000, create, HVView(HVView parent, uint32_t id));

// These leave room round each child.
HOST_OPERATION(gHVContainerViewFTab, 1, setTopOffset, void(HVView view, int32_t pixels));
HOST_OPERATION(gHVContainerViewFTab, 2, setLeftOffset, void(HVView view, int32_t pixels));
HOST_OPERATION(gHVContainerViewFTab, 4, setRightOffset, void(HVView view, int32_t pixels));
HOST_OPERATION(gHVContainerViewFTab, 1021, setInnerMargins,
               void(HVView view, int32_t left, int32_t top, int32_t right, int32_t bottom));
HOST_OPERATION(gHVContainerViewFTab, 1022, resetOffsets, void(HVView view));
// This aligns a child in its cell. At first children stand at the left, half-way up.
HOST_OPERATION(gHVContainerViewFTab, 6, setHorizontalAlignment, void(HVView view, HVContainerAlignment alignment));
HOST_OPERATION(gHVContainerViewFTab, 1010, setVerticalAlignment, void(HVView view, HVContainerAlignment alignment));
// The container itself takes the room that its parent has to spare.
HOST_OPERATION(gHVContainerViewFTab, 18, setExpandAndPadHorizontally, void(HVView view, bool on));
HOST_OPERATION(gHVContainerViewFTab, 1012, setExpandAndPadVertically, void(HVView view, bool on));

HOST_OPERATION(gHVContainerViewFTab, 1013, setMinWidth, void(HVView view, int32_t pixels));
// The container has this width where there is room, and gives way where there is not.
HOST_OPERATION(gHVContainerViewFTab, 1043, setUsualWidth, void(HVView view, int32_t pixels));
// These leave room round all children together, outside the border.
HOST_OPERATION(gHVContainerViewFTab, 1020, setGlobalOffsets,
               void(HVView view, int32_t left, int32_t top, int32_t right, int32_t bottom));
HOST_OPERATION(gHVContainerViewFTab, 1030, setBorderThicknesses,
               void(HVView view, int32_t left, int32_t top, int32_t right, int32_t bottom));
HOST_OPERATION(gHVContainerViewFTab, 1032, setBorderColor, void(HVView view, const PDColorValue* color));
HOST_OPERATION(gHVContainerViewFTab, 1036, setBackgroundBrush, void(HVView view, HVBrush brush));
HOST_OPERATION(gHVContainerViewFTab, 1040, setCursor, void(HVView view, HVCursor cursor));
// Clicks that no child takes go on to the parent, and so up to the row of a panel. On at first.
HOST_OPERATION(gHVContainerViewFTab, 1041, setForwardClicksToParent, void(HVView view, bool on));
// Gives the keyboard to the first child that takes it.
HOST_OPERATION(gHVContainerViewFTab, 1042, setContainerFocus, void(HVView view));
}  // namespace HVContainerView

// A container whose children fill cells, row by row. Those that are hidden take no cell.
inline HFT gHVTableContainerViewFTab = nullptr;
namespace HVTableContainerView {
HOST_OPERATION(gHVTableContainerViewFTab, 0, setColumns, void(HVView view, uint32_t columns));
HOST_OPERATION(gHVTableContainerViewFTab, 1, create, HVView(HVView parent, uint32_t id, int32_t option));
// Makes the table if the window has no main view yet. Null when the main view is no table.
HOST_OPERATION(gHVTableContainerViewFTab, 2, getWindowRoot, HVView(HVWindow window, int32_t option));
HOST_OPERATION(gHVTableContainerViewFTab, 1000, getColumns, uint32_t(HVView view));
HOST_OPERATION(gHVTableContainerViewFTab, 1001, setGutters, void(HVView view, int32_t horizontal, int32_t vertical));
}  // namespace HVTableContainerView

// A container that shows one child: the first, until another is shown, also by HVBaseView::showView.
inline HFT gHVFlipContainerViewFTab = nullptr;
namespace HVFlipContainerView {
HOST_OPERATION(gHVFlipContainerViewFTab, 1000, create, HVView(HVView parent, int32_t option));
HOST_OPERATION(gHVFlipContainerViewFTab, 1001, showChild, void(HVView view, HVView child));
}  // namespace HVFlipContainerView

// A view that shows nothing and only takes up room.
inline HFT gHVGapViewFTab = nullptr;
namespace HVGapView {
HOST_OPERATION(gHVGapViewFTab, 1000, create, HVView(HVView parent, uint32_t id));
HOST_OPERATION(gHVGapViewFTab, 1010, setMinWidth, void(HVView view, int32_t pixels));
}  // namespace HVGapView

inline HFT gHVScrollViewFTab = nullptr;
namespace HVScrollView {
HOST_OPERATION(gHVScrollViewFTab, 1000, create, HVView(HVView parent, uint32_t id));
// Sets the view that is scrolled.
HOST_OPERATION(gHVScrollViewFTab, 1001, setDrawable, void(HVView view, HVView child));
// Without the horizontal bar the drawable is as wide as the room that there is.
HOST_OPERATION(gHVScrollViewFTab, 1002, showHorizontalScrollBar, void(HVView view, bool on));
}  // namespace HVScrollView

// Two parts with a bar between them that the user moves. Only the children that were put into a part show.
inline HFT gHVSplitterViewFTab = nullptr;
namespace HVSplitterView {
HOST_OPERATION(gHVSplitterViewFTab, 1000, create, HVView(HVView parent));
HOST_OPERATION(gHVSplitterViewFTab, 1011, setLeftView, void(HVView view, HVView child));
HOST_OPERATION(gHVSplitterViewFTab, 1012, setRightView, void(HVView view, HVView child));
HOST_OPERATION(gHVSplitterViewFTab, 1020, setLeftWidth, void(HVView view, int32_t pixels));
HOST_OPERATION(gHVSplitterViewFTab, 1021, getLeftWidth, int32_t(HVView view));
}  // namespace HVSplitterView

inline HFT gHVTabStripViewFTab = nullptr;
namespace HVTabStripView {
HOST_OPERATION(gHVTabStripViewFTab, 1000, create, HVView(HVView parent, bool vertical));
HOST_OPERATION(gHVTabStripViewFTab, 1001, setMargins, void(HVView view, const HVRect* margins));
HOST_OPERATION(gHVTabStripViewFTab, 1002, setTabGap, void(HVView view, int32_t pixels));
}  // namespace HVTabStripView

// One tab of a strip. It is drawn as the current one while its procedure says that it is marked.
inline HFT gHVGenericTabViewFTab = nullptr;
namespace HVGenericTabView {
HOST_OPERATION(gHVGenericTabViewFTab, 1000, create, HVView(HVView strip, HSText title, HVIconBundle icon));
HOST_OPERATION(gHVGenericTabViewFTab, 1002, showTitle, void(HVView view, bool on));
HOST_OPERATION(gHVGenericTabViewFTab, 1010, setExecuteProc,
               void(HVView view, HavrView::ExecuteProcedure* procedure, void* clientData));
HOST_OPERATION(gHVGenericTabViewFTab, 1011, setComputeMarkedProc,
               void(HVView view, HavrView::ConditionProcedure* procedure, void* clientData));
}  // namespace HVGenericTabView

// Shows a toolbar, which outlives the view, inside a window of views.
inline HFT gHVToolBarViewFTab = nullptr;
namespace HVToolBarView {
HOST_OPERATION(gHVToolBarViewFTab, 1000, create, HVView(HVView parent, HVToolbar toolbar));
HOST_OPERATION(gHVToolBarViewFTab, 1001, getToolBar, HVToolbar(HVView view));
HOST_OPERATION(gHVToolBarViewFTab, 1002, getDocument, HVDoc(HVView view));
}  // namespace HVToolBarView
