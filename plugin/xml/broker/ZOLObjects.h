// The broker's texts, containers, caches and buffers as C++ objects. Our own broker has only the texts: with it, making
// any of the others throws CZOLError.
#pragma once

#include <map>
#include <memory>
#include <vector>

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
  CZOLContainerHolder();                                     // a new container
  CZOLContainerHolder(ZOLContainer* container, bool adopt);  // throws for one that the broker does not know
};
using ZOLContainerBaseGeneric = CZOLContainerHolder;

// A container that nobody counts.
struct DeleteUnownedContainer {
  void operator()(ZOLContainer* container) const;
};
using CZOLCachedContainerHolder = std::unique_ptr<ZOLContainer, DeleteUnownedContainer>;

struct CZOLContainer {
  static void* BCGetInstance(ZOLContainer* container, const CZOLStringAtom& name);
};

// A method that is missing gives false when `optional`, and else the broker's error.
bool ZOLLoadMethodTable(std::span<const _t_ZOLFTabEntry> entries, ZOLContainer* container, bool optional,
                        HostProcedure* methods);

// The methods of one interface for each class of container, until the client ends.
class ZOLVTabListGeneric : LazyTerminate {
 public:
  explicit ZOLVTabListGeneric(std::vector<_t_ZOLFTabEntry> entries) : entries_(std::move(entries)) {}

  // Null when the class lacks one of them.
  const HostProcedure* GetVTabDynamic(ZOLContainer* container);

 private:
  struct ZOLVTabGeneric {
    uint32_t count = 0;  // the broker's, when the table was filled
    bool isValid = false;
    std::vector<HostProcedure> methods;
  };
  void Terminate() override { tables_.clear(); }
  void Kill() override { tables_.clear(); }

  const std::vector<_t_ZOLFTabEntry> entries_;
  std::map<const char*, ZOLVTabGeneric> tables_;  // by the address of the signature
};

enum class ZOLMethods {
  kDataStore,
  kSizedDataStore,
  kDataBlockStream,
  kSimpleStream,
  kRewindableStream,
  kPositionableStream
};
ZOLVTabListGeneric& VTabListOf(ZOLMethods interface);

// --- Caches ---

struct ZOLCacheID;
// The entries of type void() have no caller.
#define ZOL_CACHE(X)                                                                       \
  X(NewCacheID, "ZOLCacheNewCacheIDProc", ZOLCacheID*())                                   \
  X(AddRef, "ZOLCacheAddRefProc", void(ZOLCacheID*))                                       \
  X(Release, "ZOLCacheReleaseProc", void(ZOLCacheID*))                                     \
  X(Attach, "ZOLCacheAttachProcV2", void())                                                \
  X(Add, "ZOLCacheAddProc", void())                                                        \
  X(UpdateCost, "ZOLCacheUpdateCostProc", void())                                          \
  X(ReturnCost, "ZOLCacheReturnCostProc", void())                                          \
  X(MarkNoPurge, "ZOLCacheMarkNoPurgeProcV2", void(ZOLCacheID*, void* key, int32_t count)) \
  X(MarkPurge, "ZOLCacheMarkPurgeProc", void(ZOLCacheID*, void* key))                      \
  X(GetCacheTime, "ZOLCacheGetCacheTimeProc", void())                                      \
  X(CurrentCacheSize, "ZOLCurrentCacheSizeProc", void())                                   \
  X(NewCachePurge, "ZOLCacheNewCachePurgeProc", void())                                    \
  X(PurgeNextBlock, "ZOLCachePurgeNextBlockProc", void())                                  \
  X(DeleteCachePurge, "ZOLCacheDeleteCachePurgeProc", void())                              \
  X(PurgeAllStaticCaches, "ZOLCachePurgeAllStaticCachesProc", void())                      \
  X(AddClientPurge, "ZOLCacheAddRemoveClientPurgeProcV2", void(HostProcedure))             \
  X(RemoveClientPurge, "ZOLCacheAddRemoveClientPurgeProcV2", void(HostProcedure))          \
  X(NewCacheSet, "ZOLCacheNewCacheSetProc", void())                                        \
  X(AddRefCacheSet, "ZOLCacheAddRefCacheSetProc", void())                                  \
  X(DeleteCacheSet, "ZOLCacheDeleteCacheSetProc", void())                                  \
  X(SearchForID, "ZOLCacheSearchForIDProc", void())                                        \
  X(RemoveID, "ZOLCacheRemoveIDProc", void())                                              \
  X(RemoveIDs, "ZOLCacheRemoveIDsProc", void())
ZOL_INTERFACE(ZOLCacheInterface, "ZOLCacheInterface", ZOL_CACHE);

class CZOLCacheID : public TZOLReference<ZOLCacheInterface, ZOLCacheID> {
 public:
  using TZOLReference::TZOLReference;
  CZOLCacheID();  // a new one
};

// Keeps an entry of a cache from being purged.
class CZOLCacheLock {
 public:
  CZOLCacheLock(const CZOLCacheID& id, void* key);
  CZOLCacheLock(const CZOLCacheLock& other) : CZOLCacheLock(other.id_, other.key_) {}
  CZOLCacheLock& operator=(const CZOLCacheLock&) = delete;
  ~CZOLCacheLock();

 private:
  const CZOLCacheID id_;
  void* const key_;
};

// A cache of our own that the broker may empty when memory is short. It is emptied when the client ends, too.
class CZOLStaticCacheBase : LazyTerminate {
 public:
  CZOLStaticCacheBase();
  ~CZOLStaticCacheBase() override;
  static void ClearAll();

 protected:
  virtual void Clear() = 0;

 private:
  bool Initialize() override;
  void Terminate() override;
};

// --- Buffers ---

struct ZOLSharedBuff;
#define ZOL_SHARED_BUFFERS(X)                                                                         \
  X(NewBuffer, "ZOLSharedBuffNewBufferV2Proc", ZOLSharedBuff*(std::size_t, void* data, ZOLFreeData*)) \
  X(DeleteUnowned, "ZOLSharedBuffDelUnownedProc", void(ZOLSharedBuff*))                               \
  X(AddRef, "ZOLSharedBuffAddRefProc", void(ZOLSharedBuff*))                                          \
  X(Release, "ZOLSharedBuffReleaseProc", void(ZOLSharedBuff*))                                        \
  X(GetBuffer, "ZOLSharedBuffGetBufferProc", void*(ZOLSharedBuff*))                                   \
  X(GetSize, "ZOLSharedBuffGetSizeProc", std::size_t(ZOLSharedBuff*))
ZOL_INTERFACE(ZOLSharedBuffInterface, "ZOLSharedBuffInterface", ZOL_SHARED_BUFFERS);

struct CZOLSharedBuff : TZOLReference<ZOLSharedBuffInterface, ZOLSharedBuff> {
  using TZOLReference::TZOLReference;
  // The data are the broker's from now on; when it refuses them they are freed, and std::bad_alloc is thrown.
  static CZOLSharedBuff NewBuffer(std::size_t size, void* data, ZOLFreeData* freeData);
};

// Bytes that go back to their owner with the last copy of this.
struct CZOLDataBlockPtr {
  CZOLDataBlockPtr(void* bytes, std::size_t size, void* clientData, void (*release)(void* clientData, void* bytes))
      : data(bytes, [=](void* gone) { release(clientData, gone); }), size(size) {}

  std::shared_ptr<void> data;
  std::size_t size;
};

}  // namespace ZOL_T_NMT
