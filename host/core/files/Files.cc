/*
 * Sends operations on files, paths and folders to the procedures of the file system concerned, the
 * local one or one that a plug-in registered, and offers them to plug-ins through the host's
 * function table. recordOf turns a handle into its record; ask then calls a procedure of it, or
 * answers a fallback where there is none. Two lists hold the shared state: the registered systems
 * and the open files. A file or file system is looked up there before its record is used, so a
 * closed file or a withdrawn system gives an error answer or a raise. A file outlives its system's
 * withdrawal and still needs closeFile.
 */
#include "host/core/files/Files.h"

#include <algorithm>
#include <memory>
#include <string>
#include <vector>

#include "host/api/HavrSupport.h"
#include "host/core/Errors.h"
#include "host/core/Heap.h"
#include "host/core/HostStart.h"
#include "host/core/Texts.h"
#include "host/core/files/FileReplacement.h"
#include "host/core/files/LocalFileSystem.h"

struct HSFileRec {
  HSFileSystem fileSystem;  // null once its plug-in has withdrawn it
  // The file system's own handle, handed back to the procedures of its record and never looked
  // into here.
  HSClientFile client;
  HSPath path;  // our own copy; null for file systems that cannot copy paths
  // Bits kept by the host alone: setFileMode changes them, and no file system is told.
  uint32_t mode = 0;
};

// A walk over a folder with the file system that knows how to go on.
struct HSFolderIteratorRec {
  // The record that openFolder resolved, so it is never null, even for a walk over a local folder.
  HSFileSystem fileSystem;
  HSFolderIterator inner;
};

namespace viewer {
namespace {

// Positive, so that it differs both from 0, no error, and from the negative codes that readFile
// passes on.
constexpr int32_t kUntouched = 1;  // in an error word that a file system may leave alone

// The vector is never destroyed, so destructors that run while the process ends can still look up
// a file system. It holds the plug-ins' own records, not copies: a record must stay in place until
// it is unregistered.
std::vector<HSFileSystem>& registered() {
  static auto& systems = *new std::vector<HSFileSystem>;
  return systems;
}
// The files that openFile made and release has not yet deleted. Never destroyed either, for the
// same reason.
std::vector<HSFile>& openFiles() {
  static auto& files = *new std::vector<HSFile>;
  return files;
}

// Compares addresses only, so it may be asked about a record whose plug-in is already gone.
bool isKnown(HSFileSystem fileSystem) {
  return !fileSystem || fileSystem == &gLocalFileSystem ||
         std::ranges::find(registered(), fileSystem) != registered().end();
}

// Null means the local file system. Raises for an unknown one, so code that must not raise asks
// isKnown first.
HSFileSystemRec& recordOf(HSFileSystem fileSystem) {
  if (!isKnown(fileSystem)) raise(kErrorNoFileSystem);
  return fileSystem ? *fileSystem : gLocalFileSystem;
}

// Calls a procedure of the record, or answers the fallback where the file system has none.
template <class Result, class... Parameters, class... Arguments>
Result ask(Result (*procedure)(Parameters...), std::type_identity_t<Result> fallback, Arguments... arguments) {
  // The fallback takes no part in deducing Result, which comes from the procedure alone; that is
  // why callers can write a plain nullptr or -1 for any result type.
  return procedure ? procedure(arguments...) : fallback;
}

// Answers the file system of a file; null when the file was closed (a stream over it may live on) or the system went.
HSFileSystemRec* recordOf(HSFile file) {
  // The search comes first because a closed file is freed memory: its fileSystem may be read only
  // once the list has shown that the file is still open.
  return std::ranges::find(openFiles(), file) == openFiles().end() ? nullptr : file->fileSystem;
}

// Frees the host's side only; closeFile has the file system close its side before. With the system
// withdrawn, nobody is left who could dispose of the path, so it is passed over.
void release(HSFileRec* file) {
  std::erase(openFiles(), file);
  if (file->fileSystem && file->path) releasePath(file->fileSystem, file->path);
  delete file;
}

int32_t removeFile(HSFileSystem fileSystem, HSPath path) { return ask(recordOf(fileSystem).remove, -1, path); }

int32_t flushFile(HSFile file) {
  const HSFileSystemRec* record = recordOf(file);
  return record ? ask(record->flush, 0, file->client) : -1;
}

// Changes just the bits in mask and answers the old mode. With mode 0101, value 0010 and mask 0011
// in binary, 0100 is kept, 0010 is added, the new mode is 0110 and the answer 0101.
uint32_t setFileMode(HSFile file, uint32_t value, uint32_t mask) {
  if (!recordOf(file)) return 0;
  return std::exchange(file->mode, (file->mode & ~mask) | (value & mask));
}

uint32_t fileStatus(HSFile file) {
  const HSFileSystemRec* record = recordOf(file);
  return record ? ask(record->getStatus, 0, file->client) : 0;
}

// --- Paths ---

HSPath createPath(HSFileSystem fileSystem, HSAtom kind, const void* source, const void* extra) {
  return ask(recordOf(fileSystem).createPathName, nullptr, kind, source, extra);
}

HSPath parentPath(HSFileSystem fileSystem, HSPath path) { return ask(recordOf(fileSystem).getParent, nullptr, path); }

char* devicePathText(HSFileSystem fileSystem, HSPath path, HSPath base) {
  return ask(recordOf(fileSystem).diPathFromPath, nullptr, path, base);
}

int32_t devicePathHostText(HSFileSystem fileSystem, HSPath path, HSPath base, HSText text) {
  // The text is a heap block that is ours to free, on every way out.
  const std::unique_ptr<char, void (*)(void*)> found(devicePathText(fileSystem, path, base), &freeBlock);
  if (!found) return kErrorFileNotFound;
  setText(text, found.get());
  return 0;
}

int32_t fileNameText(HSFileSystem fileSystem, HSPath path, HSText text) {
  const std::string name = fileName(fileSystem, path);
  if (name.empty()) return kErrorFileNotFound;
  setText(text, name);
  return 0;
}

// Answers the name for a label: the path on this machine, else the address, else the bare name.
std::string displayPath(HSFileSystem fileSystem, HSPath path) {
  std::string text = platformPath(fileSystem, path);
  if (text.empty()) text = pathURL(fileSystem, path);
  return text.empty() ? fileName(fileSystem, path) : text;
}

int32_t displayPathText(HSFileSystem fileSystem, HSPath path, HSText text) {
  const std::string shown = displayPath(fileSystem, path);
  if (shown.empty()) return kErrorFileNotFound;
  setText(text, shown);
  return 0;
}

char* heapTextOrNull(const std::string& text) { return text.empty() ? nullptr : heapCopy(text); }

int32_t itemProperties(HSFileSystem fileSystem, HSPath path, HSItemProperties* properties) {
  return ask(recordOf(fileSystem).getItemProps, -1, path, properties);
}

int32_t acquirePlatformPath(HSFileSystem fileSystem, HSPath path, HSAtom kind, HSPlatformPath* platformPath) {
  *platformPath = nullptr;
  // recordOf has turned a null file system into the local record, so one comparison serves both
  // spellings.
  if (&recordOf(fileSystem) != &gLocalFileSystem) return kErrorBadParameter;  // there is no platform path to it
  return gLocalFileSystem.acquirePlatformPath(path, kind, platformPath);
}

HSPath temporaryPathFor(const char* extension, HSFileSystem* fileSystem) {
  if (fileSystem) *fileSystem = &gLocalFileSystem;
  return newLocalPath(temporaryPlatformPath(extension ? extension : ""));
}

// --- Folders ---

int32_t createFolder(HSFileSystem fileSystem, HSPath path, bool recursive) {
  HSFileSystemRec& record = recordOf(fileSystem);
  const int32_t error = ask(record.createFolder, -1, path);
  if (error != kErrorFileNotFound || !recursive) return error;
  const HSPath parent = ask(record.getParent, nullptr, path);
  if (!parent) return error;
  const int32_t parentError = createFolder(fileSystem, parent, true);
  // Released before the error is looked at, so that a failure further up leaks no path.
  releasePath(fileSystem, parent);
  return parentError ? parentError : ask(record.createFolder, -1, path);
}

HSFolderIterator openFolder(HSFileSystem fileSystem, HSPath folder, HSItemProperties* properties, HSPath* item) {
  HSFileSystemRec& record = recordOf(fileSystem);
  *item = nullptr;
  const HSFolderIterator inner = ask(record.firstFolderItem, nullptr, folder, properties, item);
  if (!inner) raise(kErrorFileNotFound, "This folder cannot be read.");
  // Keeps the resolved record, because later steps get only the iterator and must reach the system
  // that made inner.
  return new HSFolderIteratorRec{&record, inner};
}

bool nextFolderItem(HSFolderIterator iterator, HSItemProperties* properties, HSPath* item) {
  *item = nullptr;
  // False at the end, for a null iterator and where the system cannot walk. A system withdrawn
  // during the walk raises instead.
  return iterator && ask(recordOf(iterator->fileSystem).nextFolderItem, false, iterator->inner, properties, item);
}

void closeFolder(HSFolderIterator iterator) {
  if (!iterator) return;
  const std::unique_ptr<HSFolderIteratorRec> dying(iterator);
  // Uses isKnown and not recordOf, so closing does not raise after a withdrawal. The inner
  // iterator is then left alone, as the code that could destroy it is gone, while our own record
  // is still freed.
  if (isKnown(iterator->fileSystem) && iterator->fileSystem->destroyFolderIterator)
    iterator->fileSystem->destroyFolderIterator(iterator->inner);
}

// --- File systems of plug-ins ---

void registerFileSystem(HSExtension, HSFileSystem record) {
  // The size tells whether the plug-in was built with the same record layout; with another,
  // procedures would be read from the wrong places.
  if (!record || record->size != sizeof(HSFileSystemRec)) raise(kErrorBadParameter, "not a file-system record");
  // Registering the same record again changes nothing, so a single unregister is enough.
  if (std::ranges::find(registered(), record) == registered().end()) registered().push_back(record);
}

void unregisterFileSystem(HSExtension, HSFileSystem record) {
  std::erase(registered(), record);
  // The files stay in the list with no system. recordOf then answers null for them, so reads and
  // writes give -1 and nothing calls into the plug-in, and closeFile can still free them.
  for (HSFile file : openFiles())
    if (file->fileSystem == record) file->fileSystem = nullptr;
}

HSAtom fileSystemName(HSFileSystem fileSystem) { return ask(recordOf(fileSystem).getFileSysName, kNoAtom); }

HSFileSystem fileSystemOfName(HSAtom name) {
  // Searches only what was registered. The test for kNoAtom matters because fileSystemName answers
  // just that for a system without a name, which would otherwise match.
  for (HSFileSystem fileSystem : registered())
    if (name != kNoAtom && fileSystemName(fileSystem) == name) return fileSystem;
  static const HSAtom needed = atom("CHTTP");
  // This one name raises where others get null, so a caller that asks for it does not go on
  // without it.
  if (name == needed) raise(kErrorNoFileSystem);
  return nullptr;
}

void providePaths(HostTable& table) {
  table.provide<HavrSupport::devicePathText, &devicePathText>();
  table.provide<HavrSupport::copyPath, &copyPath>();
  table.provide<HavrSupport::releasePath, &releasePath>();
  table.provide<HavrSupport::createPath, &createPath>();
  table.provide<HavrSupport::parentPath, &parentPath>();
  table.provide<HavrSupport::temporaryPath, [](HSFileSystem fileSystem, HSPath sibling) {
    return ask(recordOf(fileSystem).getTempPathName, nullptr, sibling);
  }>();
  table.provide<HavrSupport::pathURL, [](HSFileSystem fileSystem, HSPath path) {
    return ask(recordOf(fileSystem).urlFromPath, nullptr, path);
  }>();
  table.provide<HavrSupport::acquirePlatformPath, &acquirePlatformPath>();
  table.provide<HavrSupport::releasePlatformPath, [](HSPlatformPath path) { delete path; }>();
  table.provide<HavrSupport::platformPathText,
                [](HSPlatformPath path) { return path ? path->text.c_str() : nullptr; }>();
  table.provide<HavrSupport::fileNameText, &fileNameText>();
  table.provide<HavrSupport::displayPathText, &displayPathText>();
  table.provide<HavrSupport::devicePathHostText, &devicePathHostText>();
  table.provide<HavrSupport::isSamePath, &isSamePath>();
  table.provide<HavrSupport::temporaryPathFor, &temporaryPathFor>();
}

void provideOpenFiles(HostTable& table) {
  table.provide<HavrSupport::openFile, &openFile>();
  table.provide<HavrSupport::removeFile, &removeFile>();
  table.provide<HavrSupport::closeFile, &closeFile>();
  table.provide<HavrSupport::setFilePosition, &setFilePosition>();
  table.provide<HavrSupport::filePosition, &filePosition>();
  table.provide<HavrSupport::setFileEnd, &setFileEnd>();
  table.provide<HavrSupport::fileEnd, &fileEnd>();
  // The table's procedures take the buffer first and the file last, ours the file first; the
  // lambdas here and for writing swap them.
  table.provide<HavrSupport::readFile,
                [](void* buffer, int32_t count, HSFile file) { return readFile(file, buffer, count); }>();
  table.provide<HavrSupport::writeFile,
                [](const void* buffer, int32_t count, HSFile file) { return writeFile(file, buffer, count); }>();
  table.provide<HavrSupport::flushFile, &flushFile>();
  table.provide<HavrSupport::filePath, &pathOf>();
  table.provide<HavrSupport::fileFileSystem, &fileSystemOf>();
  table.provide<HavrSupport::setFileMode, &setFileMode>();
  // Plug-ins get a heap block of their own, or null where there is no URL, since the std::string
  // ends with the call.
  table.provide<HavrSupport::fileURL, [](HSFile file) { return heapTextOrNull(fileURL(file)); }>();
  table.provide<HavrSupport::fileStatus, &fileStatus>();
  table
      .provide<HavrSupport::replaceContents, [](HSFileSystem fileSystem, HSPath path, const void* bytes, int64_t size) {
        writeWholeFile(fileSystem, path, {static_cast<const char*>(bytes), size_t(size)});
      }>();
}

void provideFileSystems(HostTable& table) {
  table.provide<HavrSupport::defaultFileSystem, &localFileSystem>();
  // Null is a valid answer here and below: recordOf takes it for the local file system.
  table.provide<HavrSupport::temporaryFileSystem, []() -> HSFileSystem { return nullptr; }>();
  table.provide<HavrSupport::platformFileSystem, []() -> HSFileSystem { return nullptr; }>();
  table.provide<HavrSupport::registerFileSystem, &registerFileSystem>();
  table.provide<HavrSupport::unregisterFileSystem, &unregisterFileSystem>();
  table.provide<HavrSupport::fileSystemOfName, &fileSystemOfName>();
  table.provide<HavrSupport::fileSystemName, &fileSystemName>();
  table.provide<HavrSupport::itemProperties, &itemProperties>();
  table.provide<HavrSupport::createFolder, &createFolder>();
  table.provide<HavrSupport::removeFolder, [](HSFileSystem fileSystem, HSPath path) {
    return ask(recordOf(fileSystem).removeFolder, -1, path);
  }>();
  table.provide<HavrSupport::openFolder, &openFolder>();
  table.provide<HavrSupport::nextFolderItem, &nextFolderItem>();
  table.provide<HavrSupport::closeFolder, &closeFolder>();
}

}  // namespace

HSFileSystem localFileSystem() { return &gLocalFileSystem; }

HSPath newLocalPath(std::string_view text) { return text.empty() ? nullptr : new HSPathRec{normalPath(text)}; }

std::string platformPath(HSFileSystem fileSystem, HSPath path) {
  // Only the local system's paths are known to be an HSPathRec with text, so the system is checked
  // before path is read.
  return path && &recordOf(fileSystem) == &gLocalFileSystem ? path->text : std::string();
}

HSPath copyPath(HSFileSystem fileSystem, HSPath path) {
  return path ? ask(recordOf(fileSystem).copyPathName, nullptr, path) : nullptr;
}

void releasePath(HSFileSystem fileSystem, HSPath path) {
  // A path of a withdrawn system is left as it is, since only that system knew how to dispose of
  // it.
  if (!path || !isKnown(fileSystem)) return;  // destructors call this: no raise
  const HSFileSystemRec& record = recordOf(fileSystem);
  if (record.disposePathName) record.disposePathName(path);
}

bool isSamePath(HSFileSystem fileSystem, HSPath a, HSPath b) {
  // Without a procedure to compare them, two paths are the same only if they are the same pointer.
  return ask(recordOf(fileSystem).isSameFile, a == b, nullptr, a, b);
}

std::string pathURL(HSFileSystem fileSystem, HSPath path) {
  const std::unique_ptr<char, void (*)(void*)> url(ask(recordOf(fileSystem).urlFromPath, nullptr, path), &freeBlock);
  return url ? url.get() : "";
}

std::string fileURL(HSFile file) {
  return recordOf(file) && file->path ? pathURL(file->fileSystem, file->path) : std::string();
}

std::string fileName(HSFileSystem fileSystem, HSPath path) {
  char name[1024] = "";
  // Any answer but 0 counts as no name, whatever was put into the buffer.
  if (ask(recordOf(fileSystem).getName, -1, path, name, int32_t(sizeof name)) != 0) return "";
  return name;
}

int32_t openFile(HSFileSystem fileSystem, HSPath path, int16_t mode, HSFile* file) {
  *file = nullptr;
  HSFileSystemRec& record = recordOf(fileSystem);
  HSClientFile client = nullptr;
  const int32_t error = ask(record.open, -1, path, mode, &client);
  if (error != 0) return error;
  *file = openFiles().emplace_back(new HSFileRec{&record, client, copyPath(&record, path)});
  return 0;
}

int32_t closeFile(HSFile file) {
  // Closing null is no error; closing a file twice answers -1 and touches nothing.
  if (std::ranges::find(openFiles(), file) == openFiles().end()) return file ? -1 : 0;
  // Runs after close has used the client, since recordOf finds only listed files. It runs whatever
  // close answers, so the handle is gone even after an error.
  const std::unique_ptr<HSFileRec, void (*)(HSFileRec*)> dying(file, &release);
  const HSFileSystemRec* record = recordOf(file);
  return record ? ask(record->close, 0, file->client) : -1;
}

int32_t readFile(HSFile file, void* buffer, int32_t count) {
  const HSFileSystemRec* record = recordOf(file);
  if (!record || !record->read) return -1;
  int32_t error = kUntouched;
  const int32_t got = record->read(buffer, 1, count, file->client, &error);
  if (got > 0) return got;
  // An error of 0 means the end, so 0 is answered even if got was -1. A negative code is passed
  // on. If the word was left untouched it is still 1, and the answer is -1.
  return error <= 0 ? error : -1;  // some say -1 at the end, and no error
}

int32_t writeFile(HSFile file, const void* bytes, int32_t count) {
  const HSFileSystemRec* record = recordOf(file);
  if (!record || !record->write) return -1;
  int32_t error = kUntouched;
  const int32_t written = record->write(bytes, 1, count, file->client, &error);
  // A short write counts as success, and the caller goes on from there. Nothing written with the
  // error word untouched becomes -1.
  return written > 0 || error == 0 ? written : -1;
}

bool writeAll(HSFile file, std::string_view bytes) {
  while (!bytes.empty()) {
    // The count is an int32_t, so large contents go in pieces of at most 1 GiB: 2.5 GiB takes at
    // least three calls.
    const int32_t written = writeFile(file, bytes.data(), int32_t(std::min<size_t>(bytes.size(), 1 << 30)));
    // Zero must end the loop too, or a system that takes no more bytes would keep it running
    // forever.
    if (written <= 0) return false;
    bytes.remove_prefix(size_t(written));
  }
  return true;
}

int32_t setFilePosition(HSFile file, int64_t position) {
  const HSFileSystemRec* record = recordOf(file);
  return record ? ask(record->setPos, -1, file->client, position) : -1;
}

int64_t filePosition(HSFile file) {
  const HSFileSystemRec* record = recordOf(file);
  int64_t position = -1;
  // The position is used only if getPos answered 0, so what a failed call left in it never gets
  // out.
  return record && ask(record->getPos, -1, file->client, &position) == 0 ? position : -1;
}

int32_t setFileEnd(HSFile file, int64_t size) {
  const HSFileSystemRec* record = recordOf(file);
  return record ? ask(record->setEof, -1, file->client, size) : -1;
}

int64_t fileEnd(HSFile file) {
  const HSFileSystemRec* record = recordOf(file);
  int64_t size = -1;
  return record && ask(record->getEof, -1, file->client, &size) == 0 ? size : -1;
}

HSFileSystem fileSystemOf(HSFile file) { return recordOf(file); }
HSClientFile clientFileOf(HSFile file) { return recordOf(file) ? file->client : nullptr; }
HSPath pathOf(HSFile file) { return recordOf(file) ? copyPath(file->fileSystem, file->path) : nullptr; }

std::string readWholeFile(HSFile file) {
  setFilePosition(file, 0);
  constexpr int32_t kStep = 1 << 20, kLeastStep = 4096;
  std::string bytes;
  const int64_t expected = fileEnd(file);
  if (expected > 0) bytes.reserve(size_t(expected) + kLeastStep);  // the last step finds no more, and needs room, too
  while (true) {
    const size_t old = bytes.size();
    // For 10000 expected bytes the first step is 10001 and gets 10000; the next would be 1, is
    // raised to 4096 and finds the end, within the 14096 reserved. The expected size is only a
    // hint: if it is unknown or the file has grown, steps of 4096 go on until a read gives 0.
    const int32_t step = int32_t(std::clamp<int64_t>(expected - int64_t(old) + 1, kLeastStep, kStep));
    bytes.resize(old + size_t(step));
    const int32_t got = readFile(file, bytes.data() + old, step);
    bytes.resize(old + size_t(std::max(got, 0)));
    if (got < 0) raise(kErrorFileInput);
    if (got == 0) return bytes;
  }
}

std::string readWholeFile(HSFileSystem fileSystem, HSPath path) {
  HSFile file = nullptr;
  if (const int32_t error = openFile(fileSystem, path, kFileRead, &file)) raise(error);
  // Closes the file also when reading raises. The answer of closeFile is dropped, as nothing was
  // written.
  const std::unique_ptr<HSFileRec, void (*)(HSFileRec*)> closer(file, [](HSFileRec* open) { closeFile(open); });
  return readWholeFile(file);
}

std::string readWholeFile(const std::string& platformPath) {
  // A path on the stack will do, because the file is opened and closed again within the call
  // below.
  HSPathRec path{normalPath(platformPath)};
  return readWholeFile(&gLocalFileSystem, &path);
}

void writeWholeFile(const std::string& platformPath, std::string_view bytes, bool waitForDisk) {
  replaceFile(platformPath, bytes, waitForDisk);
}

void writeWholeFile(HSFileSystem fileSystem, HSPath path, std::string_view bytes) {
  if (const std::string local = platformPath(fileSystem, path); !local.empty()) return writeWholeFile(local, bytes);
  HSFile file = nullptr;
  if (const int32_t error = openFile(fileSystem, path, kFileWrite | kFileCreate, &file)) raise(error);
  // Without this, a longer old file would keep its tail: 4 bytes over 10 would leave 6 old ones.
  int32_t error = setFileEnd(file, 0);
  if (!error && !writeAll(file, bytes)) error = kErrorFileOutput;
  // Closed by hand and not by a guard, because an error in closing must be reported as well. An
  // earlier error wins, being nearer to the cause.
  const int32_t closeError = closeFile(file);
  if (error || closeError) raise(error ? error : closeError);
}

void provideFiles() {
  // The table must exist before this is called.
  HostTable& table = *gHavrSupportHFT;
  provideFileSystems(table);
  providePaths(table);
  provideOpenFiles(table);
}

}  // namespace viewer
