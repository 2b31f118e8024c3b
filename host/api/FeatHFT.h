// Table "FeatHFT", of a plug-in that drives the viewer in automated trials. Optional: null where there is no such
// plug-in. None of its operations is called: scripts get one more member when it is there.
#pragma once

#include "host/api/HostTable.h"

inline HFT gFeatHFT = nullptr;
