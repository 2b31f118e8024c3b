// The XML engine: hands the functions of the system's expat to the interface broker.
#include "host/api/libTXE8SharedExpat.h"

#include <string>

namespace {

ZOLCoreInterface gBroker;  // all null while the engine is not started

template <class Function>
struct Missing;
template <class Result, class... Arguments>
struct Missing<Result(Arguments...)> {
  template <class Name>
  static Result refuse(Arguments...) {
    gBroker.ZOLReportError((std::string("the XML engine has no ") + Name()()).c_str());
    return Result();
  }
};

_t_ZTXE8ExpatInterface functions() {
#define EXPAT(entry, function) &XML_##function,
#define OWN(entry, ...) &Missing<__VA_ARGS__>::refuse<decltype([] { return #entry; })>,
#define UNUSED(entry) OWN(entry, void())
  _t_ZTXE8ExpatInterface all{TXE8_ENTRIES(EXPAT, OWN, UNUSED)};
  all.GetUserData = [](XML_Parser parser) { return XML_GetUserData(parser); };  // a macro in expat
  return all;
}

}  // namespace

int32_t TXE8_ExpatInit(ZOLLookUp* lookUp, uint32_t version, uint32_t*) {
  if (!lookUp || version >> 24 != kTXE8Version >> 24) return 0;
  if (gBroker.ZOLRegisterProcAddress) return 1;
  ZOLCoreInterface::Procedures found;
  for (std::size_t i = 0; i < found.size(); ++i) {
    const _t_ZOLFTabEntry& entry = ZOLCoreInterface::kEntries[i];
    found[i] = lookUp(ZOLCoreInterface::kName, entry.name, entry.qualifiedName);
    if (!found[i]) return 0;
  }
  const auto broker = std::bit_cast<ZOLCoreInterface>(found);
  if (!ZOLRegisterInterface(broker.ZOLRegisterProcAddress, functions())) return 0;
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
  const XML_Expat_Version version = XML_ExpatVersionInfo();
  *packed = kTXE8Version;
  *major = uint32_t(version.major);
  *minor = uint32_t(version.minor);
  *micro = uint32_t(version.micro);
  return 1;
}
