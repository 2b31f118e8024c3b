// GTK gives a widget its theme only inside a window, and does not measure it anew when it comes into one. So what is
// measured before it lies in a window visits one that is never shown.
#pragma once

#include <gtk/gtk.h>

namespace viewer {

// An object of this class encloses every measuring. Visitors stay until the outermost one ends, so a whole tree comes
// only once.
class FittingRoom {
 public:
  FittingRoom() { ++depth_; }
  ~FittingRoom();
  FittingRoom(const FittingRoom&) = delete;
  FittingRoom& operator=(const FittingRoom&) = delete;

  GtkRequisition measure(GtkWidget* widget) const;
  // Ends the widget's visit, if it is on one: it is needed elsewhere.
  static void letOut(GtkWidget* widget);
  // After this, the widget is measured anew whenever it comes into a window.
  static void watch(GtkWidget* widget);

 private:
  static inline int depth_ = 0;
};

}  // namespace viewer
