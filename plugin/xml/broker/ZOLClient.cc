/*
 * Connects the plug-in to the interface broker and turns the broker's errors into exceptions and
 * back. ZOLClientInit stores the look-up function and the address of the broker's unregister
 * count: interface tables load through the first, and the second tells when they are out of date.
 * LazyTerminate objects enter a list on construction, which start and stop walk. Both globals are
 * cleared together, after which PeekProcTable answers null.
 */
#include "plugin/xml/broker/ZOLClient.h"

#include <list>
#include <new>
#include <string_view>
#include <tuple>

namespace ZOL_T_NMT {
namespace {

using Errors = TZOLInterfaceClient<ZOLErrorInterface>;

ZOLLookUp* gLookUp = nullptr;

// A local static, so that the list exists before the first LazyTerminate object enters it, in
// whatever order global objects are built.
std::list<LazyTerminate*>& members() {
  static std::list<LazyTerminate*> all;
  return all;
}

void forgetBroker() {
  gLookUp = nullptr;
  gZOLUnregisterCount = nullptr;
}

const char* textOf(ZOLStringAtom* atom) { return TZOLInterfaceClient<ZOLStringInterface>::Procs().GetCString(atom); }

}  // namespace

// --- Start and stop ---

bool ZOLClientInit(ZOLLookUp* lookUp) {
  if (gLookUp) return true;
  if (!lookUp) return false;
  std::tuple<ZOLCoreInterface, ZOLContainerInterface, ZOLErrorInterface, ZOLStringInterface, ZOLMemoryInterface> needed;
  // A test that the broker offers all five interfaces. Of these tables only the core one is used,
  // for the address of the count; then they are dropped.
  if (!std::apply([&](auto&... each) { return (ZOLLoadInterface(lookUp, each) && ...); }, needed)) return false;
  gLookUp = lookUp;
  // Set before the members start, as their Initialize may already ask for tables.
  gZOLUnregisterCount = std::get<ZOLCoreInterface>(needed).ZOLGetUnregisterCountAddr();
  if (LazyTerminate::InitializeAll()) return true;
  forgetBroker();
  return false;
}

void ZOLClientTerminate() {
  if (!gLookUp) return;
  LazyTerminate::TerminateAll();
  forgetBroker();
}

void ZOLClientKill() {
  // Cleared first, unlike in ZOLClientTerminate: CallIfThere then does nothing when members let go
  // of broker objects.
  forgetBroker();
  LazyTerminate::TerminateAll();
}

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
    // The member that failed gets no Terminate, so its Initialize must undo its own part.
    for (auto started = members().begin(); started != next; ++started) (*started)->Terminate();
    return false;
  }
  return true;
}

void LazyTerminate::TerminateAll() {
  // A Terminate must not destroy its own object: that would remove the list entry on which the
  // loop stands.
  for (LazyTerminate* member : members()) member->Terminate();
}

// --- Errors ---

CZOLError::CZOLError(ZOLError* error)
    : runtime_error(error ? textOf(Errors::Procs().GetErrorMessage(error)) : "Invalid CZOLError"),
      error_(TZOLReference<ZOLErrorInterface, ZOLError>(error, true)) {}

ZOLError* CZOLError::Create(const std::exception& exception) {
  const ZOLErrorInterface& errors = Errors::Procs();
  const auto* const own = dynamic_cast<const CZOLError*>(&exception);
  if (own && own->error_) {
    errors.AddRef(own->error_.get());
    return own->error_.get();
  }
  if (dynamic_cast<const std::bad_alloc*>(&exception)) return errors.GetCoreError(kKLTOutOfMemory);
  return errors.NewError(exception.what(), own ? own->component_ : kKLTComponent, kKLTGeneralError, nullptr, nullptr);
}

void ZOLThrowError(ZOLError* error) {
  // Built first, so that it owns the reference and gives it back also when bad_alloc is thrown.
  const CZOLError exception(error);
  if (error && Errors::Procs().GetID(error) == kKLTOutOfMemory &&
      std::string_view(textOf(Errors::Procs().GetComponent(error))) == kKLTComponent)
    throw std::bad_alloc();
  throw exception;
}

// --- Tables ---

HostProcedure ZOLQueryProcAddress(const char* interface, const char* name, const char* qualifiedName) {
  return gLookUp ? gLookUp(interface, name, qualifiedName) : nullptr;
}

HostProcedure ZOLGetProcAddress(const char* interface, const char* name, const char* qualifiedName) {
  const HostProcedure procedure = ZOLQueryProcAddress(interface, name, qualifiedName);
  if (!procedure) throw CZOLError(std::string(interface) + " has no " + name, "ZOL");
  return procedure;
}

}  // namespace ZOL_T_NMT
