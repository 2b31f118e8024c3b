// Scrolls the pages during a drag that selects text, or that a plug-in shows with a floating effect or with place and
// size below the pages: when the pointer reaches their edge, or the wheel turns.
#pragma once

#include <gdk/gdk.h>

#include "host/api/HavrView.h"

namespace viewer {

constexpr int kGrid = 9;  // points from one line to the next: an eighth of an inch
bool snapsToGrid();       // as the user wishes

// The window is that of a page view.
bool showsDrag(GdkWindow* window);
void scrollDragAtEdge(GdkWindow* window, int x, int y);  // as far as is due since the last call
bool scrollDragByWheel(const GdkEventScroll& event);     // false: this is no such drag
// Scrolling leaves the page of the drag current for the plug-in; after its click, the one in view is again.
void endDrag();

// Encloses a drag of the viewer's own.
class ScrollingDrag {
 public:
  explicit ScrollingDrag(HVPageView view);
  ~ScrollingDrag();
  ScrollingDrag(const ScrollingDrag&) = delete;
  ScrollingDrag& operator=(const ScrollingDrag&) = delete;
};

}  // namespace viewer
