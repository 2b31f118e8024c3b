// The interface broker libZOL: libraries of one process register procedures with it by name, and look them up there.
//
// An interface is a list of procedures, written once: X(short name, qualified name, type). ZOL_INTERFACE makes of it a
// record of pointers with their names: the provider fills and registers it, and the client fills it by asking.
#pragma once

#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>
#include <type_traits>

#include "host/api/HostTable.h"

// Null for a name that nobody has registered.
using ZOLLookUp = HostProcedure(const char* interface, const char* name, const char* qualifiedName);
extern "C" [[gnu::visibility("default")]] ZOLLookUp* ZOLGetGetProcAddress();
inline constexpr const char* kZOLLibrary = "libZOL.so";

struct _t_ZOLFTabEntry {
  const char* name;
  const char* qualifiedName;
};

#define ZOL_MEMBER(name, qualifiedName, ...) std::add_pointer_t<__VA_ARGS__> name;
#define ZOL_ENTRY(name, qualifiedName, ...) _t_ZOLFTabEntry{#name, qualifiedName},
#define ZOL_INTERFACE(Record, LIST, interfaceName)         \
  struct Record {                                          \
    LIST(ZOL_MEMBER)                                       \
    static constexpr const char* kName = interfaceName;    \
    static constexpr std::array kEntries{LIST(ZOL_ENTRY)}; \
  }

// These procedures are the broker's own. The counter is never 0, and grows whenever an interface is unregistered: then
// what was looked up may be gone.
#define ZOL_CORE(X)                                                                                               \
  X(ZOLRegisterProcAddress, "ZOLRegisterProcAddress", bool(const char*, const char*, const char*, HostProcedure)) \
  X(ZOLReportError, "ZOLReportError", void(const char* text))                                                     \
  X(ZOLUnregisterInterface, "ZOLUnregisterInterface", void(const char* interface))                                \
  X(ZOLGetUnregisterCountAddr, "ZOLGetUnregisterCountAddr", const uint32_t*())                                    \
  X(ZOLIsMultiThreaded, "ZOLIsMultiThreaded", bool())
ZOL_INTERFACE(ZOLCoreInterface, ZOL_CORE, "ZOL");

// --- What every broker has for its clients. All objects are counted. ---

struct ZOLStringAtom;
struct ZOLError;
struct ZOLContainer;  // an object with methods, which are found by name
using ZOLFreeData = void(void* data);

#define ZOL_MEMORY(X)                                        \
  X(Alloc, "ZOLMemAllocProc", void*(std::size_t))            \
  X(Realloc, "ZOLMemReallocProc", void*(void*, std::size_t)) \
  X(Free, "ZOLMemFreeProc", void(void*))                     \
  X(GetBlockSize, "ZOLMemGetBlockSizeProc", std::size_t(void*))
ZOL_INTERFACE(ZOLMemoryInterface, ZOL_MEMORY, "ZOLMemoryInterface");

#define ZOL_STRINGS(X)                                                  \
  X(NewStringAtom, "ZOLNewStringAtomProc", ZOLStringAtom*(const char*)) \
  X(DeleteStringAtom, "ZOLDeleteStringAtomProc", void(ZOLStringAtom*))  \
  X(GetCString, "ZOLGetCStringProc", const char*(ZOLStringAtom*))       \
  X(AddRef, "ZOLAddRefStringAtomProc", void(ZOLStringAtom*))
ZOL_INTERFACE(ZOLStringInterface, ZOL_STRINGS, "ZOLStringInterface");

// The broker's own errors have these numbers and this component.
enum KLTErrorID : int32_t { kKLTGeneralError = 0, kKLTOutOfMemory = 1 };
inline constexpr const char* kKLTComponent = "KLT";

// AddRef and Release take null, too. Message and component stay the error's.
#define ZOL_ERRORS(X)                                                                       \
  X(NewError, "ZOLNewErrorProc",                                                            \
    ZOLError*(const char* message, const char* component, int32_t id, void*, ZOLFreeData*)) \
  X(GetCoreError, "ZOLGetCoreErrorProc", ZOLError*(KLTErrorID))                             \
  X(AddRef, "ZOLErrorAddRefProcV2", void(ZOLError*))                                        \
  X(Release, "ZOLErrorReleaseProc", void(ZOLError*))                                        \
  X(GetErrorMessage, "ZOLErrorGetMessageProc", ZOLStringAtom*(ZOLError*))                   \
  X(GetComponent, "ZOLErrorGetComponentProc", ZOLStringAtom*(ZOLError*))                    \
  X(GetID, "ZOLErrorGetIDProc", int32_t(ZOLError*))                                         \
  X(GetErrorInfo, "ZOLGetErrorInfoProc", void*(ZOLError*))
ZOL_INTERFACE(ZOLErrorInterface, ZOL_ERRORS, "ZOLErrorInterface");

// The entries of type void() have no caller.
#define ZOL_CONTAINERS(X)                                                                           \
  X(NewFullContainer, "ZOLNewFullContainerV5Proc", void())                                          \
  X(NewContainer, "ZOLNewContainerV2Proc", ZOLError*(ZOLContainer**))                               \
  X(CloneContainer, "ZOLCloneContainerProc", void())                                                \
  X(AddRef, "ZOLAddRefContainerV2Proc", bool(ZOLContainer*))                                        \
  X(Release, "ZOLReleaseContainerProc", void(ZOLContainer*))                                        \
  X(DecrementWithoutDelete, "ZOLDecrementWithoutDeleteProc", void())                                \
  X(DeleteUnownedContainer, "ZOLDeleteUnownedContainerProc", void(ZOLContainer*))                   \
  X(RegisterInterface, "ZOLRegisterInterfaceV2Proc", void())                                        \
  X(RegisterInstance, "ZOLRegisterInstanceV2Proc", void())                                          \
  X(GetMethod, "ZOLGetMethodV3Proc",                                                                \
    ZOLError*(HostProcedure*, ZOLContainer*, ZOLStringAtom*, ZOLStringAtom*, bool required))        \
  X(GetParentMethod, "ZOLGetParentMethodV2Proc", void())                                            \
  X(GetInstance, "ZOLGetInstanceProc", void())                                                      \
  X(NGetInstance, "ZOLNGetInstanceProc", ZOLError*(void** instance, ZOLContainer*, ZOLStringAtom*)) \
  X(GetSignature, "ZOLGetSignatureProc", void())                                                    \
  X(DebugGetRefCountAddr, "ZOLGetRefCountAddrProc", void())                                         \
  X(GetOffsetToPrimaryInstance, "ZOLGetOffsetToPrimaryInstProc", int32_t())
ZOL_INTERFACE(ZOLContainerInterface, ZOL_CONTAINERS, "ZOLContainerInterface");

// This lies in a container at the offset that the broker tells. All containers of a class have one signature.
struct ZOLPrimaryInstance {
  void* instance;
  const char* signature;
};

// --- For providers and clients ---

// Fills the record. Answers false when a procedure is missing.
template <class Interface, class LookUp>
bool ZOLLoadInterface(const LookUp& lookUp, Interface& record) {
  std::array<HostProcedure, Interface::kEntries.size()> procedures;
  for (std::size_t i = 0; i < procedures.size(); ++i) {
    procedures[i] = lookUp(Interface::kName, Interface::kEntries[i].name, Interface::kEntries[i].qualifiedName);
    if (!procedures[i]) return false;
  }
  record = std::bit_cast<Interface>(procedures);
  return true;
}

// Registers every procedure of the record. Answers false at the first refusal.
template <class Interface>
bool ZOLRegisterInterface(decltype(ZOLCoreInterface::ZOLRegisterProcAddress) add, const Interface& record) {
  const auto procedures = std::bit_cast<std::array<HostProcedure, Interface::kEntries.size()>>(record);
  for (std::size_t i = 0; i < procedures.size(); ++i)
    if (!add(Interface::kName, Interface::kEntries[i].name, Interface::kEntries[i].qualifiedName, procedures[i]))
      return false;
  return true;
}
