// The resources built into a plug-in or a language library, read through its module handle.
#pragma once

#include <cstdint>
#include <string_view>

#include "host/api/ModuleResources.h"

namespace viewer {

HSResource findResource(void* module, uint32_t id, const char* kind, const char* name = nullptr);
const void* loadResource(void* module, HSResource resource);
uint32_t resourceSize(void* module, HSResource resource);

// Answers all bytes of a resource; empty when the module has none of that id and kind.
std::string_view resourceBytes(void* module, uint32_t id, const char* kind);

void provideResources();

}  // namespace viewer
