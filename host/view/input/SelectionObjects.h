// What searches select, when it is no text: each object belongs to a kind that knows how to show it.
#pragma once

#include "host/api/HavrViewUserInterface.h"

namespace viewer {

// Null when nobody has registered the kind.
const HVSelectionObjectKind* kindOf(HVSelectionObject selection);

}  // namespace viewer
