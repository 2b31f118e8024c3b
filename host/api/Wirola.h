// Table "Wirola": HTTP requests and remote file systems.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gWirolaHFT = nullptr;

namespace Wirola {

// The dates of mail and HTTP, and ISO 8601. False, and the record stays as it is, for any other text.
inline constexpr HostOperation<&gWirolaHFT, 1023, bool(const char* text, HSTimeRec* time)> parseDate{"parseDate"};

}  // namespace Wirola
