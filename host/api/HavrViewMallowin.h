// Table "HavrViewMallowin": the way to the dialog manager, whose suites are in dialogs/.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/dialogs/TDMTypes.h"

inline HFT gHavrViewMallowinHFT = nullptr;
namespace HavrViewMallowin {
// Answers the table for sMLBasic; null when there is no dialog manager.
HOST_OPERATION(gHavrViewMallowinHFT, 1, getBasicSuite, HFT());
HOST_OPERATION(gHavrViewMallowinHFT, 2, getPluginReference, MLPlugin*(HSExtension extension));
// Answers the module from which layouts and strings are read. What it lacks comes from the plug-in itself.
HOST_OPERATION(gHavrViewMallowinHFT, 1000, getResourceContext, void*(MLPlugin* plugin));
HOST_OPERATION(gHavrViewMallowinHFT, 1001, setResourceContext, void(MLPlugin* plugin, void* context));
// Answers null when there is no such plug-in.
HOST_OPERATION(gHavrViewMallowinHFT, 1002, getResourceContextOfExtension, void*(HSExtension extension));
// Lets the dialog draw, and take what input is waiting.
HOST_OPERATION(gHavrViewMallowinHFT, 1010, processEvents, void(TDMWindow window));
}  // namespace HavrViewMallowin

inline HFT sMLBasic = nullptr;
namespace MLBasicSuite {
// 0 when there is a suite of that name in exactly that version; else the suite is null. Blanks and hyphens do not
// count.
HOST_OPERATION(sMLBasic, 0, acquireSuite, int32_t(const char* name, int32_t version, HFT* suite));
HOST_OPERATION(sMLBasic, 1, releaseSuite, void(const char* name, int32_t version));
}  // namespace MLBasicSuite
