// A toolbar on the screen. It follows the buttons of Toolbars.h when it is refreshed; those for which there is no room
// go into a menu at its end.
#pragma once

#include <gtk/gtk.h>

#include <functional>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "host/view/menus/Toolbars.h"

namespace viewer {

class ToolbarWidget {
 public:
  // On the main toolbar, buttons of these names show a widget of the window in place of an icon.
  using OwnWidgets = std::map<std::string, std::function<GtkWidget*()>>;

  ToolbarWidget(HVToolbar toolbar, OwnWidgets ownWidgets);
  ~ToolbarWidget();
  ToolbarWidget(const ToolbarWidget&) = delete;
  ToolbarWidget& operator=(const ToolbarWidget&) = delete;

  GtkWidget* widget() const { return widget_; }
  HVToolbar toolbar() const { return toolbar_; }
  // Asks every button whether it is there, enabled, marked.
  void refresh();
  // After this, buttons show their labels beside their icons, as many as there is room for, by their priority.
  void showLabels();
  // Makes the toolbar a part of a message: without a background, with all its labels, and as wide as that makes it.
  void standInRow();

 private:
  class Item;

  void rebuild();
  void fitLabels(GtkAllocation* place);

  const HVToolbar toolbar_;
  const OwnWidgets ownWidgets_;
  GtkWidget* widget_;
  std::vector<std::unique_ptr<Item>> items_;
  bool showsLabels_ = false, standsInRow_ = false;
};

}  // namespace viewer
