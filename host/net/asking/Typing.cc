#include "host/net/asking/Typing.h"

#include <memory>
#include <vector>

#include "host/api/Notifications.h"
#include "host/api/dialogs/TDMTypes.h"
#include "host/net/asking/AskingStart.h"
#include "host/script/ScriptLibrary.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/window/Windows.h"
#include "host/widgets/ParentWindow.h"
#include "host/widgets/Window.h"

namespace viewer {
namespace {

constexpr gint64 kBetweenKeys = 2 * G_USEC_PER_SEC, kBetweenWords = 60 * G_USEC_PER_SEC;
constexpr gint64 kToSeeAWindow = G_USEC_PER_SEC, kToSeeWhatIsExpected = G_USEC_PER_SEC / 2;

gint64 gLastKey = -kBetweenWords, gLastClick = -kBetweenWords;  // that were no answers
gint64 gLastOpening = -kBetweenWords;                           // of a document
gint64 gClickInWindow = -kBetweenWords;
const GtkWidget* gClickedWindow = nullptr;  // only to be compared: it may have gone

// While a question is open, the keys are an answer to it.
bool isQuestionOpen() { return Window::frontModal() || gtk_grab_get_current(); }

gint noteKey(GtkWidget*, GdkEventKey* event, gpointer) {
  if (event->type == GDK_KEY_PRESS && !isQuestionOpen()) gLastKey = g_get_monotonic_time();
  return FALSE;
}

// People who click into a text are about to type. While a question is open, it also gets the clicks on other windows.
gboolean noteClick(GSignalInvocationHint*, guint, const GValue* values, gpointer) {
  const GdkEventButton& click = static_cast<const GdkEvent*>(g_value_get_boxed(values + 1))->button;
  gpointer clicked = nullptr;
  gdk_window_get_user_data(click.window, &clicked);
  gClickedWindow = GTK_IS_WIDGET(clicked) ? gtk_widget_get_toplevel(GTK_WIDGET(clicked)) : nullptr;
  gClickInWindow = g_get_monotonic_time();
  if (!isQuestionOpen()) gLastClick = gClickInWindow;
  return TRUE;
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

// If a script asks with `true`, people who have stopped in a text to think, or have only clicked into it, count as
// typing, too; and people who have just opened a document may be about to work on it.
bool isTyping(QSObject, const char*, QSArguments arguments, QSValue result) {
  const bool mayThink = QSHFT::valueToBoolean(QSHFT::getArgument(arguments, 0));
  const gint64 now = g_get_monotonic_time(), pause = now - (mayThink ? std::max(gLastKey, gLastClick) : gLastKey);
  result->content =
      pause < kBetweenKeys ||
      (mayThink && (now - gLastOpening < kBetweenKeys || (pause < kBetweenWords && hasTextTheKeyboard())));
  return true;
}

// Takes the keys for a window that the person cannot have seen yet.
class KeysOfAnother {
 public:
  KeysOfAnother(Window& window, gint64 toSeeIt)
      : window_(window),
        isSeen_(opened_ + toSeeIt),
        owner_(parentWindow({})),
        snooper_(gtk_key_snooper_install(&take, this)) {
    if (owner_) g_object_add_weak_pointer(G_OBJECT(owner_), reinterpret_cast<gpointer*>(&owner_));
  }
  ~KeysOfAnother() {
    gtk_key_snooper_remove(snooper_);
    if (owner_) g_object_remove_weak_pointer(G_OBJECT(owner_), reinterpret_cast<gpointer*>(&owner_));
  }
  KeysOfAnother(const KeysOfAnother&) = delete;
  KeysOfAnother& operator=(const KeysOfAnother&) = delete;

  bool areThere() const { return !keys_.empty(); }
  void giveBack() {
    gtk_key_snooper_remove(std::exchange(snooper_, 0));
    for (const auto& key : std::exchange(keys_, {})) {
      GdkWindow* const place = owner_ ? gtk_widget_get_window(GTK_WIDGET(owner_)) : nullptr;
      if (!place) return;
      g_object_unref(std::exchange(key->key.window, GDK_WINDOW(g_object_ref(place))));
      gtk_main_do_event(key.get());
    }
  }

 private:
  static gint take(GtkWidget*, GdkEventKey* event, gpointer data) {
    auto& self = *static_cast<KeysOfAnother*>(data);
    const bool isMeant = g_get_monotonic_time() > self.isSeen_ ||
                         (gClickInWindow > self.opened_ && gClickedWindow == GTK_WIDGET(self.window_.gtkWindow()));
    if (self.keys_.empty() && (isMeant || event->type != GDK_KEY_PRESS || event->is_modifier)) return FALSE;
    self.keys_.emplace_back(gdk_event_copy(reinterpret_cast<GdkEvent*>(event)), &gdk_event_free);
    self.window_.endModal(kTDMCancelItem);
    return TRUE;
  }

  Window& window_;
  const gint64 opened_ = g_get_monotonic_time(), isSeen_;
  GtkWindow* owner_;
  guint snooper_;
  std::vector<std::unique_ptr<GdkEvent, decltype(&gdk_event_free)>> keys_;
};

constexpr LibraryHelper kHelpers[] = {members::method<&isTyping, members::Access::trusted>("isTyping")};

}  // namespace

std::optional<int> runUnlessTyping(Window& window, bool isExpected) {
  const gint64 toSeeIt = !isExpected ? kToSeeAWindow : hasTextTheKeyboard() ? kToSeeWhatIsExpected : 0;
  KeysOfAnother keys(window, toSeeIt);
  const int result = window.runModal();
  if (!keys.areThere()) return result;
  keys.giveBack();
  return std::nullopt;
}

void provideTyping() {
  gtk_key_snooper_install(&noteKey, nullptr);
  g_type_class_unref(g_type_class_ref(GTK_TYPE_WIDGET));  // else it has no signals yet
  g_signal_add_emission_hook(g_signal_lookup("button-press-event", GTK_TYPE_WIDGET), 0, &noteClick, nullptr, nullptr);
  Notifications::documentDidOpen.listen(
      nullptr, [](HVDoc, int32_t, void*) { gLastOpening = g_get_monotonic_time(); }, nullptr);
  addLibraryHelpers(kHelpers);
}

}  // namespace viewer
