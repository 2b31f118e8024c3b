// A list that scrolls, with a check box in front of each row. A click on the box or Space sends Changed.
#pragma once

#include "host/widgets/Widget.h"

namespace viewer {

class CheckList : public Widget {
 public:
  struct Row {
    std::vector<std::string> cells;  // one a column, in Pango markup
    bool isTicked = false;
    bool isEnabled = true;  // else the person cannot change it
  };

  explicit CheckList(std::vector<std::string> titles) : titles_(std::move(titles)) {}  // the last column stretches

  const std::vector<Row>& rows() const { return rows_; }
  void setRows(std::vector<Row> rows);
  void tickAll(bool on);    // those that are enabled
  void toggle(size_t row);  // as the user would
  std::function<void(size_t row)> whenRowIsChosen;

  bool takesFocus() const override { return true; }
  GtkWidget* focusTarget() override { return view_; }

 protected:
  GtkWidget* build() override;
  void update() override;
  Widths measureWidths() override;
  int measureHeight(int width) override;

 private:
  void addColumns();
  void boxClicked(const char* path);
  gboolean keyPressed(GdkEventKey* event);
  void cursorMoved();
  std::optional<size_t> rowOfCursor() const;

  const std::vector<std::string> titles_;
  std::vector<Row> rows_;
  GtkWidget* view_ = nullptr;
  bool modelIsStale_ = true;
};

}  // namespace viewer
