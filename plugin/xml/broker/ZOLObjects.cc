/*
 * Wraps the broker's texts, containers, cache IDs and buffers, and turns an error or a null where
 * an object was due into an exception. It also links our own caches to the broker: each
 * CZOLStaticCacheBase enters itself in one registry when it is made and leaves it when it is
 * destroyed. The first to enter links ClearAll, and the last to leave unlinks it.
 */
#include "plugin/xml/broker/ZOLObjects.h"

#include <cinttypes>
#include <cstdio>
#include <new>
#include <string>
#include <vector>

namespace ZOL_T_NMT {
namespace {

using Strings = TZOLInterfaceClient<ZOLStringInterface>;
using Containers = TZOLInterfaceClient<ZOLContainerInterface>;
using Caches = TZOLInterfaceClient<ZOLCacheInterface>;

// Has the broker empty our caches, as long as there are any.
class CacheRegistry : LazyTerminate {
 public:
  void add(CZOLStaticCacheBase* cache) {
    caches_.push_back(cache);
    // Later caches need no link of their own, because ClearAll goes through the whole list.
    if (caches_.size() == 1) Initialize();  // when the client has started long ago
  }
  void remove(CZOLStaticCacheBase* cache) {
    std::erase(caches_, cache);
    if (caches_.empty()) unlink();
  }
  const std::vector<CZOLStaticCacheBase*>& caches() const { return caches_; }

 private:
  bool Initialize() override {
    if (!caches_.empty()) Caches::CallIfThere(&ZOLCacheInterface::AddClientPurge, &CZOLStaticCacheBase::ClearAll);
    return true;
  }
  void Terminate() override {
    // The list itself is kept, so that another Initialize links the same caches again.
    if (!caches_.empty()) unlink();
    CZOLStaticCacheBase::ClearAll();
  }
  static void unlink() { Caches::CallIfThere(&ZOLCacheInterface::RemoveClientPurge, &CZOLStaticCacheBase::ClearAll); }

  std::vector<CZOLStaticCacheBase*> caches_;
};

CacheRegistry& registry() {
  // Built at the latest by the constructor of the first cache, and so destroyed after it when that
  // cache is static, whatever the order of the source files.
  static CacheRegistry all;
  return all;
}

}  // namespace

// --- Texts ---

CZOLStringAtom::CZOLStringAtom(const char* text) : TZOLReference(Strings::Procs().NewStringAtom(text), true) {
  if (!get()) throw std::bad_alloc();
}

const char* CZOLStringAtom::c_str() const { return get() ? Strings::Procs().GetCString(get()) : nullptr; }

CZOLStringAtom CZOLStringAtom::operator+(const CZOLStringAtom& other) const {
  // A missing atom counts as an empty text, as std::string cannot be made from the null of
  // c_str().
  return CZOLStringAtom((std::string(get() ? c_str() : "") + (other ? other.c_str() : "")).c_str());
}

CZOLStringAtom CZOLStringAtom::ToHex(const void* pointer) {
  // Enough for 64 bits: "0x", sixteen digits and the final null make 19.
  char text[24];
  std::snprintf(text, sizeof text, "0x%08" PRIxPTR, reinterpret_cast<uintptr_t>(pointer));
  return CZOLStringAtom(text);
}

// --- Containers ---

CZOLContainerHolder::CZOLContainerHolder() {
  ZOLContainer* made = nullptr;
  if (ZOLError* error = Containers::Procs().NewContainer(&made)) ZOLThrowError(error);
  *this = {made, true};
}

void* CZOLContainer::BCGetInstance(ZOLContainer* container, const CZOLStringAtom& name) {
  void* instance = nullptr;
  if (ZOLError* error = Containers::Procs().NGetInstance(&instance, container, name.get())) ZOLThrowError(error);
  return instance;
}

HostProcedure CZOLContainer::GetMethod(ZOLContainer* container, const char* name, const char* qualifiedName,
                                       bool required) {
  const CZOLStringAtom shortAtom(name), qualifiedAtom(qualifiedName);
  HostProcedure method = nullptr;
  if (ZOLError* error =
          Containers::Procs().GetMethod(&method, container, shortAtom.get(), qualifiedAtom.get(), required))
    ZOLThrowError(error);
  return method;
}

const char* CZOLContainer::GetSignature(ZOLContainer* container) {
  const char* signature = nullptr;
  if (container) {
    // The offset is in bytes, hence the cast to char*. TDelVTabList compares the signature by its
    // address and not by its text.
    const char* const primary = reinterpret_cast<char*>(container) + Containers::Procs().GetOffsetToPrimaryInstance();
    signature = reinterpret_cast<const ZOLPrimaryInstance*>(primary)->signature;
  }
  if (!signature) throw CZOLError("couldn't get signature", "");
  return signature;
}

// --- Caches ---

CZOLCacheID::CZOLCacheID() : TZOLReference(Caches::Procs().NewCacheID(), true) {
  if (!get()) throw CZOLError("couldn't create cacheID", "");
}

CZOLCacheLock::CZOLCacheLock(const CZOLCacheID& id, void* key) {
  if (!id) return;
  Caches::Procs().MarkNoPurge(id.get(), key, 1);
  // The copy of id in the lambda keeps the broker's ID alive until the last copy of the lock is
  // gone and the key is marked for purging again.
  locked_.reset(id.get(),
                [id, key](ZOLCacheID* locked) { Caches::CallIfThere(&ZOLCacheInterface::MarkPurge, locked, key); });
}

CZOLStaticCacheBase::CZOLStaticCacheBase() { registry().add(this); }
CZOLStaticCacheBase::~CZOLStaticCacheBase() { registry().remove(this); }

void CZOLStaticCacheBase::ClearAll() {
  // Clear() must not create or destroy a cache, which would change the list during this loop.
  for (CZOLStaticCacheBase* cache : registry().caches()) cache->Clear();
}

// --- Buffers ---

CZOLSharedBuff CZOLSharedBuff::NewBuffer(std::size_t size, void* data, ZOLFreeData* freeData) {
  const auto free = [freeData](void* refused) {
    if (freeData) freeData(refused);
  };
  // Frees the data when the lookup of the procedure throws and when the buffer is null. For null
  // data a unique_ptr does not call its deleter.
  std::unique_ptr<void, decltype(free)> ours(data, free);
  ZOLSharedBuff* const buffer = TZOLInterfaceClient<ZOLSharedBuffInterface>::Procs().NewBuffer(size, data, freeData);
  if (!buffer) throw std::bad_alloc();
  ours.release();
  return {buffer, true};
}

}  // namespace ZOL_T_NMT
