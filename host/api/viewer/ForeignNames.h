// Names that strangers chose.
#pragma once

#include "host/api/Core.h"

namespace Core {

// As atomFromText. But kNoAtom for a new name when strangers have given so many that the viewer would run out of atoms.
inline constexpr HostOperation<&gCoreHFT, 1001, HSAtom(const char* name)> atomOfStranger{"atomOfStranger"};

}  // namespace Core
