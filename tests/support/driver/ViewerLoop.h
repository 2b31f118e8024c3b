// The viewer's main loop on a stack of its own, so that a test goes on in a straight line while the viewer is inside a
// drag, a menu or a modal dialog. Only one of the two runs at a time, on the same thread.
#pragma once

#include <functional>

namespace driver {

// Lets the viewer run until it has dealt with all that the display has for it, in whatever loop it is.
void runViewerUntilIdle();

// The work is done on the viewer's stack, in the next run, and so may open a modal dialog.
void postToViewer(std::function<void()> work);

// True when the viewer stopped inside a drag, or inside a loop that it started from its main loop.
bool viewerIsInNestedLoop();

// Ends the main loop, which must not be nested. The next run starts it anew.
void endViewerLoop();

}  // namespace driver
