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

// Stored by address.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1350,
                               void(const HVOrganizerHandler* handler, void* clientData)>
    registerOrganizerHandler{"registerOrganizerHandler"};
// No list when nothing is selected; any other goes back through the next operation.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1351,
                               void(HVOrganizerHandles* handles, HVOrganizerItem** items, int32_t* count)>
    organizerSelection{"organizerSelection"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1352,
                               void(HVOrganizerHandles handles, HVOrganizerItem* items)>
    releaseOrganizerSelection{"releaseOrganizerSelection"};
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1353, bool(HVOrganizerItem item)> organizerItemIsDocument{
    "organizerItemIsDocument"};
// It is being closed.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1354, bool(HVOrganizerItem item)> organizerItemIsExcluded{
    "organizerItemIsExcluded"};
// It stays the organizer's.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1355, PDDoc(HVOrganizerItem item)> organizerItemDocument{
    "organizerItemDocument"};

}  // namespace HavrViewUserInterface
