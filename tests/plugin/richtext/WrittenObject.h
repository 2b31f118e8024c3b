// PDF objects as a file has them.
#pragma once

#include <string>

#include "host/api/Core.h"
#include "host/pdf/objects/ObjectStore.h"

inline std::string written(MoxObj object) { return viewer::objectOf(object).unparseResolved(); }

inline HSAtom atom(const char* text) { return Core::atomFromText(text); }
