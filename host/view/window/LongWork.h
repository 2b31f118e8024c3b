// The part that windows play in long work. The work itself uses host/api/viewer/LongWork.h.
#pragma once

#include <gtk/gtk.h>

#include <chrono>
#include <functional>

#include "host/api/HostTypes.h"

namespace viewer {

// True when mouse or keyboard have done this in a window whose document long work holds, so that nobody else may get
// it. Escape stops the work.
bool isKeptByLongWork(const GdkEvent& event);
bool isHeldByLongWork(GtkWidget* window);

// Call this before closing a document, or with a null one before ending the viewer. Answers false when no work goes on
// there. Else the work is asked to stop, unless it keeps its input, and once it has ended, `then` is called.
bool stopLongWorkFirst(HVDoc document, std::function<void()> then);

// Call this when work begins that people do in passing, such as a save: they type on in its window, or close it. That
// comes when the work has ended, which it may without being stopped. Escape stops it only after a pause: before, it
// belongs to what they type.
void keepInputOfLongWork();

// Work that is over by then has kept nobody waiting. Tests take less.
inline std::chrono::milliseconds gUnnoticedWork{300};

void provideLongWork();

}  // namespace viewer
