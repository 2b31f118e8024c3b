// The seven suites for lists and their entries, of the dialog manager and of the toolkit.
#include "host/api/dialogs/TDMListSuites.h"
#include "host/api/dialogs/UITSuites.h"
#include "host/core/Texts.h"
#include "host/dialogs/suites/PluginResources.h"
#include "host/dialogs/suites/Suites.h"
#include "host/dialogs/suites/ToolkitEvents.h"
#include "host/widgets/HandleTable.h"
#include "host/widgets/controls/Lists.h"
#include "host/widgets/layout/LayoutBuilder.h"

namespace viewer {
namespace {

// Every operation on an entry comes through here, so a handle kept after its entry was removed
// ends in an error for the caller. raise does not return, hence the dereference below needs no
// further check.
template <class Handle>
Entry& entryOf(Handle handle) {
  Entry* entry = Entry::find(handleCast<Entry::Handle>(handle));
  if (!entry) raise(kErrorBadParameter, "this entry is gone");
  return *entry;
}

// The dialog manager names a level of entries, the toolkit the control.
template <class Handle>
EntryList& listOf(Handle handle) {
  // The branch is chosen at compile time by the type of the handle. The two list handles of the
  // dialog manager are looked up directly; any other is taken as a control, whose entries may be
  // null if it has none.
  EntryList* list = nullptr;
  if constexpr (std::same_as<Handle, TDMList> || std::same_as<Handle, TDMHierarchyList>)
    list = EntryList::find(handleCast<EntryList::Handle>(handle));
  else
    list = widgetOf(handle).entries();
  if (!list) raise(kErrorBadParameter, "this list is gone");
  return *list;
}

// Becomes whichever kind of handle the operation answers.
template <class Object>
struct Answer {
  // May be null, which converts to an empty handle. The pointer is meant to live only until the
  // operation returns.
  const Object* object;
  template <class Tag>
  operator HostHandle<Tag>() const {
    // Tag is deduced from the return type of the operation, so one lambda can serve suites with
    // different handle types.
    return object ? handleCast<HostHandle<Tag>>(object->handle()) : HostHandle<Tag>{};
  }
};
template <class Object>
Answer<Object> answer(const Object* object) {
  return {object};
}

// These lambdas take any handle that listOf or entryOf accepts, which lets several suites share
// them. A stale handle raises before anything is changed.
constexpr auto count = [](auto list) { return listOf(list).count(); };
// An index without an entry is no error: at gives null and the caller gets an empty handle.
constexpr auto entryAt = [](auto list, int32_t index) { return answer(listOf(list).at(index)); };
// The entry starts with an empty text; the caller fills it in through the handle it gets back.
constexpr auto append = [](auto list) { return answer(&listOf(list).insert("")); };
constexpr auto insertAt = [](auto list, int32_t index) { return answer(&listOf(list).insert("", index)); };
constexpr auto removeAt = [](auto list, int32_t index) { listOf(list).remove(index); };
constexpr auto removeAll = [](auto list) { listOf(list).clear(); };
// With nothing selected the answer is an empty handle.
constexpr auto firstSelected = [](auto list) { return answer(listOf(list).firstSelected()); };
constexpr auto selectedCount = [](auto list) { return listOf(list).selectedCount(); };
// Both sizes are kept within 1 to 512, so a width of 0 becomes 1 and one of 2000 becomes 512.
constexpr auto drawEntries = [](auto list, int32_t width, int32_t height) {
  listOf(list).drawEntries(std::clamp(width, 1, 512), std::clamp(height, 1, 512),
                           [](Entry& entry, cairo_t* cairo, const HVRect& rectangle) {
                             // The lambda captures nothing and takes all it needs from the entry.
                             // The event therefore carries the id that the entry has when it is
                             // drawn, even if setId came after this call.
                             sendDrawEvent(entry.list().owner(), cairo, rectangle, entry.id);
                           });
};

// Answers the list that directly holds the entry, which can be the child list of another entry.
constexpr auto holdingList = [](auto entry) { return answer(&entryOf(entry).list()); };
constexpr auto setEntryText = [](auto entry, const char16_t* text) { entryOf(entry).setText(fromUnits(text)); };
constexpr auto textLength = [](auto entry) { return countUnits(entryOf(entry).text()); };
constexpr auto getText = [](auto entry, char16_t* buffer, int32_t room) {
  copyUnits(entryOf(entry).text(), buffer, room);
};
constexpr auto selectEntry = [](auto entry, bool on) { entryOf(entry).select(on); };
constexpr auto isSelected = [](auto entry) { return entryOf(entry).isSelected(); };
constexpr auto mark = [](auto entry, bool on) { entryOf(entry).mark(on); };
constexpr auto isMarked = [](auto entry) { return entryOf(entry).isMarked(); };
// The id is the caller's own number and is not checked for duplicates. Drawn entries report it in
// their draw events.
constexpr auto setId = [](auto entry, int32_t id) { entryOf(entry).id = id; };
constexpr auto getId = [](auto entry) { return entryOf(entry).id; };
// Kept as a bare pointer: nothing here reads or frees what it points to.
constexpr auto setData = [](auto entry, void* data) { entryOf(entry).data = data; };
constexpr auto getData = [](auto entry) { return entryOf(entry).data; };
// The id counts only if name is null, because newNamedPicture prefers the name. If no picture is
// found, the entry is given null.
constexpr auto setPicture = [](auto handle, int32_t id, const char* name) {
  Entry& entry = entryOf(handle);
  GdkPixbuf* picture = newNamedPicture(name, uint32_t(id));
  entry.setPicture(picture);
  // Drops the reference that newNamedPicture handed over, now that the entry has been given the
  // picture.
  if (picture) g_object_unref(picture);
};

// If no such control is found, the result is an empty handle and not an error, so a plug-in can
// test it.
template <class Control>
constexpr auto fromItem = [](UITItem item) { return answer(findWidget<Control>(item)); };

// The id of a row is its place: rows are only ever removed all at once.
Entry& rowOf(UITMultiColumnListView list, int32_t row, int32_t column = 0) {
  Entry* entry = listOf(list).at(row);
  // A table without columns still has column 0, hence the minimum of 1. With three columns, 0 to 2
  // pass and 3 raises.
  if (!entry || column < 0 || size_t(column) >= std::max<size_t>(1, widgetOf<ListBox>(list).columnCount()))
    raise(kErrorBadParameter, "there is no such cell");
  return *entry;
}

// Fills one table for lists and one for their entries; the handles that the first answers are the
// arguments of the second.
void provideFlatLists() {
  HostTable& lists = suite("TDM List Suite");
  lists.provide<TDMListSuite::getCount, count>();
  lists.provide<TDMListSuite::getEntry, entryAt>();
  lists.provide<TDMListSuite::appendEntry, append>();
  // A separator is an ordinary entry with a flag, so it counts in getCount and takes up an index.
  lists.provide<TDMListSuite::appendSeparator, [](TDMList list) {
    Entry& entry = listOf(list).insert("");
    entry.setSeparator(true);
    return answer(&entry);
  }>();
  lists.provide<TDMListSuite::insertEntry, insertAt>();
  lists.provide<TDMListSuite::removeEntry, removeAt>();
  lists.provide<TDMListSuite::removeAll, removeAll>();
  lists.provide<TDMListSuite::getActiveEntry, firstSelected>();
  lists.provide<TDMListSuite::setActiveEntry, [](TDMList list, TDMEntry entry) {
    // Selecting an entry through a foreign list would mix two selections, so the lists are
    // compared by address first. An empty entry handle skips this test and clears the selection
    // below.
    if (entry && &entryOf(entry).list() != &listOf(list)) raise(kErrorBadParameter, "this entry is of another list");
    listOf(list).selectOnly(entry ? &entryOf(entry) : nullptr);
  }>();
  lists.provide<TDMListSuite::getSelectedCount, selectedCount>();

  HostTable& entries = suite("TDM Entry Suite");
  entries.provide<TDMEntrySuite::getIndex, [](TDMEntry entry) { return entryOf(entry).index(); }>();
  entries.provide<TDMEntrySuite::setText, setEntryText>();
  entries.provide<TDMEntrySuite::getTextLength, textLength>();
  entries.provide<TDMEntrySuite::getText, getText>();
  entries.provide<TDMEntrySuite::selectEntry, selectEntry>();
  entries.provide<TDMEntrySuite::isSelected, isSelected>();
  entries.provide<TDMEntrySuite::markEntry, mark>();
  entries.provide<TDMEntrySuite::isMarked, isMarked>();
  entries.provide<TDMEntrySuite::setId, setId>();
  entries.provide<TDMEntrySuite::getId, getId>();
  entries.provide<TDMEntrySuite::setUserData, setData>();
  entries.provide<TDMEntrySuite::getUserData, getData>();
}

// Each level of the tree is a list of its own. The handle of a child list therefore works with the
// same operations as that of the top level, and a tree is built by turns: append an entry, create
// its child list, append to that.
void provideHierarchies() {
  HostTable& lists = suite("TDM Hierarchy List Suite");
  lists.provide<TDMHierarchyListSuite::getCount, count>();
  lists.provide<TDMHierarchyListSuite::getEntry, entryAt>();
  lists.provide<TDMHierarchyListSuite::appendEntry, append>();
  lists.provide<TDMHierarchyListSuite::removeAll, removeAll>();
  lists.provide<TDMHierarchyListSuite::getFirstSelectedInTree, firstSelected>();

  HostTable& entries = suite("TDM List Entry Suite");
  entries.provide<TDMListEntrySuite::getList, holdingList>();
  entries.provide<TDMListEntrySuite::createChildList,
                  [](TDMListEntry entry) { return answer(&entryOf(entry).makeChildren()); }>();
  // Unlike createChildList, this makes nothing: an entry without a child list answers an empty
  // handle.
  entries
      .provide<TDMListEntrySuite::getChildList, [](TDMListEntry entry) { return answer(entryOf(entry).children()); }>();
  entries.provide<TDMListEntrySuite::expandEntry, [](TDMListEntry entry, bool on) { entryOf(entry).expand(on); }>();
  entries.provide<TDMListEntrySuite::setText, setEntryText>();
  entries.provide<TDMListEntrySuite::getTextLength, textLength>();
  entries.provide<TDMListEntrySuite::getText, getText>();
  entries.provide<TDMListEntrySuite::setPicture, setPicture>();
  entries.provide<TDMListEntrySuite::selectEntry, selectEntry>();
  entries.provide<TDMListEntrySuite::isSelected, isSelected>();
  entries.provide<TDMListEntrySuite::markEntry, mark>();
  entries.provide<TDMListEntrySuite::isMarked, isMarked>();
  entries.provide<TDMListEntrySuite::setId, setId>();
  entries.provide<TDMListEntrySuite::setUserData, setData>();
  entries.provide<TDMListEntrySuite::getUserData, getData>();
}

// Handles of the toolkit stand for the control itself, so fromItem has to come first and listOf
// then gets the entries from the widget.
void provideToolkitLists() {
  HostTable& popups = suite("UIT PopupList Suite");
  popups.provide<UITPopupListSuite::fromItem, fromItem<PopupList>>();
  popups.provide<UITPopupListSuite::setDrawnEntries, drawEntries>();

  HostTable& boxes = suite("UIT HierarchyListBox Suite");
  boxes.provide<UITHierarchyListBoxSuite::fromItem, fromItem<ListBox>>();
  boxes.provide<UITHierarchyListBoxSuite::setDrawnEntries, drawEntries>();
}

// A row is an entry that holds one text per column, which is why the shared removeAll also empties
// a table.
void provideTables() {
  namespace Table = UITMultiColumnListViewSuite;
  using List = UITMultiColumnListView;
  HostTable& tables = suite("UIT Multi Column List View Suite");
  tables.provide<Table::fromItem, fromItem<ListBox>>();
  tables.provide<Table::removeAllRows, removeAll>();
  // Widths are kept within 20 to 4000. The answer is the index that addColumn reports, which
  // callers should use for the cells.
  tables.provide<Table::insertColumn, [](List list, int32_t index, const char16_t* title, int32_t width) {
    return int32_t(widgetOf<ListBox>(list).addColumn({fromUnits(title), std::clamp(width, 20, 4000)}, index));
  }>();
  // The new row goes to the end, so its number is the new count less one: the fourth row answers
  // 3.
  tables.provide<Table::insertRow, [](List list) {
    listOf(list).insert("");
    return listOf(list).count() - 1;
  }>();
  // The suite names the column before the row, while rowOf takes the row first. Both are int32_t,
  // so the compiler would not notice a swap.
  tables.provide<Table::setCell, [](List list, int32_t column, int32_t row, const char16_t* text) {
    rowOf(list, row, column).setText(fromUnits(text), size_t(column));
  }>();
  tables.provide<Table::getCellLength, [](List list, int32_t column, int32_t row) {
    return countUnits(rowOf(list, row, column).text(size_t(column)));
  }>();
  tables.provide<Table::getCell, [](List list, int32_t column, int32_t row, char16_t* buffer, int32_t room) {
    copyUnits(rowOf(list, row, column).text(size_t(column)), buffer, room);
  }>();
  // Selection belongs to the whole row, so the column is left at its default of 0.
  tables.provide<Table::isRowSelected, [](List list, int32_t row) { return rowOf(list, row).isSelected(); }>();
}

}  // namespace

void provideListSuites() {
  provideFlatLists();
  provideHierarchies();
  provideToolkitLists();
  provideTables();
}

}  // namespace viewer
