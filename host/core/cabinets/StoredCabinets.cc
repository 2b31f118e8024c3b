#include "host/core/cabinets/StoredCabinets.h"

#include <sys/stat.h>
#include <unistd.h>

#include <cstdio>

#include "host/core/Encodings.h"
#include "host/core/Errors.h"
#include "host/core/files/Files.h"
#include "host/core/files/SpecialFolders.h"

namespace viewer {

StoredCabinet::StoredCabinet(std::string path) : path_(std::move(path)), contents_(newCabinet()) { read(); }

StoredCabinet::Stamp StoredCabinet::stampOfFile() const {
  struct stat status;
  if (stat(path_.c_str(), &status) != 0) return {};
  return {int64_t(status.st_ino), status.st_size, status.st_mtim.tv_sec, status.st_mtim.tv_nsec};
}

void StoredCabinet::refresh() {
  if (stampOfFile() != stamp_) read();
}

void StoredCabinet::read() {
  stamp_ = stampOfFile();
  written_.clear();
  OwnedCabinet found;
  if (stamp_ != Stamp()) {
    shielded([this] { written_ = readWholeFile(path_); });
    found = cabinetFromBytes(written_);
    if (!found) found = rescued();
  }
  contents_->clear();
  if (found) contents_->swap(*found);
}

// Puts the damaged file aside, since a person may still find something in it.
OwnedCabinet StoredCabinet::rescued() {
  std::fprintf(stderr, "marqel-viewer: %s is damaged; taking what was there before\n", path_.c_str());
  std::rename(path_.c_str(), (path_ + ".damaged").c_str());
  written_.clear();
  std::string old;
  shielded([&] { old = readWholeFile(path_ + ".old"); });
  return cabinetFromBytes(old);
}

void StoredCabinet::keepOldContents() {
  if (std::exchange(oldContentsKept_, true) || written_.empty()) return;
  const std::string old = path_ + ".old";
  std::remove(old.c_str());
  if (link(path_.c_str(), old.c_str()) != 0) writeWholeFile(old, written_);
}

void StoredCabinet::write(bool waitForDisk) {
  if (contents_->size() == 0) {
    std::remove(path_.c_str());
    written_.clear();
  } else {
    std::string bytes = toBytes(*contents_);
    if (bytes == written_ && !waitForDisk) return;
    if (written_.empty()) makeFolder(path_.substr(0, path_.rfind('/')));
    keepOldContents();
    writeWholeFile(path_, bytes, waitForDisk);
    written_ = std::move(bytes);
  }
  stamp_ = stampOfFile();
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
