// The part of a window in which the pages lie above the document's panel: a divider between them, and over the panel's
// list its toolbar, its options and a button that closes it.
#pragma once

#include <gtk/gtk.h>

#include <functional>
#include <memory>

#include "host/api/HostTypes.h"

namespace viewer {

class PanelList;
class ToolbarWidget;

class PanelArea {
 public:
  // `focusPages` gives the keyboard back to the pages.
  PanelArea(GtkWidget* pages, std::function<void()> focusPages);
  ~PanelArea();
  PanelArea(const PanelArea&) = delete;
  PanelArea& operator=(const PanelArea&) = delete;

  GtkWidget* widget() const { return paned_; }
  std::shared_ptr<PanelList> list() const { return list_; }  // null while no panel shows
  void show(HVDoc document);                                 // its panel, if it shows one; null: none
  void refresh();                                            // the buttons

 private:
  GtkWidget* newHeader();
  void closeList();
  void showOptions();
  void hide();
  void resized(GtkAllocation* place);
  gboolean dividerReleased(GdkEventButton* event);

  const std::function<void()> focusPages_;
  GtkWidget* paned_;
  GtkWidget* column_;
  GtkWidget* header_;
  GtkWidget* options_ = nullptr;
  std::unique_ptr<ToolbarWidget> toolbar_;
  std::shared_ptr<PanelList> list_;
  bool needsHeight_ = false;
  int room_ = 0;  // for pages and panel
};

}  // namespace viewer
