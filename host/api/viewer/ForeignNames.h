// Names that strangers chose.
#pragma once

#include "host/api/Core.h"

namespace Core {

// Does the same as atomFromText, except that a new name gives kNoAtom when strangers have given so many that the viewer
// would run out of atoms.
HOST_OPERATION(gCoreHFT, 1001, atomOfStranger, HSAtom(const char* name));

}  // namespace Core
