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
HOST_OPERATION(gHavrSupportHFT, 1, allocate, void*(size_t size));
HOST_OPERATION(gHavrSupportHFT, 2, reallocate, void*(void* block, size_t size));
HOST_OPERATION(gHavrSupportHFT, 3, freeBlock, void(void* block));

// Writes the message for a person, cut to the size and always terminated.
HOST_OPERATION(gHavrSupportHFT, 4, errorText, void(int32_t code, char* buffer, int32_t size));

// --- Tables that a plug-in offers ----------------------------------------------------------------
// The host calls this for every request of the table. It answers null for a version that it does not serve.
using TableProvider = HFT(HSTableServer server, uint32_t version);
using ServerProcedure = void(HSTableServer server);
HOST_OPERATION(gHavrSupportHFT, 6, newTableServer,
               HSTableServer(const char* name, TableProvider* provide, ServerProcedure* release,
                             ServerProcedure* destroy));
HOST_OPERATION(gHavrSupportHFT, 8, newTable, HFT(HSTableServer server, int32_t count));
HOST_OPERATION(gHavrSupportHFT, 10, setTableEntry,
               void(HFT table, int32_t selector, HostProcedure callback, int32_t flags));

// --- Fixed-point numbers and matrices ------------------------------------------------------------
// Results are rounded to nearest. Too large results, and division by zero, give the largest number of that sign.
HOST_OPERATION(gHavrSupportHFT, 12, multiplyFixed, HSFixed(HSFixed a, HSFixed b));
HOST_OPERATION(gHavrSupportHFT, 13, divideFixed, HSFixed(HSFixed a, HSFixed b));
// Writes at most that many decimals, no trailing zeros, and always "." (never the locale's comma): "0.5", "-500".
HOST_OPERATION(gHavrSupportHFT, 14, fixedToText, void(HSFixed value, char* buffer, int32_t size, int32_t digits));
HOST_OPERATION(gHavrSupportHFT, 15, textToFixed, HSFixed(const char* text));
// The result applies the second matrix first. It may be one of the operands.
HOST_OPERATION(gHavrSupportHFT, 16, concatMatrices,
               void(HSFixedMatrix* result, const HSFixedMatrix* first, const HSFixedMatrix* second));
// A matrix without an inverse gives the identity.
HOST_OPERATION(gHavrSupportHFT, 17, invertMatrix, void(HSFixedMatrix* result, const HSFixedMatrix* matrix));
HOST_OPERATION(gHavrSupportHFT, 18, transformPoint,
               void(HSFixedPoint* result, const HSFixedMatrix* matrix, const HSFixedPoint* point));
// Answers the box round the four transformed corners, with left <= right and bottom <= top.
HOST_OPERATION(gHavrSupportHFT, 19, transformRect,
               void(HSFixedRect* result, const HSFixedMatrix* matrix, const HSFixedRect* rect));

// --- Paths ---------------------------------------------------------------------------------------
HOST_OPERATION(gHavrSupportHFT, 21, defaultFileSystem, HSFileSystem());
// Names are separated by "/". Below a base folder the text is relative; a file outside it gives an absolute one.
HOST_OPERATION(gHavrSupportHFT, 22, devicePathText, char*(HSFileSystem fileSystem, HSPath path, HSPath basePath));
HOST_OPERATION(gHavrSupportHFT, 24, copyPath, HSPath(HSFileSystem fileSystem, HSPath path));
HOST_OPERATION(gHavrSupportHFT, 25, releasePath, void(HSFileSystem fileSystem, HSPath path));

// --- Files ---------------------------------------------------------------------------------------
// Operations on files answer 0 or an error code. When a file does not open, its handle is null.
HOST_OPERATION(gHavrSupportHFT, 26, openFile,
               int32_t(HSFileSystem fileSystem, HSPath path, int16_t mode, HSFile* file));
HOST_OPERATION(gHavrSupportHFT, 27, removeFile, int32_t(HSFileSystem fileSystem, HSPath path));
HOST_OPERATION(gHavrSupportHFT, 29, closeFile, int32_t(HSFile file));
// The position may lie behind the end; fileEnd tells where that is.
HOST_OPERATION(gHavrSupportHFT, 30, setFilePosition, int32_t(HSFile file, int64_t position));
HOST_OPERATION(gHavrSupportHFT, 31, filePosition, int64_t(HSFile file));
HOST_OPERATION(gHavrSupportHFT, 32, setFileEnd, int32_t(HSFile file, int64_t size));
HOST_OPERATION(gHavrSupportHFT, 33, fileEnd, int64_t(HSFile file));
// Answers the number of bytes moved: perhaps fewer than asked, 0 at the end, negative on failure.
HOST_OPERATION(gHavrSupportHFT, 34, readFile, int32_t(void* buffer, int32_t count, HSFile file));
HOST_OPERATION(gHavrSupportHFT, 35, writeFile, int32_t(const void* buffer, int32_t count, HSFile file));
HOST_OPERATION(gHavrSupportHFT, 36, flushFile, int32_t(HSFile file));
// Answers a new reference, which the caller releases.
HOST_OPERATION(gHavrSupportHFT, 37, filePath, HSPath(HSFile file));
HOST_OPERATION(gHavrSupportHFT, 38, fileFileSystem, HSFileSystem(HSFile file));

// --- Streams -------------------------------------------------------------------------------------
// Reads from the file's present position; closing the stream leaves the file open. Size 0 leaves the size to the host.
HOST_OPERATION(gHavrSupportHFT, 40, openFileReadStream, HSStream(HSFile file, int32_t bufferSize));
// Reads the caller's bytes, which must live as long as the stream.
HOST_OPERATION(gHavrSupportHFT, 41, openMemoryReadStream, HSStream(const void* data, int64_t length));
using StreamWriter = int32_t(const void* bytes, int32_t count, void* clientData);
using StreamCloser = void(void* clientData);
// Answers the number of items moved: 0 at the end, negative on failure, perhaps fewer than asked before the end.
HOST_OPERATION(gHavrSupportHFT, 43, readStream,
               int32_t(void* buffer, int32_t itemSize, int32_t count, HSStream stream));
// Flushes and frees the stream. May raise what the last write or the close procedure raised; the stream is gone all the
// same.
HOST_OPERATION(gHavrSupportHFT, 45, closeStream, void(HSStream stream));

// --- More about paths ----------------------------------------------------------------------------
// Kinds: "Cstring" (platform path), "DIPath" and "DIPathWithHSText" (below the path given as extra, if any),
// "FolderPathName" and "FolderPathNameWithHSText" (source: folder path, extra: name of the child),
// "WinUnicodePath" (UTF-16). Null for what names no file; makes nothing on disk.
HOST_OPERATION(gHavrSupportHFT, 52, createPath,
               HSPath(HSFileSystem fileSystem, HSAtom kind, const void* source, const void* extra));
// Sets the bits of the mask to those of the value, and answers the bits before. With 0x0C, missing data raise instead
// of waiting.
HOST_OPERATION(gHavrSupportHFT, 54, setFileMode, uint32_t(HSFile file, uint32_t value, uint32_t mask));
HOST_OPERATION(gHavrSupportHFT, 55, openProcedureWriteStream,
               HSStream(StreamWriter* write, StreamCloser* close, void* clientData));
HOST_OPERATION(gHavrSupportHFT, 57, isTableValid, bool(HFT table));
HOST_OPERATION(gHavrSupportHFT, 58, itemProperties,
               int32_t(HSFileSystem fileSystem, HSPath path, HSItemProperties* properties));
HOST_OPERATION(gHavrSupportHFT, 62, parentPath, HSPath(HSFileSystem fileSystem, HSPath path));
// Answers a name that no file has, in a folder that only the user can enter.
HOST_OPERATION(gHavrSupportHFT, 65, temporaryPath, HSPath(HSFileSystem fileSystem, HSPath sibling));
// A file has one URL, always spelled the same; null when the path has no URL.
HOST_OPERATION(gHavrSupportHFT, 70, pathURL, char*(HSFileSystem fileSystem, HSPath path));
// If the folder is there already, this is a success.
HOST_OPERATION(gHavrSupportHFT, 72, createFolder, int32_t(HSFileSystem fileSystem, HSPath path, bool recursive));
HOST_OPERATION(gHavrSupportHFT, 73, removeFolder, int32_t(HSFileSystem fileSystem, HSPath path));
HOST_OPERATION(gHavrSupportHFT, 83, openRecordReadStream,
               HSStream(const HSStreamProcedures* procedures, void* clientData));
HOST_OPERATION(gHavrSupportHFT, 90, acquirePlatformPath,
               int32_t(HSFileSystem fileSystem, HSPath path, HSAtom kind, HSPlatformPath* platformPath));
HOST_OPERATION(gHavrSupportHFT, 91, releasePlatformPath, void(HSPlatformPath platformPath));
HOST_OPERATION(gHavrSupportHFT, 92, platformPathText, const char*(HSPlatformPath platformPath));
HOST_OPERATION(gHavrSupportHFT, 98, fileNameText, int32_t(HSFileSystem fileSystem, HSPath path, HSText text));
HOST_OPERATION(gHavrSupportHFT, 99, displayPathText, int32_t(HSFileSystem fileSystem, HSPath path, HSText text));
HOST_OPERATION(gHavrSupportHFT, 105, devicePathHostText,
               int32_t(HSFileSystem fileSystem, HSPath path, HSPath basePath, HSText text));
HOST_OPERATION(gHavrSupportHFT, 110, fixedToFloat, float(HSFixed value));
HOST_OPERATION(gHavrSupportHFT, 111, doubleToFixed, HSFixed(double value));
// Null means that there is none of its own; use the default one.
HOST_OPERATION(gHavrSupportHFT, 120, temporaryFileSystem, HSFileSystem());

HOST_OPERATION(gHavrSupportHFT, 1005, fixedToDouble, double(HSFixed value));

// --- Replacing operations of other tables --------------------------------------------------------
// Replacements nest and leave in any order; the newest runs first. Use the typed forms at the end.
HOST_OPERATION(gHavrSupportHFT, 1100, replaceTableEntry,
               HostProcedure(HFT table, int32_t selector, HostProcedure callback, HSExtension extension));
HOST_OPERATION(gHavrSupportHFT, 1105, replacedTableEntry,
               HostProcedure(HFT table, int32_t selector, HostProcedure callback, HSExtension extension));
HOST_OPERATION(gHavrSupportHFT, 1110, withdrawTableEntry, void(HFT table, int32_t selector, HostProcedure callback));

// --- More about streams and files ----------------------------------------------------------------
HOST_OPERATION(gHavrSupportHFT, 1200, openFileWriteStream, HSStream(HSFile file, int32_t bufferSize));
// Answers the number of items written, which is smaller than asked only on failure.
HOST_OPERATION(gHavrSupportHFT, 1205, writeStream,
               int32_t(const void* data, int32_t itemSize, int32_t count, HSStream stream));
HOST_OPERATION(gHavrSupportHFT, 1300, fileURL, char*(HSFile file));
HOST_OPERATION(gHavrSupportHFT, 1305, fileStatus, uint32_t(HSFile file));
// Gives a file new contents in one step: whoever reads it, also after a crash, has the old ones or the new ones. A new
// file is for everybody whom the folder and the system's mask allow. Raises, and then the old contents are still there.
HOST_OPERATION(gHavrSupportHFT, 1315, replaceContents,
               void(HSFileSystem fileSystem, HSPath path, const void* bytes, int64_t size));

// --- File systems of plug-ins --------------------------------------------------------------------
HOST_OPERATION(gHavrSupportHFT, 1400, registerFileSystem, void(HSExtension extension, HSFileSystem record));
HOST_OPERATION(gHavrSupportHFT, 1405, unregisterFileSystem, void(HSExtension extension, HSFileSystem record));
HOST_OPERATION(gHavrSupportHFT, 1410, fileSystemOfName, HSFileSystem(HSAtom name));
HOST_OPERATION(gHavrSupportHFT, 1415, fileSystemName, HSAtom(HSFileSystem fileSystem));
HOST_OPERATION(gHavrSupportHFT, 1420, platformFileSystem, HSFileSystem());

// --- Folders -------------------------------------------------------------------------------------
// Starts a walk, with the first item; an empty folder has no item. Raises for a folder that cannot be read.
HOST_OPERATION(gHavrSupportHFT, 1500, openFolder,
               HSFolderIterator(HSFileSystem fileSystem, HSPath folder, HSItemProperties* properties, HSPath* item));
HOST_OPERATION(gHavrSupportHFT, 1505, nextFolderItem,
               bool(HSFolderIterator iterator, HSItemProperties* properties, HSPath* item));
HOST_OPERATION(gHavrSupportHFT, 1510, closeFolder, void(HSFolderIterator iterator));

HOST_OPERATION(gHavrSupportHFT, 1550, isSamePath, bool(HSFileSystem fileSystem, HSPath a, HSPath b));
HOST_OPERATION(gHavrSupportHFT, 1570, temporaryPathFor, HSPath(const char* extension, HSFileSystem* fileSystem));

HOST_OPERATION(gHavrSupportHFT, 1600, newUniqueId, void(HSUniqueId* id));
// Writes 36 characters and a zero byte.
HOST_OPERATION(gHavrSupportHFT, 1605, uniqueIdText, void(const HSUniqueId* id, char* buffer));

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
