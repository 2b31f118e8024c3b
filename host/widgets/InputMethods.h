// Input methods put characters together from several keys, as for Korean or Japanese.
#pragma once

#include <gtk/gtk.h>

namespace viewer {

// What the method has begun becomes text now, or is dropped: as the method thinks best. The text may end the edit that
// the method belongs to.
void finishCharacter(GtkIMContext* method, GtkWidget* typedInto);
// Nothing unless that is a text view with the keyboard.
void finishCharacterIn(GtkWidget* focus);

}  // namespace viewer
