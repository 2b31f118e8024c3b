// The properties of what is selected, in two places: a window of tabs ("group") and a toolbar in each document window.
// The viewer has the frames of both; the property handler of a plug-in fills them and keeps them up to date.
#pragma once

#include "host/api/HavrView.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/api/dialogs/TDMTypes.h"
#include "host/api/views/HVView.h"

using HVPropertyGroup = struct HVPropertyGroupRec*;      // from initGroup until its panels are destroyed
using HVPropertyToolbar = struct HVPropertyToolbarRec*;  // from initToolbar to destroyToolbar

enum HVPropertyComponents : uint32_t {
  kPropertiesShowInToolbar = 1,
  kPropertiesShowInWindow = 2,
  kPropertiesNeedToolbar = 4,  // it shows, although the person has hidden it
};
inline constexpr uint32_t kPropertyLockIsFixed = 0x80000000;  // the box "Locked" is grey

// Null procedures are not called.
struct HVPropertyHandler {
  uint32_t size = sizeof(HVPropertyHandler);
  void* clientData = nullptr;
  // Puts lists of atoms into the cabinet: the types of selections, comments and tools that it serves.
  void (*getTypes)(HVPropertyHandler* handler, HSCabinet types) = nullptr;
  // The host calls this at the next idle time after the selection, the tool, the active document, a lock or a
  // preference has changed, and after updateProperties. Many changes give one call. Either the group or the toolbar may
  // be null.
  void (*update)(HVPropertyHandler* handler, HVDoc document, HVPropertyGroup group,
                 HVPropertyToolbar toolbar) = nullptr;
  void (*initGroup)(HVPropertyHandler* handler, HVDoc document, HVPropertyGroup group) = nullptr;
  void (*initToolbar)(HVPropertyHandler* handler, HVDoc document, HVPropertyToolbar toolbar) = nullptr;
  void (*destroyToolbar)(HVPropertyHandler* handler, HVPropertyToolbar toolbar) = nullptr;
  // The person has changed the box "Locked". An update follows.
  void (*lockChanged)(HVPropertyHandler* handler, HVDoc document, HVPropertyGroup group, HVPropertyToolbar toolbar,
                      bool locked) = nullptr;
  uint32_t (*getUIComponents)(HVPropertyHandler* handler, HVDoc document) = nullptr;  // HVPropertyComponents
};

// One tab of a group. All procedures must be there. It is as large as its layout asks.
struct HVPropertyPanel {
  uint32_t size = sizeof(HVPropertyPanel);
  void* object = nullptr;
  TDMDialog (*create)(HVPropertyPanel* panel) = nullptr;  // the group takes the dialog over
  void (*destroy)(HVPropertyPanel* panel) = nullptr;      // when the window closes, after its items
  HSAtom (*getID)(HVPropertyPanel* panel) = nullptr;
  HSText (*getTitle)(HVPropertyPanel* panel) = nullptr;  // the group takes the text over
  // The notifier tells whether the person is done with the change.
  void (*itemChanged)(HVPropertyPanel* panel, TDMItem item, TDMNotifier notifier, int32_t id) = nullptr;
};

namespace HavrView {

// Opens the properties window. For a tool's properties ("CHVAnnotToolSel") it is modal, and returns when it is closed.
HOST_OPERATION(gHavrViewHFT, 63, showSelectionProperties, void(HVDoc document));

}  // namespace HavrView

namespace HavrViewUserInterface {

// The record is kept by address; there is one handler.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1100, registerPropertyHandler, void(HVPropertyHandler* handler));
// Tells the viewer that the window and the toolbars are out of date, for a reason that it cannot see. This is cheap.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1107, updateProperties, void());

// --- The window. Panels are named by their id; an unknown one is ignored.

// The record is kept by address. Its dialog is made at once, and it starts excluded. Tabs stand in the order of their
// positions.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 226, addPropertyPanel,
               void(HVPropertyGroup group, HVPropertyPanel* panel, int32_t position));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 228, includePropertyPanel,
               void(HVPropertyGroup group, HSAtom panel, bool include));
// The item is null when there is none.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 232, itemOfPropertyPanel,
               void(HVPropertyGroup group, HSAtom panel, int32_t id, TDMItem* item));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 233, propertyPanelOfId,
               HVPropertyPanel*(HVPropertyGroup group, HSAtom panel));
// Answers the panel in front; null when none is included.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1101, currentPropertyPanel, HVPropertyPanel*(HVPropertyGroup group));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1102, selectPropertyPanel, void(HVPropertyGroup group, HSAtom panel));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1103, setPropertyGroupFlags, void(HVPropertyGroup group, uint32_t flags));
// This takes the text over.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1104, setPropertyGroupTitle, void(HVPropertyGroup group, HSText title));
// Answers kPropertyLockIsFixed unless comments are selected.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1105, propertyFlagsOfDocument, uint32_t(HVDoc document));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1106, setSelectionLocked,
               void(HVDoc document, int32_t count, const PDAnnot* annotations, bool locked));

// Shows the box "Use as Default". Panels ask for it before they show other comments, and as they are destroyed; then it
// is cleared.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 725, showMakeDefault, void(HVPropertyGroup group, bool on));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 726, enableMakeDefault, void(HVPropertyGroup group, bool on));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 727, makeDefaultIsTicked, bool(HVPropertyGroup group));

// --- The toolbar

// Answers the container for the toolbar's controls.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1120, propertyToolbarView, HVView(HVPropertyToolbar toolbar));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1121, propertyToolbarClientData, void*(HVPropertyToolbar toolbar));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1122, setPropertyToolbarClientData,
               void(HVPropertyToolbar toolbar, void* clientData));
// This takes the text over.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1123, setPropertyToolbarTitle, void(HVPropertyToolbar toolbar, HSText title));

}  // namespace HavrViewUserInterface
