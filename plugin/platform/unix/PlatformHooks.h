// Hooks that need code on other desktops, while this one has nothing to do, or one fixed answer.
#pragma once

#include "host/api/HavrView.h"
#include "plugin/platform/unix/LanguageResources.h"

// Called before and after all else that the plug-in does.
inline bool mdInit() { return mdCommonInit(); }
inline void mdTerm() {}
