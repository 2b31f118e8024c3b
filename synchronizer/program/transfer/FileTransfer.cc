/*
 * Carries out one order on a local file or folder beside the event loop, and describes the result
 * with the statuses of HTTP. The order, the outcome and two counters live in a Work object that
 * the transfer shares with its callbacks: the run fills the outcome, then the done callback moves
 * it out, while progress() reads just the counters. A download is copied into a new file. An
 * upload is written beside its target, joined with the feed that is there if need be, and replaces
 * the target only after a complete copy.
 */
#include "synchronizer/program/transfer/FileTransfer.h"

#include <sys/stat.h>

#include <cerrno>
#include <filesystem>

#include "synchronizer/shared/PRException.h"
#include "synchronizer/shared/files/RoomOnDisk.h"
#include "synchronizer/shared/files/SharedFolder.h"

using namespace ResourceStatus;

namespace {

constexpr int kMostLooks = 5;

// Asking for it means setting it, which is safe only before the first thread.
const mode_t kUserMask = [] {
  const mode_t mask = umask(0);
  umask(mask);
  return mask;
}();

int32_t statusOfError(int error) {
  switch (error) {
    case ENOENT:
    case ENOTDIR:
      return kNotFound;
    case EACCES:
    case EPERM:
    case EROFS:
    // Opening a symbolic link with O_NOFOLLOW gives this error, so a link counts as forbidden, not
    // as missing.
    case ELOOP:
    case EISDIR:
      return kForbidden;
    case ENOSPC:
    case EDQUOT:
    case EFBIG:
      return kDiskFull;
    case EHOSTDOWN:
    case EHOSTUNREACH:
    case ENOTCONN:
    case ESTALE:
    case ETIMEDOUT:
      return kNoAnswer;
    default:
      return kFailed;
  }
}

}  // namespace

struct FileTransfer::Work {
  explicit Work(Order order) : order(std::move(order)) {}

  void run(const std::atomic<bool>& abandoned) {
    if (path.empty()) return;
    switch (order.verb) {
      case Order::kGet:
        return get(abandoned);
      case Order::kList:
        return list();
      case Order::kPut:
        outcome.sent = order.contents;
        try {
          outcome.status = put(abandoned);
        } catch (const PRException& failure) {
          logFailure(failure);
          outcome.status = statusOfError(failure.error);
        }
        // A joined feed may have been set before a later step failed, and must not pass for what
        // is now on disk.
        if (!isSuccess(outcome.status)) outcome.contents = nullptr, outcome.feed.reset();
        return;
      case Order::kRemove:
        outcome.status = unlink(path.c_str()) == 0 ? kNoContent : statusOfError(errno);
        return;
    }
  }

  // Others write into the folder: a link or a device that they leave there is not read.
  void get(const std::atomic<bool>& abandoned) {
    const FileDescriptor source = present();
    struct stat file;
    if (!source || fstat(source.get(), &file) != 0) {
      outcome.status = statusOfError(errno);
    } else if (!S_ISREG(file.st_mode)) {
      outcome.status = kForbidden;
    } else if (source.version() == order.validators.etag) {
      // The version of a file serves as its ETag, so an unchanged file is not copied again.
      outcome.status = kNotModified;
    } else {
      size = file.st_size;
      const std::shared_ptr<NewFile> target = newDownloadFile();
      // Taken before the copy, so that a change during it can be noticed by the next get.
      outcome.validators.etag = source.version();
      // A file that is too large is refused before a byte is copied. copy() gets the limit as
      // well, since the file may grow meanwhile.
      outcome.status = size > order.largestBody ? kTooLarge
                       : target                 ? copy(source, *target, order.largestBody, abandoned)
                                                : kDiskFull;
      if (outcome.status == kOK) outcome.takeContents(target, order);
    }
  }

  void list() {
    try {
      std::vector<std::string> names;
      // is_regular_file() follows links, so they have to be ruled out separately.
      for (const auto& entry : std::filesystem::directory_iterator(path))
        if (!entry.is_symlink() && entry.is_regular_file()) names.push_back(entry.path().filename());
      // Handed over only after the whole walk: an error half way leaves no partial list, which
      // would look like deleted files.
      outcome.fileNames = std::move(names);
      outcome.status = kListed;
    } catch (const std::filesystem::filesystem_error& failure) {
      outcome.status = statusOfError(failure.code().value());
    }
  }

  int32_t put(const std::atomic<bool>& abandoned) {
    // Keeps the slash: "/a/b.xml" gives "/a/", and the new file is made in the same folder as its
    // target.
    const std::string folder = path.substr(0, path.rfind('/') + 1);
    if (order.mayMakeFolder) makeFolderLikeParent(folder);
    if (access(folder.c_str(), W_OK) != 0) return errno == ENOENT ? kConflict : statusOfError(errno);
    // Each turn starts from the version that is on disk now. The fifth turn replaces the target
    // even if the version has changed again.
    for (int looks = 1;; looks++) {
      const FileDescriptor old = present();
      const std::string version = old.version();
      struct stat former;
      // When nothing could be opened fstat() fails too, and the upload counts as a new file.
      const bool exists = fstat(old.get(), &former) == 0 && S_ISREG(former.st_mode);
      // What an earlier turn joined came from an older version of the file.
      outcome.contents = nullptr;
      outcome.feed.reset();
      const bool joins = exists && order.mayBeFeed && former.st_size <= kLargestFeed;
      if (joins && readFeedSummary(*order.contents) && outcome.joinContents(order, old) == Outcome::Joined::kFailed)
        return outcome.status;

      NewFile target(folder + ".upload-");
      // An existing file keeps its read and write bits; a new one gets 0644 if the mask is 022.
      fchmod(target.descriptor().get(), exists ? former.st_mode & 0666 : 0666 & ~kUserMask);
      shareWithReaders(folder, target.descriptor());
      const FileDescriptor& source = outcome.contents ? outcome.contents->descriptor() : *order.contents;
      // copy() reads from soFar onwards, so another turn must begin at 0 again.
      soFar = 0;
      if (const int32_t status = copy(source, target, INT64_MAX, abandoned); status != kOK) return status;
      // Somebody may have written a new version meanwhile, which has to be taken in first. On some mounted shares a
      // file looks changed each time, so there is an end to that.
      if (order.mayBeFeed && looks < kMostLooks && present().version() != version) continue;
      if (!target.replace(path)) return statusOfError(errno);
      return exists ? kNoContent : kCreated;
    }
  }

  // O_NONBLOCK keeps the opening of a pipe without a writer from waiting. Callers must still test
  // for a regular file.
  FileDescriptor present() const { return FileDescriptor(path, O_RDONLY | O_NOFOLLOW | O_NONBLOCK); }

  int32_t copy(const FileDescriptor& source, const NewFile& target, int64_t most, const std::atomic<bool>& abandoned) {
    std::string block(256 * 1024, '\0');
    while (const ssize_t count = source.readAt(soFar, block.data(), block.size())) {
      if (count < 0 || !target.descriptor().writeAll({block.data(), std::size_t(count)})) return statusOfError(errno);
      // Tested after writing, so the target can exceed the limit by up to one block.
      if ((soFar += count) > most) return kTooLarge;
      if (order.verb == Order::kGet && !LeavesRoom(target.descriptor())) return kDiskFull;
      if (abandoned) return kFailed;
    }
    return kOK;
  }

  const Order order;
  // Initialised from order, and so must stay declared after it.
  const std::string path = order.url.filePath();
  Outcome outcome;
  // Atomic, because progress() may read them while the run is still writing.
  std::atomic<int64_t> soFar = 0, size = 0;
};

FileTransfer::FileTransfer(EventLoop& loop, Order order, Done done)
    : work_(std::make_shared<Work>(std::move(order))),
      background_(
          loop, [work = work_](const std::atomic<bool>& abandoned) { work->run(abandoned); },
          [work = work_, done] { done(std::move(work->outcome)); }, [done] { done({kFailed}); }) {}

Transfer::Progress FileTransfer::progress() const {
  return work_->order.verb == Order::kGet ? Progress{work_->soFar, work_->size} : Progress{};
}
