// Which key of a shortcut a person has pressed.
#pragma once

#include <gdk/gdk.h>

namespace viewer {

// What the key types. On a keyboard for another script, as Greek or Arabic, the sign that it bears for Latin ones:
// shortcuts are told by these.
guint shortcutKeyOf(const GdkEventKey& event);
bool isControlKey(const GdkEventKey& event, char letter);  // with Control, and perhaps Shift

}  // namespace viewer
