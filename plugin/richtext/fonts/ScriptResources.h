// Whether this machine has what text in other scripts needs: character maps and fonts, and for some languages a library
// that knows where lines may end.
#pragma once

#include <cstdint>

bool HaveCharacterMaps(int32_t script);  // all that files may name for that script (HSScript)
bool HaveSupportForScript(int32_t script);
