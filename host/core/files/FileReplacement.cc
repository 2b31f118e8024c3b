#include "host/core/files/FileReplacement.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/xattr.h>
#include <unistd.h>

#include <cerrno>
#include <cstring>
#include <filesystem>
#include <optional>
#include <random>
#include <utility>

#include "host/core/Errors.h"
#include "host/core/files/FileInPieces.h"
#include "host/core/files/Files.h"
#include "host/core/files/KeptContents.h"
#include "host/core/files/LocalFileSystem.h"

namespace viewer {
namespace {

namespace fs = std::filesystem;

void require(bool succeeded) {
  if (!succeeded) raiseErrno(errno);
}

// While this lives, passing the limit for the size of files is an error of write(), and not the end of the program.
class SizeLimitIsAnError {
 public:
  SizeLimitIsAnError() : before_(signal(SIGXFSZ, SIG_IGN)) {}
  ~SizeLimitIsAnError() { signal(SIGXFSZ, before_); }
  SizeLimitIsAnError(const SizeLimitIsAnError&) = delete;
  SizeLimitIsAnError& operator=(const SizeLimitIsAnError&) = delete;

 private:
  const sighandler_t before_;
};

// Closed at the end of a scope.
class Descriptor {
 public:
  explicit Descriptor(int number) : number_(number) {}
  ~Descriptor() {
    if (number_ >= 0) close(number_);
  }
  Descriptor(const Descriptor&) = delete;
  Descriptor& operator=(const Descriptor&) = delete;
  operator int() const { return number_; }

 private:
  const int number_;
};

void writeTo(int file, std::string_view bytes) {
  const SizeLimitIsAnError limit;
  while (!bytes.empty()) {
    const ssize_t written = write(file, bytes.data(), bytes.size());
    if (written < 0 && errno == EINTR) continue;
    require(written > 0);
    bytes.remove_prefix(size_t(written));
  }
}

// Afterwards both files have the same contents, also on the disk.
void copyContents(int from, int to) {
  std::string piece(1 << 20, '\0');
  off_t place = lseek(to, 0, SEEK_SET);
  require(place == 0);
  for (;;) {
    const ssize_t size = pread(from, piece.data(), piece.size(), place);
    if (size < 0 && errno == EINTR) continue;
    require(size >= 0);
    if (size == 0) break;
    writeTo(to, {piece.data(), size_t(size)});
    place += size;
  }
  require(ftruncate(to, place) == 0 && fsync(to) == 0);
}

// True when the last call has failed because the files of a folder may not be exchanged: it belongs to somebody else,
// only owners may remove there, or a single file is mounted. The file itself may still be open to everybody.
constexpr const char* kClosed = "You may not write in this folder. Choose another one.";
bool isFolderClosed() { return errno == EACCES || errno == EPERM || errno == EROFS || errno == EBUSY; }

// The new file until it takes the place of the old one. Where the file system can, it has no name meanwhile: then
// nothing is left when the program is killed.
class Draft {
 public:
  Draft(const fs::path& folder, mode_t mode) : name_(folder / (".marqel-" + std::to_string(std::random_device()()))) {
    if (access("/proc/self/fd", X_OK) == 0) file_ = open(folder.c_str(), O_TMPFILE | O_RDWR | O_CLOEXEC, mode);
    if (file_ >= 0) return;
    file_ = open(name_.c_str(), O_CREAT | O_EXCL | O_RDWR | O_CLOEXEC, mode);
    if (file_ < 0 && errno == ENOENT) raise(kErrorFileNotFound, "The folder does not exist.");
    hasName_ = file_ >= 0;
    if (!hasName_) require(isFolderClosed());
  }
  ~Draft() {
    if (isOpen()) close(file_);
    if (hasName_) unlink(name_.c_str());
  }
  Draft(const Draft&) = delete;
  Draft& operator=(const Draft&) = delete;

  bool isOpen() const { return file_ >= 0; }  // false where the folder is closed
  int descriptor() const { return file_; }

  // Puts the draft in the place of the file. Answers false where the folder is closed.
  bool becomes(const std::string& path) {
    const std::string self = "/proc/self/fd/" + std::to_string(file_);
    if (!hasName_) hasName_ = linkat(AT_FDCWD, self.c_str(), AT_FDCWD, name_.c_str(), AT_SYMLINK_FOLLOW) == 0;
    if (hasName_) flock(file_, LOCK_EX | LOCK_NB);  // nobody else has it yet
    const bool isDone = hasName_ && rename(name_.c_str(), path.c_str()) == 0;
    require(isDone || isFolderClosed());
    if (isDone) hasName_ = false;
    return isDone;
  }

 private:
  const fs::path name_;
  int file_ = -1;
  bool hasName_ = false;
};

// Copies the extended attributes of a file, among which are access control lists.
void copyAttributes(const std::string& from, int to) {
  constexpr size_t kLongest = 1 << 16;          // of the list and of a value, on Linux
  fremovexattr(to, "system.posix_acl_access");  // what the folder gives to new files
  std::string names(kLongest, '\0'), value(kLongest, '\0');
  const ssize_t end = listxattr(from.c_str(), names.data(), names.size());
  for (const char* name = names.data(); name - names.data() < end; name += std::strlen(name) + 1)
    if (const ssize_t size = getxattr(from.c_str(), name, value.data(), value.size()); size >= 0)
      fsetxattr(to, name, value.data(), size_t(size), 0);
}

void copyOwnerAndMode(const struct stat& old, int to) {
  const bool hasGroup = fchown(to, old.st_uid, old.st_gid) == 0 || fchown(to, uid_t(-1), old.st_gid) == 0;
  mode_t mode = old.st_mode & 07777;
  if (!hasGroup) mode = (mode & 0707) | (mode & S_IRWXO) << 3;  // another group gets no more than everybody
  fchmod(to, mode);                                             // some file systems have no modes
}

void syncFolder(const fs::path& folder) {
  const int descriptor = open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
  if (descriptor < 0) return;
  fsync(descriptor);
  close(descriptor);
}

}  // namespace

class FileInPieces::Work {
 public:
  explicit Work(const std::string& path) : path_(behindLinks(path)), existed_(lstat(path_.c_str(), &old_) == 0) {
    if (existed_ && !S_ISREG(old_.st_mode))
      raise(kErrorFileAccess, "There is something of that name which is no file.");
    if (existed_ && faccessat(AT_FDCWD, path_.c_str(), W_OK, AT_EACCESS) != 0)
      raise(kErrorFileAccess, "The file is write-protected.");
    draft_.emplace(folder(), existed_ ? 0600 : 0666);
    if (draft_->isOpen()) return;
    if (!existed_) raise(kErrorFileAccess, kClosed);
    draft_.emplace(temporaryFolder(), 0600);
    if (!draft_->isOpen()) raise(kErrorFileAccess);
    isElsewhere_ = true;
  }

  // What has been written goes to the disk on the way. All at once, at the end, that would take seconds.
  void write(std::string_view bytes) {
    constexpr off_t kMuch = 8 << 20;
    const int file = draft_->descriptor();
    writeTo(file, bytes);
    size_ += off_t(bytes.size());
    if (size_ - onItsWay_ < kMuch) return;
    // Tells of what went wrong with the bytes before, which the system tells only once.
    const bool isThere = sync_file_range(file, 0, onItsWay_, SYNC_FILE_RANGE_WAIT_BEFORE) == 0;
    require(isThere || (errno != EIO && errno != ENOSPC && errno != EDQUOT));
    sync_file_range(file, std::exchange(onItsWay_, size_), 0, SYNC_FILE_RANGE_WRITE);
  }

  bool finish(bool waitForDisk, const std::function<bool()>& mayReplace) {
    const int file = draft_->descriptor();
    require(close(dup(file)) == 0);  // file systems on a network tell of failures only at a close
    if (existed_ && !isElsewhere_) {
      copyAttributes(path_, file);
      copyOwnerAndMode(old_, file);
    }
    if (waitForDisk) require(fsync(file) == 0);
    if (mayReplace && !mayReplace()) return false;
    if (isElsewhere_ || !draft_->becomes(path_)) {
      if (!existed_) raise(kErrorFileAccess, kClosed);
      writeInPlace();
    } else if (waitForDisk) {
      syncFolder(folder());
    }
    return true;
  }

 private:
  static std::string behindLinks(const std::string& path) {
    if (!fs::is_symlink(fs::symlink_status(path))) return path;
    std::error_code error;
    const fs::path target = fs::canonical(path, error);
    if (error) raise(errorOfErrno(error.value()));
    return target;
  }
  fs::path folder() const { return fs::absolute(path_).parent_path(); }

  void writeInPlace() const {
    const Descriptor file(open(path_.c_str(), O_RDWR | O_CLOEXEC));
    require(file >= 0);
    const KeptContents old(fs::path(path_).filename(), [&](const std::string& path) {
      copyContents(file, Descriptor(open(path.c_str(), O_CREAT | O_RDWR | O_CLOEXEC, 0600)));
    });
    if (!shielded([&] { copyContents(draft_->descriptor(), file); })) {
      const int32_t error = lastErrorCode();
      const std::string reason = textOfError(error);
      const Descriptor kept(open(old.path().c_str(), O_RDONLY | O_CLOEXEC));
      if (!shielded([&] { copyContents(kept, file); }))
        raise(error, (reason + " The file is damaged now. What was in it lies in " + old.path()).c_str());
      const timespec times[] = {{0, UTIME_OMIT}, old_.st_mtim};
      futimens(file, times);  // it is as it was: nobody has changed it
      old.forget();
      raise(error, reason.c_str());
    }
    old.forget();
  }

  const std::string path_;
  struct stat old_;
  const bool existed_;
  std::optional<Draft> draft_;
  off_t size_ = 0, onItsWay_ = 0;
  bool isElsewhere_ = false;  // since the folder is closed
};

FileInPieces::FileInPieces(const std::string& path) : work_(std::make_unique<Work>(path)) {}
FileInPieces::~FileInPieces() = default;
void FileInPieces::write(std::string_view bytes) { work_->write(bytes); }
bool FileInPieces::finish(bool waitForDisk, const std::function<bool()>& mayReplace) {
  return work_->finish(waitForDisk, mayReplace);
}

void replaceFile(const std::string& path, std::string_view bytes, bool waitForDisk) {
  FileInPieces file(path);
  file.write(bytes);
  file.finish(waitForDisk);
}

void waitUntilOnDisk(const std::string& path) {
  const int descriptor = open(path.c_str(), O_RDONLY | O_CLOEXEC);
  if (descriptor < 0) return;
  fsync(descriptor);
  close(descriptor);
  syncFolder(fs::path(path).parent_path());
}

std::optional<FileVersion> versionOfFile(const std::string& path) {
  struct stat file;
  if (stat(path.c_str(), &file) != 0) return std::nullopt;
  return FileVersion{file.st_dev, file.st_ino, file.st_size, file.st_mtim.tv_sec, file.st_mtim.tv_nsec};
}

}  // namespace viewer
