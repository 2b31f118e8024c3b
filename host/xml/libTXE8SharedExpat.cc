// The XML engine: hands functions of the system's expat to the interface broker.
#include "host/api/libTXE8SharedExpat.h"

namespace {

ZOLCoreInterface gBroker;  // all null while the engine is not started

#define FUNCTION(function) &XML_##function,
constexpr _t_ZTXE8ExpatInterface kFunctions{TXE8_ENTRIES(FUNCTION)[](XML_Parser parser){return XML_GetUserData(parser);
}  // namespace
}
;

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
