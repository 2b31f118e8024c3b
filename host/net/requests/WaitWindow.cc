#include "host/net/requests/WaitWindow.h"

#include <gtk/gtk.h>

#include <memory>

#include "host/widgets/ParentWindow.h"
#include "host/widgets/Typing.h"
#include "host/widgets/Window.h"

// Last: its macros have the names of other people's classes.
#include <gdk/gdkx.h>

namespace viewer {
namespace {

bool isOnScreen(GtkWindow* window) {
  GdkWindow* const place = window ? gtk_widget_get_window(GTK_WIDGET(window)) : nullptr;
  return place && !(gdk_window_get_state(place) & (GDK_WINDOW_STATE_WITHDRAWN | GDK_WINDOW_STATE_ICONIFIED));
}

// When a window that takes no keyboard is clicked, some window managers offer it all the same. Some also do so when it
// opens: then people may be writing in another program.
GdkFilterReturn offerToWindowBelow(GdkXEvent* event, GdkEvent* translated, gpointer opened) {
  const XClientMessageEvent& offer = static_cast<const XEvent*>(event)->xclient;
  if (offer.type != ClientMessage || Atom(offer.data.l[0]) != gdk_x11_get_xatom_by_name("WM_TAKE_FOCUS"))
    return GDK_FILTER_CONTINUE;
  const guint32 time = guint32(offer.data.l[1]);
  GtkWindow* const below = gtk_window_get_transient_for(GTK_WINDOW(windowAt(translated->any.window)));
  const bool isSeen = gint32(time - GPOINTER_TO_UINT(opened)) > gTimeToSee / 1000;
  if (isSeen && isOnScreen(below)) gtk_window_present_with_time(below, time);
  return GDK_FILTER_REMOVE;
}

// People go on typing in the window below. To window managers the dialog is a palette: they keep the keyboard from what
// lies below a modal one.
void leaveKeyboardBelow(GtkWidget* dialog) {
  gtk_window_set_accept_focus(GTK_WINDOW(dialog), FALSE);
  gtk_window_set_type_hint(GTK_WINDOW(dialog), GDK_WINDOW_TYPE_HINT_UTILITY);
  gtk_widget_realize(dialog);
  gdk_window_set_modal_hint(gtk_widget_get_window(dialog), FALSE);
}

// Answers the viewer's window in which the person is; null while that is another program's, or a question that has
// opened meanwhile: above it, nobody could press Cancel. Asks the display: the viewer may have heard no events for a
// second.
GtkWindow* windowOfPerson(GtkWindow* below) {
  XID owner = None;
  int ignored = 0;
  XGetInputFocus(gdk_x11_get_default_xdisplay(), &owner, &ignored);
  const gpointer place = owner == PointerRoot ? gdk_get_default_root_window() : gdk_xid_table_lookup(owner);
  if (!place) return nullptr;
  GtkWidget* const window = windowAt(GDK_WINDOW(place));
  if (!window || window == GTK_WIDGET(below)) return below;
  return gtk_window_get_modal(GTK_WINDOW(window)) ? nullptr : GTK_WINDOW(window);
}

}  // namespace

WaitWindow::WaitWindow(const std::string& server, std::function<int64_t()> countBytes)
    : countBytes_(std::move(countBytes)),
      dialog_(gtk_message_dialog_new(parentOfQuestion({}), GTK_DIALOG_MODAL, GTK_MESSAGE_OTHER, GTK_BUTTONS_CANCEL,
                                     "Waiting for %s...", server.c_str())),
      bar_(gtk_progress_bar_new()) {
  gtk_window_set_title(GTK_WINDOW(dialog_), kViewerName);
  gtk_widget_set_size_request(bar_, 280, -1);
  GtkWidget* const area = gtk_message_dialog_get_message_area(GTK_MESSAGE_DIALOG(dialog_));
  const GtkCallback makePlain = [](GtkWidget* text, gpointer) {
    if (GTK_IS_LABEL(text)) gtk_label_set_selectable(GTK_LABEL(text), FALSE);  // it would open selected
  };
  gtk_container_foreach(GTK_CONTAINER(area), makePlain, nullptr);
  gtk_box_pack_end(GTK_BOX(area), bar_, FALSE, FALSE, 0);
  const GSourceFunc pulse = [](gpointer window) -> gboolean {
    static_cast<WaitWindow*>(window)->showProgress();
    return G_SOURCE_CONTINUE;
  };
  pulse_ = g_timeout_add(100, pulse, this);

  // If there is no window below, the keys that people typed ahead come here: a blank must not press the button.
  if (gtk_window_get_transient_for(GTK_WINDOW(dialog_))) leaveKeyboardBelow(dialog_);
  gtk_widget_set_can_focus(gtk_dialog_get_widget_for_response(GTK_DIALOG(dialog_), GTK_RESPONSE_CANCEL), FALSE);
  void (*cancel)(bool*) = [](bool* isCancelled) { *isCancelled = true; };
  g_signal_connect_swapped(dialog_, "response", G_CALLBACK(cancel), &isCancelled_);
  g_signal_connect(dialog_, "delete-event", G_CALLBACK(gtk_true), nullptr);  // it is ours to destroy
  gtk_widget_show(bar_);
  gtk_grab_add(dialog_);  // also while nobody sees it
  followPerson();
}

// Any other window would cover it. It does not open while the person is in another program: some window managers then
// bring the window below to the front, or give it the keyboard.
void WaitWindow::followPerson() {
  const bool isOpen = gtk_widget_get_visible(dialog_);
  if (GtkWindow* const below = gtk_window_get_transient_for(GTK_WINDOW(dialog_))) {
    GtkWindow* const present = windowOfPerson(below);
    const gint64 now = g_get_monotonic_time();
    if (!present || (isOpen && present == below)) return void(due_ = now + gTimeToSee);
    if (now < due_) return;  // whoever comes back with a double click would press Cancel
    gtk_window_set_transient_for(GTK_WINDOW(dialog_), present);
    GdkWindow* const place = gtk_widget_get_window(dialog_);
    if (isOpen) return gdk_window_show(place);
    gdk_window_add_filter(place, &offerToWindowBelow, GUINT_TO_POINTER(gdk_x11_get_server_time(place)));
  }
  gtk_widget_show(dialog_);
}

void WaitWindow::showProgress() {
  followPerson();
  gtk_progress_bar_pulse(GTK_PROGRESS_BAR(bar_));
  const int64_t bytes = countBytes_();
  if (bytes == 0) return;
  const std::unique_ptr<char, void (*)(void*)> text(g_format_size(guint64(bytes)), &g_free);
  gtk_progress_bar_set_text(GTK_PROGRESS_BAR(bar_), text.get());
}

WaitWindow::~WaitWindow() {
  g_source_remove(pulse_);
  gtk_grab_remove(dialog_);
  gtk_widget_destroy(dialog_);
}

}  // namespace viewer
