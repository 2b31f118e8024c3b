// The servers that cut, copy, paste and delete for each type of selection (host/api/viewer/SelectionServer.h).
#pragma once

#include <vector>

#include "host/api/viewer/SelectionServer.h"

namespace viewer {

HVSelectionServer serverOf(HSAtom type);             // null for a type without one
const std::vector<HVSelectionServer>& allServers();  // "Authoring", "Text", "Bitmap", then those of plug-ins

}  // namespace viewer
