// Suites for the entries of pop-up lists, combo boxes, list boxes and hierarchy lists. No operation sends a notifier.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/dialogs/TDMTypes.h"

inline HFT sTDMList = nullptr;
namespace TDMListSuite {
inline constexpr HostOperation<&sTDMList, 1001, int32_t(TDMList list)> getCount{"getCount"};
// Answers null outside the list.
inline constexpr HostOperation<&sTDMList, 1002, TDMEntry(TDMList list, int32_t index)> getEntry{"getEntry"};
inline constexpr HostOperation<&sTDMList, 1010, TDMEntry(TDMList list)> appendEntry{"appendEntry"};
inline constexpr HostOperation<&sTDMList, 1012, TDMEntry(TDMList list)> appendSeparator{"appendSeparator"};
inline constexpr HostOperation<&sTDMList, 1013, TDMEntry(TDMList list, int32_t index)> insertEntry{"insertEntry"};
inline constexpr HostOperation<&sTDMList, 1014, void(TDMList list, int32_t index)> removeEntry{"removeEntry"};
inline constexpr HostOperation<&sTDMList, 1015, void(TDMList list)> removeAll{"removeAll"};
// Answers null when no entry is chosen, or when the text of a combo box is not that of any entry.
inline constexpr HostOperation<&sTDMList, 1020, TDMEntry(TDMList list)> getActiveEntry{"getActiveEntry"};
// A null entry means that none is chosen.
inline constexpr HostOperation<&sTDMList, 1021, void(TDMList list, TDMEntry entry)> setActiveEntry{"setActiveEntry"};
inline constexpr HostOperation<&sTDMList, 1023, int32_t(TDMList list)> getSelectedCount{"getSelectedCount"};
}  // namespace TDMListSuite

inline HFT sTDMEntry = nullptr;
namespace TDMEntrySuite {
inline constexpr HostOperation<&sTDMEntry, 1010, void(TDMEntry entry, const char16_t* text)> setText{"setText"};
inline constexpr HostOperation<&sTDMEntry, 1011, int32_t(TDMEntry entry)> getTextLength{"getTextLength"};
inline constexpr HostOperation<&sTDMEntry, 1012, void(TDMEntry entry, char16_t* buffer, int32_t room)> getText{
    "getText"};
inline constexpr HostOperation<&sTDMEntry, 1020, void(TDMEntry entry, bool on)> selectEntry{"selectEntry"};
inline constexpr HostOperation<&sTDMEntry, 1021, bool(TDMEntry entry)> isSelected{"isSelected"};
// Gives the entry a check mark, until the user chooses.
inline constexpr HostOperation<&sTDMEntry, 1022, void(TDMEntry entry, bool on)> markEntry{"markEntry"};
inline constexpr HostOperation<&sTDMEntry, 1023, bool(TDMEntry entry)> isMarked{"isMarked"};
inline constexpr HostOperation<&sTDMEntry, 1030, void(TDMEntry entry, int32_t id)> setId{"setId"};
inline constexpr HostOperation<&sTDMEntry, 1031, int32_t(TDMEntry entry)> getId{"getId"};
inline constexpr HostOperation<&sTDMEntry, 1001, int32_t(TDMEntry entry)> getIndex{"getIndex"};
inline constexpr HostOperation<&sTDMEntry, 1032, void(TDMEntry entry, void* data)> setUserData{"setUserData"};
inline constexpr HostOperation<&sTDMEntry, 1033, void*(TDMEntry entry)> getUserData{"getUserData"};
}  // namespace TDMEntrySuite

inline HFT sTDMHierarchyList = nullptr;
namespace TDMHierarchyListSuite {
// A list is one level. The host sizes its entries itself, after the font.
inline constexpr HostOperation<&sTDMHierarchyList, 1000, int32_t(TDMHierarchyList list)> getCount{"getCount"};
inline constexpr HostOperation<&sTDMHierarchyList, 1001, TDMListEntry(TDMHierarchyList list, int32_t index)> getEntry{
    "getEntry"};
inline constexpr HostOperation<&sTDMHierarchyList, 1010, TDMListEntry(TDMHierarchyList list)> appendEntry{
    "appendEntry"};
inline constexpr HostOperation<&sTDMHierarchyList, 1013, void(TDMHierarchyList list)> removeAll{"removeAll"};
inline constexpr HostOperation<&sTDMHierarchyList, 1020, TDMListEntry(TDMHierarchyList list)> getFirstSelectedInTree{
    "getFirstSelectedInTree"};
}  // namespace TDMHierarchyListSuite

inline HFT sTDMListEntry = nullptr;
namespace TDMListEntrySuite {
inline constexpr HostOperation<&sTDMListEntry, 1000, TDMHierarchyList(TDMListEntry entry)> getList{"getList"};
inline constexpr HostOperation<&sTDMListEntry, 1010, void(TDMListEntry entry, const char16_t* text)> setText{"setText"};
inline constexpr HostOperation<&sTDMListEntry, 1011, int32_t(TDMListEntry entry)> getTextLength{"getTextLength"};
inline constexpr HostOperation<&sTDMListEntry, 1012, void(TDMListEntry entry, char16_t* buffer, int32_t room)> getText{
    "getText"};
// Shows a picture of the plug-in, found by name, or without a name by its resource id.
inline constexpr HostOperation<&sTDMListEntry, 1013, void(TDMListEntry entry, int32_t id, const char* name)> setPicture{
    "setPicture"};
inline constexpr HostOperation<&sTDMListEntry, 1020, void(TDMListEntry entry, bool on)> selectEntry{"selectEntry"};
inline constexpr HostOperation<&sTDMListEntry, 1021, bool(TDMListEntry entry)> isSelected{"isSelected"};
// Gives the entry a check mark, until the user chooses.
inline constexpr HostOperation<&sTDMListEntry, 1022, void(TDMListEntry entry, bool on)> markEntry{"markEntry"};
inline constexpr HostOperation<&sTDMListEntry, 1023, bool(TDMListEntry entry)> isMarked{"isMarked"};
inline constexpr HostOperation<&sTDMListEntry, 1030, void(TDMListEntry entry, int32_t id)> setId{"setId"};
inline constexpr HostOperation<&sTDMListEntry, 1001, TDMHierarchyList(TDMListEntry entry)> createChildList{
    "createChildList"};
// Answers null for a leaf.
inline constexpr HostOperation<&sTDMListEntry, 1002, TDMHierarchyList(TDMListEntry entry)> getChildList{"getChildList"};
inline constexpr HostOperation<&sTDMListEntry, 1003, void(TDMListEntry entry, bool on)> expandEntry{"expandEntry"};
inline constexpr HostOperation<&sTDMListEntry, 1031, void(TDMListEntry entry, void* data)> setUserData{"setUserData"};
inline constexpr HostOperation<&sTDMListEntry, 1032, void*(TDMListEntry entry)> getUserData{"getUserData"};
}  // namespace TDMListEntrySuite
