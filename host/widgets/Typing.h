// When the person typed and clicked last, and who gets what is typed while a question comes up.
#pragma once

#include <gtk/gtk.h>

#include <functional>
#include <memory>

namespace viewer {

// Times are monotonic microseconds.
struct LastInput {
  gint64 letter = INT64_MIN / 2, click = INT64_MIN / 2;  // that were no answers to a question
  gint64 clickAnywhere = INT64_MIN / 2;
  const GtkWidget* clickedWindow = nullptr;  // only to be compared: it may have gone
  bool isBeingHandled = false;               // what it has started goes on, and nothing else has run since
};
const LastInput& lastInput();
void watchInput();  // once, at the start

GtkWindow* windowWithKeyboard();  // of the viewer, or null
bool isText(GtkWidget* widget);   // a field or a note

inline gint64 gTimeToSee = G_USEC_PER_SEC;  // a window that has just opened; tests need none

// Keys that are pressed before anybody can have seen a question were meant for what had the keyboard. This object takes
// them while the question is open, until the person pauses; when it is closed, they go where they were meant to.
class EarlyKeys {
 public:
  // For any question, before it opens. It gets its keys if a click or a key has led to it at once, or if it begins in a
  // text field, where people see what they type. But a message with a single button is news to everybody: at once it
  // only gets a Return.
  EarlyKeys(GtkWindow* question, bool isMessage);
  // For one that nobody can have seen for so many microseconds. The function is called for the first key.
  EarlyKeys(GtkWindow* question, gint64 toSeeIt, std::function<void()> whenTyped);
  ~EarlyKeys();
  EarlyKeys(const EarlyKeys&) = delete;
  EarlyKeys& operator=(const EarlyKeys&) = delete;

  bool areThere() const;

 private:
  class Keeper;
  std::unique_ptr<Keeper> keeper_;
};

}  // namespace viewer
