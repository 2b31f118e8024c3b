// The connection to the display. The host also works without one: then it opens no window.
#pragma once

typedef struct _GtkWidget GtkWidget;

namespace viewer {

// Connects, once, and chooses how widgets look. False when there is no display.
bool startScreen();
bool hasScreen();
double screenResolution();  // dots per inch; 96 until there is a screen

// There from the start of the screen to the end of the program, and never shown.
GtkWidget* topLevelWidget();

}  // namespace viewer
