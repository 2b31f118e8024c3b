// Where other desktops have something to do, and this one has nothing or one fixed answer.
#pragma once

#include "host/api/HavrView.h"
#include "plugin/platform/unix/LanguageResources.h"

// Round all that the plug-in does.
inline bool mdInit() { return mdCommonInit(); }
inline void mdTerm() {}
