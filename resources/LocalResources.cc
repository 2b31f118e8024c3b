// The four functions through which the host reads the resources of this module.
#include <strings.h>

#include <algorithm>

#include "host/api/ModuleResources.h"
#include "resources/ResourceTable.h"

extern "C" {
[[gnu::visibility("default")]] LocalFindResource _localFindResource;
[[gnu::visibility("default")]] LocalLoadResource _localLoadResource;
[[gnu::visibility("default")]] LocalSizeOfResource _localSizeOfResource;
[[gnu::visibility("default")]] EnumResourcesInType _enumResourcesInType;
}

// No resource has a name of its own beside its id.
HSResource _localFindResource(void* module, uint32_t id, const char* kind, const char* name) {
  if (name && *name) return nullptr;
  const auto table = resourceTable();
  const auto found = std::ranges::find_if(table, [&](const HSResourceRec& resource) {
    return resource.id == id && (!kind || strcasecmp(resource.kind, kind) == 0);
  });
  return found == table.end() ? nullptr : &*found;
}

const char* _localLoadResource(void* module, HSResource resource) { return resource->dataObject; }
uint32_t _localSizeOfResource(void* module, HSResource resource) { return resource->size; }

int32_t _enumResourcesInType(void* module, const char* kind, ResourceVisitor* visit, void* clientData) {
  int32_t answer = 0;
  for (const HSResourceRec& resource : resourceTable()) {
    if (std::string_view(resource.kind) != kind) continue;
    answer = visit(module, kind, resource.id, clientData);
    if (answer == 0) return 1;
  }
  return answer;
}
