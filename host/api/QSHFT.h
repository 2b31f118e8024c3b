// Table "QSHFT": the script engine.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gQSHFT = nullptr;

namespace QSHFT {}  // namespace QSHFT
