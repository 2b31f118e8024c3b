// Table "HavrSupport": the host heap, fixed-point numbers, file systems, files, streams, tables of plug-ins.
//
// A null HSFileSystem stands for the local one everywhere. Texts are UTF-8. What comes back as
// char* or void* lies on the host heap and is freed by the caller; const char* is not.
#pragma once

#include <cstddef>
#include <type_traits>

#include "host/api/FileSystemRecord.h"
#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

inline HFT gHavrSupportHFT = nullptr;

using HSTableServer = struct HSTableServerRec*;  // answers for a table that a plug-in offers

// The procedures behind a read stream. Each gets the client data last.
struct HSStreamProcedures {
  uint32_t size = sizeof(HSStreamProcedures);
  // Bytes put into the buffer (may be fewer than asked, even one), 0 at the end, negative on failure.
  int32_t (*read)(void* buffer, int32_t count, void* clientData) = nullptr;
  void (*close)(void* clientData) = nullptr;  // runs exactly once
  HostProcedure reserved[3] = {};
};

struct HSUniqueId {
  uint8_t bytes[16] = {};
  friend bool operator==(const HSUniqueId&, const HSUniqueId&) = default;
};

namespace HavrSupport {

// --- The heap that host and plug-ins share -------------------------------------------------------
// These answer null when memory runs out, and never raise.
inline constexpr HostOperation<&gHavrSupportHFT, 1, void*(size_t size)> allocate{"allocate"};
inline constexpr HostOperation<&gHavrSupportHFT, 2, void*(void* block, size_t size)> reallocate{"reallocate"};
inline constexpr HostOperation<&gHavrSupportHFT, 3, void(void* block)> freeBlock{"freeBlock"};

// Writes the message for a person, cut to the size and always terminated.
inline constexpr HostOperation<&gHavrSupportHFT, 4, void(int32_t code, char* buffer, int32_t size)> errorText{
    "errorText"};

// --- Tables that a plug-in offers ----------------------------------------------------------------
// The host calls this for every request of the table. It answers null for a version that it does not serve.
using TableProvider = HFT(HSTableServer server, uint32_t version);
using ServerProcedure = void(HSTableServer server);
inline constexpr HostOperation<&gHavrSupportHFT, 6,
                               HSTableServer(const char* name, TableProvider* provide, ServerProcedure* release,
                                             ServerProcedure* destroy)>
    newTableServer{"newTableServer"};
inline constexpr HostOperation<&gHavrSupportHFT, 8, HFT(HSTableServer server, int32_t count)> newTable{"newTable"};
inline constexpr HostOperation<&gHavrSupportHFT, 10,
                               void(HFT table, int32_t selector, HostProcedure callback, int32_t flags)>
    setTableEntry{"setTableEntry"};

// --- Fixed-point numbers and matrices ------------------------------------------------------------
// Results are rounded to nearest. Too large results, and division by zero, give the largest number of that sign.
inline constexpr HostOperation<&gHavrSupportHFT, 12, HSFixed(HSFixed a, HSFixed b)> multiplyFixed{"multiplyFixed"};
inline constexpr HostOperation<&gHavrSupportHFT, 13, HSFixed(HSFixed a, HSFixed b)> divideFixed{"divideFixed"};
// Writes at most that many decimals, no trailing zeros, and always "." (never the locale's comma): "0.5", "-500".
inline constexpr HostOperation<&gHavrSupportHFT, 14, void(HSFixed value, char* buffer, int32_t size, int32_t digits)>
    fixedToText{"fixedToText"};
inline constexpr HostOperation<&gHavrSupportHFT, 15, HSFixed(const char* text)> textToFixed{"textToFixed"};
// The result applies the second matrix first. It may be one of the operands.
inline constexpr HostOperation<&gHavrSupportHFT, 16,
                               void(HSFixedMatrix* result, const HSFixedMatrix* first, const HSFixedMatrix* second)>
    concatMatrices{"concatMatrices"};
// A matrix without an inverse gives the identity.
inline constexpr HostOperation<&gHavrSupportHFT, 17, void(HSFixedMatrix* result, const HSFixedMatrix* matrix)>
    invertMatrix{"invertMatrix"};
inline constexpr HostOperation<&gHavrSupportHFT, 18,
                               void(HSFixedPoint* result, const HSFixedMatrix* matrix, const HSFixedPoint* point)>
    transformPoint{"transformPoint"};
// Answers the box round the four transformed corners, with left <= right and bottom <= top.
inline constexpr HostOperation<&gHavrSupportHFT, 19,
                               void(HSFixedRect* result, const HSFixedMatrix* matrix, const HSFixedRect* rect)>
    transformRect{"transformRect"};

// --- Paths ---------------------------------------------------------------------------------------
inline constexpr HostOperation<&gHavrSupportHFT, 21, HSFileSystem()> defaultFileSystem{"defaultFileSystem"};
// Names are separated by "/". Below a base folder the text is relative; a file outside it gives an absolute one.
inline constexpr HostOperation<&gHavrSupportHFT, 22, char*(HSFileSystem fileSystem, HSPath path, HSPath basePath)>
    devicePathText{"devicePathText"};
inline constexpr HostOperation<&gHavrSupportHFT, 24, HSPath(HSFileSystem fileSystem, HSPath path)> copyPath{"copyPath"};
inline constexpr HostOperation<&gHavrSupportHFT, 25, void(HSFileSystem fileSystem, HSPath path)> releasePath{
    "releasePath"};

// --- Files ---------------------------------------------------------------------------------------
// Operations on files answer 0 or an error code. When a file does not open, its handle is null.
inline constexpr HostOperation<&gHavrSupportHFT, 26,
                               int32_t(HSFileSystem fileSystem, HSPath path, int16_t mode, HSFile* file)>
    openFile{"openFile"};
inline constexpr HostOperation<&gHavrSupportHFT, 27, int32_t(HSFileSystem fileSystem, HSPath path)> removeFile{
    "removeFile"};
inline constexpr HostOperation<&gHavrSupportHFT, 29, int32_t(HSFile file)> closeFile{"closeFile"};
// The position may lie behind the end; fileEnd tells where that is.
inline constexpr HostOperation<&gHavrSupportHFT, 30, int32_t(HSFile file, int64_t position)> setFilePosition{
    "setFilePosition"};
inline constexpr HostOperation<&gHavrSupportHFT, 31, int64_t(HSFile file)> filePosition{"filePosition"};
inline constexpr HostOperation<&gHavrSupportHFT, 32, int32_t(HSFile file, int64_t size)> setFileEnd{"setFileEnd"};
inline constexpr HostOperation<&gHavrSupportHFT, 33, int64_t(HSFile file)> fileEnd{"fileEnd"};
// Answers the number of bytes moved: perhaps fewer than asked, 0 at the end, negative on failure.
inline constexpr HostOperation<&gHavrSupportHFT, 34, int32_t(void* buffer, int32_t count, HSFile file)> readFile{
    "readFile"};
inline constexpr HostOperation<&gHavrSupportHFT, 35, int32_t(const void* buffer, int32_t count, HSFile file)> writeFile{
    "writeFile"};
inline constexpr HostOperation<&gHavrSupportHFT, 36, int32_t(HSFile file)> flushFile{"flushFile"};
// Answers a new reference, which the caller releases.
inline constexpr HostOperation<&gHavrSupportHFT, 37, HSPath(HSFile file)> filePath{"filePath"};
inline constexpr HostOperation<&gHavrSupportHFT, 38, HSFileSystem(HSFile file)> fileFileSystem{"fileFileSystem"};

// --- Streams -------------------------------------------------------------------------------------
// Reads from the file's present position; closing the stream leaves the file open. Size 0 leaves the size to the host.
inline constexpr HostOperation<&gHavrSupportHFT, 40, HSStream(HSFile file, int32_t bufferSize)> openFileReadStream{
    "openFileReadStream"};
// Reads the caller's bytes, which must live as long as the stream.
inline constexpr HostOperation<&gHavrSupportHFT, 41, HSStream(const void* data, int64_t length)> openMemoryReadStream{
    "openMemoryReadStream"};
using StreamWriter = int32_t(const void* bytes, int32_t count, void* clientData);
using StreamCloser = void(void* clientData);
// Answers the number of items moved: 0 at the end, negative on failure, perhaps fewer than asked before the end.
inline constexpr HostOperation<&gHavrSupportHFT, 43,
                               int32_t(void* buffer, int32_t itemSize, int32_t count, HSStream stream)>
    readStream{"readStream"};
// Flushes and frees the stream. May raise what the last write or the close procedure raised; the stream is gone all the
// same.
inline constexpr HostOperation<&gHavrSupportHFT, 45, void(HSStream stream)> closeStream{"closeStream"};

// --- More about paths ----------------------------------------------------------------------------
// Kinds: "Cstring" (platform path), "DIPath" and "DIPathWithHSText" (below the path given as extra, if any),
// "FolderPathName" and "FolderPathNameWithHSText" (source: folder path, extra: name of the child),
// "WinUnicodePath" (UTF-16). Null for what names no file; makes nothing on disk.
inline constexpr HostOperation<&gHavrSupportHFT, 52,
                               HSPath(HSFileSystem fileSystem, HSAtom kind, const void* source, const void* extra)>
    createPath{"createPath"};
// Sets the bits of the mask to those of the value, and answers the bits before. With 0x0C, missing data raise instead
// of waiting.
inline constexpr HostOperation<&gHavrSupportHFT, 54, uint32_t(HSFile file, uint32_t value, uint32_t mask)> setFileMode{
    "setFileMode"};
inline constexpr HostOperation<&gHavrSupportHFT, 55,
                               HSStream(StreamWriter* write, StreamCloser* close, void* clientData)>
    openProcedureWriteStream{"openProcedureWriteStream"};
inline constexpr HostOperation<&gHavrSupportHFT, 57, bool(HFT table)> isTableValid{"isTableValid"};
inline constexpr HostOperation<&gHavrSupportHFT, 58,
                               int32_t(HSFileSystem fileSystem, HSPath path, HSItemProperties* properties)>
    itemProperties{"itemProperties"};
inline constexpr HostOperation<&gHavrSupportHFT, 62, HSPath(HSFileSystem fileSystem, HSPath path)> parentPath{
    "parentPath"};
// Answers a name that no file has, in a folder that only the user can enter.
inline constexpr HostOperation<&gHavrSupportHFT, 65, HSPath(HSFileSystem fileSystem, HSPath sibling)> temporaryPath{
    "temporaryPath"};
// A file has one URL, always spelled the same; null when the path has no URL.
inline constexpr HostOperation<&gHavrSupportHFT, 70, char*(HSFileSystem fileSystem, HSPath path)> pathURL{"pathURL"};
// If the folder is there already, this is a success.
inline constexpr HostOperation<&gHavrSupportHFT, 72, int32_t(HSFileSystem fileSystem, HSPath path, bool recursive)>
    createFolder{"createFolder"};
inline constexpr HostOperation<&gHavrSupportHFT, 73, int32_t(HSFileSystem fileSystem, HSPath path)> removeFolder{
    "removeFolder"};
inline constexpr HostOperation<&gHavrSupportHFT, 83, HSStream(const HSStreamProcedures* procedures, void* clientData)>
    openRecordReadStream{"openRecordReadStream"};
inline constexpr HostOperation<&gHavrSupportHFT, 90,
                               int32_t(HSFileSystem fileSystem, HSPath path, HSAtom kind, HSPlatformPath* platformPath)>
    acquirePlatformPath{"acquirePlatformPath"};
inline constexpr HostOperation<&gHavrSupportHFT, 91, void(HSPlatformPath platformPath)> releasePlatformPath{
    "releasePlatformPath"};
inline constexpr HostOperation<&gHavrSupportHFT, 92, const char*(HSPlatformPath platformPath)> platformPathText{
    "platformPathText"};
inline constexpr HostOperation<&gHavrSupportHFT, 98, int32_t(HSFileSystem fileSystem, HSPath path, HSText text)>
    fileNameText{"fileNameText"};
inline constexpr HostOperation<&gHavrSupportHFT, 99, int32_t(HSFileSystem fileSystem, HSPath path, HSText text)>
    displayPathText{"displayPathText"};
inline constexpr HostOperation<&gHavrSupportHFT, 105,
                               int32_t(HSFileSystem fileSystem, HSPath path, HSPath basePath, HSText text)>
    devicePathHostText{"devicePathHostText"};
inline constexpr HostOperation<&gHavrSupportHFT, 110, float(HSFixed value)> fixedToFloat{"fixedToFloat"};
inline constexpr HostOperation<&gHavrSupportHFT, 111, HSFixed(double value)> doubleToFixed{"doubleToFixed"};
// Null means that there is none of its own; use the default one.
inline constexpr HostOperation<&gHavrSupportHFT, 120, HSFileSystem()> temporaryFileSystem{"temporaryFileSystem"};

inline constexpr HostOperation<&gHavrSupportHFT, 1005, double(HSFixed value)> fixedToDouble{"fixedToDouble"};

// --- Replacing operations of other tables --------------------------------------------------------
// Replacements nest and leave in any order; the newest runs first. Use the typed forms at the end.
inline constexpr HostOperation<
    &gHavrSupportHFT, 1100, HostProcedure(HFT table, int32_t selector, HostProcedure callback, HSExtension extension)>
    replaceTableEntry{"replaceTableEntry"};
inline constexpr HostOperation<
    &gHavrSupportHFT, 1105, HostProcedure(HFT table, int32_t selector, HostProcedure callback, HSExtension extension)>
    replacedTableEntry{"replacedTableEntry"};
inline constexpr HostOperation<&gHavrSupportHFT, 1110, void(HFT table, int32_t selector, HostProcedure callback)>
    withdrawTableEntry{"withdrawTableEntry"};

// --- More about streams and files ----------------------------------------------------------------
inline constexpr HostOperation<&gHavrSupportHFT, 1200, HSStream(HSFile file, int32_t bufferSize)> openFileWriteStream{
    "openFileWriteStream"};
// Answers the number of items written, which is smaller than asked only on failure.
inline constexpr HostOperation<&gHavrSupportHFT, 1205,
                               int32_t(const void* data, int32_t itemSize, int32_t count, HSStream stream)>
    writeStream{"writeStream"};
inline constexpr HostOperation<&gHavrSupportHFT, 1300, char*(HSFile file)> fileURL{"fileURL"};
inline constexpr HostOperation<&gHavrSupportHFT, 1305, uint32_t(HSFile file)> fileStatus{"fileStatus"};
// Gives a file new contents in one step: whoever reads it, also after a crash, has the old ones or the new ones. A new
// file is for everybody whom the folder and the system's mask allow. Raises, and then the old contents are still there.
inline constexpr HostOperation<&gHavrSupportHFT, 1315,
                               void(HSFileSystem fileSystem, HSPath path, const void* bytes, int64_t size)>
    replaceContents{"replaceContents"};

// --- File systems of plug-ins --------------------------------------------------------------------
inline constexpr HostOperation<&gHavrSupportHFT, 1400, void(HSExtension extension, HSFileSystem record)>
    registerFileSystem{"registerFileSystem"};
inline constexpr HostOperation<&gHavrSupportHFT, 1405, void(HSExtension extension, HSFileSystem record)>
    unregisterFileSystem{"unregisterFileSystem"};
inline constexpr HostOperation<&gHavrSupportHFT, 1410, HSFileSystem(HSAtom name)> fileSystemOfName{"fileSystemOfName"};
inline constexpr HostOperation<&gHavrSupportHFT, 1415, HSAtom(HSFileSystem fileSystem)> fileSystemName{
    "fileSystemName"};
inline constexpr HostOperation<&gHavrSupportHFT, 1420, HSFileSystem()> platformFileSystem{"platformFileSystem"};

// --- Folders -------------------------------------------------------------------------------------
// Starts a walk, with the first item; an empty folder has no item. Raises for a folder that cannot be read.
inline constexpr HostOperation<&gHavrSupportHFT, 1500,
                               HSFolderIterator(HSFileSystem fileSystem, HSPath folder, HSItemProperties* properties,
                                                HSPath* item)>
    openFolder{"openFolder"};
inline constexpr HostOperation<&gHavrSupportHFT, 1505,
                               bool(HSFolderIterator iterator, HSItemProperties* properties, HSPath* item)>
    nextFolderItem{"nextFolderItem"};
inline constexpr HostOperation<&gHavrSupportHFT, 1510, void(HSFolderIterator iterator)> closeFolder{"closeFolder"};

inline constexpr HostOperation<&gHavrSupportHFT, 1550, bool(HSFileSystem fileSystem, HSPath a, HSPath b)> isSamePath{
    "isSamePath"};
inline constexpr HostOperation<&gHavrSupportHFT, 1570, HSPath(const char* extension, HSFileSystem* fileSystem)>
    temporaryPathFor{"temporaryPathFor"};

inline constexpr HostOperation<&gHavrSupportHFT, 1600, void(HSUniqueId* id)> newUniqueId{"newUniqueId"};
// Writes 36 characters and a zero byte.
inline constexpr HostOperation<&gHavrSupportHFT, 1605, void(const HSUniqueId* id, char* buffer)> uniqueIdText{
    "uniqueIdText"};

// The typed way to replace an operation:
//   HavrSupport::replace<HavrView::saveDocument>(gHavrViewHFT, &mySave, gExtensionID);
//   HavrSupport::replaced<HavrView::saveDocument>(gHavrViewHFT, &mySave, gExtensionID)(document, ...);
//   HavrSupport::withdraw<HavrView::saveDocument>(gHavrViewHFT, &mySave);
template <const auto& Operation>
using FunctionOf = typename std::remove_cvref_t<decltype(Operation)>::Function;

template <const auto& Operation>
FunctionOf<Operation>* replace(HFT table, FunctionOf<Operation>* own, HSExtension extension) {
  return reinterpret_cast<FunctionOf<Operation>*>(
      replaceTableEntry(table, Operation.selector, reinterpret_cast<HostProcedure>(own), extension));
}
template <const auto& Operation>
FunctionOf<Operation>* replaced(HFT table, FunctionOf<Operation>* own, HSExtension extension) {
  return reinterpret_cast<FunctionOf<Operation>*>(
      replacedTableEntry(table, Operation.selector, reinterpret_cast<HostProcedure>(own), extension));
}
template <const auto& Operation>
void withdraw(HFT table, FunctionOf<Operation>* own) {
  withdrawTableEntry(table, Operation.selector, reinterpret_cast<HostProcedure>(own));
}

}  // namespace HavrSupport
