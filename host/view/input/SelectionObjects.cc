/*
 * Creates the selection objects, each a kind with its own copy of some bytes, and keeps the
 * registry that kindOf uses to get from an object to the record registered for its kind. The
 * registry holds bare pointers to those records, so it is emptied when the extensions are about to
 * end.
 */
#include "host/view/input/SelectionObjects.h"

#include <limits>
#include <map>
#include <string>

#include "host/api/Notifications.h"
#include "host/core/HostStart.h"
#include "host/view/ViewStart.h"

struct HVSelectionObjectRec {
  HSAtom kind;
  std::string datum;
};

namespace viewer {
namespace {

// Allocated once and never destroyed, so it does not depend on the order in which static objects
// end.
std::map<HSAtom, const HVSelectionObjectKind*>& kinds() {
  static auto& all = *new std::map<HSAtom, const HVSelectionObjectKind*>;
  return all;
}

}  // namespace

const HVSelectionObjectKind* kindOf(HVSelectionObject selection) {
  const auto found = kinds().find(selection->kind);
  return found == kinds().end() ? nullptr : found->second;
}

void provideSelectionObjects() {
  HostTable& table = *gHavrViewUserInterfaceHFT;
  // Only the pointer is kept, so the record must stay in place while it is registered. A second
  // record of the same name replaces the first.
  table.provide<HavrViewUserInterface::registerSelectionObjectKind,
                [](const HVSelectionObjectKind* kind) { kinds()[atom(kind->name)] = kind; }>();
  // The size decides how much is copied, so the bytes may contain zeros.
  table.provide<HavrViewUserInterface::newSelectionObject, [](const char* kind, const void* datum, int32_t size) {
    return new HVSelectionObjectRec{atom(kind), std::string(static_cast<const char*>(datum), size_t(size))};
  }>();
  table.provide<HavrViewUserInterface::destroySelectionObject, [](HVSelectionObject selection) { delete selection; }>();
  // Points into the object itself and is valid only until the object is destroyed.
  table.provide<HavrViewUserInterface::selectionObjectDatum,
                [](HVSelectionObject selection) -> void* { return selection->datum.data(); }>();
  table.provide<HavrViewUserInterface::selectionObjectKind,
                [](HVSelectionObject selection) { return selection->kind; }>();
  Notifications::extensionsWillEnd.listen(
      nullptr, [](void*) { kinds().clear(); }, nullptr, std::numeric_limits<int32_t>::max());
}

}  // namespace viewer
