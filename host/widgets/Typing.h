// When the person typed and clicked last, and what is typed while a question comes up, or in another window than it.
#pragma once

#include <gtk/gtk.h>

namespace viewer {

// Times are monotonic microseconds.
struct LastInput {
  gint64 letter = INT64_MIN / 2, click = INT64_MIN / 2;  // that were no answers to a question
  bool isBeingHandled = false;                           // what it has started goes on, and nothing else has run since
};
const LastInput& lastInput();
// Call this with each event before its window gets it. False: nobody may have it. A key that is pressed in one window
// answers no question in another, and a bell sounds.
bool noteEvent(const GdkEvent& event);
void beginHandling();  // also of an answer that GTK passes on a little later than the key or the click

GtkWidget* windowAt(GdkWindow* place);  // null when it has none any more
// Also behind a menu or a window that waits. It ends when another window has got the keyboard back: input methods write
// only there.
bool isBehindQuestion(GtkWidget* window);
bool wasClicked(GtkWindow* window, gint64 since);  // last of all windows
GdkModifierType maskNow();                         // the buttons and modifier keys that are down
bool isAnyButtonDown();
// By a menu, a click or a drag. What takes the mouse from them ends them.
bool isMouseInUse();
bool isText(GtkWidget* widget);  // a field or a note

inline gint64 gTimeToSee = G_USEC_PER_SEC;  // a window that has just opened; tests need none

// Keys that are pressed before anybody can have seen a question are no answer to it. While this object lives, the
// question does not get them, and a bell sounds.
class EarlyKeys {
 public:
  // A question that a click or a key has led to at once gets its keys at once, too. But a message with a single button
  // is news to everybody: whoever writes does not close it.
  EarlyKeys(GtkWindow* question, bool isMessage);
  // This question comes back to the front while somebody is busy elsewhere. Its text fields do not get the keys,
  // either.
  explicit EarlyKeys(GtkWindow* question);
  ~EarlyKeys();
  EarlyKeys(const EarlyKeys&) = delete;
  EarlyKeys& operator=(const EarlyKeys&) = delete;

 private:
  static gint refuse(GtkWidget* widget, GdkEventKey* event, gpointer keys);
  bool isAnswer(const GdkEventKey& event) const;

  GtkWindow* const question_;
  const gint64 opened_ = g_get_monotonic_time();
  const bool isAtOnce_, isBack_;
  gint64 isSeen_;
  bool hasRefused_ = false;
  guint16 heldKey_ = 0;  // the last that was refused, while it repeats itself
  const guint snooper_;
};

}  // namespace viewer
