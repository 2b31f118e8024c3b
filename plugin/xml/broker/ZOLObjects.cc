#include "plugin/xml/broker/ZOLObjects.h"

#include <cinttypes>
#include <cstdio>
#include <new>
#include <string>

namespace ZOL_T_NMT {
namespace {

using Strings = TZOLInterfaceClient<ZOLStringInterface>;
using Containers = TZOLInterfaceClient<ZOLContainerInterface>;
using Caches = TZOLInterfaceClient<ZOLCacheInterface>;

void throwIfAny(ZOLError* error) {
  if (error) ZOLThrowError(error);
}

ZOLContainer* newContainer() {
  ZOLContainer* made = nullptr;
  throwIfAny(Containers::Procs().NewContainer(&made));
  return made;
}

ZOLContainer* referenced(ZOLContainer* container) {
  if (container && !Containers::Procs().AddRef(container)) throw CZOLError("invalid container", "");
  return container;
}

const char* signatureOf(ZOLContainer* container) {
  if (!container) return nullptr;
  const char* primary = reinterpret_cast<const char*>(container) + Containers::Procs().GetOffsetToPrimaryInstance();
  return reinterpret_cast<const ZOLPrimaryInstance*>(primary)->signature;
}

std::vector<CZOLStaticCacheBase*>& staticCaches() {
  static std::vector<CZOLStaticCacheBase*> all;
  return all;
}

}  // namespace

// --- Texts ---

CZOLStringAtom::CZOLStringAtom(const char* text) : TZOLReference(Strings::Procs().NewStringAtom(text), true) {
  if (!get()) throw std::bad_alloc();
}

const char* CZOLStringAtom::c_str() const { return get() ? Strings::Procs().GetCString(get()) : nullptr; }

CZOLStringAtom CZOLStringAtom::operator+(const CZOLStringAtom& other) const {
  return CZOLStringAtom((std::string(get() ? c_str() : "") + (other.get() ? other.c_str() : "")).c_str());
}

CZOLStringAtom CZOLStringAtom::ToHex(const void* pointer) {
  char text[24];
  std::snprintf(text, sizeof text, "0x%08" PRIxPTR, reinterpret_cast<uintptr_t>(pointer));
  return CZOLStringAtom(text);
}

// --- Containers ---

CZOLContainerHolder::CZOLContainerHolder() : TZOLReference(newContainer(), true) {}

CZOLContainerHolder::CZOLContainerHolder(ZOLContainer* container, bool adopt)
    : TZOLReference(adopt ? container : referenced(container), true) {}

void DeleteUnownedContainer::operator()(ZOLContainer* container) const {
  Containers::GiveBack(&ZOLContainerInterface::DeleteUnownedContainer, container);
}

void* CZOLContainer::BCGetInstance(ZOLContainer* container, const CZOLStringAtom& name) {
  void* instance = nullptr;
  throwIfAny(Containers::Procs().NGetInstance(&instance, container, name.get()));
  return instance;
}

bool ZOLLoadMethodTable(std::span<const _t_ZOLFTabEntry> entries, ZOLContainer* container, bool optional,
                        HostProcedure* methods) {
  for (const _t_ZOLFTabEntry& entry : entries) {
    HostProcedure& method = *methods++ = nullptr;
    const CZOLStringAtom name(entry.name), qualifiedName(entry.qualifiedName);
    throwIfAny(Containers::Procs().GetMethod(&method, container, name.get(), qualifiedName.get(), !optional));
    if (optional && !method) return false;
  }
  return true;
}

const HostProcedure* ZOLVTabListGeneric::GetVTabDynamic(ZOLContainer* container) {
  const char* signature = signatureOf(container);
  if (!signature) throw CZOLError("couldn't get signature", "");
  ZOLVTabGeneric& table = tables_[signature];
  if (table.count != *gZOLUnregisterCount) {
    table.methods.resize(entries_.size());
    table.isValid = ZOLLoadMethodTable(entries_, container, true, table.methods.data());
    table.count = *gZOLUnregisterCount;
  }
  return table.isValid ? table.methods.data() : nullptr;
}

ZOLVTabListGeneric& VTabListOf(ZOLMethods interface) {
  using Entries = std::vector<_t_ZOLFTabEntry>;
  static ZOLVTabListGeneric lists[] = {
      ZOLVTabListGeneric(Entries{{"GetBlock", "ZOLDataStoreGetBlockProcV2"}}),
      ZOLVTabListGeneric(Entries{{"GetSize", "ZOLSizedDataStoreGetSizeProc"}}),
      ZOLVTabListGeneric(
          Entries{{"GetNextBlock", "ZOLDataBlockStreamGetNextBlockProc"}, {"Rewind", "ZOLDataBlockStreamRewindProc"}}),
      ZOLVTabListGeneric(Entries{{"Read", "ZOLSimpleStreamReadProc"}, {"Write", "ZOLSimpleStreamWriteProc"}}),
      ZOLVTabListGeneric(
          Entries{{"CreateIndependentlyRewindableStream", "ZOLRewindableStreamCreateIndependentlyRewindableStreamProc"},
                  {"Rewind", "ZOLRewindableStreamRewindProc"}}),
      ZOLVTabListGeneric(Entries{
          {"CreateIndependentlyPositionableStream", "ZOLPositionableStreamCreateIndependentlyPositionableStreamProc"},
          {"Mark", "ZOLPositionableStreamMarkProc"},
          {"Seek", "ZOLPositionableStreamSeekProc"}})};
  return lists[int(interface)];
}

// --- Caches ---

CZOLCacheID::CZOLCacheID() : TZOLReference(Caches::Procs().NewCacheID(), true) {
  if (!get()) throw CZOLError("couldn't create cacheID", "");
}

CZOLCacheLock::CZOLCacheLock(const CZOLCacheID& id, void* key) : id_(id), key_(key) {
  if (id_.get()) Caches::Procs().MarkNoPurge(id_.get(), key_, 1);
}

CZOLCacheLock::~CZOLCacheLock() {
  try {
    if (id_.get()) Caches::Procs().MarkPurge(id_.get(), key_);
  } catch (const CZOLError&) {  // the cache is gone
  }
}

CZOLStaticCacheBase::CZOLStaticCacheBase() { staticCaches().push_back(this); }
CZOLStaticCacheBase::~CZOLStaticCacheBase() { std::erase(staticCaches(), this); }

void CZOLStaticCacheBase::ClearAll() {
  for (CZOLStaticCacheBase* cache : staticCaches()) cache->Clear();
}

// The first of them speaks to the broker for all.
bool CZOLStaticCacheBase::Initialize() {
  if (this == staticCaches().front()) Caches::Procs().AddClientPurge(&ClearAll);
  return true;
}

void CZOLStaticCacheBase::Terminate() {
  if (this == staticCaches().front()) Caches::GiveBack(&ZOLCacheInterface::RemoveClientPurge, &ClearAll);
  Clear();
}

// --- Buffers ---

CZOLSharedBuff CZOLSharedBuff::NewBuffer(std::size_t size, void* data, ZOLFreeData* freeData) {
  if (ZOLSharedBuff* buffer = TZOLInterfaceClient<ZOLSharedBuffInterface>::Procs().NewBuffer(size, data, freeData))
    return {buffer, true};
  if (data && freeData) freeData(data);
  throw std::bad_alloc();
}

}  // namespace ZOL_T_NMT
