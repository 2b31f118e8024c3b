/*
 * Judges from the times of the last letter, click and opened document, and from where the keyboard
 * is, whether a person is busy. watchTyping has to run first, or openings of documents do not
 * count.
 */
#include "host/view/window/SomebodyTyping.h"

#include <algorithm>

#include "host/api/Notifications.h"
#include "host/view/page/ShownDocuments.h"
#include "host/view/window/Windows.h"
#include "host/widgets/Typing.h"

namespace viewer {
namespace {

// Half the minimum lies far in the past, yet now minus it does not overflow.
gint64 gLastOpening = INT64_MIN / 2;  // of a document

// Answers the one of the viewer's windows that has the keyboard, or null.
GtkWindow* windowWithKeyboard() {
  GtkWindow* found = nullptr;
  GList* const windows = gtk_window_list_toplevels();
  for (const GList* each = windows; each; each = each->next)
    if (gtk_window_has_toplevel_focus(GTK_WINDOW(each->data))) found = GTK_WINDOW(each->data);
  g_list_free(windows);
  return found;
}

}  // namespace

void watchTyping() {
  Notifications::documentDidOpen.listen(
      nullptr, [](HVDoc, int32_t, void*) { gLastOpening = g_get_monotonic_time(); }, nullptr);
}

bool hasTextTheKeyboard() {
  GtkWindow* const window = windowWithKeyboard();
  return isTypingText(activeDocument()) || (window && isText(gtk_window_get_focus(window)));
}

// A letter typed 30 seconds ago in a text that still has the keyboard counts with mayThink (30 <
// 60), but not without it (30 > 2).
bool isSomebodyTyping(bool mayThink) {
  constexpr gint64 kBetweenKeys = 2 * G_USEC_PER_SEC, kBetweenWords = 60 * G_USEC_PER_SEC;
  const gint64 now = g_get_monotonic_time(), last = lastInput().letter;
  if (!mayThink) return now - last < kBetweenKeys && hasTextTheKeyboard();
  const gint64 pause = now - std::max(last, lastInput().click);
  return isMouseInUse() || pause < kBetweenKeys || now - gLastOpening < kBetweenKeys ||
         (pause < kBetweenWords && hasTextTheKeyboard());
}

}  // namespace viewer
