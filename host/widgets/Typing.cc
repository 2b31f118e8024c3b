#include "host/widgets/Typing.h"

#include <gdk/gdkkeysyms.h>

#include <algorithm>
#include <utility>

#include "host/widgets/InputMethods.h"
#include "host/widgets/ParentWindow.h"
#include "host/widgets/Screen.h"
#include "host/widgets/Window.h"

// Last: its macros have the names of other people's classes.
#include <gdk/gdkx.h>

namespace viewer {
namespace {

LastInput gLast;
gint64 gLastClick = INT64_MIN / 2;          // on whatever window, also as an answer
const GtkWidget* gClickedWindow = nullptr;  // only to be compared: it may have gone

// While a question is open, keys and clicks are for nothing else.
bool isQuestionOpen() { return Window::frontModal() || gtk_grab_get_current(); }

// --- Other windows than that of a question ----------------------------------------------------------

const GtkWidget* gAnswered = nullptr;  // the question that had the keyboard last; only to be compared
guint gReturn = 0;                     // of a question to the front

// While a question is open, GTK hands it the keys and clicks of all windows. Answers it when they are for another one.
// The search field of lists is modal, too, but is no question.
GtkWindow* questionInsteadOf(GtkWidget* window) {
  GtkWidget* const grab = gtk_grab_get_current();
  GtkWidget* const question = grab ? gtk_widget_get_toplevel(grab) : nullptr;
  const bool isQuestion = GTK_IS_WINDOW(question) && gtk_window_get_modal(GTK_WINDOW(question)) &&
                          gtk_window_get_window_type(GTK_WINDOW(question)) == GTK_WINDOW_TOPLEVEL;
  return isQuestion && window && window != question ? GTK_WINDOW(question) : nullptr;
}

void bringBack(GtkWindow* question, guint32 time) {
  gdk_x11_window_move_to_current_desktop(gtk_widget_get_window(GTK_WIDGET(question)));
  gtk_window_present_with_time(question, time);
  g_object_set_data_full(G_OBJECT(question), "marqel-early-keys", new EarlyKeys(question),
                         [](gpointer keys) { delete static_cast<EarlyKeys*>(keys); });
}

// Nobody shall wonder why a window does nothing. But while somebody types there, the question would get the rest of the
// sentence.
void bringBackAfterPause(GtkWidget* typedIn) {
  if (gReturn) g_source_remove(gReturn);
  gReturn = g_timeout_add_full(
      G_PRIORITY_DEFAULT, guint(gTimeToSee / 1000),
      [](gpointer window) -> gboolean {
        gReturn = 0;
        GtkWindow* const question = questionInsteadOf(GTK_WIDGET(window));
        if (question && gtk_window_is_active(GTK_WINDOW(window))) bringBack(question, GDK_CURRENT_TIME);
        return G_SOURCE_REMOVE;
      },
      g_object_ref(typedIn), &g_object_unref);
}

// Whoever types on while a question comes up over the window means the question, as with the name of a new file.
bool isStray(GtkWidget* typedIn) {
  GtkWidget* const question = GTK_WIDGET(questionInsteadOf(typedIn));
  return question && (gAnswered == question || lowestWindowOf(typedIn) != lowestWindowOf(question));
}

void noteFocus(const GtkWidget* window) {
  GtkWidget* const grab = gtk_grab_get_current();
  if (!grab || gtk_widget_get_toplevel(grab) == window) gAnswered = grab ? window : nullptr;
}

// --- Each key and click -----------------------------------------------------------------------------

bool noteKey(const GdkEventKey& event, GtkWidget* typedIn) {
  if (!event.is_modifier && isStray(typedIn)) {
    gtk_widget_error_bell(typedIn);
    bringBackAfterPause(typedIn);
    return false;
  }
  beginHandling();
  if (!event.is_modifier && !(event.state & (GDK_CONTROL_MASK | GDK_MOD1_MASK)) && !isQuestionOpen())
    gLast.letter = g_get_monotonic_time();
  return true;
}

void noteClick(const GdkEvent& event, GtkWidget* clicked) {
  beginHandling();
  gClickedWindow = clicked;
  gLastClick = g_get_monotonic_time();
  if (!isQuestionOpen()) gLast.click = gLastClick;
  if (GtkWindow* const question = questionInsteadOf(clicked)) bringBack(question, gdk_event_get_time(&event));
  // Last, since what is committed may close the window.
  if (GTK_IS_WINDOW(clicked)) finishCharacterIn(gtk_window_get_focus(GTK_WINDOW(clicked)));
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

bool noteEvent(const GdkEvent& event) {
  GtkWidget* const window = event.any.window ? windowAt(event.any.window) : nullptr;
  switch (event.type) {
    case GDK_KEY_PRESS:
      return noteKey(event.key, window);
    case GDK_BUTTON_PRESS:
    case GDK_2BUTTON_PRESS:
    case GDK_3BUTTON_PRESS:
    case GDK_DELETE:  // a click on the cross of the frame
      noteClick(event, window);
      return true;
    case GDK_KEY_RELEASE:
    case GDK_BUTTON_RELEASE:
      beginHandling();
      return true;
    case GDK_FOCUS_CHANGE:
      if (event.focus_change.in) noteFocus(window);
      return true;
    default:
      return true;
  }
}

GtkWidget* windowAt(GdkWindow* place) {
  gpointer widget = nullptr;
  gdk_window_get_user_data(place, &widget);
  return GTK_IS_WIDGET(widget) ? gtk_widget_get_toplevel(GTK_WIDGET(widget)) : nullptr;
}

bool isBehindQuestion(GtkWidget* window) {
  GtkWidget* const grab = gtk_grab_get_current();
  if (grab) return gtk_widget_get_toplevel(grab) != window;
  return gAnswered && GTK_IS_WINDOW(window) && !gtk_window_is_active(GTK_WINDOW(window));
}

bool wasClicked(GtkWindow* window, gint64 since) { return gLastClick > since && gClickedWindow == GTK_WIDGET(window); }

GdkModifierType maskNow() {
  GdkModifierType mask;
  gdk_display_get_pointer(gdk_display_get_default(), nullptr, nullptr, nullptr, &mask);
  return mask;
}

bool isAnyButtonDown() { return maskNow() & (GDK_BUTTON1_MASK | GDK_BUTTON2_MASK | GDK_BUTTON3_MASK); }

bool isMouseInUse() { return hasScreen() && (isAnyButtonDown() || GTK_IS_MENU_SHELL(gtk_grab_get_current())); }

bool isText(GtkWidget* widget) { return widget && (GTK_IS_EDITABLE(widget) || GTK_IS_TEXT_VIEW(widget)); }

EarlyKeys::EarlyKeys(GtkWindow* question, bool isMessage)
    : question_(question),
      isAtOnce_(lastInput().isBeingHandled),
      isBack_(false),
      isSeen_(opened_ + (isAtOnce_ && !isMessage ? 0 : gTimeToSee)),
      snooper_(gtk_key_snooper_install(&refuse, this)) {}

EarlyKeys::EarlyKeys(GtkWindow* question)
    : question_(question),
      isAtOnce_(false),
      isBack_(true),
      isSeen_(opened_ + gTimeToSee),
      snooper_(gtk_key_snooper_install(&refuse, this)) {}

EarlyKeys::~EarlyKeys() { gtk_key_snooper_remove(snooper_); }

gint EarlyKeys::refuse(GtkWidget* widget, GdkEventKey* event, gpointer keys) {
  auto& self = *static_cast<EarlyKeys*>(keys);
  const bool isForQuestion = gtk_widget_get_toplevel(widget) == GTK_WIDGET(self.question_);
  if (event->is_modifier || !isForQuestion) return FALSE;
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
         (!isBack_ && isText(gtk_window_get_focus(question_)));
}

}  // namespace viewer
