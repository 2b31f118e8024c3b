// Table "Forms": form fields.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gHavrFormHFT = nullptr;

namespace Forms {}  // namespace Forms
