// Turns a layout into widgets, with the distances and alignments that all dialogs share.
#pragma once

#include "host/widgets/Window.h"
#include "host/widgets/controls/Label.h"
#include "host/widgets/layout/LayoutParser.h"

namespace viewer {

// A group: a bold title without a frame, and below it, indented, its contents. Its text is the title.
class Cluster : public Box {
 public:
  static Cluster& make(Widget* parent, std::string title);
  void setText(std::string title) override;
  std::string text() const override { return title_ ? title_->text() : ""; }
  Box& contents() { return static_cast<Box&>(*children().back()); }

 private:
  WidgetPtr<Label> title_;
};

// The form of a list box that the three keywords ask for; or a combo box whose proposals a script may load.
struct ListForm {
  enum Kind { Flat, Hierarchy, Columns, Proposals } kind = Flat;
};

// The font that the layout or a suite gave a label.
struct FontNumber {
  int number = 0;
};

// Makes the widget of an element in place of the usual one, or answers null. The builder sets what all elements
// share: id, size, alignment, children, and for widgets of the usual classes, text and font.
using WidgetMaker = std::function<Widget*(const LayoutElement& element, Widget& parent)>;

// Makes the contents of a layout as a new box with the id "root", without margins. Raises for an unknown keyword.
Box& buildContents(const LayoutElement& dialog, Widget* parent, const WidgetMaker& maker = {});
Edges marginsOf(const LayoutElement& dialog);
// Does the same inside a window, which takes title, margins, first focus and tab order from the layout.
Box& fillWindow(Window& window, const LayoutElement& dialog, const WidgetMaker& maker = {});

}  // namespace viewer
