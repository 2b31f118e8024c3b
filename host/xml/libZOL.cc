// The interface broker: a register of procedures.
#include "host/api/libZOL.h"

#include <map>
#include <string>
#include <utility>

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
    .ZOLUnregisterInterface = [](const char* interface) { gUnregisterCount += uint32_t(gInterfaces.erase(interface)); },
    .ZOLGetUnregisterCountAddr = []() -> const uint32_t* { return &gUnregisterCount; }};

}  // namespace

ZOLLookUp* ZOLGetGetProcAddress() {
  static const bool isStarted = ZOLRegisterInterface(&registerProcedure, kCore);
  return isStarted ? &lookUp : nullptr;
}
