// Pages behind tabs. Each child that is shown is a page, and its text is the title of its tab. The notebook is as large
// as the largest of them.
#pragma once

#include <map>

#include "host/widgets/Widget.h"

namespace viewer {

class Notebook : public Widget {
 public:
  Widget* current() const;  // the page in front; null when there is none
  void select(Widget& page);

 protected:
  GtkWidget* build() override;
  void update() override;
  void childChanged(Widget& child) override;
  Widths measureWidths() override;
  int measureHeight(int width) override;

 private:
  void addPage(Widget& page, int position);
  void switched(gpointer holder, guint number);

  WidgetPtr<> selected_;
  std::map<const Widget*, GtkWidget*> holders_;  // of the pages that GTK has
};

}  // namespace viewer
