// The interface broker libZOL: libraries of one process register procedures with it by name, and look them up there.
//
// An interface is a record of pointers with the names that they are registered under: the provider fills and registers
// it, and the client fills it by asking.
#pragma once

#include <array>
#include <bit>
#include <cstddef>
#include <cstdint>

#include "host/api/HostTable.h"

// Null for a name that nobody has registered.
using ZOLLookUp = HostProcedure(const char* interface, const char* name, const char* qualifiedName);
extern "C" [[gnu::visibility("default")]] ZOLLookUp* ZOLGetGetProcAddress();
inline constexpr const char* kZOLLibrary = "libZOL.so";

struct _t_ZOLFTabEntry {
  const char* name;
  const char* qualifiedName;
};

// The broker's own. The counter is never 0, and grows whenever an interface is unregistered: then what was looked up
// may be gone.
struct ZOLCoreInterface {
  bool (*ZOLRegisterProcAddress)(const char* interface, const char* name, const char* qualifiedName, HostProcedure);
  void (*ZOLUnregisterInterface)(const char* interface);
  const uint32_t* (*ZOLGetUnregisterCountAddr)();

  static constexpr const char* kName = "ZOL";
  static constexpr std::array kEntries{
      _t_ZOLFTabEntry{"ZOLRegisterProcAddress", "ZOLRegisterProcAddress"},
      _t_ZOLFTabEntry{"ZOLUnregisterInterface", "ZOLUnregisterInterface"},
      _t_ZOLFTabEntry{"ZOLGetUnregisterCountAddr", "ZOLGetUnregisterCountAddr"},
  };
};

// Fills the record. False when a procedure is missing.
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

// Registers every procedure of the record. False at the first refusal.
template <class Interface>
bool ZOLRegisterInterface(decltype(ZOLCoreInterface::ZOLRegisterProcAddress) add, const Interface& record) {
  const auto procedures = std::bit_cast<std::array<HostProcedure, Interface::kEntries.size()>>(record);
  for (std::size_t i = 0; i < procedures.size(); ++i)
    if (!add(Interface::kName, Interface::kEntries[i].name, Interface::kEntries[i].qualifiedName, procedures[i]))
      return false;
  return true;
}
