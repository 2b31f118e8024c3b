// Finishes characters that input methods put together from several keys, as for Korean or Japanese.
#pragma once

#include <gtk/gtk.h>

#include <string>

namespace viewer {

struct UnfinishedText {
  std::string text;  // UTF-8
  size_t caret = 0;  // the byte before which it stands
};
UnfinishedText unfinishedTextOf(GtkIMContext* method);

// Lets the method turn what it has begun into text, or drop it, as it thinks best. The text may end the edit that the
// method belongs to.
void finishCharacter(GtkIMContext* method, GtkWidget* typedInto);
// Does nothing unless that is a text view or an entry with the keyboard.
void finishCharacterIn(GtkWidget* focus);

}  // namespace viewer
