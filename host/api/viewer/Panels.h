// Panels: lists beside the pages whose rows a plug-in supplies, such as the comments list.
//
// A panel is a tree of items. An item is a small record; it has a view only while its row is on the screen, and the
// plug-in builds the row inside that view. Stale panels and items raise.
#pragma once

#include "host/api/HavrViewUserInterface.h"
#include "host/api/views/HVView.h"

using HVPanelView = HostHandle<struct HVPanelViewTag>;  // the panel of one document
using HVPanelItem = HostHandle<struct HVPanelItemTag>;  // null stands for the top level where a parent is meant

enum HVPanelItemType : int32_t {
  kPanelFirstChild = 0,
  kPanelLastChild = 1,
  kPanelBefore = 2
};  // where a new item goes
enum HVPanelItemState : int32_t { kPanelItemSelected = 0, kPanelItemOpen = 1 };
enum HVPanelRelation : int32_t {
  kPanelRelationFirstChild = 0,
  kPanelRelationNextSibling = 3,
  kPanelRelationParent = 4
};
enum HVPanelState : int32_t { kPanelIsShown = 0, kPanelIsDocked = 1 };
enum HVPanelMenu : int16_t { kPanelContextMenu = 0, kPanelOptionsMenu = 1 };
inline constexpr int32_t kPanelBelowPages = 2;
inline constexpr int32_t kNoEstimate = -1;

// Icons and colours are for viewers that draw rows themselves. This one lets the plug-in build all rows, and hands the
// text to screen readers.
struct HVPanelItemCallbacks {
  uint32_t size = sizeof(HVPanelItemCallbacks);
  // The selector 1 asks for all that the row shows, as a screen reader says it. The text is valid until the next call;
  // null for none.
  const char* (*getText)(HVPanelView panel, HVPanelItem item, int16_t selector) = nullptr;
  HVIconBundle (*getIcon)(HVPanelView panel, HVPanelItem item) = nullptr;
  // The host calls this at once for every real change, also for those that the plug-in makes.
  void (*stateChanged)(HVPanelView panel, HVPanelItem item, HVPanelItemState state) = nullptr;
  void (*action)(HVPanelView panel, HVPanelItem item) = nullptr;  // a double click, or Return
  // The host calls this before the item goes, after its children went and its view was detached.
  void (*free)(HVPanelView panel, HVPanelItem item) = nullptr;
  bool (*highlight)(HVPanelView panel, HVPanelItem item) = nullptr;  // whether the row is tinted while it is selected
  bool (*canChangeText)(HVPanelView panel, HVPanelItem item) = nullptr;
  bool (*changeText)(HVPanelView panel, HVPanelItem item, const char* text) = nullptr;
  bool (*getColor)(HVPanelView panel, HVPanelItem item, PDColorValue* color) = nullptr;
  bool (*getStyle)(HVPanelView panel, HVPanelItem item, int32_t* style) = nullptr;
  bool (*getIconColor)(HVPanelView panel, HVPanelItem item, PDColorValue* color) = nullptr;
  bool (*canOpen)(HVPanelView panel, HVPanelItem item) = nullptr;  // also without children, the row may show more
  HostProcedure reserved13 = nullptr;
  void (*attachView)(HVPanelView panel, HVPanelItem item, HVView view) = nullptr;
  void (*detachView)(HVPanelView panel, HVPanelItem item) = nullptr;  // before the view dies
  int32_t (*estimateHeight)(HVPanelView panel, HVPanelItem item) = nullptr;
  int32_t (*estimateWidth)(HVPanelView panel, HVPanelItem item) = nullptr;
  HostProcedure reserved18[2] = {};
};

inline constexpr uint16_t kPanelEditKey = 0xF705;  // F2

struct HVPanelSelectionCallbacks {
  uint32_t size = sizeof(HVPanelSelectionCallbacks);
  HSAtom type = kNoAtom;
  bool (*canDelete)(HVPanelView panel) = nullptr;
  bool (*doDelete)(HVPanelView panel) = nullptr;
  bool (*canMove)(HVPanelView panel, HVPanelItemType position, HVPanelItem relative) = nullptr;
  bool (*doMove)(HVPanelView panel, HVPanelItemType position, HVPanelItem relative) = nullptr;
  bool (*canDoProperties)(HVPanelView panel) = nullptr;
  void (*doProperties)(HVPanelView panel) = nullptr;
  // The procedure gets characters and kPanelEditKey before the list uses them; true keeps the key from the list.
  bool (*keyDown)(HVPanelView panel, uint16_t key, int16_t flags) = nullptr;
  // The host calls this once after a person's click or key, however many items that has selected and deselected.
  void (*didChange)(HVPanelView panel) = nullptr;
  HostProcedure reserved10[3] = {};
};

struct HVPanelHandler {
  uint32_t size = sizeof(HVPanelHandler);
  int32_t kind = 0;
  int16_t order = 0;
  const HVPanelItemCallbacks* items = nullptr;
  const HVPanelSelectionCallbacks* selection = nullptr;
  HSAtom name = kNoAtom;
  HSText title = nullptr;
  HVIconBundle largeIcon = nullptr;
  void (*created)(HVPanelView panel) = nullptr;
  void (*destroyed)(HVPanelView panel) = nullptr;
  void (*docChanged)(HVPanelView panel) = nullptr;  // never in this viewer, where a panel ends with its document
  void (*stateChanged)(HVPanelView panel, HVPanelState state, bool value) = nullptr;
  HVMenu (*getMenu)(HVPanelView panel, HVPanelMenu which) = nullptr;  // a new one, which the host releases
  HVToolbar toolbar = nullptr;
  HVToolbar (*getToolBar)(HVPanelView panel, HVView view) = nullptr;  // null: the one above
  int32_t (*getDefaultLocation)() = nullptr;
  bool (*getDefaultState)(HVPanelState state) = nullptr;
  HostProcedure reserved17 = nullptr;
  bool (*canShowForDoc)(HVDoc document) = nullptr;
  HSText toolTip = nullptr;
  HVIconBundle smallIcon = nullptr;
  HostProcedure reserved21 = nullptr;
};

namespace HavrView {
// Answers 0 or 1 for documents with pages of their own; this viewer shows no others.
HOST_OPERATION(gHavrViewHFT, 552, documentKind, int32_t(HVDoc document));
// Opens the find bar of the document, or of the active one for null.
HOST_OPERATION(gHavrViewHFT, 1032, searchComments, void(HVDoc document));
// Opens the menu at a point of the screen. When this returns, the chosen item has run.
HOST_OPERATION(gHavrViewHFT, 1106, popMenuUpOnScreen, void(HVMenu menu, int16_t x, int16_t y, bool rightButton));
}  // namespace HavrView

namespace HavrViewUserInterface {

// --- Panels --------------------------------------------------------------------------------------

// The record is kept by address, and replaces one of the same name. A document gets its panel when that is first shown.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1, registerPanelHandler, void(const HVPanelHandler* handler));
// Ends the panels of that name.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1401, unregisterPanelHandler, void(HSAtom name));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 2, setPanelClientData, void(HVPanelView panel, void* clientData));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 3, panelClientData, void*(HVPanelView panel));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 4, documentOfPanel, HVDoc(HVPanelView panel));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 5, handlerOfPanel, const HVPanelHandler*(HVPanelView panel));
// The panel exists when this returns, also for a document without a window.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 17, showPanel, void(HVDoc document, HSAtom name));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 320, panelIsShown, bool(HVDoc document, HSAtom name));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 346, hidePanel, void(HVDoc document, HSAtom name));
// Answers null when the panel was never shown, and for a null document.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1400, panelOfDocument, HVPanelView(HVDoc document, HSAtom name));

// --- Items: none of these operations walks through the list --------------------------------------

// The new item is closed and not selected. The host asks nothing about it before the caller has returned to the host.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1410, insertPanelItem,
               HVPanelItem(HVPanelView panel, HVPanelItemType position, HVPanelItem relative));
// Removes the item with all below it; with null, all items.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1411, removePanelItem, void(HVPanelView panel, HVPanelItem item));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1412, setPanelItemClientData,
               void(HVPanelView panel, HVPanelItem item, void* clientData));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1413, panelItemClientData, void*(HVPanelView panel, HVPanelItem item));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1420, relatedPanelItem,
               HVPanelItem(HVPanelView panel, HVPanelRelation relation, HVPanelItem item));
// Goes through the list in its order: each item is followed by its children, also when it is closed. The first item
// follows null.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1421, nextPanelItem, HVPanelItem(HVPanelView panel, HVPanelItem item));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1422, previousPanelItem, HVPanelItem(HVPanelView panel, HVPanelItem item));
// Answers 0 at the top level.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1423, panelItemDepth, int32_t(HVPanelView panel, HVPanelItem item));
// Visits all below the item, in list order, until the procedure answers false. It must not remove items.
using PanelItemVisitor = bool(HVPanelView panel, HVPanelItem item, void* clientData);
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1424, enumeratePanelItems,
               void(HVPanelView panel, HVPanelItem item, PanelItemVisitor* visit, void* clientData));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1430, setPanelItemFlag,
               void(HVPanelView panel, HVPanelItem item, HVPanelItemState state, bool value));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1431, panelItemFlag,
               bool(HVPanelView panel, HVPanelItem item, HVPanelItemState state));
// Answers how many items are selected. Fills the buffer, if any, in list order.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1432, selectedPanelItems,
               int32_t(HVPanelView panel, HVPanelItem* items, int32_t capacity));
// Shows the properties of what is selected in the panel's document.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1433, showPanelSelectionProperties, void(HVPanelView panel));

// --- On the screen -------------------------------------------------------------------------------

// Between suspendPanelUpdates and resumePanelUpdates rows are neither built nor laid out. The pairs nest.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1440, suspendPanelUpdates, void(HVPanelView panel));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1441, resumePanelUpdates, void(HVPanelView panel));
// Tells the host that the row may need another height. Null means all rows.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1442, layOutPanelItem, void(HVPanelView panel, HVPanelItem item));
// Opens the items above it, scrolls as little as it takes, and lets the arrow keys go on from there.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1443, scrollToPanelItem, void(HVPanelView panel, HVPanelItem item));
// Gives the keyboard to the list, so that an editor in a row commits.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1444, focusPanel, void(HVPanelView panel));
// The font in which lists show the texts of comments.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1450, listFont, void(HSText name, double* size));

}  // namespace HavrViewUserInterface
