// The line at the bottom of a window in which a person types what to look for.
#pragma once

#include <gtk/gtk.h>

#include <functional>

#include "host/view/window/Find.h"

namespace viewer {

class FindBar {
 public:
  // The bar dies with its widget. `whenClosed` gives the keyboard back to the pages.
  explicit FindBar(std::function<void()> whenClosed);
  FindBar(const FindBar&) = delete;
  FindBar& operator=(const FindBar&) = delete;

  GtkWidget* widget() const { return row_; }
  void open(HVDoc document, FindIn where);
  void close();

 private:
  void find(FindDirection direction);
  void next() { find(FindDirection::kForwards); }
  void previous() { find(FindDirection::kBackwards); }
  gboolean typed(GdkEventKey* event);

  std::function<void()> whenClosed_;
  HVDoc document_;
  FindIn where_ = FindIn::kEverything;
  GtkWidget* row_;
  GtkWidget* label_;
  GtkWidget* entry_;
  GtkWidget* answer_;
};

}  // namespace viewer
