// The objects that searches select when these are no text. Each belongs to a kind that knows how to show it.
#pragma once

#include "host/api/HavrViewUserInterface.h"

namespace viewer {

// Answers null when nobody has registered the kind.
const HVSelectionObjectKind* kindOf(HVSelectionObject selection);

}  // namespace viewer
