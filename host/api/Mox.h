// Table "Mox": PDF objects.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gMoxHFT = nullptr;

namespace Mox {}  // namespace Mox
