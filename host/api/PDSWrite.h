// Table "PDSWrite": changing the structure tree.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gPDSWriteHFT = nullptr;

namespace PDSWrite {}  // namespace PDSWrite
