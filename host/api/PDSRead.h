// Table "PDSRead": reading the structure tree.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gPDSReadHFT = nullptr;

namespace PDSRead {}  // namespace PDSRead
