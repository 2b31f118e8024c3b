// Whether this machine has what text in other scripts needs: character maps and fonts for Chinese, Japanese and Korean;
// for Arabic, Hebrew and Thai fonts and a library that knows where lines may end.
//
// For whoever offers such a script. Nothing in Marqel calls it: writing needs no check, since the font manager finds
// another font and tells.
#pragma once

#include <cstdint>

bool HaveSupportForScript(int32_t script);  // HSScript; any that needs nothing special is supported
