// Suites of the toolkit below the dialog manager: the same items as a tree, with events and drawn entries.
#pragma once

#include "host/api/HavrViewUserInterface.h"
#include "host/api/HostTable.h"
#include "host/api/dialogs/TDMTypes.h"

using UITEventProcedure = void(UITEvent event);

inline HFT sUITItemSuite = nullptr;
namespace UITItemSuite {
HOST_OPERATION(sUITItemSuite, 0, getVisualObject, UITVisualObject(UITItem item));
// Moves the item to the end of the parent's children, with all its state, also from another dialog.
HOST_OPERATION(sUITItemSuite, 3, setParent, void(UITItem item, UITItem parent));
// Answers a number for unregisterEvent, never 0.
HOST_OPERATION(sUITItemSuite, 5, registerEvent,
               int32_t(UITItem item, UITEventNumber event, UITEventProcedure* procedure, void* clientData));
HOST_OPERATION(sUITItemSuite, 1000, unregisterEvent, void(UITItem item, int32_t registration));
// True draws it anew, entries too. Nothing is drawn in the midst of a call-back, so false has nothing to hold back.
HOST_OPERATION(sUITItemSuite, 19, setRedrawing, void(UITItem item, bool on));
HOST_OPERATION(sUITItemSuite, 1010, getChildCount, int32_t(UITItem item));
HOST_OPERATION(sUITItemSuite, 1011, getChild, UITItem(UITItem item, int32_t index));
HOST_OPERATION(sUITItemSuite, 1013, setFocus, void(UITItem item));
}  // namespace UITItemSuite

inline HFT sUITVisualObjectSuite = nullptr;
namespace UITVisualObjectSuite {
HOST_OPERATION(sUITVisualObjectSuite, 4, setVisible, void(UITVisualObject object, bool on));
// The bounds are inside the dialog, as those of TDMItemSuite.
HOST_OPERATION(sUITVisualObjectSuite, 1010, getBounds, void(UITVisualObject object, HVRect* bounds));
}  // namespace UITVisualObjectSuite

inline HFT sUITEventTranslatorSuite = nullptr;
namespace UITEventTranslatorSuite {
HOST_OPERATION(sUITEventTranslatorSuite, 3, getClientData, void*(UITEvent event));
// Answers 0 when there is a port to draw on.
HOST_OPERATION(sUITEventTranslatorSuite, 8, getPort, int32_t(UITEvent event, UITPort* port));
HOST_OPERATION(sUITEventTranslatorSuite, 9, getEntryId, int32_t(UITEvent event));
// Gives the rectangle of the entry or the picture, in the port.
HOST_OPERATION(sUITEventTranslatorSuite, 10, getRect, void(UITEvent event, HVRect* rectangle));
}  // namespace UITEventTranslatorSuite

// Every fromItem answers null for an item of another kind.

inline HFT sUITPopupListSuite = nullptr;
namespace UITPopupListSuite {
HOST_OPERATION(sUITPopupListSuite, 1, fromItem, UITPopupList(UITItem item));
// From then on each entry has a picture of that size before its text, which the procedures for kUITDraw draw.
HOST_OPERATION(sUITPopupListSuite, 29, setDrawnEntries, void(UITPopupList list, int32_t width, int32_t height));
}  // namespace UITPopupListSuite

inline HFT sUITHierarchyListBoxSuite = nullptr;
namespace UITHierarchyListBoxSuite {
HOST_OPERATION(sUITHierarchyListBoxSuite, 1, fromItem, UITHierarchyListBox(UITItem item));
HOST_OPERATION(sUITHierarchyListBoxSuite, 22, setDrawnEntries,
               void(UITHierarchyListBox list, int32_t width, int32_t height));
}  // namespace UITHierarchyListBoxSuite

inline HFT sUITMultiColumnListViewSuite = nullptr;
namespace UITMultiColumnListViewSuite {
HOST_OPERATION(sUITMultiColumnListViewSuite, 1000, fromItem, UITMultiColumnListView(UITItem item));
// Removes the rows; the columns stay.
HOST_OPERATION(sUITMultiColumnListViewSuite, 1001, removeAllRows, void(UITMultiColumnListView list));
// These two answer the id of the new column or row.
HOST_OPERATION(sUITMultiColumnListViewSuite, 1010, insertColumn,
               int32_t(UITMultiColumnListView list, int32_t index, const char16_t* title, int32_t width));
HOST_OPERATION(sUITMultiColumnListViewSuite, 1011, insertRow, int32_t(UITMultiColumnListView list));
HOST_OPERATION(sUITMultiColumnListViewSuite, 1020, setCell,
               void(UITMultiColumnListView list, int32_t column, int32_t row, const char16_t* text));
HOST_OPERATION(sUITMultiColumnListViewSuite, 1021, getCellLength,
               int32_t(UITMultiColumnListView list, int32_t column, int32_t row));
HOST_OPERATION(sUITMultiColumnListViewSuite, 1022, getCell,
               void(UITMultiColumnListView list, int32_t column, int32_t row, char16_t* buffer, int32_t room));
HOST_OPERATION(sUITMultiColumnListViewSuite, 1030, isRowSelected, bool(UITMultiColumnListView list, int32_t row));
}  // namespace UITMultiColumnListViewSuite

inline HFT sUITPaneSuite = nullptr;
namespace UITPaneSuite {
HOST_OPERATION(sUITPaneSuite, 1000, fromItem, UITPane(UITItem item));
// Colour: 0 black, 1 white, 3 button, 10 tool tip, 12 dialog, 14 window. Direction: 0 none, 1 to the right, 2 down.
// Type: 0 none, 1 dark to normal, 2 dark to light, 3 normal to light, 4 normal to dark, 5 light to normal, 6 light to
// dark.
HOST_OPERATION(sUITPaneSuite, 1001, setBackground, void(UITPane pane, int32_t color, int32_t direction, int32_t type));
}  // namespace UITPaneSuite

inline HFT sUITPictureStaticSuite = nullptr;
namespace UITPictureStaticSuite {
HOST_OPERATION(sUITPictureStaticSuite, 1000, fromItem, UITPictureStatic(UITItem item));
// Shows the icon; with null an empty area, which the procedures for kUITDraw fill. The item is at least that large from
// then on.
HOST_OPERATION(sUITPictureStaticSuite, 1001, setImage,
               void(UITPictureStatic picture, int32_t width, int32_t height, HVIconBundle icon));
HOST_OPERATION(sUITPictureStaticSuite, 1010, registerEvent,
               int32_t(UITPictureStatic picture, UITEventNumber event, UITEventProcedure* procedure, void* clientData));
HOST_OPERATION(sUITPictureStaticSuite, 1011, unregisterEvent, void(UITPictureStatic picture, int32_t registration));
HOST_OPERATION(sUITPictureStaticSuite, 1012, redraw, void(UITPictureStatic picture));
}  // namespace UITPictureStaticSuite

inline HFT sUITPicturePushButtonSuite = nullptr;
namespace UITPicturePushButtonSuite {
HOST_OPERATION(sUITPicturePushButtonSuite, 1000, fromItem, UITPicturePushButton(TDMItem item));
// The procedure draws the picture, of that size; the button draws its frame.
HOST_OPERATION(sUITPicturePushButtonSuite, 1001, setDrawProc,
               void(UITPicturePushButton button, int32_t width, int32_t height,
                    void (*procedure)(UITPort, void* clientData), void* clientData));
HOST_OPERATION(sUITPicturePushButtonSuite, 1003, setDown, void(UITPicturePushButton button, bool on));
}  // namespace UITPicturePushButtonSuite
