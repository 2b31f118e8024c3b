// Table "libFendrix": the resources built into any module, found through its handle.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"
#include "host/api/ModuleResources.h"

inline HFT gFendrixHFT = nullptr;

namespace libFendrix {

// Answers null when the module has no such resource, or none at all.
inline constexpr HostOperation<&gFendrixHFT, 1000,
                               HSResource(void* module, uint32_t id, const char* kind, const char* name)>
    findResource{"findResource"};
// Answers the bytes, with one zero byte behind them. They are valid while the module is loaded, and not freed.
inline constexpr HostOperation<&gFendrixHFT, 1005, const void*(void* module, HSResource resource)> loadResource{
    "loadResource"};
inline constexpr HostOperation<&gFendrixHFT, 1010, uint32_t(void* module, HSResource resource)> resourceSize{
    "resourceSize"};

}  // namespace libFendrix
