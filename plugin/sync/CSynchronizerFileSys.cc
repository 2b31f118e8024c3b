/*
 * Lets the host read and write a resource's contents through its ordinary file calls. Opening
 * makes a CSyncFile, which the host holds as its handle: a reader works on the stored contents, a
 * writer on a new file of its own. Only close brings a writer's bytes to the resource, through
 * commit, and then gives the resource manager the new state and requests the resource. The file
 * system has to be initialized before ResourcePath is called.
 */
#include "plugin/sync/CSynchronizerFileSys.h"

#include <exception>

#include "plugin/core/CLazyAtom.h"
#include "plugin/net/filesys/CHSFileSys.h"
#include "plugin/sync/CResourceManager.h"
#include "synchronizer/shared/db/ResourceLock.h"
#include "synchronizer/shared/files/NewFile.h"

namespace {

constexpr int32_t kFailed = -1;

// All of it may throw PRException.
class CSyncFile {
 public:
  // The lock covers just the opening and copying; the descriptors stay usable after it. Create
  // wins over write, so kFileWrite | kFileCreate starts from an empty file, while kFileWrite alone
  // starts from a copy of the stored contents unless kFileCut is set.
  CSyncFile(ResourceID id, int16_t mode)
      : id(id),
        state(mode & kFileCreate  ? kCreate
              : mode & kFileWrite ? kUpdate
                                  : kRequest) {
    const ResourceLock lock(id);
    stored_ = FileDescriptor(lock.path(), O_RDONLY);
    if (state == kRequest) return;
    if (lock.path().empty()) throw PRException("no such resource");
    new_.emplace();
    if (state == kUpdate && !(mode & kFileCut) && stored_) {
      const std::optional<std::string> bytes = stored_.readAll();
      if (!bytes || !new_->descriptor().writeAll(*bytes)) throw PRException("cannot copy the contents");
    }
  }

  int64_t size() const { return file().size(); }
  ssize_t read(char* buffer, std::size_t count) {
    const ssize_t got = file() ? file().readAt(position, buffer, count) : 0;
    position += std::max<ssize_t>(got, 0);
    return got;
  }
  bool write(std::string_view bytes) {
    // writeAll goes on from the descriptor's own offset, whereas position is kept here, so the
    // offset is set first. After a failure position stays where it was.
    if (!changed(new_ && lseek(file().get(), position, SEEK_SET) >= 0 && file().writeAll(bytes))) return false;
    position += int64_t(bytes.size());
    return true;
  }
  bool setSize(int64_t size) { return changed(new_ && ftruncate(file().get(), size) == 0); }

  // The state changes in the transaction of the new contents: no download can come between them, and an upload
  // follows also when this viewer dies the next moment.
  void commit() {
    // Unwinding closes files too. The count is compared with the one at opening, so a file that is
    // opened and closed by a destructor during an exception, 1 against 1, still commits.
    if (std::uncaught_exceptions() > exceptions_) throw PRException("an error has ended the writing");
    // The bytes must be on the disk before the new file takes the place of the old one.
    if (!isWhole_ || fsync(file().get()) != 0) throw PRException("a write has failed");
    ResourceLock lock(id);
    if (lock.path().empty()) throw PRException("no such resource");
    CResourceManager* const manager = CResourceManager::sm_instance;
    CResource* const resource = manager ? manager->findInDependencyCache(id, false) : nullptr;
    const std::string known = resource ? resource->getStoredVersion() : "";
    const bool isFeed = resource && resource->getType() == CResource::kRSS;
    // For a feed, the version on disk must be the one this viewer knows; otherwise writing would
    // lose what has been stored since.
    if (isFeed && FileDescriptor(lock.path(), O_RDONLY).version() != known) throw PRException("it has newer contents");
    lock.setWritten(state, size(), known);
    new_->replace(lock.path(), [&] { lock.release(); });
    if (resource) resource->setStoredVersion(file().version());
  }

  const ResourceID id;
  const ResourceState state;  // kRequest for a reader
  int64_t position = 0;

 private:
  const FileDescriptor& file() const { return new_ ? new_->descriptor() : stored_; }
  bool changed(bool succeeded) {
    isWhole_ &= succeeded;
    return succeeded;
  }

  FileDescriptor stored_;
  std::optional<NewFile> new_;
  // Once false, it stays false: a later write that succeeds cannot mend an earlier one, and commit
  // refuses the file.
  bool isWhole_ = true;
  const int exceptions_ = std::uncaught_exceptions();
};

class CSynchronizerFileSysImpl : public CHSFileSysImpl {
 public:
  HSAtom getFileSysName() override { return CSynchronizerFileSys_K; }
  // The id itself is the path, cast to a pointer: resource 42 is the pointer value 42. So copying
  // returns the same value, and comparing is a plain ==.
  HSPath createPathName(HSAtom kind, const void* source, const void*) override {
    return kind == ResourceID_K ? static_cast<HSPath>(const_cast<void*>(source)) : nullptr;
  }
  HSPath copyPathName(HSPath path) override { return path; }
  bool isSameFile(HSClientFile, HSPath a, HSPath b) override { return a == b; }
  int32_t acquirePlatformPath(HSPath, HSAtom, HSPlatformPath* platformPath) override {
    *platformPath = nullptr;
    return 0;
  }

  int32_t open(HSPath path, int16_t mode, HSClientFile* file) override {
    const auto id = ResourceID(reinterpret_cast<intptr_t>(path));
    if (id == kNoResource) return kFailed;
    try {
      *file = new CSyncFile(id, mode);
      return 0;
    } catch (const PRException&) {
      return kFailed;
    }
  }

  int32_t close(HSClientFile handle) override {
    // Takes the handle back, so that it is deleted on every way out, also when commit fails.
    const std::unique_ptr<CSyncFile> file(static_cast<CSyncFile*>(handle));
    if (!file || file->state == kRequest) return file ? 0 : kFailed;
    try {
      file->commit();
    } catch (const PRException&) {
      return kErrorFileOutput;
    }
    if (CResourceManager* const manager = CResourceManager::sm_instance) {
      manager->setState(file->id, file->state);
      manager->requestResource(file->id, false);
    }
    return 0;
  }

  // Both count bytes, not items.
  int32_t read(void* buffer, int32_t itemSize, int32_t count, HSClientFile file, int32_t* error) override {
    const ssize_t got = of(file).read(static_cast<char*>(buffer), bytesOf(itemSize, count));
    *error = got < 0 ? kErrorFileInput : 0;
    return int32_t(std::max<ssize_t>(got, 0));
  }
  int32_t write(const void* buffer, int32_t itemSize, int32_t count, HSClientFile file, int32_t* error) override {
    const std::string_view bytes(static_cast<const char*>(buffer), bytesOf(itemSize, count));
    *error = of(file).write(bytes) ? 0 : kErrorFileOutput;
    return *error ? 0 : int32_t(bytes.size());
  }

  // Stores nothing: what was written reaches the resource at close.
  int32_t flush(HSClientFile file) override { return file ? 0 : kFailed; }
  int32_t setPos(HSClientFile file, int64_t position) override {
    if (position < 0) return kErrorFilePosition;
    of(file).position = position;
    return 0;
  }
  int32_t getPos(HSClientFile file, int64_t* position) override {
    *position = of(file).position;
    return 0;
  }
  int32_t setEof(HSClientFile file, int64_t length) override { return of(file).setSize(length) ? 0 : kErrorFileOutput; }
  int32_t getEof(HSClientFile file, int64_t* length) override {
    *length = of(file).size();
    return 0;
  }

 private:
  static CSyncFile& of(HSClientFile file) { return *static_cast<CSyncFile*>(file); }
  static std::size_t bytesOf(int32_t itemSize, int32_t count) {
    // 64 bits hold the product of any two 32-bit numbers: 65536 items of 65536 bytes make
    // 4294967296, cut to 2147483647, which still fits the int32_t that read and write return. A
    // negative product becomes 0.
    return std::size_t(std::clamp<int64_t>(int64_t(itemSize) * count, 0, INT32_MAX));
  }
};

CHSFileSys<CSynchronizerFileSysImpl>* gFileSys = nullptr;

}  // namespace

void InitializeSynchronizerFileSys() {
  if (!gFileSys) gFileSys = new CHSFileSys<CSynchronizerFileSysImpl>;
}

void TerminateSynchronizerFileSys() { delete std::exchange(gFileSys, nullptr); }

CHSPathName ResourcePath(ResourceID id) {
  if (!gFileSys) raiseHostError(kErrorNoFileSystem);
  const HSFileSystem fileSystem = gFileSys->getHSFileSys();
  return CHSPathName::adopt(
      HavrSupport::createPath(fileSystem, ResourceID_K, reinterpret_cast<void*>(intptr_t(id)), nullptr), fileSystem);
}
