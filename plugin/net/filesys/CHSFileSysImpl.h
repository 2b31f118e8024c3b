// A file system that the plug-in offers to the host, as an ordinary class.
//
// Derive from it and override what your file system can do; the rest answers "not supported". The operations are those
// of host/api/FileSystemRecord.h. CHSFileSys.h makes the one instance and registers it.
#pragma once

#include "host/api/FileSystemRecord.h"

// Gives each operation a default answer, so that a derived class overrides only what it supports:
// mostly -1 where a code is returned, null for pointers, and false or 0 otherwise. CHSFileSys
// takes the address of each operation as a template argument, so an operation has to stay public
// here and its name must not be overloaded.
class CHSFileSysImpl {
 public:
  // The host keeps working with the address of record_, which a copy would not share.
  CHSFileSysImpl(const CHSFileSysImpl&) = delete;
  CHSFileSysImpl& operator=(const CHSFileSysImpl&) = delete;

  virtual int32_t open(HSPath path, int16_t mode, HSClientFile* file) { return -1; }
  virtual int32_t close(HSClientFile file) { return -1; }
  virtual int32_t flush(HSClientFile file) { return -1; }
  virtual int32_t setPos(HSClientFile file, int64_t position) { return -1; }
  virtual int32_t getPos(HSClientFile file, int64_t* position) { return -1; }
  virtual int32_t setEof(HSClientFile file, int64_t length) { return -1; }
  virtual int32_t getEof(HSClientFile file, int64_t* length) { return -1; }
  // The result is a count, so failure goes into *error: the default returns 0 and sets -1 there.
  // write does the same.
  virtual int32_t read(void* buffer, int32_t itemSize, int32_t count, HSClientFile file, int32_t* error);
  virtual int32_t write(const void* buffer, int32_t itemSize, int32_t count, HSClientFile file, int32_t* error);
  virtual int32_t remove(HSPath path) { return -1; }
  virtual int32_t rename(HSClientFile* file, HSPath oldPath, HSPath newPath) { return -1; }
  virtual bool isSameFile(HSClientFile file, HSPath a, HSPath b) { return false; }
  virtual int32_t getName(HSPath path, char* buffer, int32_t size) { return -1; }
  virtual HSPath getTempPathName(HSPath sibling) { return nullptr; }
  virtual HSPath copyPathName(HSPath path) { return nullptr; }
  virtual char* diPathFromPath(HSPath path, HSPath base) { return nullptr; }
  virtual HSPath pathFromDIPath(const char* text, HSPath base) { return nullptr; }
  virtual char* urlFromPath(HSPath path) { return nullptr; }
  // Enough as long as no path is handed out. A class whose operations allocate paths has to
  // override this as well.
  virtual void disposePathName(HSPath path) {}
  virtual HSAtom getFileSysName() { return kNoAtom; }
  virtual int64_t getStorageFreeSpace(HSPath path) { return 0; }
  virtual int32_t flushVolume(HSPath path) { return -1; }
  virtual uint32_t getFileFlags(HSClientFile file) { return 0; }
  virtual int32_t asyncRead(HSReadRequest request) { return -1; }
  virtual int32_t asyncWrite(HSReadRequest request) { return -1; }
  virtual void asyncAbort(HSClientFile file) {}
  virtual int32_t yield(HSClientFile file) { return -1; }
  virtual int32_t mReadRequest(HSClientFile file, void* blocks, void* entries, int32_t count) { return -1; }
  virtual uint32_t getStatus(HSClientFile file) { return 0; }
  virtual HSPath createPathName(HSAtom kind, const void* source, const void* extra) { return nullptr; }
  virtual HSPath acquireFileSysPath(HSPath path, HSFileSystem other) { return nullptr; }
  virtual void clearOutstandingMReads(HSClientFile file) {}
  virtual int32_t getItemProps(HSPath path, HSItemProperties* properties) { return -1; }
  // The iterator is opaque to the host, so whoever overrides this also has to override
  // nextFolderItem and destroyFolderIterator, which must know what it points to.
  virtual HSFolderIterator firstFolderItem(HSPath folder, HSItemProperties* properties, HSPath* item) {
    return nullptr;
  }
  virtual bool nextFolderItem(HSFolderIterator iterator, HSItemProperties* properties, HSPath* item) { return false; }
  virtual void destroyFolderIterator(HSFolderIterator iterator) {}
  virtual int32_t createFolder(HSPath path) { return -1; }
  virtual int32_t removeFolder(HSPath path) { return -1; }
  virtual HSPath getParent(HSPath path) { return nullptr; }
  virtual HSClientFile reopen(HSClientFile file, int16_t mode, int32_t* error);
  // Unlike flush, this reports success by default.
  virtual int32_t hardFlush(HSClientFile file) { return 0; }
  // Calls getItemProps and puts the result into the cabinet, so overriding getItemProps is enough
  // to serve both.
  virtual int32_t getItemPropsAsCab(HSPath path, HSCabinet cabinet);
  virtual int32_t canPerformOpOnItem(HSPath path, const char* operation) { return -1; }
  virtual int32_t performOpOnItem(HSPath path, const char* operation, HSCabinet parameters) { return -1; }
  virtual int32_t acquirePlatformPath(HSPath path, HSAtom kind, HSPlatformPath* platformPath) { return -1; }
  virtual void releasePlatformPath(HSPlatformPath platformPath) {}

  // What the host knows the file system by.
  HSFileSystem getHSFileSys() { return &record_; }

 protected:
  // Protected, so that only derived classes can be made, and none can be deleted through a pointer
  // to this class.
  CHSFileSysImpl() = default;
  virtual ~CHSFileSysImpl() = default;

 private:
  // CHSFileSys fills its slots and registers its address, so it has to live, in the same place,
  // until it is unregistered.
  HSFileSystemRec record_;
};
