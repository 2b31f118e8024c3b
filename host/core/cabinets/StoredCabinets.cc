#include "host/core/cabinets/StoredCabinets.h"

#include <unistd.h>

#include <cstdio>

#include "host/core/Encodings.h"
#include "host/core/Errors.h"
#include "host/core/cabinets/CabinetChanges.h"
#include "host/core/files/FileInPieces.h"
#include "host/core/files/FileLock.h"
#include "host/core/files/Files.h"
#include "host/core/files/SpecialFolders.h"

namespace viewer {
namespace {

// Keeps the file under another name as well. It also stays where it is until a new one takes its place, so that others
// always find one.
void keepUnder(const std::string& name, const std::string& path) {
  std::remove(name.c_str());
  if (link(path.c_str(), name.c_str()) != 0) shielded([&] { writeWholeFile(name, readWholeFile(path)); });
}

}  // namespace

StoredCabinet::StoredCabinet(std::string path)
    : path_(std::move(path)), contents_(newCabinet()), removed_(newCabinet()), known_(newCabinet()) {
  shielded([this] { read(); });
}

void StoredCabinet::refresh() {
  if (versionOfFile(path_) != version_) shielded([this] { read(); });
}

OwnedCabinet StoredCabinet::takeRemoved() { return std::exchange(removed_, newCabinet()); }

// A file that is gone, or damaged, does not say what somebody has changed: all that is known here stays, and is written
// with the next change.
void StoredCabinet::read() {
  const std::optional<FileVersion> version = versionOfFile(path_);  // whoever writes meanwhile is noticed the next time
  const std::string bytes = version ? readWholeFile(path_) : "";
  version_ = version;
  OwnedCabinet found = cabinetFromBytes(bytes);
  isDamaged_ = version && !found;
  if (found) takeChanges(*contents_, *known_, *found, removed_.get());
  if (isDamaged_ && contents_->size() == 0) contents_->swap(*contentsBefore());
  if (found || isDamaged_) known_ = found ? std::move(found) : newCabinet();
}

OwnedCabinet StoredCabinet::contentsBefore() const {
  std::fprintf(stderr, "marqel-viewer: %s is damaged; taking what was there before\n", path_.c_str());
  std::string old;
  shielded([&] { old = readWholeFile(path_ + ".old"); });
  OwnedCabinet found = cabinetFromBytes(old);
  return found ? std::move(found) : newCabinet();
}

void StoredCabinet::keepOldContents() {
  if (isDamaged_) keepUnder(path_ + ".damaged", path_);  // a person may still find something in it
  if (!std::exchange(oldContentsKept_, true) && version_ && !isDamaged_) keepUnder(path_ + ".old", path_);
}

void StoredCabinet::write(bool waitForDisk) {
  if (!hasSameEntries(*contents_, *known_)) writeChanges();
  if (!waitForDisk || std::exchange(isOnDisk_, true)) return;
  waitUntilOnDisk(path_);  // others need not wait for that
}

void StoredCabinet::writeChanges() {
  const std::string folder = path_.substr(0, path_.rfind('/'));
  if (!versionOfFile(folder)) makeFolder(folder);
  const FileLock lock(folder + "/.lock", FileLock::kMakeMissing);
  for (bool isWritten = false; !isWritten;) {
    read();
    if (hasSameEntries(*contents_, *known_)) return;  // another has made the same change
    keepOldContents();
    FileInPieces file(path_);
    const std::string bytes = toBytes(*contents_);
    file.write(bytes);
    // Only somebody who has lost patience with the lock can have come between.
    isWritten = file.finish(false, [this] { return versionOfFile(path_) == version_; });
    if (!isWritten) continue;
    known_ = cabinetFromBytes(bytes);
    version_ = versionOfFile(path_);
    isDamaged_ = isOnDisk_ = false;
  }
}

std::string escapedName(std::string_view name) {
  if (name.empty()) return "_sSs_";
  std::string escaped;
  for (char16_t unit : fromUTF8(name)) {
    const bool isPlain = (unit >= '0' && unit <= '9') || (unit >= 'A' && unit <= 'Z') || (unit >= 'a' && unit <= 'z');
    char code[8];
    std::snprintf(code, sizeof code, isPlain ? "%c" : "_%04x", unit);
    escaped += code;
  }
  return escaped;
}

}  // namespace viewer
