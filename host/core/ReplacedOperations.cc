// Operations of the host's tables that plug-ins have replaced by their own.
//
// For each slot the replacements are kept in the order in which they came. The slot holds the
// newest; each finds the one below it by asking, so that any of them can leave at any time.
#include <algorithm>
#include <map>
#include <utility>
#include <vector>

#include "host/api/HavrSupport.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/core/Tables.h"

namespace viewer {
namespace {

struct Replacement {
  HostProcedure procedure;
  HSExtension extension;
};

struct Slot {
  HostProcedure original;
  std::vector<Replacement> replacements;

  // If a procedure was registered twice, use the newer one.
  auto find(HostProcedure procedure) {
    const auto found = std::find_if(replacements.rbegin(), replacements.rend(),
                                    [procedure](const Replacement& known) { return known.procedure == procedure; });
    return found == replacements.rend() ? replacements.end() : std::prev(found.base());
  }
  HostProcedure below(std::vector<Replacement>::iterator replacement) const {
    return replacement == replacements.begin() ? original : std::prev(replacement)->procedure;
  }
  HostProcedure newest() { return below(replacements.end()); }
};

std::map<std::pair<HFT, int32_t>, Slot>& slots() {
  static auto& instance = *new std::map<std::pair<HFT, int32_t>, Slot>;
  return instance;
}

void operationWasMissing() { raise(kErrorBadState, "the host never had the operation that was replaced"); }

HostProcedure callable(HostProcedure procedure) { return procedure ? procedure : &operationWasMissing; }

HostProcedure replaceTableEntry(HFT table, int32_t selector, HostProcedure callback, HSExtension extension) {
  if (!table || !callback) raise(kErrorBadParameter, "no table or no procedure given");
  Slot& slot = slots().try_emplace({table, selector}, Slot{table->entry(selector), {}}).first->second;
  const HostProcedure previous = slot.newest();
  slot.replacements.push_back({callback, extension});
  table->setEntry(selector, callback);
  return callable(previous);
}

HostProcedure replacedTableEntry(HFT table, int32_t selector, HostProcedure callback, HSExtension) {
  const auto slot = slots().find({table, selector});
  if (slot == slots().end()) return table ? callable(table->entry(selector)) : nullptr;
  return callable(slot->second.below(slot->second.find(callback)));
}

void withdrawTableEntry(HFT table, int32_t selector, HostProcedure callback) {
  const auto found = slots().find({table, selector});
  if (found == slots().end()) return;
  Slot& slot = found->second;
  const auto replacement = slot.find(callback);
  if (replacement == slot.replacements.end()) return;
  slot.replacements.erase(replacement);
  table->setEntry(selector, slot.newest());
  if (slot.replacements.empty()) slots().erase(found);
}

}  // namespace

void forgetReplacements(HSExtension extension) {
  for (auto& [place, slot] : slots()) {
    std::erase_if(slot.replacements, [extension](const Replacement& known) { return known.extension == extension; });
    place.first->setEntry(place.second, slot.newest());
  }
  std::erase_if(slots(), [](const auto& known) { return known.second.replacements.empty(); });
}

void provideReplacedOperations() {
  HostTable& table = *gHavrSupportHFT;
  table.provide<HavrSupport::replaceTableEntry, &replaceTableEntry>();
  table.provide<HavrSupport::replacedTableEntry, &replacedTableEntry>();
  table.provide<HavrSupport::withdrawTableEntry, &withdrawTableEntry>();
}

}  // namespace viewer
