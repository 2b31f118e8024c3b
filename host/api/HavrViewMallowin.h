// Table "HavrViewMallowin": the way to the dialog manager, whose suites are in dialogs/.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/dialogs/TDMTypes.h"

inline HFT gHavrViewMallowinHFT = nullptr;
namespace HavrViewMallowin {
// Answers the table for sMLBasic; null when there is no dialog manager.
inline constexpr HostOperation<&gHavrViewMallowinHFT, 1, HFT()> getBasicSuite{"getBasicSuite"};
inline constexpr HostOperation<&gHavrViewMallowinHFT, 2, MLPlugin*(HSExtension extension)> getPluginReference{
    "getPluginReference"};
// Answers the module from which layouts and strings are read. What it lacks comes from the plug-in itself.
inline constexpr HostOperation<&gHavrViewMallowinHFT, 1000, void*(MLPlugin* plugin)> getResourceContext{
    "getResourceContext"};
inline constexpr HostOperation<&gHavrViewMallowinHFT, 1001, void(MLPlugin* plugin, void* context)> setResourceContext{
    "setResourceContext"};
// Answers null when there is no such plug-in.
inline constexpr HostOperation<&gHavrViewMallowinHFT, 1002, void*(HSExtension extension)> getResourceContextOfExtension{
    "getResourceContextOfExtension"};
// Lets the dialog draw, and take what input is waiting.
inline constexpr HostOperation<&gHavrViewMallowinHFT, 1010, void(TDMWindow window)> processEvents{"processEvents"};
}  // namespace HavrViewMallowin

inline HFT sMLBasic = nullptr;
namespace MLBasicSuite {
// 0 when there is a suite of that name in exactly that version; else the suite is null. Blanks and hyphens do not
// count.
inline constexpr HostOperation<&sMLBasic, 0, int32_t(const char* name, int32_t version, HFT* suite)> acquireSuite{
    "acquireSuite"};
inline constexpr HostOperation<&sMLBasic, 1, void(const char* name, int32_t version)> releaseSuite{"releaseSuite"};
}  // namespace MLBasicSuite
