// Table "HavrViewMallowin": windows of the viewer.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gHavrViewMallowinHFT = nullptr;

namespace HavrViewMallowin {}  // namespace HavrViewMallowin
