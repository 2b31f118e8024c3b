// Cabinets that last over runs: preferences, and whatever plug-ins want to keep.
//
// Each lies in a file of its own, which is replaced as a whole: a crash leaves the old contents or
// the new. The contents from before this run stay beside it, for the case that the power fails
// before the disk has the new ones. Several viewers may run at once; what another has written is
// read before a change.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "host/core/cabinets/Cabinets.h"

namespace viewer {

class StoredCabinet {
 public:
  explicit StoredCabinet(std::string path);

  HSCabinetRec& contents() { return *contents_; }
  // Reads the file again if somebody else has written it; call this before a change.
  void refresh();
  // Writes the contents unless the file has them already; an empty cabinet has no file. Makes the
  // folder when it is missing. Raises when the disk refuses.
  void write(bool waitForDisk = false);

 private:
  struct Stamp {  // tells one state of the file from another
    int64_t inode = 0, size = 0, seconds = 0, nanoseconds = 0;
    friend bool operator==(const Stamp&, const Stamp&) = default;
  };
  Stamp stampOfFile() const;
  void read();
  OwnedCabinet rescued();
  void keepOldContents();

  std::string path_;
  OwnedCabinet contents_;
  std::string written_;  // the bytes that the file holds
  Stamp stamp_;
  bool oldContentsKept_ = false;
};

// The file-name form of a section or key: letters and digits stay, "_" and the code stand for others.
std::string escapedName(std::string_view name);

}  // namespace viewer
