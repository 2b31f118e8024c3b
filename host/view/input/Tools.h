// The tools with which the mouse works on pages. One is active for the whole viewer; plug-ins add
// theirs to the host's own: "Hand" moves the page, "Select" is for its text.
#pragma once

#include <functional>

#include "host/api/HavrView.h"

namespace viewer {

HVTool* activeTool();  // never null
HVTool* handTool();    // the default
HVTool* toolNamed(HSAtom type);
void setActiveTool(HVTool* tool, bool persistent);
// Runs what the person has chosen in a menu or a toolbar, and shows why it fails. Whoever chooses a tool goes on on the
// page: a text that was being written is finished then.
void runChosen(const std::function<void()>& command);

// Follows the mouse with the page, from that point until the button is released.
void dragPage(HVPageView view, int32_t x, int32_t y);

}  // namespace viewer
