#include "host/widgets/Typing.h"

#include <gdk/gdkkeysyms.h>

#include <algorithm>
#include <utility>

#include "host/widgets/Window.h"

namespace viewer {
namespace {

LastInput gLast;
gint64 gLastClick = INT64_MIN / 2;          // on whatever window, also as an answer
const GtkWidget* gClickedWindow = nullptr;  // only to be compared: it may have gone

// While a question is open, keys and clicks are an answer to it.
bool isQuestionOpen() { return Window::frontModal() || gtk_grab_get_current(); }

gint noteKey(GtkWidget*, GdkEventKey* event, gpointer) {
  beginHandling();
  const bool isLetter = !event->is_modifier && !(event->state & (GDK_CONTROL_MASK | GDK_MOD1_MASK));
  if (event->type == GDK_KEY_PRESS && isLetter && !isQuestionOpen()) gLast.letter = g_get_monotonic_time();
  return FALSE;
}

// While a question is open, it also gets the clicks on other windows.
gboolean noteClick(GSignalInvocationHint*, guint, const GValue* values, gpointer) {
  beginHandling();
  const GdkEventButton& click = static_cast<const GdkEvent*>(g_value_get_boxed(values + 1))->button;
  if (click.type == GDK_BUTTON_RELEASE) return TRUE;
  gpointer clicked = nullptr;
  gdk_window_get_user_data(click.window, &clicked);
  gClickedWindow = GTK_IS_WIDGET(clicked) ? gtk_widget_get_toplevel(GTK_WIDGET(clicked)) : nullptr;
  gLastClick = g_get_monotonic_time();
  if (!isQuestionOpen()) gLast.click = gLastClick;
  return TRUE;
}

bool writesLetter(const GdkEventKey& event) {
  return !(event.state & (GDK_CONTROL_MASK | GDK_MOD1_MASK)) && g_unichar_isgraph(gdk_keyval_to_unicode(event.keyval));
}

}  // namespace

const LastInput& lastInput() { return gLast; }

void beginHandling() {
  if (std::exchange(gLast.isBeingHandled, true)) return;
  g_idle_add_full(
      G_PRIORITY_HIGH, [](gpointer) -> gboolean { return gLast.isBeingHandled = false; }, nullptr, nullptr);
}

void watchInput() {
  gtk_key_snooper_install(&noteKey, nullptr);
  g_type_class_unref(g_type_class_ref(GTK_TYPE_WIDGET));  // else it has no signals yet
  for (const char* signal : {"button-press-event", "button-release-event"})
    g_signal_add_emission_hook(g_signal_lookup(signal, GTK_TYPE_WIDGET), 0, &noteClick, nullptr, nullptr);
}

bool wasClicked(GtkWindow* window, gint64 since) { return gLastClick > since && gClickedWindow == GTK_WIDGET(window); }

bool isText(GtkWidget* widget) { return widget && (GTK_IS_EDITABLE(widget) || GTK_IS_TEXT_VIEW(widget)); }

EarlyKeys::EarlyKeys(GtkWindow* question, bool isMessage)
    : question_(question),
      isSeen_(opened_ + (isAtOnce_ && !isMessage ? 0 : gTimeToSee)),
      snooper_(gtk_key_snooper_install(&refuse, this)) {}

EarlyKeys::~EarlyKeys() { gtk_key_snooper_remove(snooper_); }

gint EarlyKeys::refuse(GtkWidget* widget, GdkEventKey* event, gpointer keys) {
  auto& self = *static_cast<EarlyKeys*>(keys);
  if (event->is_modifier || gtk_widget_get_toplevel(widget) != GTK_WIDGET(self.question_)) return FALSE;
  const bool isHeld = self.heldKey_ && event->hardware_keycode == self.heldKey_;
  if (event->type != GDK_KEY_PRESS) {
    if (isHeld) self.heldKey_ = 0;
    return FALSE;
  }
  if (!isHeld && self.isAnswer(*event)) return FALSE;
  self.hasRefused_ = true;
  self.heldKey_ = event->hardware_keycode;
  // People look up when they pause. Who presses Space again and again has seen the question.
  if (writesLetter(*event)) self.isSeen_ = std::max(self.isSeen_, g_get_monotonic_time() + gTimeToSee);
  gtk_widget_error_bell(widget);
  return TRUE;
}

bool EarlyKeys::isAnswer(const GdkEventKey& event) const {
  const bool isFirstAnswer = isAtOnce_ && !hasRefused_ && !writesLetter(event);
  const bool isNeverWritten = event.keyval == GDK_KEY_Escape || event.state & GDK_MOD1_MASK;  // Alt+letter
  return wasClicked(question_, opened_) || g_get_monotonic_time() > isSeen_ || isNeverWritten || isFirstAnswer ||
         isText(gtk_window_get_focus(question_));
}

}  // namespace viewer
