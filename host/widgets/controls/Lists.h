// Controls that show entries. A choice by the user sends Changed.
#pragma once

#include <unordered_map>

#include "host/widgets/Widget.h"
#include "host/widgets/controls/EntryList.h"

namespace viewer {

// What all such controls share: the entries, and the GTK model that follows them.
class ListControl : public Widget {
 public:
  EntryList* entries() override { return &entries_; }
  bool takesFocus() const override { return true; }
  // Does what a choice by the user does.
  virtual void choose(Entry& entry);
  // After this, GTK shows the entries at once, not only before it next draws.
  void showEntriesNow();

 protected:
  ListControl();
  void dispose() override;
  virtual void entriesChanged(EntryList::Change change);
  // Give the GTK widget a new model; let it show what is selected.
  virtual void showModel(GtkTreeModel* model) = 0;
  virtual void showSelection() = 0;

  // Fills a combo box or a column with the cells for mark, picture and text.
  void addCells(GtkCellLayout* layout, size_t column = 0);
  static Entry* entryAt(GtkTreeModel* model, GtkTreeIter* row);
  static gboolean isSeparator(GtkTreeModel* model, GtkTreeIter* row, gpointer);
  static constexpr int kTextColumn = 1;    // of the model: for type-ahead, and for screen readers
  GtkTreeIter* rowOf(const Entry* entry);  // null when it is not in the model
  int widestText();
  void takeChoice(const std::vector<Entry*>& chosen);

  EntryList entries_;

 private:
  void fill(GtkTreeStore* store, const EntryList& list, GtkTreeIter* parent);

  std::unordered_map<const Entry*, GtkTreeIter> rows_;
  guint pendingShow_ = 0;
  bool modelIsStale_ = true;
};

// A button that shows the chosen entry and opens the list. Its text is that of the chosen entry.
class PopupList : public ListControl {
 public:
  void setText(std::string text) override;
  std::string text() const override;
  void setFocusOnClick(bool on);

 protected:
  GtkWidget* build() override;
  void update() override;
  Widths measureWidths() override;
  int measureHeight(int width) override;
  void entriesChanged(EntryList::Change change) override;
  void showModel(GtkTreeModel* model) override;
  void showSelection() override;

 private:
  void chosen();

  bool focusesOnClick_ = true;
};

// A list that scrolls: flat, a hierarchy, or a table of several columns. Return and a double click send Activated.
class ListBox : public ListControl {
 public:
  struct Column {
    std::string title;
    int width = 0;  // 0: as its texts need
  };
  // Without any column the list has one, which has no heading. Answers the column's number for Entry::setText; numbers
  // never change.
  size_t addColumn(Column column, int position = -1);
  size_t columnCount() const { return columns_.size(); }
  // Makes the headings clickable. The owner sorts.
  std::function<void(size_t column)> whenHeadingIsClicked;
  void showSortColumn(int column, bool descending = false);  // -1: none
  GtkWidget* focusTarget() override { return view_; }

 protected:
  GtkWidget* build() override;
  void update() override;
  Widths measureWidths() override;
  int measureHeight(int width) override;
  void showModel(GtkTreeModel* model) override;
  void showSelection() override;

 private:
  void makeColumns();
  void showHeadings();
  std::vector<Entry*> shownSelection() const;
  void selectionChanged();
  void headingClicked();
  void rowActivated(GtkTreePath* path, GtkTreeViewColumn* column);
  void rowExpanded(GtkTreeIter* row, GtkTreePath* path);
  void rowCollapsed(GtkTreeIter* row, GtkTreePath* path);

  GtkWidget* view_ = nullptr;
  std::vector<Column> columns_;
  std::vector<size_t> order_;
  int sortColumn_ = -1;
  bool sortsDescending_ = false, columnsAreStale_ = true;
};

}  // namespace viewer
