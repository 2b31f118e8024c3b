// Finds out which key of a shortcut a person has pressed.
#pragma once

#include <gdk/gdk.h>

namespace viewer {

// Answers what the key types. On a keyboard for another script, as Greek or Arabic, it is the Latin sign that the key
// bears: shortcuts are told by these.
guint shortcutKeyOf(const GdkEventKey& event);
bool isControlKey(const GdkEventKey& event, char letter);  // with Control, and perhaps Shift

}  // namespace viewer
