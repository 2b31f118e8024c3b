// Table "PDSysFont": the fonts of this machine.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gPDSysFontHFT = nullptr;

namespace PDSysFont {}  // namespace PDSysFont
