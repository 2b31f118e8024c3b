// Where the pieces of a page lie that its tagged structure names by their numbers.
#pragma once

#include <map>

#include "host/content/Plane.h"

namespace viewer {

// In user space. Of damaged contents as much as comes before the damage.
std::map<int, content::Box> markedContentOf(const QPDFObjectHandle& page);

}  // namespace viewer
