// Hands mouse and keyboard over a page view to whoever is next: plug-ins, the active tool, the comment under the
// pointer or with the keyboard; at last the view itself scrolls and zooms.
#pragma once

#include <gtk/gtk.h>

#include <string_view>

#include "host/api/HavrView.h"

namespace viewer {

class PageArea;

// Offers a key to the plug-ins, before anybody else uses it. Answers true when one has taken it.
bool isTakenByPlugin(HVPageView view, uint16_t key, uint16_t modifiers);
bool offerTextToPlugins(HVPageView view, std::string_view utf8, uint16_t modifiers);

// Asks the tool, and the comment under the pointer, for the cursor as if the pointer had moved.
void readjustCursor(HVPageView view);

void forgetClicks();  // the next press on a page is no part of a double click

class PageInput {
 public:
  PageInput(PageArea& area, GtkWidget* canvas);
  ~PageInput();
  PageInput(const PageInput&) = delete;
  PageInput& operator=(const PageInput&) = delete;

 private:
  gboolean pressed(GdkEventButton* event);
  gboolean released(GdkEventButton* event);
  gboolean moved(GdkEventMotion* event);
  gboolean left(GdkEventCrossing* event);
  gboolean turned(GdkEventScroll* event);
  gboolean typed(GdkEventKey* event);

  PageArea& area_;
  GtkWidget* canvas_;
  bool wasPressedHere_ = false;  // the button that is held, if any
};

}  // namespace viewer
