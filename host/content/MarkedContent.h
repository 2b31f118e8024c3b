// Finds the places of those pieces of a page that its tagged structure names by their numbers.
#pragma once

#include <map>

#include "host/content/Plane.h"

namespace viewer {

// The boxes are in user space. If the contents are damaged, those before the damage are answered.
std::map<int, content::Box> markedContentOf(const QPDFObjectHandle& page);

}  // namespace viewer
