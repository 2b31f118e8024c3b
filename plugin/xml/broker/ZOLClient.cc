#include "plugin/xml/broker/ZOLClient.h"

#include <list>
#include <new>
#include <string_view>

namespace ZOL_T_NMT {
namespace {

using Strings = TZOLInterfaceClient<ZOLStringInterface>;
using Errors = TZOLInterfaceClient<ZOLErrorInterface>;

ZOLLookUp* gLookUp = nullptr;
ZOLCoreInterface gCore{};
bool gIsStarted = false;
bool gIsKilled = false;

std::list<LazyTerminate*>& members() {
  static std::list<LazyTerminate*> all;
  return all;
}

template <class... Interfaces>
bool loadAnew() {
  (TZOLInterfaceClient<Interfaces>::Forget(), ...);
  return (TZOLInterfaceClient<Interfaces>::PeekProcTable() && ...);
}

bool start() {
  ZOLCoreInterface::Procedures core{};
  if (!ZOLLoadProcTable(ZOLCoreInterface::kEntries, ZOLCoreInterface::kName, core.data())) return false;
  gCore = std::bit_cast<ZOLCoreInterface>(core);
  gZOLUnregisterCount = gCore.ZOLGetUnregisterCountAddr();
  if (!loadAnew<ZOLContainerInterface, ZOLErrorInterface, ZOLStringInterface, ZOLMemoryInterface>()) return false;
  gIsStarted = true;
  gIsKilled = false;
  return LazyTerminate::InitializeAll();
}

void forgetBroker() {
  gLookUp = nullptr;
  gCore = {};
  gZOLUnregisterCount = nullptr;
  gIsStarted = false;
}

}  // namespace

// --- Start and stop ---

bool ZOLClientInit(ZOLLookUp* lookUp) {
  if (gLookUp) return true;
  gLookUp = lookUp;
  if (!start()) forgetBroker();
  return gLookUp != nullptr;
}

void ZOLClientTerminate() {
  if (!gLookUp) return;
  LazyTerminate::TerminateAll();
  forgetBroker();
}

void ZOLClientKill() {
  gIsKilled = true;
  LazyTerminate::KillAll();
  forgetBroker();
}

bool ZOLIsKilled() { return gIsKilled; }

LazyTerminate::LazyTerminate() { members().push_front(this); }
LazyTerminate::~LazyTerminate() { members().remove(this); }

bool LazyTerminate::InitializeAll() {
  const auto initialize = [](LazyTerminate* member) {
    try {
      return member->Initialize();
    } catch (const std::exception&) {
      return false;
    }
  };
  for (auto next = members().begin(); next != members().end(); ++next) {
    if (initialize(*next)) continue;
    for (auto started = members().begin(); started != next; ++started) (*started)->Terminate();
    return false;
  }
  return true;
}

void LazyTerminate::TerminateAll() {
  for (LazyTerminate* member : members()) member->Terminate();
}

void LazyTerminate::KillAll() {
  for (LazyTerminate* member : members()) member->Kill();
}

// --- The broker's core ---

HostProcedure ZOLQueryProcAddress(const char* interface, const char* name, const char* qualifiedName) {
  return gLookUp ? gLookUp(interface, name, qualifiedName) : nullptr;
}

HostProcedure ZOLGetProcAddress(const char* interface, const char* name, const char* qualifiedName) {
  const HostProcedure procedure = ZOLQueryProcAddress(interface, name, qualifiedName);
  if (procedure || !gIsStarted) return procedure;
  // An error of the broker cannot be made when it is the errors that are missing.
  throw std::string_view(interface) == ZOLErrorInterface::kName ? CZOLError() : CZOLError("", "ZOL");
}

bool ZOLRegisterProcAddress(const char* interface, const char* name, const char* qualifiedName,
                            HostProcedure procedure) {
  return gLookUp && gCore.ZOLRegisterProcAddress(interface, name, qualifiedName, procedure);
}

void ZOLUnregisterInterface(const char* interface) {
  if (gLookUp) gCore.ZOLUnregisterInterface(interface);
}

void ZOLReportError(const char* text) {
  if (gLookUp) gCore.ZOLReportError(text);
}

bool ZOLIsMultiThreaded() { return gLookUp && gCore.ZOLIsMultiThreaded(); }

bool ZOLLoadProcTable(std::span<const _t_ZOLFTabEntry> entries, const char* interface, HostProcedure* procedures) {
  for (std::size_t i = entries.size(); i-- > 0;) {
    procedures[i] = ZOLGetProcAddress(interface, entries[i].name, entries[i].qualifiedName);
    if (!procedures[i]) return false;
  }
  return true;
}

// --- Errors ---

void ZOLThrowMissingInterfaceError() {
  throw Errors::PeekProcTable() ? CZOLError("Missing Interface", "ZOL") : CZOLError();
}

CZOLError::CZOLError(KLTErrorID id) : CZOLError(Errors::Procs().GetCoreError(id)) {}

CZOLError::CZOLError(const char* message, const char* component, int32_t id, void* data, ZOLFreeData* freeData)
    : CZOLError(Errors::Procs().NewError(message, component, id, data, freeData)) {}

const char* CZOLError::what() const noexcept {
  try {
    if (error_.get()) return Strings::Procs().GetCString(Errors::Procs().GetErrorMessage(error_.get()));
  } catch (const CZOLError&) {  // the broker is gone
  }
  return "Invalid CZOLError";
}

ZOLError* CZOLError::Create(const std::exception& exception) {
  if (const auto* own = dynamic_cast<const CZOLError*>(&exception)) return CZOLError(*own).error_.release();
  if (dynamic_cast<const std::bad_alloc*>(&exception)) return Errors::Procs().GetCoreError(kKLTOutOfMemory);
  return Errors::Procs().NewError(exception.what(), kKLTComponent, kKLTGeneralError, nullptr, nullptr);
}

void ZOLThrowError(ZOLError* error) {
  const CZOLError exception(error);
  if (error && Errors::Procs().GetID(error) == kKLTOutOfMemory &&
      std::string_view(Strings::Procs().GetCString(Errors::Procs().GetComponent(error))) == kKLTComponent)
    throw std::bad_alloc();
  throw exception;
}

}  // namespace ZOL_T_NMT
