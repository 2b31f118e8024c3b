/*
 * Keeps the round as marks on the widgets: a part carries the widget that is to get the keyboard
 * and, if it was joined that way, the part it follows. No list needs upkeep, as moveInFocusRound()
 * gathers the mapped parts anew, sorts them by position and tries them until one takes the
 * keyboard.
 */
#include "host/view/window/FocusRound.h"

#include <gdk/gdkkeysyms.h>

#include <algorithm>
#include <tuple>
#include <vector>

namespace viewer {
namespace {

constexpr const char* kTarget = "viewer-focus-round";
constexpr const char* kPredecessor = "viewer-focus-round-after";

void collectParts(GtkWidget* widget, gpointer parts) {
  // An unmapped widget is left out with all that lies in it.
  if (!gtk_widget_get_mapped(widget)) return;
  if (g_object_get_data(G_OBJECT(widget), kTarget)) static_cast<std::vector<GtkWidget*>*>(parts)->push_back(widget);
  if (GTK_IS_CONTAINER(widget)) gtk_container_foreach(GTK_CONTAINER(widget), &collectParts, parts);
}

bool giveKeyboard(GtkWidget* part) {
  GtkWidget* const target = GTK_WIDGET(g_object_get_data(G_OBJECT(part), kTarget));
  // A target that can't take the keyboard itself, such as a box, passes it to a child. False makes
  // the caller try the next part.
  if (!gtk_widget_get_can_focus(target)) return gtk_widget_child_focus(target, GTK_DIR_TAB_FORWARD);
  gtk_widget_grab_focus(target);
  return gtk_widget_is_focus(target);
}

}  // namespace

void joinFocusRound(GtkWidget* part, GtkWidget* target) {
  g_object_set_data(G_OBJECT(part), kTarget, target ? target : part);
}

void joinFocusRoundAfter(GtkWidget* part, GtkWidget* predecessor) {
  joinFocusRound(part);
  g_object_set_data(G_OBJECT(part), kPredecessor, predecessor);
}

bool showsKeyboard(bool before) {
  GdkEvent* const event = gtk_get_current_event();
  if (!event) return false;
  const bool isKey = event->type == GDK_KEY_PRESS, isOfWindow = event->type == GDK_FOCUS_CHANGE;
  const guint key = isKey ? event->key.keyval : 0;
  gdk_event_free(event);
  if (isOfWindow) return before;
  return key == GDK_KEY_F6 || key == GDK_KEY_Tab || key == GDK_KEY_KP_Tab || key == GDK_KEY_ISO_Left_Tab;
}

void moveInFocusRound(GtkWindow* window, bool backwards) {
  std::vector<GtkWidget*> parts;
  collectParts(GTK_WIDGET(window), &parts);
  std::ranges::stable_sort(parts, {}, [window](GtkWidget* part) {
    int x = 0, y = 0;
    GtkWidget* const predecessor = GTK_WIDGET(g_object_get_data(G_OBJECT(part), kPredecessor));
    gtk_widget_translate_coordinates(predecessor ? predecessor : part, GTK_WIDGET(window), 0, 0, &x, &y);
    // A part with a predecessor borrows its place, and the last value breaks the tie: (40, 0,
    // false) for the predecessor comes before (40, 0, true).
    return std::tuple(y, x, predecessor != nullptr);
  });
  if (backwards) std::ranges::reverse(parts);
  GtkWidget* innermost = gtk_window_get_focus(window);  // a part may float over another
  while (innermost && !g_object_get_data(G_OBJECT(innermost), kTarget)) innermost = gtk_widget_get_parent(innermost);
  const auto present = std::ranges::find(parts, innermost);
  if (present != parts.end()) {
    // With parts A B C D and the keyboard in B, this gives C D A B; dropping the last leaves C D A
    // to try.
    std::rotate(parts.begin(), present + 1, parts.end());
    parts.pop_back();
  }
  for (GtkWidget* part : parts)
    if (giveKeyboard(part)) return;
}

}  // namespace viewer
