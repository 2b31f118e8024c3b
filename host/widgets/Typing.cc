#include "host/widgets/Typing.h"

#include <gdk/gdkkeysyms.h>

#include <algorithm>
#include <utility>
#include <vector>

#include "host/widgets/Window.h"

namespace viewer {
namespace {

LastInput gLast;

// While a question is open, keys and clicks are an answer to it.
bool isQuestionOpen() { return Window::frontModal() || gtk_grab_get_current(); }

void beginHandling() {
  if (std::exchange(gLast.isBeingHandled, true)) return;
  g_idle_add_full(
      G_PRIORITY_HIGH, [](gpointer) -> gboolean { return gLast.isBeingHandled = false; }, nullptr, nullptr);
}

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
  gLast.clickedWindow = GTK_IS_WIDGET(clicked) ? gtk_widget_get_toplevel(GTK_WIDGET(clicked)) : nullptr;
  gLast.clickAnywhere = g_get_monotonic_time();
  if (!isQuestionOpen()) gLast.click = gLast.clickAnywhere;
  return TRUE;
}

}  // namespace

class EarlyKeys::Keeper {
 public:
  Keeper(GtkWindow* question, gint64 toSeeIt, std::function<void()> whenTyped)
      : question_(question),
        whenTyped_(std::move(whenTyped)),
        isSeen_(opened_ + toSeeIt),
        former_(windowWithKeyboard()),
        snooper_(gtk_key_snooper_install(&take, this)) {
    if (former_) g_object_add_weak_pointer(G_OBJECT(former_), reinterpret_cast<gpointer*>(&former_));
  }
  ~Keeper() {
    gtk_key_snooper_remove(snooper_);
    if (former_) g_object_remove_weak_pointer(G_OBJECT(former_), reinterpret_cast<gpointer*>(&former_));
  }
  Keeper(const Keeper&) = delete;
  Keeper& operator=(const Keeper&) = delete;

  bool isEmpty() const { return keys_.empty(); }
  void questionIsClosed() { question_ = nullptr; }

  // Answers false while the window has not got the keyboard back, without which a text on the page takes no letters.
  bool handOut() {
    if (former_ && (isBlocked() || !gtk_window_has_toplevel_focus(former_))) return false;
    for (const auto& key : std::exchange(keys_, {})) {
      GdkWindow* const place = former_ ? gtk_widget_get_window(GTK_WIDGET(former_)) : nullptr;
      if (!place) return true;
      g_object_unref(std::exchange(key->key.window, GDK_WINDOW(g_object_ref(place))));
      isHandingOut_ = true;
      gtk_main_do_event(key.get());
      isHandingOut_ = false;
    }
    return true;
  }

 private:
  static gint take(GtkWidget* widget, GdkEventKey* event, gpointer data) {
    auto& self = *static_cast<Keeper*>(data);
    if (event->type != GDK_KEY_PRESS || event->is_modifier || self.isHandingOut_ || self.isMeant(widget, *event))
      return FALSE;
    const bool isFirst = self.isEmpty();
    self.keys_.emplace_back(gdk_event_copy(reinterpret_cast<GdkEvent*>(event)), &gdk_event_free);
    // People look up when they pause. Who presses Space again and again has seen the question.
    if (g_unichar_isgraph(gdk_keyval_to_unicode(event->keyval)))
      self.isSeen_ = std::max(self.isSeen_, g_get_monotonic_time() + gTimeToSee);
    if (isFirst && self.whenTyped_) self.whenTyped_();
    return TRUE;
  }

  // Once the question is closed, what is typed next has to wait for what was typed before.
  bool isMeant(GtkWidget* widget, const GdkEventKey& event) const {
    if (!question_) return isBlocked() || gtk_widget_get_toplevel(widget) != GTK_WIDGET(former_);
    const bool isClicked = gLast.clickAnywhere > opened_ && gLast.clickedWindow == GTK_WIDGET(question_);
    const bool isReturn = event.keyval == GDK_KEY_Return || event.keyval == GDK_KEY_KP_Enter;
    return isClicked || (isReturn && isAtOnce_ && isEmpty()) || g_get_monotonic_time() > isSeen_ ||
           event.keyval == GDK_KEY_Escape || (!whenTyped_ && isText(gtk_window_get_focus(question_)));
  }

  // By another question.
  bool isBlocked() const {
    GtkWidget* const asking = gtk_grab_get_current();
    return asking && gtk_widget_get_toplevel(asking) != GTK_WIDGET(former_);
  }

  GtkWindow* question_;
  const std::function<void()> whenTyped_;
  const gint64 opened_ = g_get_monotonic_time();
  const bool isAtOnce_ = gLast.isBeingHandled;
  gint64 isSeen_;
  GtkWindow* former_;  // that had the keyboard; null for one of another program, and for one that has closed
  const guint snooper_;
  std::vector<std::unique_ptr<GdkEvent, decltype(&gdk_event_free)>> keys_;
  bool isHandingOut_ = false;
};

const LastInput& lastInput() { return gLast; }

void watchInput() {
  gtk_key_snooper_install(&noteKey, nullptr);
  g_type_class_unref(g_type_class_ref(GTK_TYPE_WIDGET));  // else it has no signals yet
  for (const char* signal : {"button-press-event", "button-release-event"})
    g_signal_add_emission_hook(g_signal_lookup(signal, GTK_TYPE_WIDGET), 0, &noteClick, nullptr, nullptr);
}

GtkWindow* windowWithKeyboard() {
  GtkWindow* found = nullptr;
  GList* const windows = gtk_window_list_toplevels();
  for (const GList* each = windows; each; each = each->next)
    if (gtk_window_has_toplevel_focus(GTK_WINDOW(each->data))) found = GTK_WINDOW(each->data);
  g_list_free(windows);
  return found;
}

bool isText(GtkWidget* widget) { return widget && (GTK_IS_EDITABLE(widget) || GTK_IS_TEXT_VIEW(widget)); }

EarlyKeys::EarlyKeys(GtkWindow* question, bool isMessage)
    : EarlyKeys(question, gLast.isBeingHandled && !isMessage ? 0 : gTimeToSee, nullptr) {}

EarlyKeys::EarlyKeys(GtkWindow* question, gint64 toSeeIt, std::function<void()> whenTyped)
    : keeper_(std::make_unique<Keeper>(question, toSeeIt, std::move(whenTyped))) {}

EarlyKeys::~EarlyKeys() {
  keeper_->questionIsClosed();
  if (keeper_->isEmpty()) return;
  constexpr guint kRest = 10;  // milliseconds
  g_timeout_add_full(
      G_PRIORITY_HIGH, kRest, [](gpointer keeper) -> gboolean { return !static_cast<Keeper*>(keeper)->handOut(); },
      keeper_.release(), [](gpointer keeper) { delete static_cast<Keeper*>(keeper); });
}

bool EarlyKeys::areThere() const { return !keeper_->isEmpty(); }

}  // namespace viewer
