// Edit > Preferences: the pages of the plug-ins, and the viewer's own, "Identity".
#pragma once

#include "host/api/HostTypes.h"

namespace viewer {

// The window is modal. An unknown page opens the first one.
void openPreferences(HSAtom page = kNoAtom);

}  // namespace viewer
