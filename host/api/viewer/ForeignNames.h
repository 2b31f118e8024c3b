// Names that strangers chose.
#pragma once

#include "host/api/Core.h"

namespace Core {

// Does the same as atomFromText, except that a new name gives kNoAtom when strangers have given so many that the viewer
// would run out of atoms.
inline constexpr HostOperation<&gCoreHFT, 1001, HSAtom(const char* name)> atomOfStranger{"atomOfStranger"};

}  // namespace Core
