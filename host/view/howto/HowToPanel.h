// The narrow panel at the right of a window that shows one page of help, and leads to the others.
#pragma once

#include <gtk/gtk.h>

#include "host/view/howto/HowToPages.h"

namespace viewer {

class HowToPanel {
 public:
  HowToPanel();
  HowToPanel(const HowToPanel&) = delete;
  HowToPanel& operator=(const HowToPanel&) = delete;

  GtkWidget* widget() const { return frame_; }
  void refresh(HVDoc document);  // shows, hides, or turns the page

 private:
  GtkWidget* newHeader();
  void fill(const HowToPage& page);
  void listOthers();
  void closed();
  void autoShowToggled();

  GtkWidget *frame_, *icon_, *title_, *text_, *others_, *autoShow_;
  HVDoc document_ = {};
  HSAtom page_ = kNoAtom;
};

}  // namespace viewer
