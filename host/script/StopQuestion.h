// Asks whether to stop a script of the person's own that goes on and on. The windows of the viewer cannot ask while it
// runs, so another process does: the viewer's program once more, with kAskToStopScript as its only argument.
#pragma once

#include <string>

namespace viewer {

inline constexpr const char* kAskToStopScript = "--ask-to-stop-script";

int runStopQuestion();  // in that process; for main() to return

// After this, such scripts are asked about. Without a window there is nobody to ask.
void askAboutLongScripts(const std::string& viewerProgram);

}  // namespace viewer
