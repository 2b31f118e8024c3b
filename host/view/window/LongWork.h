// What the windows have to know of long work. The work itself uses host/api/viewer/LongWork.h.
#pragma once

#include <gdk/gdk.h>

#include <chrono>
#include <functional>

#include "host/api/HostTypes.h"

namespace viewer {

// Whether the event is for a window whose document long work holds, so that nobody else may get it. Escape stops the
// work.
bool isKeptByLongWork(const GdkEvent& event);

// For closing a document, or with a null one for ending the viewer. False when no work goes on there. Else the work is
// asked to stop, and once it has ended, `then` is called.
bool stopLongWorkFirst(HVDoc document, std::function<void()> then);

// Work that is over by then has kept nobody waiting. Tests take less.
inline std::chrono::milliseconds gUnnoticedWork{300};

void provideLongWork();

}  // namespace viewer
