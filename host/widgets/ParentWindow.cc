#include "host/widgets/ParentWindow.h"

namespace viewer {
namespace {

GtkWindow* gLastWithKeyboard = nullptr;  // cleared when it goes
DocumentWindowFinder* gFinder = nullptr;

}  // namespace

void findDocumentWindowsBy(DocumentWindowFinder* finder) { gFinder = finder; }

void noteKeyboard(GtkWindow* window) {
  gpointer* const place = reinterpret_cast<gpointer*>(&gLastWithKeyboard);
  if (gLastWithKeyboard) g_object_remove_weak_pointer(G_OBJECT(gLastWithKeyboard), place);
  gLastWithKeyboard = window;
  g_object_add_weak_pointer(G_OBJECT(window), place);
}

GtkWindow* parentWindow(HVDoc document) {
  GtkWindow* const own = document && gFinder ? gFinder(document) : nullptr;
  if (own) return own;
  if (gLastWithKeyboard && gtk_widget_get_visible(GTK_WIDGET(gLastWithKeyboard))) return gLastWithKeyboard;
  return gFinder ? gFinder({}) : nullptr;
}

GtkWindow* lowestWindowOf(GtkWidget* widget) {
  GtkWidget* const top = widget ? gtk_widget_get_toplevel(widget) : nullptr;
  GtkWindow* found = GTK_IS_WINDOW(top) ? GTK_WINDOW(top) : nullptr;
  while (found && gtk_window_get_transient_for(found)) found = gtk_window_get_transient_for(found);
  return found;
}

}  // namespace viewer
