// Table "UnixPrivate": more of the desktop.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gUnixPrivateHFT = nullptr;

namespace UnixPrivate {}  // namespace UnixPrivate
