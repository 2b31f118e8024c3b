// Cabinets that last over runs: preferences, and whatever plug-ins want to keep.
//
//   stored.contents().put("run", 2);
//   stored.write();
//
// Each lies in a file of its own. Several viewers and jobs of a person may have it at once: what is written is not the
// whole cabinet, but what was changed here since it was last read or written; it goes into what the file holds now. Who
// changed nothing writes nothing. Write after each change, since a viewer may end at any time.
//
// The file is replaced as a whole: a crash leaves the old contents or the new. The contents from before this run stay
// beside it, for the case that the power fails before the disk has the new ones.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "host/core/cabinets/Cabinets.h"
#include "host/core/files/FileReplacement.h"

namespace viewer {

class StoredCabinet {
 public:
  explicit StoredCabinet(std::string path);

  HSCabinetRec& contents() { return *contents_; }
  // Takes in what others have written, if anything. What was changed here and not written yet stays.
  void refresh();
  // Makes the folder when it is missing. Raises when the cabinet cannot be written.
  void write(bool waitForDisk = false);

  // Answers the cabinets that others have removed since this was last asked. They live on, since somebody may still use
  // them.
  OwnedCabinet takeRemoved();

 private:
  void read();
  OwnedCabinet contentsBefore() const;
  void writeChanges();
  void keepOldContents();

  std::string path_;
  OwnedCabinet contents_, removed_;
  OwnedCabinet known_;  // what the file held when it was last read or written
  std::optional<FileVersion> version_;
  bool isDamaged_ = false, oldContentsKept_ = false, isOnDisk_ = true;
};

void provideStoredCabinets();

// Makes a file name of a section or key: letters and digits stay, "_" and a code stand for others.
std::string escapedName(std::string_view name);

}  // namespace viewer
