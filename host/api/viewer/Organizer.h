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
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1350,
                               void(const HVOrganizerHandler* handler, void* clientData)>
    registerOrganizerHandler{"registerOrganizerHandler"};
// Gives no list when nothing is selected. The caller hands any other back through the next operation.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1351,
                               void(HVOrganizerHandles* handles, HVOrganizerItem** items, int32_t* count)>
    organizerSelection{"organizerSelection"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1352,
                               void(HVOrganizerHandles handles, HVOrganizerItem* items)>
    releaseOrganizerSelection{"releaseOrganizerSelection"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1353, bool(HVOrganizerItem item)> organizerItemIsDocument{
    "organizerItemIsDocument"};
// True when the document is being closed.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1354, bool(HVOrganizerItem item)> organizerItemIsExcluded{
    "organizerItemIsExcluded"};
// The document stays the organizer's.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1355, PDDoc(HVOrganizerItem item)> organizerItemDocument{
    "organizerItemDocument"};

}  // namespace HavrViewUserInterface
