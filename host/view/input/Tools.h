// The tools with which the mouse works on pages. One is active for the whole viewer; plug-ins add
// theirs to the host's own: "Hand" moves the page, "Select" is for its text.
#pragma once

#include "host/api/HavrView.h"

namespace viewer {

HVTool* activeTool();  // never null
HVTool* handTool();    // the default
HVTool* toolNamed(HSAtom type);
void setActiveTool(HVTool* tool, bool persistent);

// Follows the mouse with the page, from that point until the button is released.
void dragPage(HVPageView view, int32_t x, int32_t y);

}  // namespace viewer
