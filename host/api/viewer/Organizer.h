// The organizer: a window that lists documents, to whose toolbar and context menu plug-ins add.
#pragma once

#include "host/api/HavrViewUserInterface.h"

using HVOrganizerItem = struct HVOrganizerItemRec*;
using HVOrganizerHandles = struct HVOrganizerHandlesRec*;

struct HVOrganizerHandler {  // called whenever these are built
  uint32_t size = sizeof(HVOrganizerHandler);
  void (*populateToolbar)(void* clientData, HVToolbar toolbar) = nullptr;
  void (*populateContextMenu)(void* clientData, HVMenu menu) = nullptr;
};

namespace HavrViewUserInterface {

// The record is kept by address.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1350, registerOrganizerHandler,
               void(const HVOrganizerHandler* handler, void* clientData));
// Gives no list when nothing is selected. The caller hands any other back through the next operation.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1351, organizerSelection,
               void(HVOrganizerHandles* handles, HVOrganizerItem** items, int32_t* count));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1352, releaseOrganizerSelection,
               void(HVOrganizerHandles handles, HVOrganizerItem* items));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1353, organizerItemIsDocument, bool(HVOrganizerItem item));
// True when the document is being closed.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1354, organizerItemIsExcluded, bool(HVOrganizerItem item));
// The document stays the organizer's.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1355, organizerItemDocument, PDDoc(HVOrganizerItem item));

}  // namespace HavrViewUserInterface
