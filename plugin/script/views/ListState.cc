#include "plugin/script/views/ListState.h"

#include <algorithm>
#include <ranges>

#include "host/api/HSExtra.h"
#include "host/api/HavrViewUserInterface.h"
#include "plugin/core/HostMemory.h"
#include "plugin/core/miTime.h"
#include "plugin/script/ScriptFace.h"

namespace {

constexpr const char* kSortColumns = "FormsTrackerSortColumns";
constexpr std::size_t kMostColumns = 100;

ListState& stateOf(void* clientData) { return *static_cast<ListState*>(clientData); }
CHSText hostText(const CAgg& value) { return std::u16string_view(shownText(value).utf16()); }

// What is no PDF date stays as it is.
CHSText DateReformat(const CHSText& text) {
  HSTimeRec time{};
  return !text.isEmpty() && miTimeStringToTimeRec(text.utf8(), time) ? HSTextFromTimeRec(time, HSTimeForm::localDisplay)
                                                                     : text;
}

}  // namespace

ListState::~ListState() {
  guarded([this] {
    list_.SetGetTextProc(nullptr, nullptr);
    list_.SetSelectionChangedProc(nullptr, nullptr);
    list_.SetRowDoubleClickProc(nullptr, nullptr);
    list_.SetCompareRowsProc(nullptr, nullptr);
  });
}

// --- Loading ---------------------------------------------------------------------------------------------

void ListState::Load(CAgg& value) {
  list_.SetSelectionChangedProc(nullptr, nullptr);  // no script runs among half the rows
  list_.SetGetTextProc([](HVView, uint32_t row, uint32_t column, HSText out,
                          void* self) { stateOf(self).GetCellText(row, column, out); },
                       this);
  value.has("vHeadings") ? loadRich(value) : loadSimple(value.toVector());
}

void ListState::loadSimple(CAgg::Vector& rows) {
  isRich_ = false;
  CAgg untitled;
  for (CAgg& row : rows)
    while (columns_.size() < std::min(row.toVector().size(), kMostColumns)) AddColumn(untitled);
  replaceRows(rows, false);
}

void ListState::loadRich(CAgg& definition) {
  const bool hideFirst = definition["bHideFirst"].toHSBool();
  if (columns_.empty())
    for (CAgg& heading : definition["vHeadings"].toVector() | std::views::drop(int(hideFirst)))
      if (columns_.size() < kMostColumns) AddColumn(heading);
  replaceRows(definition["vItems"].toVector(), hideFirst);

  list_.SetSelectionChangedProc(
      [](HVView, uint32_t row, bool on, void* self) { stateOf(self).AuxClickEvent(row, on ? "select" : "deselect"); },
      this);
  list_.SetRowDoubleClickProc([](HVView, uint32_t row, void* self) { stateOf(self).AuxClickEvent(row, "doubleClick"); },
                              this);
  list_.SetCompareRowsProc([](HVView, uint32_t column, uint32_t row, uint32_t otherRow,
                              void* self) { return stateOf(self).CompareRows(column, row, otherRow); },
                           this);
  if (!std::exchange(isRich_, true) && sortKey_.empty()) sortKey_ = definition["cSortColumnKey"].toEStr().utf8();
  restoreSortColumn(definition["nSortColumn"].toHSInt32());
  if (selectedRow_ < 0) selectedRow_ = definition["nSelectedRow"].toHSInt32();
  if (std::size_t(selectedRow_) < rowIDs_.size()) list_.SelectRow(uint32_t(rowIDs_[std::size_t(selectedRow_)]));
}

// A heading is a text, or [title, type].
void ListState::AddColumn(CAgg& heading) {
  const CAgg::Vector* parts = heading.getIf<CAgg::kVector>();
  const CHSText title = hostText(parts ? std::as_const(heading)[0] : heading);
  const uint32_t id = columns_.empty() ? list_.CreateLabelColumn(title.get(), nullptr)
                                       : list_.AddColumnAfter(columns_.back().id, int16_t(0), title.get(), nullptr);
  columns_.push_back({id, parts && parts->size() == 2 && parts->back().toEStr() == "Date"});
}

void ListState::replaceRows(CAgg::Vector& items, bool hideFirst) {
  for (const uint32_t row : rowIDs_ | std::views::reverse) list_.RemoveRow(row);
  rowIDs_.clear();
  rows_.clear();
  for (CAgg& item : items) {
    const CAgg::Vector& cells = item.toVector();
    Row row{int32_t(rowIDs_.size()), cells.empty() ? CEStr("") : shownText(cells[0]), {}};
    for (std::size_t index = hideFirst; index < cells.size() && row.cells.size() < columns_.size(); ++index)
      row.cells.push_back(hostText(cells[index]));
    rows_.emplace(rowIDs_.emplace_back(list_.AddRow()), std::move(row));
  }
}

// A column that is the sort column already keeps its direction.
void ListState::restoreSortColumn(int32_t usual) {
  const auto place =
      std::size_t(sortKey_.empty() ? usual : HavrView::integerPreference(kSortColumns, sortKey_.c_str(), usual));
  if (place < columns_.size() && list_.GetSortColumn() != int32_t(columns_[place].id))
    list_.SetSortColumn(columns_[place].id);
}

// --- What the list asks ------------------------------------------------------------------------------------

std::size_t ListState::placeOf(uint32_t column) const {
  return std::size_t(std::ranges::find(columns_, column, &Column::id) - columns_.begin());
}

const CHSText* ListState::cell(uint32_t row, uint32_t column) const {
  const auto found = rows_.find(row);
  const std::size_t place = placeOf(column);
  return found != rows_.end() && place < found->second.cells.size() ? &found->second.cells[place] : nullptr;
}

void ListState::GetCellText(uint32_t row, uint32_t column, HSText out) const {
  const CHSText* text = cell(row, column);
  const CHSText shown = !text ? CHSText() : columns_[placeOf(column)].isDate ? DateReformat(*text) : *text;
  HSExtra::assignText(out, shown.get());
}

// Dates compare by their stored form, in which the year comes first.
int32_t ListState::CompareRows(uint32_t column, uint32_t row, uint32_t otherRow) const {
  const CHSText *one = cell(row, column), *other = cell(otherRow, column);
  const auto hasText = [](const CHSText* text) { return int32_t(text && !text->isEmpty()); };
  return one && other ? one->compare(*other) : hasText(one) - hasText(other);
}

void ListState::AuxClickEvent(uint32_t row, const char* clickType) {
  const auto found = rows_.find(row);
  if (!isRich_ || found == rows_.end()) return;
  if (clickType != std::string_view("deselect")) selectedRow_ = found->second.index;
  guarded([&] { Callback{clicked_}(CAgg::Map{{"cRowData", found->second.key}, {"cClickType", clickType}}); });
}

// --- Storing ---------------------------------------------------------------------------------------------

std::vector<uint32_t> ListState::selectedRows() const {
  uint32_t* rows = nullptr;
  const uint32_t count = list_.GetSelectedRows(&rows);
  const HostBlock<uint32_t> block(rows);
  return {rows, rows + count};
}

CAgg ListState::Store() {
  const std::vector<uint32_t> selected = selectedRows();
  if (!isRich_) {
    const CHSText* first = selected.empty() || columns_.empty() ? nullptr : cell(selected[0], columns_[0].id);
    return selected.empty() ? CAgg() : CAgg(first ? first->utf8() : "");
  }
  CAgg stored;
  if (const std::size_t place = placeOf(uint32_t(list_.GetSortColumn())); place < columns_.size()) {
    stored["nSortColumn"] = int32_t(place);
    if (!sortKey_.empty()) {
      HavrViewUserInterface::setIntegerPreference(kSortColumns, sortKey_.c_str(), int32_t(place));
      HavrViewUserInterface::savePreferences(kSortColumns);
    }
  }
  CAgg::Vector& keys = stored["vItems"].toVector();
  for (const uint32_t row : selected) keys.emplace_back(rows_.contains(row) ? rows_.at(row).key : CEStr(""));
  return stored;
}
