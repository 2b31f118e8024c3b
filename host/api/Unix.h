// Table "Unix": the X display and its windows.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gUnixHFT = nullptr;

namespace Unix {}  // namespace Unix
