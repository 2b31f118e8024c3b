// Table "HavrTextServices": laying out text of any script.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gHavrTextServicesHFT = nullptr;

namespace HavrTextServices {}  // namespace HavrTextServices
