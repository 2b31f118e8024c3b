// The rows of a list in a script's view: a simple table of texts, or a rich list with headings, keys, a sort column
// that is remembered, and a callback for clicks. docs/scripts.md has the two forms.
#pragma once

#include <unordered_map>

#include "plugin/script/views/ViewState.h"
#include "plugin/ui/framework/views/ControlViews.h"

class ListState : public ViewState {
 public:
  ListState(HVView view, Callback clicked) : list_(view), clicked_(std::move(clicked)) {}
  ~ListState() override;

  // Replaces the rows. Columns stay. May end with the callback.
  void Load(CAgg& value);
  CAgg Store();  // void for a simple table without a selected row
  bool isRich() const { return isRich_; }

 private:
  struct Column {
    uint32_t id;
    bool isDate;
  };
  struct Row {
    int32_t index;  // among the items of the last load
    CEStr key;
    std::vector<CHSText> cells;  // by the place of their column; there may be fewer
  };

  void loadRich(CAgg& definition);
  void loadSimple(CAgg::Vector& rows);
  void AddColumn(CAgg& heading);
  void replaceRows(CAgg::Vector& items, bool hideFirst);
  void restoreSortColumn(int32_t usual);
  std::vector<uint32_t> selectedRows() const;
  std::size_t placeOf(uint32_t column) const;
  const CHSText* cell(uint32_t row, uint32_t column) const;  // null when it is missing
  void GetCellText(uint32_t row, uint32_t column, HSText out) const;
  int32_t CompareRows(uint32_t column, uint32_t row, uint32_t otherRow) const;
  void AuxClickEvent(uint32_t row, const char* clickType);

  CHVListBoxView list_;
  const Callback clicked_;
  std::vector<Column> columns_;
  std::vector<uint32_t> rowIDs_;
  std::unordered_map<uint32_t, Row> rows_;
  std::string sortKey_;  // empty: nothing is remembered
  int32_t selectedRow_ = -1;
  bool isRich_ = false;
};
