// Table "libFendrix": the resources built into any module, found through its handle.
#pragma once

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"
#include "host/api/ModuleResources.h"

inline HFT gFendrixHFT = nullptr;

namespace libFendrix {

// Answers null when the module has no such resource, or none at all.
HOST_OPERATION(gFendrixHFT, 1000, findResource,
               HSResource(void* module, uint32_t id, const char* kind, const char* name));
// Answers the bytes, with one zero byte behind them. They are valid while the module is loaded, and not freed.
HOST_OPERATION(gFendrixHFT, 1005, loadResource, const void*(void* module, HSResource resource));
HOST_OPERATION(gFendrixHFT, 1010, resourceSize, uint32_t(void* module, HSResource resource));

}  // namespace libFendrix
