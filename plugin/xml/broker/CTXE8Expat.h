// The XML engine. It is loaded when it is first needed, and is called like expat, with two underscores in front:
//
//   if (LazyLoadXML()) parser = __XML_ParserCreateNS(nullptr, 0);
//
// Without an engine each of those functions answers null, 0 or nothing. Most code wants CXMLParser instead.
#pragma once

#include <string_view>

#include "host/api/libTXE8SharedExpat.h"
#include "plugin/xml/broker/ZOLClient.h"

// Starts broker and engine, the two libraries beside the plug-in, unless they run. A failure is tried again next time.
bool LazyLoadXML();
void UnloadXML();  // called at unload; does nothing when they were never needed
inline bool gXMLLoaded = false;

int32_t CTXE8_ExpatInit(ZOLLookUp* lookUp);  // 0 for a failure
int32_t CTXE8_ExpatTerminate();

struct CTXE8_ExpatVersionRec {
  bool flag;  // 0 with our engine
  uint32_t major, minor, build;
  uint32_t engine[3];  // the version of the expat in it
};
int32_t CTXE8_ExpatGetVersion(CTXE8_ExpatVersionRec& version);  // 0 for a failure, which leaves the record alone

namespace ZOL_T_NMT {
inline const _t_ZTXE8ExpatInterface* GetGlobalZTXE8ExpatInterfaceProcs() {
  return TZOLInterfaceClient<_t_ZTXE8ExpatInterface>::PeekProcTable();
}
}  // namespace ZOL_T_NMT

struct CTXE8Expat {
  // A name as a parser with namespaces reports it: "URI|local|prefix", "URI|local" or "local".
  struct NameParts {
    std::string_view uri, local, prefix;
  };
  static NameParts CopyNameParts(std::string_view name, char separator);

  template <auto Entry>
  struct Forward;
  template <class Result, class... Parameters, Result (*_t_ZTXE8ExpatInterface::*Entry)(Parameters...)>
  struct Forward<Entry> {
    Result operator()(Parameters... arguments) const {
      const _t_ZTXE8ExpatInterface* engine = ZOL_T_NMT::GetGlobalZTXE8ExpatInterfaceProcs();
      return engine ? (engine->*Entry)(arguments...) : Result();
    }
  };
};

#define TXE8_FORWARD(function, ...) \
  inline constexpr CTXE8Expat::Forward<&_t_ZTXE8ExpatInterface::function> __XML_##function;
TXE8_ENTRIES(TXE8_FORWARD, TXE8_FORWARD)
TXE8_FORWARD(GetUserData)
