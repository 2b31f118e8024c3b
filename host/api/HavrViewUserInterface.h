// Table "HavrViewUserInterface": panels, commands, drawing, properties, undo and the other newer parts of the viewer.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gHavrViewUserInterfaceHFT = nullptr;

namespace HavrViewUserInterface {}  // namespace HavrViewUserInterface
