// F6 takes the keyboard from one part of a window to the next, Shift+F6 back: toolbars, the pages, panels.
#pragma once

#include <gtk/gtk.h>

namespace viewer {

// Makes the widget such a part for as long as it lives; it is skipped while it is not shown. The parts follow each
// other from the top left to the bottom right. The keyboard goes to `target`, else to the first thing in the part that
// takes it.
void joinFocusRound(GtkWidget* part, GtkWidget* target = nullptr);

// Adds a part that comes right after another one, wherever it lies.
void joinFocusRoundAfter(GtkWidget* part, GtkWidget* predecessor);

// A widget that hears that it gets the keyboard asks this to know whether to show that. It does so for whoever works
// without a mouse, and has come by F6 or Tab. Coming back to the window changes nothing.
bool showsKeyboard(bool before);

void moveInFocusRound(GtkWindow* window, bool backwards);

}  // namespace viewer
