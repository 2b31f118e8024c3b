/*
 * Answers what the running script may do by comparing the type and name of the current event with
 * short lists of allowed pairs.
 */
#include "plugin/script/ScriptRights.h"

#include <utility>
#include <vector>

#include "host/api/Core.h"
#include "host/api/QSHFT.h"

namespace {

using Event = std::pair<const char*, const char*>;  // its type and name
constexpr Event kConsole{"Console", "Exec"}, kStartUp{"App", "Init"}, kBatch{"Batch", "Exec"},
    kDynamicStamp{"App", "Calculate"};

bool runsInOneOf(std::initializer_list<Event> events) {
  std::vector<HSAtom> pairs;
  for (const auto& [type, name] : events)
    pairs.insert(pairs.end(), {Core::atomFromText(type), Core::atomFromText(name)});
  // The list is flat, and a pair of kNoAtom ends it: two events give six atoms.
  pairs.insert(pairs.end(), {kNoAtom, kNoAtom});
  return QSHFT::currentEventIsOneOf(pairs.data(), 0);
}

}  // namespace

bool isScriptOfUser() { return runsInOneOf({kConsole, kStartUp}); }
bool mayUseIdentity() { return runsInOneOf({kConsole, kStartUp, kBatch, kDynamicStamp}); }
