// Table "Wirola": HTTP requests and remote file systems.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gWirolaHFT = nullptr;

namespace Wirola {}  // namespace Wirola
