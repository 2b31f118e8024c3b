// Table "CoreTool": encodings, text selections and other odds and ends; a second way to the tables.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gCoreToolHFT = nullptr;

namespace CoreTool {}  // namespace CoreTool
