// The XML engine: hands functions of the system's expat to the interface broker.
#include "host/api/libTXE8SharedExpat.h"

namespace {

ZOLCoreInterface gBroker;  // all null while the engine is not started

void* getUserData(XML_Parser parser) { return XML_GetUserData(parser); }

#define FUNCTION(function, ...) &XML_##function,
constexpr _t_ZTXE8ExpatInterface kFunctions{TXE8_ENTRIES(FUNCTION, FUNCTION) & getUserData};

}  // namespace

int32_t TXE8_ExpatInit(ZOLLookUp* lookUp, uint32_t version, uint32_t*) {
  if (!lookUp || version >> 24 != kTXE8Version >> 24) return 0;
  if (gBroker.ZOLRegisterProcAddress) return 1;
  ZOLCoreInterface broker;
  if (!ZOLLoadInterface(lookUp, broker) || !ZOLRegisterInterface(broker.ZOLRegisterProcAddress, kFunctions)) return 0;
  gBroker = broker;
  return 1;
}

int32_t TXE8_ExpatTerminate() {
  if (!gBroker.ZOLUnregisterInterface) return 0;
  gBroker.ZOLUnregisterInterface(_t_ZTXE8ExpatInterface::kName);
  gBroker = {};
  return 1;
}

int32_t TXE8_ExpatGetVersion(uint32_t* packed, uint32_t* major, uint32_t* minor, uint32_t* micro) {
  const XML_Expat_Version expat = XML_ExpatVersionInfo();
  *packed = kTXE8Version;
  *major = uint32_t(expat.major);
  *minor = uint32_t(expat.minor);
  *micro = uint32_t(expat.micro);
  return 1;
}
