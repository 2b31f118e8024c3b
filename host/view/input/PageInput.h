// What mouse and keyboard do over a page view: first plug-ins and the active tool are asked, then
// the view scrolls and zooms.
#pragma once

#include <gtk/gtk.h>

#include <string_view>

#include "host/api/HavrView.h"

namespace viewer {

class PageArea;

// Offers a key to the plug-ins, before anybody else uses it. True: it is theirs.
bool isTakenByPlugin(HVPageView view, uint16_t key, uint16_t modifiers);
bool offerTextToPlugins(HVPageView view, std::string_view utf8, uint16_t modifiers);

class PageInput {
 public:
  PageInput(PageArea& area, GtkWidget* canvas);
  ~PageInput();
  PageInput(const PageInput&) = delete;
  PageInput& operator=(const PageInput&) = delete;

 private:
  gboolean pressed(GdkEventButton* event);
  gboolean moved(GdkEventMotion* event);
  gboolean left(GdkEventCrossing* event);
  gboolean turned(GdkEventScroll* event);
  gboolean typed(GdkEventKey* event);
  int countClick(const GdkEventButton& event);
  void showContextMenu(const GdkEventButton& event);

  PageArea& area_;
  GtkWidget* canvas_;
  guint32 clickTime_ = 0;
  int clickX_ = 0;
  int clickY_ = 0;
  int clicks_ = 0;
};

}  // namespace viewer
