// Marks a toolbar whose buttons come from documents.
#pragma once

#include "host/api/HavrView.h"

namespace HavrView {
// The text stands before all buttons, whatever the priority. Set it before the toolbar is first shown.
HOST_OPERATION(gHavrViewHFT, 1137, setToolbarWarning, void(HVToolbar toolbar, HSText text, int32_t priority));
}  // namespace HavrView
