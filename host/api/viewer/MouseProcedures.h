// For plug-ins that want to hear of a drag that began elsewhere, such as in a palette, and ends on a page. Drags that
// begin on a page are followed inside the tool's doClick.
#pragma once

#include "host/api/HavrViewUserInterface.h"

struct HVMouseMessage {
  HavrViewUserInterface::HVMouseEvent kind = HavrViewUserInterface::kMouseRelease;
  HVPageView pageView;  // its current page is the one under the pointer
  int32_t x = 0, y = 0;
  int16_t modifiers = 0;
};

namespace HavrView {

using MouseProcedure = bool(const HVMouseMessage* message, void* clientData);  // true keeps it from the others
HOST_OPERATION(gHavrViewHFT, 1060, registerMouseProcedure, void(MouseProcedure* procedure, void* clientData));
// This is harmless for a procedure that is not registered, and allowed inside the procedure.
HOST_OPERATION(gHavrViewHFT, 1061, unregisterMouseProcedure, void(MouseProcedure* procedure, void* clientData));

}  // namespace HavrView
