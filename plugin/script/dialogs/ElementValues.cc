/*
 * Moves values between a script and the items of its dialog. Both load() and store() have
 * classify() turn the host's type name into a kind, and switch on that. In lists and hierarchies a
 * positive number means chosen: its size travels in the user data of the entry, and its sign is
 * made anew from the entry's state when storing. For tables, loading records the host's ids of
 * columns and rows under the id of the item, and storing finds the cells through that record, so
 * both must use the same object.
 */
#include "plugin/script/dialogs/ElementValues.h"

#include <algorithm>

#include "plugin/script/ScriptFace.h"
#include "plugin/ui/framework/dialogs/CUITItem.h"
#include "plugin/ui/framework/dialogs/TDMUtils.h"

namespace {

using Kind = ElementKind;
namespace Columns = UITMultiColumnListViewSuite;

constexpr int32_t kLongestLines = 64000;
constexpr std::size_t kMostColumns = 100;
constexpr int32_t kBesideColumns = 20;  // for the frame of a table, and its scroll bar

// What stands between "TDM " and " Type" in the type of an item.
constexpr std::pair<std::string_view, Kind> kKinds[] = {
    {"Tabbed Menu", Kind::list},
    {"List Box", Kind::list},
    {"Popup Control", Kind::list},
    {"Popup Control Button", Kind::list},
    {"Popup List", Kind::list},
    {"Popup Menu", Kind::list},
    {"Scrolling Popup List", Kind::list},
    {"Dial", Kind::text},
    {"Popup Spin Edit Control", Kind::text},
    {"Slider", Kind::text},
    {"Spin Edit", Kind::text},
    {"Text Edit", Kind::text},
    {"Text Edit Read-only", Kind::text},
    {"Text Edit Popup", Kind::text},
    {"Text Edit Scrolling Popup", Kind::text},
    {"Text Static", Kind::text},
    {"Text Static Multi Line", Kind::text},
    {"Chasing Arrows", Kind::text},
    {"Password Text Edit", Kind::text},
    {"Picture Check Box Button", Kind::boolean},
    {"Picture Radio Button", Kind::boolean},
    {"Text Check Box", Kind::boolean},
    {"Text Radio Button", Kind::boolean},
    {"Hierarchy List Box", Kind::hierarchy},
    {"Picture Static", Kind::picture},
    {"User", Kind::picture},
    {"Scrollbar", Kind::range},
    {"Progress Bar", Kind::range},
    {"Text Edit Multi Line", Kind::lines},
    {"Text Edit Multi Line Read-only", Kind::lines},
    {"Multi Column List View", Kind::table},
};

// An entry keeps its number without the sign, which says whether it is chosen.
void* userValueOf(int32_t number) {
  // Widened to 64 bits first, since the absolute value of INT32_MIN does not fit into 32:
  // 2147483648 is then cut to 2147483647. Both 5 and -5 are kept as 5.
  return reinterpret_cast<void*>(std::min(std::abs(int64_t(number)), int64_t(INT32_MAX)));
}
int32_t numberOf(void* userValue) { return int32_t(reinterpret_cast<intptr_t>(userValue)); }

CEStr keyOf(const CHSText& text) { return CEStr(text.utf8()); }

void loadList(ITDMList list, CAgg& value) {
  list.removeAll();
  for (auto& [text, each] : value.toMap()) {
    const ITDMEntry entry = list.appendEntry();
    const int32_t number = each.toHSInt32();
    TDMUtils::SetEStrText(entry, text);
    entry.setUserData(userValueOf(number));
    // With {"Red": 2, "Blue": -3} both entries are made, but only Red is selected and marked. A 0
    // counts as not chosen.
    if (number <= 0) continue;
    entry.select(true);
    TDMEntrySuite::markEntry(entry, true);
  }
}

CAgg storeList(ITDMList list) {
  CAgg::Map entries;
  for (int32_t index = 0; index < list.getCount(); ++index) {
    const ITDMEntry entry = list.getEntry(index);
    // At least 1, because 0 could not carry the sign: an entry loaded with 0 comes back as -1, or
    // as 1 once it is chosen.
    const int32_t number = std::max(1, numberOf(entry.getUserData()));
    entries[keyOf(entry.getText())] = entry.isSelected() || TDMEntrySuite::isMarked(entry) ? number : -number;
  }
  return entries;
}

bool isMap(const CAgg& value) { return value.getType() == CAgg::kMap || value.getType() == CAgg::kHSAtomMap; }

void loadHierarchy(ITDMHierarchyList list, CAgg& value) {
  if (!isMap(value)) return;
  for (auto& [text, each] : value.toMap()) {
    const ITDMListEntry entry = list.appendEntry();
    TDMUtils::SetEStrText(entry, text);
    // A map within the map becomes a child list, shown open. Such an entry gets no number, and the
    // recursion treats its children like the entries at the top.
    if (isMap(each)) {
      loadHierarchy(entry.createChildList(), each);
      entry.expand(true);
      continue;
    }
    TDMListEntrySuite::setUserData(entry, userValueOf(each.toHSInt32()));
    if (each.toHSInt32() <= 0) continue;
    entry.select(true);
    TDMListEntrySuite::markEntry(entry, true);
  }
}

CAgg storeHierarchy(ITDMHierarchyList list) {
  CAgg::Map entries;
  for (int32_t index = 0; index < list.getCount(); ++index) {
    const ITDMListEntry entry = list.getEntry(index);
    const int32_t number = numberOf(TDMListEntrySuite::getUserData(entry));
    const bool isChosen = entry.isSelected() || TDMListEntrySuite::isMarked(entry);
    // An entry with a child list gives the map of its children, and whether it is chosen itself is
    // not told. For a leaf the sign tells that, as in storeList().
    entries[keyOf(entry.getText())] =
        entry.getChildList() ? storeHierarchy(entry.getChildList()) : CAgg(isChosen ? number : -number);
  }
  return entries;
}

UITMultiColumnListView tableOf(ITDMItem item) { return Columns::fromItem(CUITItem(item).item()); }

}  // namespace

ElementKind classify(ITDMItem item, bool forLoad) {
  std::string_view type = TDMItemSuite::getType(item);
  if (!type.starts_with("TDM ") || !type.ends_with(" Type")) return Kind::other;
  // Takes 4 characters off the front and 5 off the end: "TDM Slider Type" has 15, and the 6 left
  // are "Slider". In "TDM Type" both ends share the space; 8 - 9 wraps to a huge count, substr()
  // cuts that to what is there, and "Type" is found in no row of kKinds, so the kind is other.
  type = type.substr(4, type.size() - 9);
  // Loading fills the list of these two, while storing reads the text they show.
  if (type == "Spin Edit Popup" || type == "Spin Edit Scrolling Popup") return forLoad ? Kind::list : Kind::text;
  const auto found = std::ranges::find(kKinds, type, [](const auto& each) { return each.first; });
  return found == std::end(kKinds) ? Kind::other : found->second;
}

void ElementValues::load(ITDMItem item, CAgg& value) {
  switch (classify(item, true)) {
    case Kind::list:
      return loadList(item.getList(), value);
    case Kind::boolean:
      return item.setBoolean(value.toHSBool());
    case Kind::hierarchy:
      // Cleared here and not in loadHierarchy(), which calls itself only for child lists it has
      // just made.
      item.getHierarchyList().removeAll();
      return loadHierarchy(item.getHierarchyList(), value);
    case Kind::range:
      item.setRange(0, 100);
      return item.setInteger(value.toHSInt32());
    case Kind::table:
      return LoadMultiColumnListView(item, value);
    case Kind::lines:
      TDMItemSuite::setMaxTextLength(item, kLongestLines);
      [[fallthrough]];
    case Kind::text:
    case Kind::other:
      return TDMUtils::SetEStrText(item, shownText(value));
    case Kind::picture:
      break;
  }
}

void ElementValues::store(ITDMItem item, CAgg& out) {
  switch (classify(item, false)) {
    case Kind::list:
      out = storeList(item.getList());
      break;
    case Kind::text:
    case Kind::lines:
      out = TDMUtils::GetEStrText(item);
      break;
    case Kind::boolean:
      out = item.getBoolean();
      break;
    case Kind::hierarchy:
      out = storeHierarchy(item.getHierarchyList());
      break;
    case Kind::table:
      return StoreMultiColumnListView(item, out);
    case Kind::picture:
    case Kind::range:
    case Kind::other:
      break;
  }
}

void ElementValues::LoadMultiColumnListView(ITDMItem item, CAgg& value) {
  const UITMultiColumnListView view = tableOf(item);
  Columns::removeAllRows(view);
  // The record outlives a load: columns inserted before stay known, while the rows are begun anew,
  // both in the view and in the record. Clearing only one of the two would leave row ids that
  // match nothing.
  Table& table = listColumnState_[item.getId()];
  const int32_t usable = std::max(TDMItemSuite::getLocalWidth(item) - kBesideColumns, 10);
  const CAgg::Vector& columns = value["aColumns"].toVector();
  for (const CAgg& column : columns) {
    const CEStr key(column["Name"].toEStr().utf8());
    // A key that is already known, from this load or an earlier one, keeps its first column with
    // title and width. The limit counts the columns of all loads together.
    if (table.columns.contains(key) || table.columns.size() >= kMostColumns) continue;
    const double share = column["width"].todouble();
    // An item 320 wide has 300 usable: a share of 0.25 gives 75. A share above 1, or one that
    // makes less than 1 unit, gets an equal part instead, which is 100 with three columns.
    const int32_t width =
        share <= 1 && share * usable >= 1 ? int32_t(share * usable) : usable / int32_t(columns.size());
    const int32_t index = int32_t(table.columns.size());
    table.columns[key] = Columns::insertColumn(view, index, column["UI"].toEStr().utf16().c_str(), width);
  }
  table.rows.clear();
  for (CAgg& cells : value["aRows"].toVector()) {
    const int32_t row = table.rows.emplace_back(Columns::insertRow(view));
    // Cells are looked up with find(), so a key without a column is passed over and adds nothing
    // to the record.
    for (auto& [key, cell] : cells.toMap())
      if (const auto column = table.columns.find(key); column != table.columns.end())
        Columns::setCell(view, column->second, row, shownText(cell).utf16().c_str());
  }
}

void ElementValues::StoreMultiColumnListView(ITDMItem item, CAgg& out) {
  const UITMultiColumnListView view = tableOf(item);
  // An item that was never loaded gets an empty record here, and so gives an empty aRows.
  const Table& table = listColumnState_[item.getId()];
  CAgg::Vector rows;
  for (const int32_t row : table.rows) {
    CAgg::Map cells{{"Select", Columns::isRowSelected(view, row)}};
    for (const auto& [key, column] : table.columns) {
      std::u16string text(std::size_t(Columns::getCellLength(view, column, row)), u'\0');
      // A text of 3 units is given room for 4: the string keeps one more place behind its last
      // character, and the closing zero goes there.
      Columns::getCell(view, column, row, text.data(), int32_t(text.size()) + 1);
      cells[key] = CEStr(std::u16string_view(text));
    }
    rows.emplace_back(std::move(cells));
  }
  out["aRows"] = std::move(rows);
}
