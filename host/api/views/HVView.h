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
HOST_OPERATION(gHVBaseViewFTab, 19, getSize, void(HVView view, int32_t* width, int32_t* height));
HOST_OPERATION(gHVBaseViewFTab, 1001, getClientRect, HVRect(HVView view));
HOST_OPERATION(gHVBaseViewFTab, 1002, getParentRect, HVRect(HVView view));
// Answers the part of the view that shows, in the view's own coordinates.
HOST_OPERATION(gHVBaseViewFTab, 1003, getAperture, HVRect(HVView view));
// Changes a point of the view into one of the screen, as pop-up menus take it.
HOST_OPERATION(gHVBaseViewFTab, 1004, toScreenPoint, void(HVView view, int32_t* x, int32_t* y));
// A null rectangle means the whole view. The procedures that a button or a tab is drawn by are asked again.
HOST_OPERATION(gHVBaseViewFTab, 1005, invalidateRect, void(HVView view, const HVRect* rectangle));

// The view is one that scrolls, or that is the drawable of one.
HOST_OPERATION(gHVBaseViewFTab, 1010, scrollTo, void(HVView view, int32_t x, int32_t y));

// Destroys the view with its children.
HOST_OPERATION(gHVBaseViewFTab, 1022, destroyView, void(HVView view));
// Answers the first such view below the given one, or null.
HOST_OPERATION(gHVBaseViewFTab, 1023, findViewById, HVView(HVView view, uint32_t id));
using Visitor = bool(HVView parent, HVView view, void* clientData);  // false ends the walk
HOST_OPERATION(gHVBaseViewFTab, 1024, enumerateViews, void(HVView root, Visitor* visit, void* clientData));
// Answers "HVStaticText", "HVCheckBox" and the like.
HOST_OPERATION(gHVBaseViewFTab, 1025, getViewType, HSAtom(HVView view));

// A hidden view takes up no room. A view is visible only when all its parents are visible, too.
HOST_OPERATION(gHVBaseViewFTab, 1030, showView, void(HVView view, bool on));
HOST_OPERATION(gHVBaseViewFTab, 1031, isVisible, bool(HVView view));
HOST_OPERATION(gHVBaseViewFTab, 1033, enableView, void(HVView view, bool on));
HOST_OPERATION(gHVBaseViewFTab, 1040, setText, void(HVView view, HSText text));
HOST_OPERATION(gHVBaseViewFTab, 1041, getText, void(HVView view, HSText text));

// A click procedure calls this to pass the click on to the parent afterwards. False outside one.
HOST_OPERATION(gHVBaseViewFTab, 1050, forwardClickToParent, bool(HVView view));
HOST_OPERATION(gHVBaseViewFTab, 1051, forwardRightClickToParent, bool(HVView view));
// Registers for kViewActivated of any view below the root. The procedure gets that view.
HOST_OPERATION(gHVBaseViewFTab, 1052, registerTreeEvent,
               void(HVView root, int32_t kind, HVViewEventProcedure* procedure, void* clientData));
HOST_OPERATION(gHVBaseViewFTab, 1053, unregisterTreeEvent,
               void(HVView root, int32_t kind, HVViewEventProcedure* procedure, void* clientData));

HOST_OPERATION(gHVBaseViewFTab, 1060, setFocus, void(HVFocusReason reason, HVView view));
HOST_OPERATION(gHVBaseViewFTab, 1061, hasFocus, bool(HVView view));
}  // namespace HVBaseView

namespace HavrViewUserInterface {
// Registers for kViewDies or kViewResized of one view. Each call is a registration; removing one that is not there is
// harmless.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 483, registerViewEvent,
               void(HVView view, int32_t kind, HVViewEventProcedure* procedure, void* clientData));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 484, unregisterViewEvent,
               void(HVView view, int32_t kind, HVViewEventProcedure* procedure, void* clientData));
// Answers 0 when the view has no identifier.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 486, idOfView, uint32_t(HVView view));

// All views of a group get the width of the widest. A group may be destroyed while views are in it.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1460, newWidthGroup, HVWidthGroup());
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1461, addToWidthGroup, void(HVWidthGroup group, HVView view));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1462, destroyWidthGroup, void(HVWidthGroup group));
}  // namespace HavrViewUserInterface
