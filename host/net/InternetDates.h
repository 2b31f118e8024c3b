// Dates as servers write them: those of mail and HTTP, and ISO 8601.
#pragma once

#include "host/api/HostTypes.h"

namespace viewer {

// False, and the record stays as it is, for any other text.
bool parseInternetDate(const char* text, HSTimeRec* time);

}  // namespace viewer
