/*
 * Takes the bytes of a save and brings them to the target path. A save calls begin, write,
 * baseFile, reserve and finish in this order, then giveTo if the document is to go on with the new
 * file. Where platformPath gives a path, bytes go to local_ at once; otherwise they gather in
 * bytes_ and leave only in finish, which first asks whether the target may be replaced.
 */
#include "host/pdf/saving/Destination.h"

#include <algorithm>

#include "host/api/HavrSupport.h"
#include "host/core/Errors.h"
#include "host/core/files/FileLock.h"
#include "host/core/files/Files.h"
#include "host/net/documents/RemoteFiles.h"

namespace viewer {

Destination::Destination(Document& document, const PDSaveParameters& parameters, SaveProgress& progress)
    : path_(parameters.newPath ? copyPath(parameters.fileSystem, parameters.newPath) : pathOf(document.file()),
            parameters.newPath ? parameters.fileSystem : fileSystemOf(document.file())),
      progress_(progress),
      versionBefore_(versionNow()) {}

std::optional<FileVersion> Destination::versionNow() const {
  if (path_.fileSystem() && path_.fileSystem() != localFileSystem()) return std::nullopt;
  return versionOfFile(platformPath(path_.fileSystem(), path_.get()));
}

void Destination::begin(size_t expectedSize) {
  percentBefore_ = progress_.percent();
  // At least 1, because write divides by it.
  expectedSize_ = std::max<size_t>(1, expectedSize);
  bytes_ = std::make_shared<std::string>();
  size_ = 0;
  local_.reset();
  if (const std::string path = platformPath(path_.fileSystem(), path_.get()); !path.empty()) local_.emplace(path);
}

void Destination::write(std::string_view bytes) {
  constexpr size_t kPiece = 4 << 20;
  // Ten MiB go as 4, 4 and 2: remove_prefix must not take more than is left.
  for (; !bytes.empty(); bytes.remove_prefix(std::min(kPiece, bytes.size()))) {
    const std::string_view piece = bytes.substr(0, kPiece);
    size_ += piece.size();
    if (local_)
      local_->write(piece);
    else
      *bytes_ += piece;
    // With 40 percent before, 50 of 200 expected bytes give 40 + 50 * 60 / 200 = 55. The minimum
    // keeps a file that outgrows the estimate at 100.
    progress_.reaches(percentBefore_ +
                      int(std::min(size_, expectedSize_) * size_t(100 - percentBefore_) / expectedSize_));
  }
}

BaseFile Destination::baseFile(int firstFreeNumber, BaseFile::Numbers numbers) const {
  return {local_ ? nullptr : bytes_, size_, firstFreeNumber, std::move(numbers)};
}

void Destination::reserve() {
  if (isRemote(path_.fileSystem())) remote_.emplace(path_.get(), [this] { progress_.goesOn(); });
}

void Destination::finish(Document& document) {
  const auto mayReplace = [&] {
    if (isFileOf(document)) return !document.fileWasChanged();
    if (remote_) return remote_->isAsFound();
    // A file that has appeared since the save began counts as changed, since its version differs
    // from an empty versionBefore_.
    const std::optional<FileVersion> version = versionNow();
    return !version || version == versionBefore_;
  };
  if (local_) {
    std::optional<FileLock> lock;
    // The lock lives in the enclosing block, so it outlasts the question and is held until
    // local_->finish returns.
    const auto mayReplaceLocked = [&] {
      lock.emplace(platformPath(path_.fileSystem(), path_.get()));
      return mayReplace();
    };
    if (!local_->finish(true, mayReplaceLocked)) raise(kErrorFileChanged);
    return;
  }
  if (!mayReplace() || (remote_ && remote_->waitsForVersion() && !mayReplace())) raise(kErrorFileChanged);
  if (remote_)
    remote_->write(bytes_, isFileOf(document) ? document.fileAsItLies() : nullptr);
  else
    writeWholeFile(path_.fileSystem(), path_.get(), *bytes_);
}

std::string Destination::contents() const { return readWholeFile(path_.fileSystem(), path_.get()); }

bool Destination::isFileOf(Document& document) const {
  if (!document.file()) return false;
  const OwnedPath own(document.file());
  return own.fileSystem() == path_.fileSystem() && HavrSupport::isSamePath(own.fileSystem(), own.get(), path_.get());
}

void Destination::giveTo(Document& document) {
  // The document's base file must be the new one by now, since liesIn below ties it to this
  // handle.
  HSFile file = remote_ ? remote_->takeFile() : nullptr;
  if (const int32_t error = file ? 0 : openFile(path_.fileSystem(), path_.get(), kFileRead, &file)) raise(error);
  document.setFile(file, version());
  document.baseFile().liesIn(file);
}

}  // namespace viewer
