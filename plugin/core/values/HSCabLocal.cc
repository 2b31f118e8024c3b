/*
 * Shares cabinets by counting their holders in one table, keyed by section and name. References
 * keep an entry there, and so does a wait for the host's idle time that begins with the entry. The
 * last release writes the cabinet and leaves the entry to that wait if it still runs, while a last
 * discard drops it unwritten. The functions at the end forward to one manager, made on first use
 * and deleted when its last user goes.
 */
#include "plugin/core/values/HSCabLocal.h"

#include <algorithm>
#include <map>
#include <string>
#include <utility>

#include "host/api/HavrView.h"
#include "host/api/StoredCabinets.h"
#include "plugin/core/HostExceptions.h"

namespace {

using LocalName = std::pair<std::string, std::string>;  // section and name

class CHSCabLocalMgr {
 public:
  static CHSCabLocalMgr& instance() {
    if (!sm_instance) sm_instance = new CHSCabLocalMgr;
    return *sm_instance;
  }

  HSCabinet acquire(const LocalName& name);
  void release(HSCabinet cabinet);
  void discard(HSCabinet cabinet);
  void save(HSCabinet cabinet);
  void stopWaitingForIdle(HSCabinet cabinet);

  void addUser() { users_++; }
  void removeUser();

 private:
  struct Entry {
    HSCabinet cabinet = nullptr;
    int32_t references = 0;
    bool waitsForIdle = false;  // stays that long without a reference
  };
  using Entries = std::map<LocalName, Entry>;

  Entries::iterator find(HSCabinet cabinet) {
    return std::ranges::find(entries_, cabinet, [](const auto& entry) { return entry.second.cabinet; });
  }
  static HSCabinet read(const LocalName& name) {
    return HSExtra::storedCabinet(name.first.c_str(), name.second.c_str());
  }
  static void write(const LocalName& name) { HSExtra::writeStoredCabinet(name.first.c_str(), name.second.c_str()); }
  static void forget(const LocalName& name) { HSExtra::forgetStoredCabinet(name.first.c_str(), name.second.c_str()); }
  // Extracting takes the entry out of the table first, while its key lives on in the node until
  // forget() has used it.
  void erase(Entries::iterator entry) { forget(entries_.extract(entry).key()); }
  static void idle(void* cabinet) { instance().stopWaitingForIdle(static_cast<HSCabinet>(cabinet)); }

  static inline CHSCabLocalMgr* sm_instance = nullptr;

  Entries entries_;
  int32_t users_ = 0;
};

HSCabinet CHSCabLocalMgr::acquire(const LocalName& name) {
  const HSCabinet cabinet = read(name);
  Entry& entry = entries_[name];
  // The old pointer is null for a new entry, which is when the idle wait starts. If the idle time
  // passes while the cabinet is held, a second acquire starts no new wait, and the last release
  // erases the entry at once.
  if (!std::exchange(entry.cabinet, cabinet)) {
    HavrView::registerIdle(&idle, cabinet, 0);
    entry.waitsForIdle = true;
  }
  entry.references++;
  return cabinet;
}

void CHSCabLocalMgr::release(HSCabinet cabinet) {
  const auto entry = find(cabinet);
  // A waiting entry may have 0 references; testing that before the decrement keeps a surplus
  // release from making it -1. From 2, the first release returns at 1 and the second goes on to
  // write.
  if (entry == entries_.end() || entry->second.references == 0 || --entry->second.references > 0) return;
  // Written at once: whoever comes before the idle time may discard it.
  const bool written = guarded([&] { write(entry->first); });
  if (!entry->second.waitsForIdle) erase(entry);
  if (!written) raiseHostError(Core::errorCode());
}

// Whoever lets go last decides: if one holder discards and another then releases, release() still
// writes.
void CHSCabLocalMgr::discard(HSCabinet cabinet) {
  const auto entry = find(cabinet);
  if (entry == entries_.end() || entry->second.references == 0 || --entry->second.references > 0) return;
  if (entry->second.waitsForIdle) HavrView::unregisterIdle(&idle, cabinet);
  erase(entry);
}

void CHSCabLocalMgr::save(HSCabinet cabinet) {
  const auto entry = find(cabinet);
  if (entry != entries_.end()) write(entry->first);
}

void CHSCabLocalMgr::stopWaitingForIdle(HSCabinet cabinet) {
  const auto entry = find(cabinet);
  // Both the idle callback and callers come here, and clearing the flag lets just the first
  // through.
  if (entry == entries_.end() || !std::exchange(entry->second.waitsForIdle, false)) return;
  HavrView::unregisterIdle(&idle, cabinet);
  if (entry->second.references == 0) erase(entry);
}

void CHSCabLocalMgr::removeUser() {
  if (--users_ > 0) return;
  int32_t error = 0;
  for (auto& [name, entry] : entries_) {
    if (entry.waitsForIdle) HavrView::unregisterIdle(&idle, entry.cabinet);
    // A failed write does not stop the loop, so the other cabinets still get written; the last
    // error is raised at the end.
    if (entry.references > 0 && !guarded([&] { write(name); })) error = Core::errorCode();
    forget(name);
  }
  // Cleared before the deletion, so that instance() cannot hand out the dead manager. After it,
  // only locals may be used.
  sm_instance = nullptr;
  delete this;
  if (error != 0) raiseHostError(error);
}

}  // namespace

HSCabinet HSCabAcquireLocal(const char* section, const char* name) {
  return CHSCabLocalMgr::instance().acquire({section, name});
}
void HSCabReleaseLocal(HSCabinet cabinet) { CHSCabLocalMgr::instance().release(cabinet); }
void HSCabDiscardLocal(HSCabinet cabinet) { CHSCabLocalMgr::instance().discard(cabinet); }
void HSCabSaveLocal(HSCabinet cabinet) { CHSCabLocalMgr::instance().save(cabinet); }
void HSCabCancelIdleReleaseLocal(HSCabinet cabinet) { CHSCabLocalMgr::instance().stopWaitingForIdle(cabinet); }

HSCabinetOwner HSCabAcquireLocalTemp(const char* section, const char* name) {
  return HSCabinetOwner(HSExtra::readStoredCabinet(section, name));
}

void HSCabUtilsAcquire() { CHSCabLocalMgr::instance().addUser(); }
void HSCabUtilsRelease() { CHSCabLocalMgr::instance().removeUser(); }
