// Table "HavrView": the viewer: documents on screen, page views, menus, tools, preferences, notifications.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gHavrViewHFT = nullptr;

namespace HavrView {}  // namespace HavrView
