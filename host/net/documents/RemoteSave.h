// One save to a server. It holds the lock on a file that is there, if the server has locks.
//
// Some servers write what they get in the place of the old file. If that breaks off, the old file goes back; it lies on
// this computer until the server has a whole one.
#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "host/core/files/FileReplacement.h"
#include "host/core/files/OwnedPath.h"

namespace viewer {

struct RequestOutcome;

class RemoteSave {
 public:
  // The function is called a few times a second while this waits, and may raise to end that. All failures are raised.
  RemoteSave(HSPath path, std::function<void()> goesOn);
  ~RemoteSave();
  RemoteSave(const RemoteSave&) = delete;
  RemoteSave& operator=(const RemoteSave&) = delete;

  // True while nobody else has written there since this began.
  bool isAsFound() const;
  // Without a lock the server replaces only the version that was compared last. Within a second it cannot tell that
  // from the next one: then this lets the second pass and answers true, and the file has to be compared anew.
  bool waitsForVersion() const;

  // The old contents are fetched when they are not given: then they are somebody else's. If this raises, they are there
  // again, or the error tells where they lie.
  void write(const std::shared_ptr<const std::string>& bytes, HSFile old);
  // Answers the version of what was written.
  const std::optional<FileVersion>& version() const { return version_; }
  // Answers what was written, open for reading. It is not fetched again.
  HSFile takeFile() { return std::exchange(file_, nullptr); }

 private:
  struct Upload;
  friend bool isLeftByOwnSave(HSPath path, const FileVersion& version);
  static Upload& uploadTo(HSPath path);

  void waitASecond() const;
  bool hasOnlyTheBeginOf(std::string_view sent);
  bool hasDoneNothing(const RequestOutcome& refusal) const;
  std::optional<FileVersion> versionAtRest() const;
  bool hasArrived(Upload& upload, const std::string& reason);
  bool putBack(const std::optional<std::string>& old);

  const HSPath path_;
  const std::function<void()> goesOn_;
  std::optional<FileVersion> version_;  // nothing when there is no file
  HSFile file_ = nullptr;
  bool isLocked_ = false, hasPutBack_ = false;
};

// True when the file is what a save of this viewer has left there that has failed, and took nobody else's place: nobody
// else has changed it.
bool isLeftByOwnSave(HSPath path, const FileVersion& version);

}  // namespace viewer
