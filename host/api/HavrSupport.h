// Table "HavrSupport": the host heap, fixed-point numbers, file systems, files, streams, tables of plug-ins.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gHavrSupportHFT = nullptr;

namespace HavrSupport {}  // namespace HavrSupport
