// What follows from the language in which the viewer runs.
#pragma once

#include "host/api/HostTypes.h"

bool HFHVLanguageIsJPN();
HSFixed HFGetDefaultFontSize();  // 10.5 points in Japanese, else 12
