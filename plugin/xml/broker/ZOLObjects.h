// The broker's texts, containers, caches and buffers as C++ objects. Nothing in Marqel calls these: of the broker it
// only needs the XML engine (CTXE8Expat.h). Our own broker has the texts; making any of the others throws CZOLError.
#pragma once

#include <map>

#include "plugin/xml/broker/ZOLClient.h"

namespace ZOL_T_NMT {

// --- Texts ---

class CZOLStringAtom : public TZOLReference<ZOLStringInterface, ZOLStringAtom, &ZOLStringInterface::DeleteStringAtom> {
 public:
  using TZOLReference::TZOLReference;
  explicit CZOLStringAtom(const char* text);

  const char* c_str() const;  // null without an atom
  CZOLStringAtom operator+(const CZOLStringAtom& other) const;
  static CZOLStringAtom ToHex(const void* pointer);  // "0x000000ff"
};

// --- Containers ---

class CZOLContainerHolder : public TZOLReference<ZOLContainerInterface, ZOLContainer> {
 public:
  using TZOLReference::TZOLReference;
  CZOLContainerHolder();  // a new container
};

// A container that nobody counts. Adopt it.
using CZOLCachedContainerHolder =
    TZOLReference<ZOLContainerInterface, ZOLContainer, &ZOLContainerInterface::DeleteUnownedContainer>;

struct CZOLContainer {
  static void* BCGetInstance(ZOLContainer* container, const CZOLStringAtom& name);
  // Null for a method that the container lacks. When it is `required`, that is the broker's error.
  static HostProcedure GetMethod(ZOLContainer* container, const char* name, const char* qualifiedName, bool required);
  // One address for all containers of a class.
  static const char* GetSignature(ZOLContainer* container);
};

// Fills a record like those of the broker's interfaces. False when a method is missing that was not required.
template <class Methods>
bool ZOLLoadMethodTable(ZOLContainer* container, bool required, Methods& methods) {
  return ZOLLoadInterface(
      [=](const char*, const char* name, const char* qualifiedName) {
        return CZOLContainer::GetMethod(container, name, qualifiedName, required);
      },
      methods);
}

// Keeps the methods of each class of containers until the client ends.
template <class Methods>
class TDelVTabList : LazyTerminate {
 public:
  // Null for a class that lacks one of them.
  static const Methods* GetVTabDynamic(ZOLContainer* container) {
    static TDelVTabList list;
    Table& table = list.tables_[CZOLContainer::GetSignature(container)];
    if (const uint32_t count = *gZOLUnregisterCount; table.count != count) {
      table.isValid = ZOLLoadMethodTable(container, false, table.methods);
      table.count = count;
    }
    return table.isValid ? &table.methods : nullptr;
  }

 private:
  struct Table {
    uint32_t count = 0;  // the broker's, when the table was filled
    bool isValid = false;
    Methods methods{};
  };
  void Terminate() override { tables_.clear(); }

  std::map<const char*, Table> tables_;  // by signature
};

#define ZOL_DATA_STORE(X) \
  X(GetBlock, "ZOLDataStoreGetBlockProcV2", ZOLError*(ZOLContainer*, const void** bytes, std::size_t* size))
ZOL_INTERFACE(ZOLDataStoreInterface, ZOL_DATA_STORE, "ZOLDataStoreInterface");

#define ZOL_SIZED_DATA_STORE(X) X(GetSize, "ZOLSizedDataStoreGetSizeProc", ZOLError*(ZOLContainer*, std::size_t*))
ZOL_INTERFACE(ZOLSizedDataStoreInterface, ZOL_SIZED_DATA_STORE, "ZOLSizedDataStoreInterface");

#define ZOL_DATA_BLOCK_STREAM(X)                                     \
  X(GetNextBlock, "ZOLDataBlockStreamGetNextBlockProc",              \
    ZOLError*(ZOLContainer*, const void** bytes, std::size_t* size)) \
  X(Rewind, "ZOLDataBlockStreamRewindProc", ZOLError*(ZOLContainer*))
ZOL_INTERFACE(ZOLDataBlockStreamInterface, ZOL_DATA_BLOCK_STREAM, "ZOLDataBlockStreamInterface");

// --- Caches ---

struct ZOLCacheID;
#define ZOL_CACHE(X)                                                                       \
  X(NewCacheID, "ZOLCacheNewCacheIDProc", ZOLCacheID*())                                   \
  X(AddRef, "ZOLCacheAddRefProc", void(ZOLCacheID*))                                       \
  X(Release, "ZOLCacheReleaseProc", void(ZOLCacheID*))                                     \
  X(MarkNoPurge, "ZOLCacheMarkNoPurgeProcV2", void(ZOLCacheID*, void* key, int32_t count)) \
  X(MarkPurge, "ZOLCacheMarkPurgeProc", void(ZOLCacheID*, void* key))                      \
  X(AddClientPurge, "ZOLCacheAddRemoveClientPurgeProcV2", void(HostProcedure))             \
  X(RemoveClientPurge, "ZOLCacheAddRemoveClientPurgeProcV2", void(HostProcedure))
ZOL_INTERFACE(ZOLCacheInterface, ZOL_CACHE, "ZOLCacheInterface");

class CZOLCacheID : public TZOLReference<ZOLCacheInterface, ZOLCacheID> {
 public:
  using TZOLReference::TZOLReference;
  CZOLCacheID();  // a new one
};

// Keeps an entry of a cache from being purged, as long as a copy of this lives.
class CZOLCacheLock {
 public:
  CZOLCacheLock(const CZOLCacheID& id, void* key);

 private:
  std::shared_ptr<ZOLCacheID> locked_;
};

// An entry that the broker deletes.
class CZOLCacheBase {
 public:
  virtual ~CZOLCacheBase() = default;
  virtual void Delete(bool flag) = 0;
};
inline void ZOLDeleteCacheItem(CZOLCacheBase* item, long flag) { item->Delete(flag != 0); }

// A cache of our own. All of them are emptied when the broker is short of memory, and when the client ends.
class CZOLStaticCacheBase {
 public:
  CZOLStaticCacheBase(const CZOLStaticCacheBase&) = delete;
  CZOLStaticCacheBase& operator=(const CZOLStaticCacheBase&) = delete;
  static void ClearAll();

 protected:
  CZOLStaticCacheBase();
  virtual ~CZOLStaticCacheBase();
  virtual void Clear() = 0;
};

// --- Buffers ---

struct ZOLSharedBuff;
#define ZOL_SHARED_BUFFERS(X)                                                                         \
  X(NewBuffer, "ZOLSharedBuffNewBufferV2Proc", ZOLSharedBuff*(std::size_t, void* data, ZOLFreeData*)) \
  X(AddRef, "ZOLSharedBuffAddRefProc", void(ZOLSharedBuff*))                                          \
  X(Release, "ZOLSharedBuffReleaseProc", void(ZOLSharedBuff*))                                        \
  X(GetBuffer, "ZOLSharedBuffGetBufferProc", void*(ZOLSharedBuff*))                                   \
  X(GetSize, "ZOLSharedBuffGetSizeProc", std::size_t(ZOLSharedBuff*))
ZOL_INTERFACE(ZOLSharedBuffInterface, ZOL_SHARED_BUFFERS, "ZOLSharedBuffInterface");

struct CZOLSharedBuff : TZOLReference<ZOLSharedBuffInterface, ZOLSharedBuff> {
  using TZOLReference::TZOLReference;
  // The data are the broker's from now on. When it cannot take them they are freed, and this throws.
  static CZOLSharedBuff NewBuffer(std::size_t size, void* data, ZOLFreeData* freeData);
};
inline void ZOLDeleteSharedBuff(void* memory) {
  TZOLInterfaceClient<ZOLMemoryInterface>::CallIfThere(&ZOLMemoryInterface::Free, memory);
}

// Data that the last copy gives back.
struct CZOLDataBlockPtr : std::shared_ptr<void> {
  CZOLDataBlockPtr(void* data, std::size_t size, void* clientData, void (*release)(void* clientData, void* data))
      : shared_ptr(data, [=](void* last) { release(clientData, last); }), size(size) {}
  std::size_t size;
};

}  // namespace ZOL_T_NMT
