// The place where a save puts the file: on this machine, on a server, or through a file system of a plug-in.
#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "host/core/files/FileInPieces.h"
#include "host/core/files/OwnedPath.h"
#include "host/net/documents/RemoteSave.h"
#include "host/pdf/documents/Documents.h"
#include "host/pdf/saving/SaveProgress.h"

namespace viewer {

class Destination {
 public:
  Destination(Document& document, const PDSaveParameters& parameters, SaveProgress& progress);

  // Forgets what was written so far. The size only tells how far the save is.
  void begin(size_t expectedSize);
  void write(std::string_view bytes);
  // Answers what was written, as a file to add changes to.
  BaseFile baseFile(int firstFreeNumber, BaseFile::Numbers numbers) const;
  // Locks a file on a server from now on, until this object goes.
  void reserve();
  // Raises when the document has this file and another program has written it, or when anybody has written there since
  // the save began. Of two programs that save at the same time the second finds what the first has written: nobody
  // comes between the question and the new file.
  void finish(Document& document);

  std::string contents() const;
  std::optional<FileVersion> version() const { return remote_ ? remote_->version() : versionNow(); }
  bool isFileOf(Document& document) const;
  // Makes what was written the document's file.
  void giveTo(Document& document);

 private:
  std::optional<FileVersion> versionNow() const;  // only on this machine's disk

  OwnedPath path_;
  SaveProgress& progress_;
  const std::optional<FileVersion> versionBefore_;  // a long save lets others write there meanwhile
  int percentBefore_ = 0;
  std::optional<FileInPieces> local_;
  std::optional<RemoteSave> remote_;
  std::shared_ptr<std::string> bytes_;  // for all others
  size_t size_ = 0, expectedSize_ = 0;
};

}  // namespace viewer
