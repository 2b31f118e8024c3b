/*
 * Serves files, paths and folders on disk through a table of function pointers, which
 * makeLocalFileSystem fills and gLocalFileSystem holds. An open file travels as its descriptor
 * plus one inside a pointer, and a path as a heap record whose text normalPath builds without
 * resolving links. Failed system calls come back as host error codes by way of errorOfErrno, so
 * errno has to be read before another call changes it. One temporary folder for the whole process,
 * made at first need and kept under a lock, takes the scratch files, and its path decides which
 * new files are closed to others.
 */
#include "host/core/files/LocalFileSystem.h"

#include <dirent.h>
#include <fcntl.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <sys/statvfs.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <memory>
#include <random>
#include <vector>

#include "host/api/UnixPrivate.h"
#include "host/core/Clock.h"
#include "host/core/Encodings.h"
#include "host/core/Errors.h"
#include "host/core/Heap.h"
#include "host/core/HostStart.h"
#include "host/core/Texts.h"
#include "host/core/files/Files.h"

namespace viewer {
namespace {

// --- Temporary files ---

std::string randomName() {
  static std::random_device device;
  // Four 32-bit numbers in eight hex digits each make 32 characters; with the closing null that
  // fits in 40.
  char name[40];
  std::snprintf(name, sizeof name, "%08x%08x%08x%08x", device(), device(), device(), device());
  return name;
}

// Made at the first use, open to nobody else, and again when something has tidied it away. It goes when the process
// ends, with all that is in it by then. One that was killed leaves its folder, without the lock, to whoever comes next.
struct TemporaryFolder {
  static constexpr std::string_view kName = "marqel-files-";
  std::string path;  // empty until the first use

  static TemporaryFolder& instance() {
    // Never deleted, so that the cleanup, which runs while the process is ending, still finds the
    // path.
    static TemporaryFolder& folder = *new TemporaryFolder;
    return folder;
  }

  const std::string& made() {
    if (!path.empty() && !isThere()) path.clear();
    const char* const wanted = std::getenv("TMPDIR");
    // A usable TMPDIR is tried first, then /tmp, so that a failure in the first place leaves a
    // second. A path that is still there ends the loop before anything is touched; if both places
    // fail, the answer is an empty text.
    for (std::string place : {std::string(wanted && *wanted == '/' ? wanted : "/tmp"), std::string("/tmp")}) {
      if (!path.empty()) break;
      removeAbandoned(place);
      // mkdtemp fills in the six X in place, as in "/tmp/marqel-files-Ab3dE9", and makes the
      // folder with mode 0700.
      place.append("/").append(kName).append("XXXXXX");
      if (!mkdtemp(place.data()) || lock(place) < 0) continue;  // held until the process ends
      path = normalPath(place);
      UnixPrivate::registerCleanup(&remove, nullptr);
    }
    return path;
  }

  // Tidied away, it comes again under the name that others remember, unless another user has taken it.
  bool isThere() const {
    // Making the folder is itself the test: success means that it was gone. The new one then needs
    // a lock of its own, since the old descriptor still holds the folder that was removed.
    if (mkdir(path.c_str(), 0700) == 0) return lock(path) >= 0;
    struct stat status;
    return lstat(path.c_str(), &status) == 0 && status.st_uid == geteuid();
  }

  // Answers a descriptor that keeps the lock; less than 0 for a folder that is in use, or somebody else's.
  static int lock(const std::string& folder) {
    // O_NOFOLLOW refuses a link in the folder's place, and O_CLOEXEC keeps programs started from
    // here from holding the lock on after this process has ended.
    const int descriptor = ::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_NOFOLLOW | O_CLOEXEC);
    struct stat status;
    // The link count is read once the lock is held: another process may have removed the folder
    // between the opening and the locking, and a lock on a removed folder keeps nothing.
    const bool isOurs = descriptor >= 0 && flock(descriptor, LOCK_EX | LOCK_NB) == 0 &&
                        fstat(descriptor, &status) == 0 && status.st_uid == geteuid() && status.st_nlink > 0;
    if (descriptor >= 0 && !isOurs) ::close(descriptor);
    return isOurs ? descriptor : -1;
  }

  static void removeAbandoned(const std::string& place) {
    std::error_code ignored;
    for (const auto& entry : std::filesystem::directory_iterator(place, ignored)) {
      if (!entry.path().filename().string().starts_with(kName)) continue;
      // A folder in use keeps its lock, so this fails and the folder is left alone. The descriptor
      // stays open until the removal is over, so that two viewers do not clear the same folder at
      // once.
      const int descriptor = lock(entry.path());
      if (descriptor < 0) continue;
      std::filesystem::remove_all(entry.path(), ignored);
      ::close(descriptor);
    }
  }

  // Runs also in a signal handler, which may do little but call the system: so another program walks the folder.
  static void remove(void*) {
    const char* const folder = instance().path.c_str();
    // An empty folder goes without a second process; rmdir refuses one that still holds something,
    // and then rm does the work.
    if (rmdir(folder) == 0) return;
    // _Fork runs no fork handlers, so it may be called in a signal handler. If the exec fails, the
    // child has to leave by _exit, or it would run the parent's exit work as well.
    const pid_t remover = _Fork();
    if (remover == 0) {
      execl("/bin/rm", "rm", "-rf", "--", folder, nullptr);
      _exit(1);
    }
    // Waits until rm has finished; a signal that interrupts the wait only starts it again.
    while (remover > 0 && waitpid(remover, nullptr, 0) < 0 && errno == EINTR) {
    }
  }

  bool holds(const std::string& file) const {
    // The slash after the prefix matters: "/tmp/marqel-files-abcd/x" begins with
    // "/tmp/marqel-files-abc" but is not inside it. The folder itself does not count as held.
    return !path.empty() && file.size() > path.size() && file.starts_with(path) && file[path.size()] == '/';
  }
};

// --- Open files ---

int descriptorOf(HSClientFile file) { return int(reinterpret_cast<intptr_t>(file)) - 1; }
// One is added so that descriptor 0 does not look like a null handle: 0 travels as 1, and a null
// handle turns back into -1, which the system calls refuse.
HSClientFile fileOf(int descriptor) { return reinterpret_cast<HSClientFile>(intptr_t(descriptor) + 1); }

// The system call stands in the argument, so errno is read before anything else can set it.
int32_t outcome(int result) { return result == 0 ? 0 : errorOfErrno(errno); }

// Leaves *file null unless a regular file was opened. The writing modes open for reading too, and
// kFileCreate accepts a file that exists, since O_EXCL is not among the flags.
int32_t openLocal(HSPath path, int16_t mode, HSClientFile* file) {
  *file = nullptr;
  if (!path) return kErrorFileNotFound;
  const bool writes = mode & (kFileWrite | kFileCreate);
  int flags = O_CLOEXEC | O_NONBLOCK | (writes ? O_RDWR : O_RDONLY);  // a pipe would wait for its writer
  if (mode & kFileCreate) flags |= O_CREAT;
  // A new file in the temporary folder is for the user alone; elsewhere the umask cuts 0666 down
  // as usual, so 022 gives 0644.
  const int descriptor = ::open(path->text.c_str(), flags, TemporaryFolder::instance().holds(path->text) ? 0600 : 0666);
  if (descriptor < 0) return errorOfErrno(errno);
  struct stat status;
  // Folders, pipes and devices are turned away after the opening, so that the check and the later
  // reads concern the same object even if the name changes hands in between.
  if (fstat(descriptor, &status) != 0 || !S_ISREG(status.st_mode)) {
    ::close(descriptor);
    return kErrorFileAccess;
  }
  // Cut only now, when it is known to be a regular file.
  if ((mode & kFileCut) && ftruncate(descriptor, 0) != 0) {
    const int32_t error = errorOfErrno(errno);
    ::close(descriptor);
    return error;
  }
  *file = fileOf(descriptor);
  return 0;
}

int32_t closeLocal(HSClientFile file) { return outcome(::close(descriptorOf(file))); }

// A position beyond the end is accepted and lengthens the file only when something is written
// there; a negative one fails.
int32_t setPosition(HSClientFile file, int64_t position) {
  return lseek(descriptorOf(file), position, SEEK_SET) < 0 ? errorOfErrno(errno) : 0;
}

int32_t getPosition(HSClientFile file, int64_t* position) {
  *position = lseek(descriptorOf(file), 0, SEEK_CUR);
  return *position < 0 ? errorOfErrno(errno) : 0;
}

int32_t setEnd(HSClientFile file, int64_t length) { return outcome(ftruncate(descriptorOf(file), length)); }

int32_t getEnd(HSClientFile file, int64_t* length) {
  struct stat status;
  if (fstat(descriptorOf(file), &status) != 0) return errorOfErrno(errno);
  *length = status.st_size;
  return 0;
}

// Moves bytes until all are done, the end is reached or something fails; answers whole items.
template <class Move>
int32_t moveItems(int32_t itemSize, int32_t count, int32_t* error, Move move) {
  *error = 0;
  if (itemSize <= 0 || count <= 0) return 0;
  // Multiplied as size_t, since 65536 items of 65536 bytes would not fit in 32 bits.
  const size_t wanted = size_t(itemSize) * size_t(count);
  size_t done = 0;
  while (done < wanted) {
    const ssize_t moved = move(done, wanted - done);
    if (moved < 0 && errno == EINTR) continue;
    if (moved < 0) {
      *error = errorOfErrno(errno);
      // Answers -1 only when not one byte was moved. After a partial success the whole items are
      // counted and *error tells why it stopped; at the end of the file *error stays 0.
      if (done == 0) return -1;
    }
    if (moved <= 0) break;
    done += size_t(moved);
  }
  // With 3 items of 4 bytes wanted and 10 bytes left in the file, the answer is 2.
  return int32_t(done / size_t(itemSize));
}

int32_t readLocal(void* buffer, int32_t itemSize, int32_t count, HSClientFile file, int32_t* error) {
  return moveItems(itemSize, count, error, [&](size_t done, size_t rest) {
    return ::read(descriptorOf(file), static_cast<char*>(buffer) + done, rest);
  });
}

int32_t writeLocal(const void* buffer, int32_t itemSize, int32_t count, HSClientFile file, int32_t* error) {
  return moveItems(itemSize, count, error, [&](size_t done, size_t rest) {
    return ::write(descriptorOf(file), static_cast<const char*>(buffer) + done, rest);
  });
}

HSClientFile reopenLocal(HSClientFile file, int16_t mode, int32_t* error) {
  // Opening the descriptor's entry in /proc reaches the same file under another mode, even when it
  // has been renamed or deleted meanwhile. The new descriptor has a position of its own, which
  // starts at 0.
  HSPathRec path{"/proc/self/fd/" + std::to_string(descriptorOf(file))};
  HSClientFile again = nullptr;
  *error = openLocal(&path, mode, &again);
  // The old handle is closed only after success; on failure it stays usable and the answer is
  // null.
  if (again) closeLocal(file);
  return again;
}

// --- Paths ---

HSPath newPath(std::string text) { return text.empty() ? nullptr : new HSPathRec{std::move(text)}; }

// "/a/b" gives "/a", "/a" gives "/", and "/" gives an empty text. newPath turns that into null, so
// a walk upwards through getParent ends at the root.
std::string parentOf(const std::string& path) {
  const size_t slash = path.rfind('/');
  if (path.size() <= 1 || slash == path.npos) return "";
  return slash == 0 ? "/" : path.substr(0, slash);
}

std::string nameOf(const std::string& path) { return path.substr(path.rfind('/') + 1); }

bool isFolder(const std::string& path) {
  struct stat status;
  return stat(path.c_str(), &status) == 0 && S_ISDIR(status.st_mode);
}

bool isRegularFile(const std::string& path) {
  struct stat status;
  return stat(path.c_str(), &status) == 0 && S_ISREG(status.st_mode);
}

// A file stands for the folder it is in.
std::string baseFolder(HSPath base) {
  // An empty text makes normalPath start from the current folder. A base that does not exist is
  // taken for a folder, since only a regular file gives way to its parent.
  if (!base) return "";
  return isRegularFile(base->text) ? parentOf(base->text) : base->text;
}

HSPath pathFromText(std::string_view text, HSPath base) {
  return text.empty() ? nullptr : newPath(normalPath(text, baseFolder(base)));
}

HSPath childOf(HSPath folder, std::string_view name) {
  // Takes exactly one name, so that the result lies directly in the folder: "a/b" and ".." give
  // null.
  if (!folder || name.empty() || name == "." || name == ".." || name.find('/') != name.npos) return nullptr;
  return newPath(normalPath(name, folder->text));
}

std::string utf16Text(const void* units) { return toUTF8(std::u16string(static_cast<const char16_t*>(units))); }

HSPath createPath(HSAtom kind, const void* source, const void* extra) {
  // The atoms are looked up at the first call and kept, so that later calls only compare them.
  static const HSAtom platformPath = atom("Cstring"), text = atom("DIPath"), hostText = atom("DIPathWithHSText"),
                      child = atom("FolderPathName"), childText = atom("FolderPathNameWithHSText"),
                      unicode = atom("WinUnicodePath");
  if (!source) return nullptr;
  const HSText sourceText = static_cast<HSText>(const_cast<void*>(source));
  const HSPath sourcePath = static_cast<HSPath>(const_cast<void*>(source));
  const HSPath base = static_cast<HSPath>(const_cast<void*>(extra));
  if (kind == platformPath) return pathFromText(static_cast<const char*>(source), nullptr);
  if (kind == text) return pathFromText(static_cast<const char*>(source), base);
  if (kind == hostText) return pathFromText(utf8Of(sourceText), base);
  if (kind == unicode) return pathFromText(utf16Text(source), nullptr);
  // The kinds above read extra as a base that may be null, or not at all. Those below need it: it
  // is the name of the child, and source is the folder.
  if (!extra) return nullptr;
  if (kind == child) return childOf(sourcePath, static_cast<const char*>(extra));
  if (kind == childText) return childOf(sourcePath, utf8Of(static_cast<HSText>(const_cast<void*>(extra))));
  return nullptr;
}

HSPath copyLocal(HSPath path) { return path ? new HSPathRec(*path) : nullptr; }
void disposeLocal(HSPath path) { delete path; }

char* textFromPath(HSPath path, HSPath base) {
  if (!path) return nullptr;
  std::string folder = baseFolder(base);
  if (folder.empty()) return heapCopy(path->text);
  // With the slash, a base of "/a/b" shortens "/a/b/c.txt" to "c.txt" but leaves "/a/bc" whole.
  // The root already ends in one. A path outside the folder stays absolute.
  if (folder.back() != '/') folder += '/';
  return heapCopy(path->text.starts_with(folder) ? std::string_view(path->text).substr(folder.size()) : path->text);
}

int32_t getName(HSPath path, char* buffer, int32_t size) {
  if (!path || !buffer || size <= 0) return kErrorBadParameter;
  // A name that is too long is cut to size - 1 bytes and still ends in a null.
  std::snprintf(buffer, size_t(size), "%s", nameOf(path->text).c_str());
  return 0;
}

// The characters that other programs on the desktop leave as they are in file URLs.
char* urlFromPath(HSPath path) {
  if (!path) return nullptr;
  constexpr std::string_view plain = "-._~!$&'()*+,;=:@/";
  constexpr char digits[] = "0123456789ABCDEF";
  std::string url = "file://";
  for (char byte : path->text) {
    // Other bytes are escaped one by one, so a space becomes "%20" and a letter of two UTF-8 bytes
    // such as C3 A9 becomes "%C3%A9". The cast to uint8_t keeps the index from going negative
    // where char is signed.
    const bool isPlain = (byte >= '0' && byte <= '9') || (byte >= 'A' && byte <= 'Z') || (byte >= 'a' && byte <= 'z') ||
                         (byte && plain.find(byte) != plain.npos);
    if (isPlain)
      url += byte;
    else
      (((url += '%') += digits[uint8_t(byte) >> 4]) += digits[byte & 15]);
  }
  return heapCopy(url);
}

bool isSameFile(HSClientFile file, HSPath a, HSPath b) {
  // Two null paths count as the same, and equal texts do so even when no such file exists.
  // Otherwise device and inode decide, so two names linked to one file are the same.
  if (!a || !b) return a == b;
  if (a->text == b->text) return true;
  struct stat first, second;
  return stat(a->text.c_str(), &first) == 0 && stat(b->text.c_str(), &second) == 0 && first.st_dev == second.st_dev &&
         first.st_ino == second.st_ino;
}

int32_t acquirePlatformPath(HSPath path, HSAtom kind, HSPlatformPath* platformPath) {
  static const HSAtom bytes = atom("Cstring");
  *platformPath = nullptr;
  // No kind at all means the plain bytes too. The record made below belongs to the caller until
  // releasePlatformPath deletes it.
  if (!path || (kind != bytes && kind != kNoAtom)) return kErrorBadParameter;
  *platformPath = new HSPlatformPathRec{path->text};
  return 0;
}

HSPath temporaryPath(HSPath sibling) {
  // Beside the sibling, so that a later rename over it need not cross into another folder; the
  // leading dot hides it from usual listings. Without a sibling it lies in the temporary folder,
  // and is null when there is none.
  if (sibling) return newPath(normalPath("." + randomName(), parentOf(sibling->text)));
  const std::string path = temporaryPlatformPath();
  return newPath(path);
}

// --- Folders and what is in them ---

int32_t getProperties(HSPath path, HSItemProperties* properties) {
  // The caller has filled in the size; it is saved before the rest is reset and then put back.
  const uint32_t size = properties->size;
  *properties = HSItemProperties{};
  properties->size = size;
  if (!path) return kErrorBadParameter;
  struct statx status;
  // Links are followed. A missing item is no error: the answer is 0 and exists stays false.
  if (statx(AT_FDCWD, path->text.c_str(), 0, STATX_BASIC_STATS | STATX_BTIME, &status) != 0)
    return errno == ENOENT || errno == ENOTDIR ? 0 : errorOfErrno(errno);
  properties->exists = true;
  properties->kind = S_ISDIR(status.stx_mode) ? kItemFolder : kItemFile;
  // Not every file system records when a file was made, so the mask has to be asked. The dates
  // carry milliseconds: 250000000 ns become 250.
  properties->creationDateKnown = status.stx_mask & STATX_BTIME;
  if (properties->creationDateKnown)
    properties->creationDate = localTime(status.stx_btime.tv_sec, int(status.stx_btime.tv_nsec / 1000000));
  properties->modificationDateKnown = true;
  properties->modificationDate = localTime(status.stx_mtime.tv_sec, int(status.stx_mtime.tv_nsec / 1000000));
  properties->length = int64_t(status.stx_size);
  return 0;
}

// The state behind an iterator: the names as they were when the walk began, and the index of the
// one to give next. destroyFolderIterator deletes it.
struct FolderWalk {
  std::string folder;
  std::vector<std::string> names;
  size_t next = 0;
};

bool nextItem(HSFolderIterator iterator, HSItemProperties* properties, HSPath* item) {
  auto& walk = *reinterpret_cast<FolderWalk*>(iterator);
  *item = nullptr;
  // At the end the item stays null and the properties are left untouched.
  if (walk.next == walk.names.size()) return false;
  *item = newPath(normalPath(walk.names[walk.next++], walk.folder));
  if (properties) getProperties(*item, properties);
  return true;
}

HSFolderIterator firstItem(HSPath folder, HSItemProperties* properties, HSPath* item) {
  *item = nullptr;
  if (!folder) return nullptr;
  const std::unique_ptr<DIR, int (*)(DIR*)> directory(opendir(folder->text.c_str()), &closedir);
  if (!directory) return nullptr;
  auto walk = std::make_unique<FolderWalk>();
  walk->folder = folder->text;
  // All names are read before the first is given, so files made or removed during the walk do not
  // disturb it. Sorting makes the order the same from run to run, by bytes and not by language.
  while (const dirent* entry = readdir(directory.get()))
    if (const std::string_view name = entry->d_name; name != "." && name != "..") walk->names.emplace_back(name);
  std::sort(walk->names.begin(), walk->names.end());
  const auto iterator = reinterpret_cast<HSFolderIterator>(walk.release());
  // In an empty folder this leaves the item null, but the iterator is still answered and has to be
  // destroyed. A null iterator means that the folder could not be opened.
  nextItem(iterator, properties, item);
  return iterator;
}

int32_t createFolder(HSPath path) {
  if (!path) return kErrorBadParameter;
  if (mkdir(path->text.c_str(), 0777) == 0) return 0;
  // Saved because the stat in isFolder may overwrite errno. A folder that is already there counts
  // as success, a file of that name does not.
  const int error = errno;
  return error == EEXIST && isFolder(path->text) ? 0 : errorOfErrno(error);
}

int64_t freeSpace(HSPath path) {
  struct statvfs status;
  if (!path || statvfs(path->text.c_str(), &status) != 0) return 0;
  // f_bavail counts what ordinary users may still fill, in units of f_frsize: 1000 blocks of 4096
  // bytes give 4096000. A failure answers 0, just like a full disk.
  return int64_t(status.f_bavail) * int64_t(status.f_frsize);
}

HSFileSystemRec makeLocalFileSystem() {
  HSFileSystemRec record;
  record.open = &openLocal;
  record.close = &closeLocal;
  record.flush = [](HSClientFile) { return 0; };  // nothing is held back
  record.hardFlush = [](HSClientFile file) { return outcome(fsync(descriptorOf(file))); };
  record.setPos = &setPosition;
  record.getPos = &getPosition;
  record.setEof = &setEnd;
  record.getEof = &getEnd;
  record.read = &readLocal;
  record.write = &writeLocal;
  record.reopen = &reopenLocal;
  record.getFileFlags = [](HSClientFile) { return uint32_t(0); };
  record.getStatus = [](HSClientFile) { return uint32_t(0); };
  // unlink takes files and links; an empty folder goes through removeFolder.
  record.remove = [](HSPath path) { return path ? outcome(unlink(path->text.c_str())) : kErrorBadParameter; };
  // Works on the paths alone and leaves the open file aside, since a descriptor stays with its
  // file under the new name. An existing file at the target is replaced.
  record.rename = [](HSClientFile*, HSPath from, HSPath to) {
    return from && to ? outcome(std::rename(from->text.c_str(), to->text.c_str())) : kErrorBadParameter;
  };
  record.isSameFile = &isSameFile;
  record.getName = &getName;
  record.getTempPathName = &temporaryPath;
  record.copyPathName = &copyLocal;
  record.disposePathName = &disposeLocal;
  record.diPathFromPath = &textFromPath;
  record.pathFromDIPath = [](const char* text, HSPath base) { return text ? pathFromText(text, base) : nullptr; };
  record.urlFromPath = &urlFromPath;
  record.createPathName = &createPath;
  record.getParent = [](HSPath path) { return path ? newPath(parentOf(path->text)) : nullptr; };
  record.acquireFileSysPath = [](HSPath path, HSFileSystem other) { return newLocalPath(platformPath(other, path)); };
  record.acquirePlatformPath = &acquirePlatformPath;
  record.releasePlatformPath = [](HSPlatformPath path) { delete path; };
  record.getItemProps = &getProperties;
  record.firstFolderItem = &firstItem;
  record.nextFolderItem = &nextItem;
  record.destroyFolderIterator = [](HSFolderIterator iterator) { delete reinterpret_cast<FolderWalk*>(iterator); };
  record.createFolder = &createFolder;
  record.removeFolder = [](HSPath path) { return path ? outcome(rmdir(path->text.c_str())) : kErrorBadParameter; };
  record.getStorageFreeSpace = &freeSpace;
  return record;
}

}  // namespace

std::optional<FileVersion> versionOfOpenFile(HSFile file) {
  struct stat status;
  // The file system is compared first, because only a local file's client handle can be read as a
  // descriptor.
  if (!file || fileSystemOf(file) != localFileSystem() || fstat(descriptorOf(clientFileOf(file)), &status) != 0)
    return std::nullopt;
  return FileVersion{status.st_dev, status.st_ino, status.st_size, status.st_mtim.tv_sec, status.st_mtim.tv_nsec};
}

HSFileSystemRec gLocalFileSystem = makeLocalFileSystem();

void raiseErrno(int error) { raise(errorOfErrno(error), error == EISDIR ? "This is a folder." : ""); }

// Folds the many system errors into the few that the host knows. A path that leads through a file
// (ENOTDIR) counts as not found, and whatever is not listed, such as EIO or EINVAL, as an input
// error.
int32_t errorOfErrno(int error) {
  switch (error) {
    case 0:
      return 0;
    case ENOENT:
    case ENOTDIR:
      return kErrorFileNotFound;
    case EACCES:
    case EPERM:
    case EROFS:
    case EISDIR:
    case ELOOP:
      return kErrorFileAccess;
    case EEXIST:
    case ENOTEMPTY:
      return kErrorFileExists;
    case ENOSPC:
    case EDQUOT:
    case EFBIG:
      return kErrorFileFull;
    case ENOMEM:
      return kErrorNoMemory;
    default:
      return kErrorFileInput;
  }
}

// Works on the text alone, so ".." drops the name before it even if that is a link. "../x//y/."
// over "/a/b" is joined to "/a/b/../x//y/." and comes out as "/a/x/y". An absolute text ignores
// the base.
std::string normalPath(std::string_view text, std::string_view base) {
  std::string full;
  if (!text.starts_with('/')) {
    if (base.empty()) {
      // getcwd allocates the buffer itself when given null, so it is released with free.
      const std::unique_ptr<char, void (*)(void*)> current(getcwd(nullptr, 0), &std::free);
      full = current ? current.get() : "/";
    } else {
      full = base;
    }
    full += '/';
  }
  full += text;

  std::string path;
  for (size_t start = 0; start < full.size();) {
    const size_t end = std::min(full.find('/', start), full.size());
    const std::string_view name = std::string_view(full).substr(start, end - start);
    start = end + 1;
    if (name.empty() || name == ".") continue;
    // The path built so far is empty or begins with a slash, so rfind finds one; above the root
    // ".." changes nothing.
    if (name == "..")
      path.resize(path.empty() ? 0 : path.rfind('/'));
    else
      (path += '/') += name;
  }
  return path.empty() ? "/" : path;
}

const std::string& temporaryFolder() { return TemporaryFolder::instance().made(); }
bool isInTemporaryFolder(const std::string& path) { return TemporaryFolder::instance().holds(path); }

void removeFolderOfTemporaryFile(const std::string& file) {
  const std::string folder = parentOf(file);
  // rmdir spares a folder that still has other files in it, and holds is false for the temporary
  // folder itself, so a file lying directly there does not take it along.
  if (TemporaryFolder::instance().holds(folder)) rmdir(folder.c_str());
}

std::string temporaryPlatformPath(std::string_view extension) {
  const std::string& folder = temporaryFolder();
  if (folder.empty()) return "";
  // Only a name is made here, no file. "txt" and ".txt" both end the path in ".txt".
  std::string path = folder + "/" + randomName();
  if (!extension.empty() && extension[0] != '.') path += '.';
  return path.append(extension);
}

}  // namespace viewer
