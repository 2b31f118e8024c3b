#include "plugin/xml/broker/ZOLClient.h"

#include <string>

namespace ZOL_T_NMT {
namespace {

ZOLLookUp* gLookUp = nullptr;

}  // namespace

bool ZOLClientInit(ZOLLookUp* lookUp) {
  if (gLookUp) return true;
  ZOLCoreInterface core;
  if (!ZOLLoadInterface(lookUp, core)) return false;
  gLookUp = lookUp;
  gZOLUnregisterCount = core.ZOLGetUnregisterCountAddr();
  return true;
}

void ZOLClientTerminate() {
  gLookUp = nullptr;
  gZOLUnregisterCount = nullptr;
}

HostProcedure ZOLGetProcAddress(const char* interface, const char* name, const char* qualifiedName) {
  const HostProcedure procedure = gLookUp ? gLookUp(interface, name, qualifiedName) : nullptr;
  if (!procedure) throw CZOLError(std::string(interface) + " has no " + name);
  return procedure;
}

}  // namespace ZOL_T_NMT
