// Table "HSExtra": texts in any language and cabinets.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gHSExtraHFT = nullptr;

namespace HSExtra {}  // namespace HSExtra
