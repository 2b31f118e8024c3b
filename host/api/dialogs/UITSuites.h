// Suites of the toolkit below the dialog manager: the same items as a tree, with events and drawn entries.
#pragma once

#include "host/api/HavrViewUserInterface.h"
#include "host/api/HostTable.h"
#include "host/api/dialogs/TDMTypes.h"

using UITEventProcedure = void(UITEvent event);

inline HFT sUITItemSuite = nullptr;
namespace UITItemSuite {
inline constexpr HostOperation<&sUITItemSuite, 0, UITVisualObject(UITItem item)> getVisualObject{"getVisualObject"};
// Moves the item to the end of the parent's children, with all its state, also from another dialog.
inline constexpr HostOperation<&sUITItemSuite, 3, void(UITItem item, UITItem parent)> setParent{"setParent"};
// Answers a number for unregisterEvent, never 0.
inline constexpr HostOperation<
    &sUITItemSuite, 5, int32_t(UITItem item, UITEventNumber event, UITEventProcedure* procedure, void* clientData)>
    registerEvent{"registerEvent"};
inline constexpr HostOperation<&sUITItemSuite, 1000, void(UITItem item, int32_t registration)> unregisterEvent{
    "unregisterEvent"};
// True draws it anew, entries too. Nothing is drawn in the midst of a call-back, so false has nothing to hold back.
inline constexpr HostOperation<&sUITItemSuite, 19, void(UITItem item, bool on)> setRedrawing{"setRedrawing"};
inline constexpr HostOperation<&sUITItemSuite, 1010, int32_t(UITItem item)> getChildCount{"getChildCount"};
inline constexpr HostOperation<&sUITItemSuite, 1011, UITItem(UITItem item, int32_t index)> getChild{"getChild"};
inline constexpr HostOperation<&sUITItemSuite, 1013, void(UITItem item)> setFocus{"setFocus"};
}  // namespace UITItemSuite

inline HFT sUITVisualObjectSuite = nullptr;
namespace UITVisualObjectSuite {
inline constexpr HostOperation<&sUITVisualObjectSuite, 4, void(UITVisualObject object, bool on)> setVisible{
    "setVisible"};
// The bounds are inside the dialog, as those of TDMItemSuite.
inline constexpr HostOperation<&sUITVisualObjectSuite, 1010, void(UITVisualObject object, HVRect* bounds)> getBounds{
    "getBounds"};
}  // namespace UITVisualObjectSuite

inline HFT sUITEventTranslatorSuite = nullptr;
namespace UITEventTranslatorSuite {
inline constexpr HostOperation<&sUITEventTranslatorSuite, 3, void*(UITEvent event)> getClientData{"getClientData"};
// Answers 0 when there is a port to draw on.
inline constexpr HostOperation<&sUITEventTranslatorSuite, 8, int32_t(UITEvent event, UITPort* port)> getPort{"getPort"};
inline constexpr HostOperation<&sUITEventTranslatorSuite, 9, int32_t(UITEvent event)> getEntryId{"getEntryId"};
// Gives the rectangle of the entry or the picture, in the port.
inline constexpr HostOperation<&sUITEventTranslatorSuite, 10, void(UITEvent event, HVRect* rectangle)> getRect{
    "getRect"};
}  // namespace UITEventTranslatorSuite

// Every fromItem answers null for an item of another kind.

inline HFT sUITPopupListSuite = nullptr;
namespace UITPopupListSuite {
inline constexpr HostOperation<&sUITPopupListSuite, 1, UITPopupList(UITItem item)> fromItem{"fromItem"};
// From then on each entry has a picture of that size before its text, which the procedures for kUITDraw draw.
inline constexpr HostOperation<&sUITPopupListSuite, 29, void(UITPopupList list, int32_t width, int32_t height)>
    setDrawnEntries{"setDrawnEntries"};
}  // namespace UITPopupListSuite

inline HFT sUITHierarchyListBoxSuite = nullptr;
namespace UITHierarchyListBoxSuite {
inline constexpr HostOperation<&sUITHierarchyListBoxSuite, 1, UITHierarchyListBox(UITItem item)> fromItem{"fromItem"};
inline constexpr HostOperation<&sUITHierarchyListBoxSuite, 22,
                               void(UITHierarchyListBox list, int32_t width, int32_t height)>
    setDrawnEntries{"setDrawnEntries"};
}  // namespace UITHierarchyListBoxSuite

inline HFT sUITMultiColumnListViewSuite = nullptr;
namespace UITMultiColumnListViewSuite {
inline constexpr HostOperation<&sUITMultiColumnListViewSuite, 1000, UITMultiColumnListView(UITItem item)> fromItem{
    "fromItem"};
// Removes the rows; the columns stay.
inline constexpr HostOperation<&sUITMultiColumnListViewSuite, 1001, void(UITMultiColumnListView list)> removeAllRows{
    "removeAllRows"};
// These two answer the id of the new column or row.
inline constexpr HostOperation<&sUITMultiColumnListViewSuite, 1010,
                               int32_t(UITMultiColumnListView list, int32_t index, const char16_t* title,
                                       int32_t width)>
    insertColumn{"insertColumn"};
inline constexpr HostOperation<&sUITMultiColumnListViewSuite, 1011, int32_t(UITMultiColumnListView list)> insertRow{
    "insertRow"};
inline constexpr HostOperation<&sUITMultiColumnListViewSuite, 1020,
                               void(UITMultiColumnListView list, int32_t column, int32_t row, const char16_t* text)>
    setCell{"setCell"};
inline constexpr HostOperation<&sUITMultiColumnListViewSuite, 1021,
                               int32_t(UITMultiColumnListView list, int32_t column, int32_t row)>
    getCellLength{"getCellLength"};
inline constexpr HostOperation<&sUITMultiColumnListViewSuite, 1022,
                               void(UITMultiColumnListView list, int32_t column, int32_t row, char16_t* buffer,
                                    int32_t room)>
    getCell{"getCell"};
inline constexpr HostOperation<&sUITMultiColumnListViewSuite, 1030, bool(UITMultiColumnListView list, int32_t row)>
    isRowSelected{"isRowSelected"};
}  // namespace UITMultiColumnListViewSuite

inline HFT sUITPaneSuite = nullptr;
namespace UITPaneSuite {
inline constexpr HostOperation<&sUITPaneSuite, 1000, UITPane(UITItem item)> fromItem{"fromItem"};
// Colour: 0 black, 1 white, 3 button, 10 tool tip, 12 dialog, 14 window. Direction: 0 none, 1 to the right, 2 down.
// Type: 0 none, 1 dark to normal, 2 dark to light, 3 normal to light, 4 normal to dark, 5 light to normal, 6 light to
// dark.
inline constexpr HostOperation<&sUITPaneSuite, 1001, void(UITPane pane, int32_t color, int32_t direction, int32_t type)>
    setBackground{"setBackground"};
}  // namespace UITPaneSuite

inline HFT sUITPictureStaticSuite = nullptr;
namespace UITPictureStaticSuite {
inline constexpr HostOperation<&sUITPictureStaticSuite, 1000, UITPictureStatic(UITItem item)> fromItem{"fromItem"};
// Shows the icon; with null an empty area, which the procedures for kUITDraw fill. The item is at least that large from
// then on.
inline constexpr HostOperation<&sUITPictureStaticSuite, 1001,
                               void(UITPictureStatic picture, int32_t width, int32_t height, HVIconBundle icon)>
    setImage{"setImage"};
inline constexpr HostOperation<&sUITPictureStaticSuite, 1010,
                               int32_t(UITPictureStatic picture, UITEventNumber event, UITEventProcedure* procedure,
                                       void* clientData)>
    registerEvent{"registerEvent"};
inline constexpr HostOperation<&sUITPictureStaticSuite, 1011, void(UITPictureStatic picture, int32_t registration)>
    unregisterEvent{"unregisterEvent"};
inline constexpr HostOperation<&sUITPictureStaticSuite, 1012, void(UITPictureStatic picture)> redraw{"redraw"};
}  // namespace UITPictureStaticSuite

inline HFT sUITPicturePushButtonSuite = nullptr;
namespace UITPicturePushButtonSuite {
inline constexpr HostOperation<&sUITPicturePushButtonSuite, 1000, UITPicturePushButton(TDMItem item)> fromItem{
    "fromItem"};
// The procedure draws the picture, of that size; the button draws its frame.
inline constexpr HostOperation<&sUITPicturePushButtonSuite, 1001,
                               void(UITPicturePushButton button, int32_t width, int32_t height,
                                    void (*procedure)(UITPort, void* clientData), void* clientData)>
    setDrawProc{"setDrawProc"};
inline constexpr HostOperation<&sUITPicturePushButtonSuite, 1003, void(UITPicturePushButton button, bool on)> setDown{
    "setDown"};
}  // namespace UITPicturePushButtonSuite
