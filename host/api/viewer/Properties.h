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
inline constexpr HostOperation<&gHavrViewHFT, 63, void(HVDoc document)> showSelectionProperties{
    "showSelectionProperties"};

}  // namespace HavrView

namespace HavrViewUserInterface {

// The record is kept by address; there is one handler.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1100, void(HVPropertyHandler* handler)>
    registerPropertyHandler{"registerPropertyHandler"};
// Tells the viewer that the window and the toolbars are out of date, for a reason that it cannot see. This is cheap.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1107, void()> updateProperties{"updateProperties"};

// --- The window. Panels are named by their id; an unknown one is ignored.

// The record is kept by address. Its dialog is made at once, and it starts excluded. Tabs stand in the order of their
// positions.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 226,
                               void(HVPropertyGroup group, HVPropertyPanel* panel, int32_t position)>
    addPropertyPanel{"addPropertyPanel"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 228, void(HVPropertyGroup group, HSAtom panel, bool include)>
    includePropertyPanel{"includePropertyPanel"};
// The item is null when there is none.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 232,
                               void(HVPropertyGroup group, HSAtom panel, int32_t id, TDMItem* item)>
    itemOfPropertyPanel{"itemOfPropertyPanel"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 233, HVPropertyPanel*(HVPropertyGroup group, HSAtom panel)>
    propertyPanelOfId{"propertyPanelOfId"};
// Answers the panel in front; null when none is included.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1101, HVPropertyPanel*(HVPropertyGroup group)>
    currentPropertyPanel{"currentPropertyPanel"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1102, void(HVPropertyGroup group, HSAtom panel)>
    selectPropertyPanel{"selectPropertyPanel"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1103, void(HVPropertyGroup group, uint32_t flags)>
    setPropertyGroupFlags{"setPropertyGroupFlags"};
// This takes the text over.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1104, void(HVPropertyGroup group, HSText title)>
    setPropertyGroupTitle{"setPropertyGroupTitle"};
// Answers kPropertyLockIsFixed unless comments are selected.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1105, uint32_t(HVDoc document)> propertyFlagsOfDocument{
    "propertyFlagsOfDocument"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1106,
                               void(HVDoc document, int32_t count, const PDAnnot* annotations, bool locked)>
    setSelectionLocked{"setSelectionLocked"};

// Shows the box "Use as Default". Panels ask for it before they show other comments, and as they are destroyed; then it
// is cleared.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 725, void(HVPropertyGroup group, bool on)> showMakeDefault{
    "showMakeDefault"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 726, void(HVPropertyGroup group, bool on)> enableMakeDefault{
    "enableMakeDefault"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 727, bool(HVPropertyGroup group)> makeDefaultIsTicked{
    "makeDefaultIsTicked"};

// --- The toolbar

// Answers the container for the toolbar's controls.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1120, HVView(HVPropertyToolbar toolbar)> propertyToolbarView{
    "propertyToolbarView"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1121, void*(HVPropertyToolbar toolbar)>
    propertyToolbarClientData{"propertyToolbarClientData"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1122, void(HVPropertyToolbar toolbar, void* clientData)>
    setPropertyToolbarClientData{"setPropertyToolbarClientData"};
// This takes the text over.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1123, void(HVPropertyToolbar toolbar, HSText title)>
    setPropertyToolbarTitle{"setPropertyToolbarTitle"};

}  // namespace HavrViewUserInterface
