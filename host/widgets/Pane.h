// The GTK container behind a Box. It draws into its parent's window, puts the children where the box has laid them
// out, and passes the mouse on to those that do not take it themselves.
#pragma once

#include "host/widgets/Box.h"

namespace viewer {

class Pane {
 public:
  static GtkWidget* create(Box& box);
  // A double click is meant for the box that got its first click. That may have moved away, and something else may have
  // come under the pointer. Null: no box is there.
  static bool endsDoubleClickOfAnother(const GdkEventButton& event, const Box* box);
  static void forgetClicks();  // the next press is no part of a double click

 private:
  struct Instance;
  static GType type();
  static Box* boxOf(GtkWidget* pane);
  static bool isOutermost(GtkWidget* pane);
  static Widget* pointedAt(Box& box, int& x, int& y);

  static void request(GtkWidget* pane, GtkRequisition* size);
  static void allocate(GtkWidget* pane, GtkAllocation* place);
  static void realize(GtkWidget* pane);
  static void unrealize(GtkWidget* pane);
  static void map(GtkWidget* pane);
  static void unmap(GtkWidget* pane);
  static gboolean expose(GtkWidget* pane, GdkEventExpose* event);
  static gboolean moveFocus(GtkWidget* pane, GtkDirectionType direction);
  static gboolean press(GtkWidget* pane, GdkEventButton* event);
  static gboolean move(GtkWidget* pane, GdkEventMotion* event);
  static gboolean leave(GtkWidget* pane, GdkEventCrossing* event);
};

}  // namespace viewer
