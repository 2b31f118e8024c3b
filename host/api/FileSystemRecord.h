// The record behind every file system. A plug-in that offers one fills such a record and registers
// it with HavrSupport::registerFileSystem; the record's address is the HSFileSystem. The host's own
// file system has the same form, so anybody may call the procedures of any HSFileSystem directly.
//
// Null procedures mean "not supported" and are never called. A path means whatever its file system
// wants (a pointer, or a plain number); an open file is whatever open() answered. Errors are 0 for
// success, else a host error code or -1.
#pragma once

#include <cstdint>

#include "host/api/HostTable.h"
#include "host/api/HostTypes.h"

// Open modes; combine with |.
inline constexpr int16_t kFileRead = 1;
inline constexpr int16_t kFileWrite = 2;  // keeps what the file holds: cut it with setFileEnd, or open with kFileCut
inline constexpr int16_t kFileCreate = 4;
inline constexpr int16_t kFileCut = 8;  // empty the file first

// Errors of files.
inline constexpr int32_t kErrorFileNotFound = 0x400A0003;
inline constexpr int32_t kErrorFileAccess = 0x400A0004;
inline constexpr int32_t kErrorFileExists = 0x400A0005;
inline constexpr int32_t kErrorFileInput = 0x400A0006;
inline constexpr int32_t kErrorFileFull = 0x400A0007;
inline constexpr int32_t kErrorFileOutput = 0x400A0008;     // changes were not written
inline constexpr int32_t kErrorFilePosition = 0x400A0009;   // behind the end
inline constexpr int32_t kErrorFileChanged = 0x400A000A;    // by somebody else, since it was read
inline constexpr int32_t kErrorSaveCancelled = 0x400A000B;  // by the person, who needs no message
inline constexpr int32_t kErrorFileNotOpened = 0x300A0012;
inline constexpr int32_t kErrorNoFileSystem = 10;  // no file system of that name

enum HSItemKind : int16_t { kItemFile = 0, kItemFolder = 1 };

struct HSItemProperties {
  uint32_t size = sizeof(HSItemProperties);
  bool exists = false;
  HSItemKind kind = kItemFile;
  bool creationDateKnown = false;
  HSTimeRec creationDate = {};
  bool modificationDateKnown = false;
  HSTimeRec modificationDate = {};  // local time with its zone
  int64_t length = 0;               // in bytes
  int32_t reserved = -1;
};

using HSClientFile = void*;                            // an open file, as its file system knows it
using HSPlatformPath = struct HSPlatformPathRec*;      // a path in the words of the platform
using HSFolderIterator = struct HSFolderIteratorRec*;  // a walk over a folder
using HSReadRequest = struct HSReadRequestRec*;        // of asynchronous reads, which nobody asks for yet

struct HSFileSystemRec {
  uint32_t size = sizeof(HSFileSystemRec);
  int32_t (*open)(HSPath path, int16_t mode, HSClientFile* file) = nullptr;
  int32_t (*close)(HSClientFile file) = nullptr;
  int32_t (*flush)(HSClientFile file) = nullptr;
  int32_t (*setPos)(HSClientFile file, int64_t position) = nullptr;
  int32_t (*getPos)(HSClientFile file, int64_t* position) = nullptr;
  int32_t (*setEof)(HSClientFile file, int64_t length) = nullptr;
  int32_t (*getEof)(HSClientFile file, int64_t* length) = nullptr;
  // Answers how many items were read; 0 or -1 at the end of the file.
  int32_t (*read)(void* buffer, int32_t itemSize, int32_t count, HSClientFile file, int32_t* error) = nullptr;
  int32_t (*write)(const void* buffer, int32_t itemSize, int32_t count, HSClientFile file, int32_t* error) = nullptr;
  int32_t (*remove)(HSPath path) = nullptr;
  int32_t (*rename)(HSClientFile* file, HSPath oldPath, HSPath newPath) = nullptr;
  bool (*isSameFile)(HSClientFile file, HSPath a, HSPath b) = nullptr;  // file may be null
  int32_t (*getName)(HSPath path, char* buffer, int32_t size) = nullptr;
  HSPath (*getTempPathName)(HSPath sibling) = nullptr;
  HSPath (*copyPathName)(HSPath path) = nullptr;
  char* (*diPathFromPath)(HSPath path, HSPath base) = nullptr;  // on the host heap
  HSPath (*pathFromDIPath)(const char* text, HSPath base) = nullptr;
  void (*disposePathName)(HSPath path) = nullptr;
  HSAtom (*getFileSysName)() = nullptr;  // kNoAtom when nameless
  int64_t (*getStorageFreeSpace)(HSPath path) = nullptr;
  int32_t (*flushVolume)(HSPath path) = nullptr;
  uint32_t (*getFileFlags)(HSClientFile file) = nullptr;
  int32_t (*asyncRead)(HSReadRequest request) = nullptr;
  int32_t (*asyncWrite)(HSReadRequest request) = nullptr;
  void (*asyncAbort)(HSClientFile file) = nullptr;
  int32_t (*yield)(HSClientFile file) = nullptr;
  int32_t (*mReadRequest)(HSClientFile file, void* blocks, void* entries, int32_t count) = nullptr;
  uint32_t (*getStatus)(HSClientFile file) = nullptr;  // 0x20: data still on the way
  HSPath (*createPathName)(HSAtom kind, const void* source, const void* extra) = nullptr;
  HSPath (*acquireFileSysPath)(HSPath path, HSFileSystem other) = nullptr;
  void (*clearOutstandingMReads)(HSClientFile file) = nullptr;
  int32_t (*getItemProps)(HSPath path, HSItemProperties* properties) = nullptr;
  HSFolderIterator (*firstFolderItem)(HSPath folder, HSItemProperties* properties, HSPath* item) = nullptr;
  bool (*nextFolderItem)(HSFolderIterator iterator, HSItemProperties* properties, HSPath* item) = nullptr;
  void (*destroyFolderIterator)(HSFolderIterator iterator) = nullptr;
  HostProcedure reserved36 = nullptr;
  char* (*urlFromPath)(HSPath path) = nullptr;  // on the host heap
  HSPath (*getParent)(HSPath path) = nullptr;
  int32_t (*createFolder)(HSPath path) = nullptr;
  int32_t (*removeFolder)(HSPath path) = nullptr;
  HostProcedure reserved41[3] = {};
  HSClientFile (*reopen)(HSClientFile file, int16_t mode, int32_t* error) = nullptr;
  int32_t (*hardFlush)(HSClientFile file) = nullptr;
  HostProcedure reserved46 = nullptr;
  int32_t (*getItemPropsAsCab)(HSPath path, HSCabinet cabinet) = nullptr;
  int32_t (*canPerformOpOnItem)(HSPath path, const char* operation) = nullptr;
  int32_t (*performOpOnItem)(HSPath path, const char* operation, HSCabinet parameters) = nullptr;
  int32_t (*acquirePlatformPath)(HSPath path, HSAtom kind, HSPlatformPath* platformPath) = nullptr;
  void (*releasePlatformPath)(HSPlatformPath platformPath) = nullptr;
  HostProcedure reserved52[14] = {};
};
