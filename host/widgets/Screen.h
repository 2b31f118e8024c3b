// The connection to the display. The host also works without one: then it opens no window.
#pragma once

typedef union _GdkEvent GdkEvent;
typedef struct _GtkWidget GtkWidget;

namespace viewer {

// Connects, once, and chooses how widgets look. Answers false when there is no display.
bool startScreen();
bool hasScreen();
inline void (*gEventHandler)(GdkEvent* event, void*) = nullptr;  // of the screen that starts next; null: GTK's own
void doubleClickLimits(int32_t* distance, int32_t* time);        // in pixels and milliseconds
double screenResolution();                                       // dots per inch; 96 until there is a screen

// This widget exists from the start of the screen to the end of the program, and is never shown.
GtkWidget* topLevelWidget();

}  // namespace viewer
