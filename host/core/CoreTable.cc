// Table "Core".
#include <deque>
#include <string>
#include <string_view>
#include <unordered_map>

#include "host/api/Core.h"
#include "host/api/viewer/ForeignNames.h"
#include "host/core/Errors.h"
#include "host/core/ForeignNames.h"
#include "host/core/HostStart.h"
#include "host/core/Tables.h"

namespace viewer {
namespace {

// Atoms ascend in order of creation; 0 and 0xFFFF are never given out.
class Atoms {
 public:
  // The instance is never destroyed, so pointers from atomText() stay valid until the process
  // ends.
  static Atoms& instance() {
    static Atoms& atoms = *new Atoms;
    return atoms;
  }
  HSAtom intern(std::string_view text) {
    if (auto found = numbers_.find(text); found != numbers_.end()) return found->second;
    // The next atom equals the count of texts, so this stops just before kNoAtom itself would be
    // given out.
    if (texts_.size() >= kNoAtom) raise(kErrorNoMemory, "too many different names");
    // The keys of the map must view the kept text, as the caller's may be gone soon. A deque does
    // not move its elements when it grows at the end, so these views and the pointers from text()
    // last; a vector would break them.
    const std::string& kept = texts_.emplace_back(text);
    const HSAtom atom = HSAtom(texts_.size() - 1);
    numbers_.emplace(kept, atom);
    return atom;
  }
  // Creates an atom only while fewer texts than the limit are kept and the name is not too long.
  // Beyond that a known name is still found, and an unknown one gets kNoAtom instead of a failure.
  HSAtom internWithin(size_t most, std::string_view text) {
    constexpr size_t kLongest = 1000;
    const bool hasRoom = texts_.size() < most && text.size() <= kLongest;
    return hasRoom ? intern(text) : find(text);
  }
  HSAtom find(std::string_view text) const {
    auto found = numbers_.find(text);
    return found == numbers_.end() ? kNoAtom : found->second;
  }
  // The count never exceeds kNoAtom, so kNoAtom also answers the empty text.
  const char* text(HSAtom atom) const { return atom < texts_.size() ? texts_[atom].c_str() : ""; }

 private:
  std::deque<std::string> texts_{std::string()};  // number 0 names no word
  std::unordered_map<std::string_view, HSAtom> numbers_;
};

}  // namespace

HSAtom atom(std::string_view text) { return Atoms::instance().intern(text); }
// These names stop at 0xC000 and those of atomOfPerson() at 0xE000. However many of them arrive,
// the numbers above stay free for atom(), which raises once it runs out.
HSAtom atomOfStranger(std::string_view name) { return Atoms::instance().internWithin(0xC000, name); }
HSAtom atomOfPerson(std::string_view name) { return Atoms::instance().internWithin(0xE000, name); }
HSAtom existingAtom(std::string_view name) { return Atoms::instance().find(name); }
const char* atomText(HSAtom atom) { return Atoms::instance().text(atom); }

void provideCoreTable() {
  HostTable& table = makeTable("Core", 0x00050000);
  gCoreHFT = &table;
  table.provide<Core::raiseError, [](int32_t code) { raise(code); }>();
  table.provide<Core::pushExceptionFrame, [](void*, Core::Restore* restore) { pushFrame(restore); }>();
  table.provide<Core::popExceptionFrame, &popFrame>();
  table.provide<Core::errorCode, &lastErrorCode>();
  table.provide<Core::atomFromText, [](const char* text) { return atom(text); }>();
  table.provide<Core::atomOfStranger, [](const char* name) { return atomOfStranger(name); }>();
  // Looks a text up without creating an atom, and writes to the caller's variable only when it
  // answers true.
  table.provide<Core::existingAtom, [](const char* text, HSAtom* found) {
    const HSAtom known = existingAtom(text);
    if (known == kNoAtom) return false;
    *found = known;
    return true;
  }>();
  table.provide<Core::atomText, &atomText>();
  table.provide<Core::requestTable,
                [](HSAtom name, uint32_t version) -> HFT { return findTable(atomText(name), version); }>();
}

}  // namespace viewer
