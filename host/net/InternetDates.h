// Dates as servers write them: those of mail and HTTP, and ISO 8601.
#pragma once

#include "host/api/HostTypes.h"

namespace viewer {

// For any other text it answers false and leaves the record as it is.
bool parseInternetDate(const char* text, HSTimeRec* time);

}  // namespace viewer
