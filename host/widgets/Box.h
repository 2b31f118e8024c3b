// The one layout: children in the cells of a table, from left to right and row by row. A column is a table of one
// column, a row one of as many columns as it has children. Children are asked for their height at the width they get.
#pragma once

#include "host/widgets/Theme.h"
#include "host/widgets/Widget.h"

namespace viewer {

struct BoxStyle {
  int columns = 1;  // 0: all in one row
  int columnGap = 0, rowGap = 0;
  Edges margins;  // outside the border and the background
  Edges border;
  Edges padding;
  Align horizontal = Align::Start;  // of children that inherit it
  Align vertical = Align::Center;
  // A hidden child leaves its cell empty, as in a form, and only a row of hidden ones closes. Else all move up.
  bool keepsCells = false;
  // All children lie in one cell, on top of each other: show one at a time.
  bool isStack = false;
  Color borderColor = ThemeColor::Frame;
  Color background;
  Color gradientEnd;  // the background fades into it
  bool gradientRunsDown = false;
};

class Box : public Widget {
 public:
  static constexpr int kRow = 0, kColumn = 1;
  explicit Box(int columns = kColumn) { style_.columns = columns; }

  const BoxStyle& style() const { return style_; }
  BoxStyle& restyle();  // to change it: restyle().rowGap = 6

 protected:
  GtkWidget* build() override;
  void update() override;
  Widths measureWidths() override;
  int measureHeight(int width) override;
  void arrange(int width, int height) override;
  void childChanged(Widget& child) override;
  // Paints below the children, in the box's own coordinates.
  virtual void paint(cairo_t* cairo, int width, int height);

 private:
  friend class Pane;
  void holdIfShown(Widget& child);
  Edges insets() const;

  BoxStyle style_;
};

// A box that shows nothing and only takes up room; its size is that of its placement.
class Gap : public Box {
 public:
  explicit Gap(int width = 0, int height = 0);
};

}  // namespace viewer
