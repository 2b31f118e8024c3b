// Whether the person is typing: questions that nobody expects must not take their keys.
#include "host/core/IdleCalls.h"
#include "host/net/asking/AskingStart.h"
#include "host/script/ScriptLibrary.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/window/Windows.h"
#include "host/widgets/Window.h"

namespace viewer {
namespace {

constexpr gint64 kBetweenKeys = 2 * G_USEC_PER_SEC, kBetweenWords = 60 * G_USEC_PER_SEC;

gint64 gLastKey = -kBetweenWords;

// What goes to a dialog is an answer.
gint noteKey(GtkWidget*, GdkEventKey* event, gpointer) {
  if (event->type == GDK_KEY_PRESS && !Window::frontModal()) gLastKey = g_get_monotonic_time();
  return FALSE;
}

bool isText(GtkWidget* widget) { return widget && (GTK_IS_EDITABLE(widget) || GTK_IS_TEXT_VIEW(widget)); }

bool hasTextTheKeyboard() {
  if (isTypingText(activeDocument())) return true;
  GList* const windows = gtk_window_list_toplevels();
  bool isFound = false;
  for (const GList* each = windows; each; each = each->next) {
    GtkWindow* const window = GTK_WINDOW(each->data);
    isFound |= gtk_window_has_toplevel_focus(window) && isText(gtk_window_get_focus(window));
  }
  g_list_free(windows);
  return isFound;
}

// With `true`, who has stopped in a text to think is typing, too.
bool isTyping(QSObject, const char*, QSArguments arguments, QSValue result) {
  const gint64 pause = g_get_monotonic_time() - gLastKey;
  const bool mayThink = QSHFT::valueToBoolean(QSHFT::getArgument(arguments, 0));
  result->content = pause < kBetweenKeys || (mayThink && pause < kBetweenWords && hasTextTheKeyboard());
  return true;
}

}  // namespace

void provideTyping() {
  gtk_key_snooper_install(&noteKey, nullptr);
  addLibraryHelper("isTyping", &isTyping);
}

}  // namespace viewer
