// Suites for the entries of pop-up lists, combo boxes, list boxes and hierarchy lists. No operation sends a notifier.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/dialogs/TDMTypes.h"

inline HFT sTDMList = nullptr;
namespace TDMListSuite {
HOST_OPERATION(sTDMList, 1001, getCount, int32_t(TDMList list));
// Answers null outside the list.
HOST_OPERATION(sTDMList, 1002, getEntry, TDMEntry(TDMList list, int32_t index));
HOST_OPERATION(sTDMList, 1010, appendEntry, TDMEntry(TDMList list));
HOST_OPERATION(sTDMList, 1012, appendSeparator, TDMEntry(TDMList list));
HOST_OPERATION(sTDMList, 1013, insertEntry, TDMEntry(TDMList list, int32_t index));
HOST_OPERATION(sTDMList, 1014, removeEntry, void(TDMList list, int32_t index));
HOST_OPERATION(sTDMList, 1015, removeAll, void(TDMList list));
// Answers null when no entry is chosen, or when the text of a combo box is not that of any entry.
HOST_OPERATION(sTDMList, 1020, getActiveEntry, TDMEntry(TDMList list));
// A null entry means that none is chosen.
HOST_OPERATION(sTDMList, 1021, setActiveEntry, void(TDMList list, TDMEntry entry));
HOST_OPERATION(sTDMList, 1023, getSelectedCount, int32_t(TDMList list));
}  // namespace TDMListSuite

inline HFT sTDMEntry = nullptr;
namespace TDMEntrySuite {
HOST_OPERATION(sTDMEntry, 1010, setText, void(TDMEntry entry, const char16_t* text));
HOST_OPERATION(sTDMEntry, 1011, getTextLength, int32_t(TDMEntry entry));
HOST_OPERATION(sTDMEntry, 1012, getText, void(TDMEntry entry, char16_t* buffer, int32_t room));
HOST_OPERATION(sTDMEntry, 1020, selectEntry, void(TDMEntry entry, bool on));
HOST_OPERATION(sTDMEntry, 1021, isSelected, bool(TDMEntry entry));
// Gives the entry a check mark, until the user chooses.
HOST_OPERATION(sTDMEntry, 1022, markEntry, void(TDMEntry entry, bool on));
HOST_OPERATION(sTDMEntry, 1023, isMarked, bool(TDMEntry entry));
HOST_OPERATION(sTDMEntry, 1030, setId, void(TDMEntry entry, int32_t id));
HOST_OPERATION(sTDMEntry, 1031, getId, int32_t(TDMEntry entry));
HOST_OPERATION(sTDMEntry, 1001, getIndex, int32_t(TDMEntry entry));
HOST_OPERATION(sTDMEntry, 1032, setUserData, void(TDMEntry entry, void* data));
HOST_OPERATION(sTDMEntry, 1033, getUserData, void*(TDMEntry entry));
}  // namespace TDMEntrySuite

inline HFT sTDMHierarchyList = nullptr;
namespace TDMHierarchyListSuite {
// A list is one level. The host sizes its entries itself, after the font.
HOST_OPERATION(sTDMHierarchyList, 1000, getCount, int32_t(TDMHierarchyList list));
HOST_OPERATION(sTDMHierarchyList, 1001, getEntry, TDMListEntry(TDMHierarchyList list, int32_t index));
HOST_OPERATION(sTDMHierarchyList, 1010, appendEntry, TDMListEntry(TDMHierarchyList list));
HOST_OPERATION(sTDMHierarchyList, 1013, removeAll, void(TDMHierarchyList list));
HOST_OPERATION(sTDMHierarchyList, 1020, getFirstSelectedInTree, TDMListEntry(TDMHierarchyList list));
}  // namespace TDMHierarchyListSuite

inline HFT sTDMListEntry = nullptr;
namespace TDMListEntrySuite {
HOST_OPERATION(sTDMListEntry, 1000, getList, TDMHierarchyList(TDMListEntry entry));
HOST_OPERATION(sTDMListEntry, 1010, setText, void(TDMListEntry entry, const char16_t* text));
HOST_OPERATION(sTDMListEntry, 1011, getTextLength, int32_t(TDMListEntry entry));
HOST_OPERATION(sTDMListEntry, 1012, getText, void(TDMListEntry entry, char16_t* buffer, int32_t room));
// Shows a picture of the plug-in, found by name, or without a name by its resource id.
HOST_OPERATION(sTDMListEntry, 1013, setPicture, void(TDMListEntry entry, int32_t id, const char* name));
HOST_OPERATION(sTDMListEntry, 1020, selectEntry, void(TDMListEntry entry, bool on));
HOST_OPERATION(sTDMListEntry, 1021, isSelected, bool(TDMListEntry entry));
// Gives the entry a check mark, until the user chooses.
HOST_OPERATION(sTDMListEntry, 1022, markEntry, void(TDMListEntry entry, bool on));
HOST_OPERATION(sTDMListEntry, 1023, isMarked, bool(TDMListEntry entry));
HOST_OPERATION(sTDMListEntry, 1030, setId, void(TDMListEntry entry, int32_t id));
HOST_OPERATION(sTDMListEntry, 1001, createChildList, TDMHierarchyList(TDMListEntry entry));
// Answers null for a leaf.
HOST_OPERATION(sTDMListEntry, 1002, getChildList, TDMHierarchyList(TDMListEntry entry));
HOST_OPERATION(sTDMListEntry, 1003, expandEntry, void(TDMListEntry entry, bool on));
HOST_OPERATION(sTDMListEntry, 1031, setUserData, void(TDMListEntry entry, void* data));
HOST_OPERATION(sTDMListEntry, 1032, getUserData, void*(TDMListEntry entry));
}  // namespace TDMListEntrySuite
