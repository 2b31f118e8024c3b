// Table "Pathlet": paths for other plug-ins.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gPTHFT = nullptr;

namespace Pathlet {}  // namespace Pathlet
