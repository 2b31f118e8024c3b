// The list box as a view: its rows are numbers, and a plug-in is asked for their cells and their order.
#include <algorithm>
#include <set>

#include "host/api/views/Controls.h"
#include "host/core/Heap.h"
#include "host/dialogs/views/ViewsStart.h"
#include "host/widgets/Views.h"
#include "host/widgets/controls/Lists.h"

namespace viewer {
namespace {

// The state attached to each list box. Rows are known by number, not by their place in the list,
// so the selection survives sorting and removal.
struct Rows {
  // Stays in ascending order, because new numbers grow and are appended at the end. The binary
  // searches below depend on it, so sorting must work on a copy.
  std::vector<uint32_t> all;  // as they were added
  // Stale rows are those whose cells must be asked for again even if they keep their place.
  std::set<uint32_t> selected, stale;
  std::vector<uint32_t> columns;  // from left to right
  // Numbers are not handed out twice: after rows 0, 1 and 2, removing 2 makes the next one 3.
  uint32_t nextRow = 0;
  int32_t sortColumn = -1;
  bool isDescending = false, isListening = false;
  Callback<HVListBoxView::TextProcedure> text;
  Callback<HVListBoxView::CompareProcedure> compare;
  Callback<HVListBoxView::SelectionProcedure> selectionChanged;
  Callback<HVListBoxView::RowProcedure> doubleClick;
};

std::string cellText(Widget& list, uint32_t row, uint32_t column) {
  // The procedure fills a text that starts out empty, so a cell it leaves alone shows nothing.
  const OwnedText text(newText(""));
  list.attached<Rows>().text.run(viewOf(list), row, column, text.get());
  return utf8Of(text.get());
}

std::vector<uint32_t> sortedRows(Widget& list) {
  const Rows& rows = list.attached<Rows>();
  std::vector<uint32_t> order = rows.all;
  if (rows.sortColumn < 0) return order;
  const auto column = uint32_t(rows.sortColumn);
  std::ranges::stable_sort(order, [&](uint32_t a, uint32_t b) {
    // Swapping the two rows turns the order round without reversing the result, so rows that
    // compare equal stay in the order they were added, in both directions.
    if (rows.isDescending) std::swap(a, b);
    if (rows.compare) return rows.compare.procedure(viewOf(list), column, a, b, rows.compare.clientData) < 0;
    // Without a compare procedure the cells' texts decide, and the plug-in is asked for two of
    // them at each comparison.
    return g_utf8_collate(cellText(list, a, column).c_str(), cellText(list, b, column).c_str()) < 0;
  });
  return order;
}

void fillEntry(Widget& list, int index, uint32_t row) {
  const Rows& rows = list.attached<Rows>();
  // Column 0 is filled even when no column has been added.
  for (uint32_t column = 0; column < std::max<size_t>(1, rows.columns.size()); ++column) {
    std::string text = cellText(list, row, column);
    // The entry is looked up after the text has been fetched, because the plug-in may have changed
    // the list meanwhile.
    if (Entry* const entry = list.entries()->at(index)) entry->setText(std::move(text), column);
  }
}

// The rows do not show at once: callers store what a row shows only after they have added it.
void showRows(Widget& list) {
  Rows& rows = list.attached<Rows>();
  EntryList& entries = *list.entries();
  const std::vector<uint32_t> order = sortedRows(list);
  // The marks are taken out before any cell is asked for, so rows marked during the filling wait
  // for the next turn.
  const std::set<uint32_t> stale = std::exchange(rows.stale, {});
  while (entries.count() > int(order.size())) entries.remove(entries.count() - 1);
  // Filling calls the plug-in, which may close the dialog, so the list is checked before each row.
  for (int index = 0; index < int(order.size()) && !list.isDying(); ++index) {
    const uint32_t row = order[size_t(index)];
    const bool isNew = index >= entries.count();
    Entry& entry = isNew ? entries.insert({}) : *entries.at(index);
    entry.select(rows.selected.contains(row));
    // The exchange comes first so that it runs in any case. Cells are asked for if the entry is
    // new, is stale or now shows another row: when 4, 5, 6 loses row 4, the first two entries
    // become 5 and 6 and are filled again.
    if (std::exchange(entry.id, int32_t(row)) != int32_t(row) || isNew || stale.contains(row))
      fillEntry(list, index, row);
  }
}

void changeSelection(Widget& list, const std::set<uint32_t>& selected) {
  // The procedures may destroy the list, and this reference keeps the object until the loops are
  // done.
  const auto alive = list.shared_from_this();
  Rows& rows = list.attached<Rows>();
  // The new selection is stored before anyone is told, so a procedure that asks for the selected
  // rows gets the new ones. Going from 1, 2 to 2, 3 reports 1 as deselected, then 3 as selected,
  // and nothing for 2.
  const std::set<uint32_t> before = std::exchange(rows.selected, selected);
  for (uint32_t row : before)
    if (!selected.contains(row) && !list.isDying()) rows.selectionChanged.run(viewOf(list), row, false);
  for (uint32_t row : selected)
    if (!before.contains(row) && !list.isDying()) rows.selectionChanged.run(viewOf(list), row, true);
}

void sortBy(ListBox& list, int32_t column, bool descending) {
  list.attached<Rows>().sortColumn = column;
  list.attached<Rows>().isDescending = descending;
  list.showSortColumn(column, descending);
  soon<&showRows>(list);
}

void listenTo(ListBox& list, Rows& rows) {
  list.on(WidgetEvent::Changed, [&](Widget&) {
    std::set<uint32_t> selected;
    list.entries()->forEach([&](Entry& entry) {
      // A removed row keeps its entry until showRows runs, so entries whose row is gone are left
      // out.
      if (entry.isSelected() && std::ranges::binary_search(rows.all, uint32_t(entry.id)))
        selected.insert(uint32_t(entry.id));
    });
    changeSelection(list, selected);
  });
  list.on(WidgetEvent::Activated, [&](Widget&) {
    // With several rows selected, the lowest number is passed on.
    if (!rows.selected.empty()) rows.doubleClick.call(viewOf(list), *rows.selected.begin());
  });
  list.whenHeadingIsClicked = [&](size_t column) {
    // A second click on the same heading turns the order round; another heading starts ascending.
    sortBy(list, int32_t(column), rows.sortColumn == int32_t(column) && !rows.isDescending);
  };
}

// Answers the rows of the list, and shows them anew soon: whoever asks for them is about to change them.
Rows& rowsOf(HVView view) {
  ListBox& list = widgetOf<ListBox>(view);
  Rows& rows = list.attached<Rows>();
  // The flag lets the listeners be attached once, on the first call for this list.
  if (!std::exchange(rows.isListening, true)) listenTo(list, rows);
  soon<&showRows>(list);
  return rows;
}

void redrawAll(HVView view) {
  Rows& rows = rowsOf(view);
  rows.stale.insert(rows.all.begin(), rows.all.end());
}

uint32_t addColumn(HVView view, uint32_t neighbour, int16_t width, HSText title) {
  std::vector<uint32_t>& columns = rowsOf(view).columns;
  auto place = std::ranges::find(columns, neighbour);
  // The new column goes right after its neighbour: with columns 7 and 9 and neighbour 7 it gets
  // index 1. An unknown neighbour puts it at the end.
  if (place != columns.end()) ++place;
  const auto column = uint32_t(widgetOf<ListBox>(view).addColumn({utf8Of(title), width}, int(place - columns.begin())));
  // The iterator was found before the widget's column was made, so nothing between may change this
  // vector.
  columns.insert(place, column);
  redrawAll(view);
  return column;
}

void removeRow(HVView view, uint32_t row) {
  std::vector<uint32_t>& all = rowsOf(view).all;
  if (const auto found = std::ranges::lower_bound(all, row); found != all.end() && *found == row) all.erase(found);
  // A copy, because changeSelection compares it with the stored set. Erasing from the stored set
  // itself would hide the difference, and the plug-in would not hear that the row was deselected.
  std::set<uint32_t> selected = rowsOf(view).selected;
  selected.erase(row);
  changeSelection(widgetOf(view), selected);
}

void selectRow(HVView view, uint32_t row) {
  if (!std::ranges::binary_search(rowsOf(view).all, row)) raise(kErrorBadParameter, "there is no such row");
  // The row becomes the whole selection; others are deselected.
  changeSelection(widgetOf(view), {row});
}

uint32_t selectedRows(HVView view, uint32_t** answer) {
  // Reads the state directly instead of through rowsOf, so asking does not cause a redraw. The
  // answer is a newly allocated array in ascending order, or null with a count of 0.
  const std::set<uint32_t>& selected = widgetOf<ListBox>(view).attached<Rows>().selected;
  *answer = selected.empty() ? nullptr : static_cast<uint32_t*>(allocate(selected.size() * sizeof(uint32_t)));
  if (!*answer && !selected.empty()) raise(kErrorNoMemory);
  std::ranges::copy(selected, *answer);
  return uint32_t(selected.size());
}

template <auto Member, class Procedure>
void setProcedure(HVView view, Procedure* procedure, void* clientData) {
  rowsOf(view).*Member = {procedure, clientData};
  // Cells or their order may depend on the new procedure, so all rows are marked.
  redrawAll(view);
}

}  // namespace

void provideListBoxViews() {
  namespace List = HVListBoxView;
  HostTable& table = *gHVListBoxViewFTab;
  table.provide<List::createLabelColumn, [](HVView view, HSText title, void*) {
    // A label column is made just for a list that has no columns yet; otherwise the answer is 0.
    return rowsOf(view).columns.empty() ? addColumn(view, 0, 0, title) : 0;
  }>();
  table.provide<List::addColumnAfter, [](HVView view, uint32_t column, int16_t width, HSText title, void*) {
    return addColumn(view, column, width, title);
  }>();
  table.provide<List::addRow, [](HVView view) {
    Rows& rows = rowsOf(view);
    return rows.all.emplace_back(rows.nextRow++);
  }>();
  table.provide<List::removeRow, &removeRow>();
  table.provide<List::selectRow, &selectRow>();
  table.provide<List::getSelectedRows, &selectedRows>();
  table.provide<List::setSortColumn,
                [](HVView view, uint32_t column) { sortBy(widgetOf<ListBox>(view), int32_t(column), false); }>();
  table.provide<List::getSortColumn, [](HVView view) { return widgetOf<ListBox>(view).attached<Rows>().sortColumn; }>();
  table.provide<List::setTextProc, &setProcedure<&Rows::text, List::TextProcedure>>();
  table.provide<List::setCompareRowsProc, &setProcedure<&Rows::compare, List::CompareProcedure>>();
  table.provide<List::setSelectionChangedProc, &setProcedure<&Rows::selectionChanged, List::SelectionProcedure>>();
  table.provide<List::setRowDoubleClickProc, &setProcedure<&Rows::doubleClick, List::RowProcedure>>();
}

}  // namespace viewer
