// The interface broker: a register of procedures, and its own interfaces for memory, texts and errors.
#include "host/api/libZOL.h"

#include <malloc.h>

#include <cstdio>
#include <cstdlib>
#include <map>
#include <string>
#include <utility>

struct ZOLStringAtom {
  std::string text;
  int references = 1;
};

struct ZOLError {
  ZOLStringAtom* message;
  ZOLStringAtom* component;
  int32_t id;
  void* data;
  ZOLFreeData* freeData;
  int references = 1;
};

namespace {

using Interface = std::map<std::pair<std::string, std::string>, HostProcedure>;
std::map<std::string, Interface> gInterfaces;
uint32_t gUnregisterCount = 1;

HostProcedure lookUp(const char* interface, const char* name, const char* qualifiedName) {
  const auto procedures = gInterfaces.find(interface);
  if (procedures == gInterfaces.end()) return nullptr;
  const auto found = procedures->second.find({name, qualifiedName});
  return found == procedures->second.end() ? nullptr : found->second;
}

bool registerProcedure(const char* interface, const char* name, const char* qualifiedName, HostProcedure procedure) {
  return procedure && gInterfaces[interface].try_emplace({name, qualifiedName}, procedure).second;
}

constexpr ZOLCoreInterface kCore{
    .ZOLRegisterProcAddress = &registerProcedure,
    .ZOLReportError = [](const char* text) { std::fprintf(stderr, "libZOL: %s\n", text); },
    .ZOLUnregisterInterface = [](const char* interface) { gUnregisterCount += uint32_t(gInterfaces.erase(interface)); },
    .ZOLGetUnregisterCountAddr = []() -> const uint32_t* { return &gUnregisterCount; },
    .ZOLIsMultiThreaded = [] { return false; }};

constexpr ZOLMemoryInterface kMemory{&std::malloc, &std::realloc, &std::free, &malloc_usable_size};

ZOLStringAtom* newAtom(const char* text) { return new ZOLStringAtom{text ? text : ""}; }

void releaseAtom(ZOLStringAtom* atom) {
  if (atom && --atom->references == 0) delete atom;
}

constexpr ZOLStringInterface kStrings{.NewStringAtom = &newAtom,
                                      .DeleteStringAtom = &releaseAtom,
                                      .GetCString = [](ZOLStringAtom* atom) { return atom->text.c_str(); },
                                      .AddRef = [](ZOLStringAtom* atom) { ++atom->references; }};

void addReference(ZOLError* error) {
  if (error) ++error->references;
}

void releaseError(ZOLError* error) {
  if (!error || --error->references > 0) return;
  if (error->freeData) error->freeData(error->data);
  releaseAtom(error->message);
  releaseAtom(error->component);
  delete error;
}

ZOLError* newError(const char* message, const char* component, int32_t id, void* data, ZOLFreeData* freeData) {
  return new ZOLError{newAtom(message), newAtom(component), id, data, freeData};
}

ZOLError* coreError(KLTErrorID id) {
  static ZOLError* const general = newError("General error", kKLTComponent, kKLTGeneralError, nullptr, nullptr);
  static ZOLError* const outOfMemory = newError("Out of memory", kKLTComponent, kKLTOutOfMemory, nullptr, nullptr);
  ZOLError* const error = id == kKLTOutOfMemory ? outOfMemory : general;
  addReference(error);
  return error;
}

constexpr ZOLErrorInterface kErrors{.NewError = &newError,
                                    .GetCoreError = &coreError,
                                    .AddRef = &addReference,
                                    .Release = &releaseError,
                                    .GetErrorMessage = [](ZOLError* error) { return error->message; },
                                    .GetComponent = [](ZOLError* error) { return error->component; },
                                    .GetID = [](ZOLError* error) { return error->id; },
                                    .GetErrorInfo = [](ZOLError* error) { return error->data; }};

// Clients do not start without containers, but this broker has none: whatever is asked of it is refused.
struct Refusal {
  template <class Result, class... Arguments>
  using Procedure = Result (*)(Arguments...);

  template <class Result, class... Arguments>
  constexpr operator Procedure<Result, Arguments...>() const {
    return [](Arguments...) -> Result {
      if constexpr (std::is_same_v<Result, ZOLError*>)
        return newError("This broker has no containers", "ZOL", 0, nullptr, nullptr);
      else
        return Result();
    };
  }
};
#define REFUSE(...) Refusal(),
constexpr ZOLContainerInterface kContainers{ZOL_CONTAINERS(REFUSE)};

template <class... Interfaces>
bool registerAll(const Interfaces&... records) {
  return (ZOLRegisterInterface(&registerProcedure, records) && ...);
}

}  // namespace

ZOLLookUp* ZOLGetGetProcAddress() {
  static const bool isStarted = registerAll(kCore, kMemory, kStrings, kErrors, kContainers);
  return isStarted ? &lookUp : nullptr;
}
