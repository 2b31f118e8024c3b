// Views: a tree of controls under a window, a toolbar or a row of a panel. Each class of view has a table of its own,
// and every view also answers to the table of HVBaseView, which is here.
//
// A view that is made in a parent becomes its last child. The host destroys views; the handle of a dead one raises.
// What the program changes in a view calls none of its procedures, unless the operation says so.
#pragma once

#include "host/api/HavrViewUserInterface.h"

using HVView = HostHandle<struct HVViewTag>;

// The identifier of a view, from its four characters: viewId("cncl").
consteval uint32_t viewId(const char (&name)[5]) {
  return uint32_t(name[0]) << 24 | uint32_t(name[1]) << 16 | uint32_t(name[2]) << 8 | uint32_t(name[3]);
}

enum HVViewEvent : int32_t {
  kViewDies = 1,       // once, parents first, while the tree still stands
  kViewActivated = 6,  // a button was pressed, a box ticked, an entry chosen
  kViewResized = 12,
};
using HVViewEventProcedure = void(int32_t kind, HVView view, void* clientData);
using HVViewProcedure = void(HVView view, void* clientData);

enum HVFocusReason : int32_t { kFocusByProgram = 0, kFocusByTab = 1, kFocusByShiftTab = 2, kFocusByClick = 3 };

// Backgrounds, in the colours of the theme.
enum HVBrush : int32_t {
  kBrushFrame = 0,
  kBrushPanel = 1,
  kBrushStripe = 9,  // replies and notices: a little off kBrushList
  kBrushList = 12,
  kBrushHeader = 22,
};

enum HVFontFlags : int16_t {
  kFontPlain = 0,
  kFontSecondary = 2,  // paler
  kFontCount = 4,      // paler and smaller
  kFontHeading = 8,    // bold
  kFontContents = 32,  // the text of a comment
};

// A group of views that are to be equally wide.
using HVWidthGroup = struct HVWidthGroupRec*;

inline HFT gHVBaseViewFTab = nullptr;
namespace HVBaseView {
inline constexpr HostOperation<&gHVBaseViewFTab, 19, void(HVView view, int32_t* width, int32_t* height)> getSize{
    "getSize"};
inline constexpr HostOperation<&gHVBaseViewFTab, 1001, HVRect(HVView view)> getClientRect{"getClientRect"};
inline constexpr HostOperation<&gHVBaseViewFTab, 1002, HVRect(HVView view)> getParentRect{"getParentRect"};
// Answers the part of the view that shows, in the view's own coordinates.
inline constexpr HostOperation<&gHVBaseViewFTab, 1003, HVRect(HVView view)> getAperture{"getAperture"};
// Changes a point of the view into one of the screen, as pop-up menus take it.
inline constexpr HostOperation<&gHVBaseViewFTab, 1004, void(HVView view, int32_t* x, int32_t* y)> toScreenPoint{
    "toScreenPoint"};
// A null rectangle means the whole view. The procedures that a button or a tab is drawn by are asked again.
inline constexpr HostOperation<&gHVBaseViewFTab, 1005, void(HVView view, const HVRect* rectangle)> invalidateRect{
    "invalidateRect"};

// The view is one that scrolls, or that is the drawable of one.
inline constexpr HostOperation<&gHVBaseViewFTab, 1010, void(HVView view, int32_t x, int32_t y)> scrollTo{"scrollTo"};

// Destroys the view with its children.
inline constexpr HostOperation<&gHVBaseViewFTab, 1022, void(HVView view)> destroyView{"destroyView"};
// Answers the first such view below the given one, or null.
inline constexpr HostOperation<&gHVBaseViewFTab, 1023, HVView(HVView view, uint32_t id)> findViewById{"findViewById"};
using Visitor = bool(HVView parent, HVView view, void* clientData);  // false ends the walk
inline constexpr HostOperation<&gHVBaseViewFTab, 1024, void(HVView root, Visitor* visit, void* clientData)>
    enumerateViews{"enumerateViews"};
// Answers "HVStaticText", "HVCheckBox" and the like.
inline constexpr HostOperation<&gHVBaseViewFTab, 1025, HSAtom(HVView view)> getViewType{"getViewType"};

// A hidden view takes up no room. A view is visible only when all its parents are visible, too.
inline constexpr HostOperation<&gHVBaseViewFTab, 1030, void(HVView view, bool on)> showView{"showView"};
inline constexpr HostOperation<&gHVBaseViewFTab, 1031, bool(HVView view)> isVisible{"isVisible"};
inline constexpr HostOperation<&gHVBaseViewFTab, 1033, void(HVView view, bool on)> enableView{"enableView"};
inline constexpr HostOperation<&gHVBaseViewFTab, 1040, void(HVView view, HSText text)> setText{"setText"};
inline constexpr HostOperation<&gHVBaseViewFTab, 1041, void(HVView view, HSText text)> getText{"getText"};

// A click procedure calls this to pass the click on to the parent afterwards. False outside one.
inline constexpr HostOperation<&gHVBaseViewFTab, 1050, bool(HVView view)> forwardClickToParent{"forwardClickToParent"};
inline constexpr HostOperation<&gHVBaseViewFTab, 1051, bool(HVView view)> forwardRightClickToParent{
    "forwardRightClickToParent"};
// Registers for kViewActivated of any view below the root. The procedure gets that view.
inline constexpr HostOperation<&gHVBaseViewFTab, 1052,
                               void(HVView root, int32_t kind, HVViewEventProcedure* procedure, void* clientData)>
    registerTreeEvent{"registerTreeEvent"};
inline constexpr HostOperation<&gHVBaseViewFTab, 1053,
                               void(HVView root, int32_t kind, HVViewEventProcedure* procedure, void* clientData)>
    unregisterTreeEvent{"unregisterTreeEvent"};

inline constexpr HostOperation<&gHVBaseViewFTab, 1060, void(HVFocusReason reason, HVView view)> setFocus{"setFocus"};
inline constexpr HostOperation<&gHVBaseViewFTab, 1061, bool(HVView view)> hasFocus{"hasFocus"};
}  // namespace HVBaseView

namespace HavrViewUserInterface {
// Registers for kViewDies or kViewResized of one view. Each call is a registration; removing one that is not there is
// harmless.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 483,
                               void(HVView view, int32_t kind, HVViewEventProcedure* procedure, void* clientData)>
    registerViewEvent{"registerViewEvent"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 484,
                               void(HVView view, int32_t kind, HVViewEventProcedure* procedure, void* clientData)>
    unregisterViewEvent{"unregisterViewEvent"};
// Answers 0 when the view has no identifier.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 486, uint32_t(HVView view)> idOfView{"idOfView"};

// All views of a group get the width of the widest. A group may be destroyed while views are in it.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1460, HVWidthGroup()> newWidthGroup{"newWidthGroup"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1461, void(HVWidthGroup group, HVView view)> addToWidthGroup{
    "addToWidthGroup"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1462, void(HVWidthGroup group)> destroyWidthGroup{
    "destroyWidthGroup"};
}  // namespace HavrViewUserInterface
