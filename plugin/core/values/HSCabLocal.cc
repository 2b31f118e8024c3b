#include "plugin/core/values/HSCabLocal.h"

#include <algorithm>
#include <filesystem>
#include <map>
#include <string>
#include <system_error>
#include <utility>

#include "host/api/HavrSupport.h"
#include "host/api/HavrView.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/HostStream.h"
#include "plugin/core/files/CHSFile.h"
#include "plugin/core/files/CHSPathName.h"

// --- Files -------------------------------------------------------------------------------------------------

namespace {

using LocalName = std::pair<std::string, std::string>;  // section and name

// No path without the folder for it.
CHSPathName pathOf(const LocalName& name, bool createFolder) {
  CHSPathName path;
  if (path.initSpecialFolder(CHSPathName::kUser, CHSPathName::kCabinets, createFolder) != 0) return {};
  path.appendFolder(HSCabEncodeName(name.first));
  if (createFolder ? !path.createFolder(true) : !path.isExistingFolder()) return {};
  path.appendFile(HSCabEncodeName(name.second).c_str());
  return path;
}

// Null when there is no file, and when it is no cabinet.
HSCabinetOwner readFile(const CHSPathName& path) {
  HSCabinetOwner cabinet;
  if (!path.isExistingFile()) return cabinet;
  guarded([&] {
    const CHSFile file(path, kFileRead);
    const HostStream stream(file.streamReadOpen());
    HSCabinetOwner contents(HSExtra::newCabinet());
    if (HSExtra::readCabinet(stream.get(), contents.get())) cabinet = std::move(contents);
  });
  return cabinet;
}

std::string bytesOf(HSCabinet cabinet) {
  std::string bytes;
  const auto append = [](const void* data, int32_t count, void* bytes) {
    static_cast<std::string*>(bytes)->append(static_cast<const char*>(data), std::size_t(count));
    return count;
  };
  const HSStream stream = HavrSupport::openProcedureWriteStream(append, nullptr, &bytes);
  HSExtra::writeCabinet(cabinet, stream);
  HavrSupport::closeStream(stream);
  return bytes;
}

// Perhaps somebody can still rescue the settings in it.
void keepAside(const CHSPathName& damagedFile) {
  const std::string path = damagedFile.platformPath();
  std::error_code error;
  std::filesystem::rename(path, path + ".damaged", error);
  if (error) raiseHostError(kErrorFileOutput);
}

void writeFile(const LocalName& name, HSCabinet cabinet) {
  const bool isEmpty = HSExtra::countEntries(cabinet) == 0;
  const CHSPathName path = pathOf(name, !isEmpty);
  const HSCabinetOwner stored = readFile(path);
  if (isEmpty) {
    if (stored && !path.rmFile()) raiseHostError(kErrorBadState);
    return;
  }
  if (!path) raiseHostError(kErrorBadState);
  if (stored && HSExtra::isEqualCabinet(stored.get(), cabinet)) return;
  if (!stored && path.isExistingFile()) keepAside(path);
  CHSFile::replaceContents(path, bytesOf(cabinet));
}

// --- Cabinets in use -----------------------------------------------------------------------------------------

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
    HSCabinetOwner cabinet;
    std::string asStored;  // when it was read or last written
    int32_t references = 0;
    bool waitsForIdle = false;  // stays that long without a reference
  };
  using Entries = std::map<LocalName, Entry>;

  Entries::iterator find(HSCabinet cabinet) {
    return std::ranges::find(entries_, cabinet, [](const auto& entry) { return entry.second.cabinet.get(); });
  }
  static void writeChanges(const LocalName& name, Entry& entry);
  static void idle(void* cabinet) { instance().stopWaitingForIdle(static_cast<HSCabinet>(cabinet)); }

  static inline CHSCabLocalMgr* sm_instance = nullptr;

  Entries entries_;
  int32_t users_ = 0;
};

// Another viewer may have written the file meanwhile: without changes of our own, its version stays.
void CHSCabLocalMgr::writeChanges(const LocalName& name, Entry& entry) {
  std::string bytes = bytesOf(entry.cabinet.get());
  if (bytes == entry.asStored) return;
  writeFile(name, entry.cabinet.get());
  entry.asStored = std::move(bytes);
}

HSCabinet CHSCabLocalMgr::acquire(const LocalName& name) {
  Entry& entry = entries_[name];
  if (!entry.cabinet) {
    entry.cabinet = HSCabAcquireLocalTemp(name.first.c_str(), name.second.c_str());
    entry.asStored = bytesOf(entry.cabinet.get());
    HavrView::registerIdle(&idle, entry.cabinet.get(), 0);
    entry.waitsForIdle = true;
  }
  entry.references++;
  return entry.cabinet.get();
}

void CHSCabLocalMgr::release(HSCabinet cabinet) {
  const auto entry = find(cabinet);
  if (entry == entries_.end() || entry->second.references == 0 || --entry->second.references > 0) return;
  // Written at once: whoever comes before the idle time may discard it.
  const bool written = guarded([&] { writeChanges(entry->first, entry->second); });
  if (!entry->second.waitsForIdle) entries_.erase(entry);
  if (!written) raiseHostError(Core::errorCode());
}

void CHSCabLocalMgr::discard(HSCabinet cabinet) {
  const auto entry = find(cabinet);
  if (entry == entries_.end() || entry->second.references == 0 || --entry->second.references > 0) return;
  if (entry->second.waitsForIdle) HavrView::unregisterIdle(&idle, cabinet);
  entries_.erase(entry);
}

void CHSCabLocalMgr::save(HSCabinet cabinet) {
  const auto entry = find(cabinet);
  if (entry != entries_.end()) writeChanges(entry->first, entry->second);
}

void CHSCabLocalMgr::stopWaitingForIdle(HSCabinet cabinet) {
  const auto entry = find(cabinet);
  if (entry == entries_.end() || !std::exchange(entry->second.waitsForIdle, false)) return;
  HavrView::unregisterIdle(&idle, cabinet);
  if (entry->second.references == 0) entries_.erase(entry);
}

void CHSCabLocalMgr::removeUser() {
  if (--users_ > 0) return;
  int32_t error = 0;
  for (auto& [name, entry] : entries_) {
    if (entry.waitsForIdle) HavrView::unregisterIdle(&idle, entry.cabinet.get());
    if (entry.references > 0 && !guarded([&] { writeChanges(name, entry); })) error = Core::errorCode();
  }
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
  HSCabinetOwner cabinet = readFile(pathOf({section, name}, false));
  return cabinet ? std::move(cabinet) : HSCabinetOwner(HSExtra::newCabinet());
}

void HSCabUtilsAcquire() { CHSCabLocalMgr::instance().addUser(); }
void HSCabUtilsRelease() { CHSCabLocalMgr::instance().removeUser(); }
