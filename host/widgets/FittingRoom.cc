/*
 * Measures widgets that lie in no window by lodging their topmost ancestor in a popup window for a
 * while. measure lists each newcomer in gVisitors, and the end of the outermost FittingRoom sends
 * the listed ones out again. The popup and the list are shared by all rooms.
 */
#include "host/widgets/FittingRoom.h"

#include <utility>
#include <vector>

namespace viewer {
namespace {

struct Visitor {
  GtkWidget* widget;
  bool wasFloating;
};
std::vector<Visitor> gVisitors;

GtkContainer* room() {
  static GtkWidget* holder = [] {
    GtkWidget* made = gtk_fixed_new();
    gtk_container_add(GTK_CONTAINER(gtk_window_new(GTK_WINDOW_POPUP)), made);
    return made;
  }();
  return GTK_CONTAINER(holder);
}

bool liesInWindow(GtkWidget* widget) { return gtk_widget_is_toplevel(gtk_widget_get_toplevel(widget)); }

void forgetRequests(GtkWidget* widget, gpointer) {
  gtk_widget_queue_resize(widget);
  if (GTK_IS_CONTAINER(widget)) gtk_container_forall(GTK_CONTAINER(widget), &forgetRequests, nullptr);
}

}  // namespace

FittingRoom::~FittingRoom() {
  if (--depth_ > 0) return;
  for (const auto& [widget, wasFloating] : std::exchange(gVisitors, {})) {
    letOut(widget);
    // Gives back the reference taken in measure: floating again if it came so, otherwise dropped.
    wasFloating ? g_object_force_floating(G_OBJECT(widget)) : g_object_unref(widget);
  }
}

GtkRequisition FittingRoom::measure(GtkWidget* widget) const {
  if (!liesInWindow(widget)) {
    GtkWidget* top = gtk_widget_get_toplevel(widget);
    gVisitors.push_back({top, bool(g_object_is_floating(top))});
    // Sinking takes over a floating reference or adds one to an owned widget, so the visitor
    // outlives its removal from the room.
    gtk_container_add(room(), GTK_WIDGET(g_object_ref_sink(top)));
  }
  GtkRequisition size;
  gtk_widget_size_request(widget, &size);
  return size;
}

void FittingRoom::letOut(GtkWidget* widget) {
  if (widget && gtk_widget_get_parent(widget) == GTK_WIDGET(room())) gtk_container_remove(room(), widget);
}

void FittingRoom::watch(GtkWidget* widget) {
  g_signal_connect(widget, "hierarchy-changed", G_CALLBACK(+[](GtkWidget* moved, GtkWidget*, gpointer) {
                     if (liesInWindow(moved)) forgetRequests(moved, nullptr);
                   }),
                   nullptr);
}

}  // namespace viewer
