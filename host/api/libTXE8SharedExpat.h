// The XML engine libTXE8SharedExpat: it registers functions of expat with the interface broker.
#pragma once

#include <expat.h>

#include "host/api/libZOL.h"

inline constexpr const char* kTXE8Library = "libTXE8SharedExpat.so";
inline constexpr uint32_t kTXE8Version = 0x030300D0;  // 3.3.208: a byte, a byte, and 16 bits

// Each answers 0 for a failure.
extern "C" {
[[gnu::visibility("default")]] int32_t TXE8_ExpatInit(ZOLLookUp* lookUp, uint32_t version, uint32_t* status);
[[gnu::visibility("default")]] int32_t TXE8_ExpatTerminate();
// The version is packed like kTXE8Version. The other three are expat's own: major, minor, micro.
[[gnu::visibility("default")]] int32_t TXE8_ExpatGetVersion(uint32_t* packed, uint32_t* major, uint32_t* minor,
                                                            uint32_t* micro);
}

// The functions, for engine and plug-in alike. Those that are RENAMED have another name at the broker.
// clang-format off
#define TXE8_ENTRIES(EXPAT, RENAMED) \
  EXPAT(DefaultCurrent) \
  EXPAT(ErrorString) \
  EXPAT(ExpatVersion) \
  EXPAT(ExpatVersionInfo) \
  EXPAT(ExternalEntityParserCreate) \
  EXPAT(FreeContentModel) \
  EXPAT(GetBase) \
  EXPAT(GetBuffer) \
  EXPAT(GetCurrentByteCount) \
  EXPAT(GetCurrentByteIndex) \
  EXPAT(GetCurrentColumnNumber) \
  EXPAT(GetCurrentLineNumber) \
  EXPAT(GetErrorCode) \
  EXPAT(GetFeatureList) \
  EXPAT(GetIdAttributeIndex) \
  EXPAT(GetInputContext) \
  EXPAT(GetSpecifiedAttributeCount) \
  EXPAT(Parse) \
  EXPAT(ParseBuffer) \
  EXPAT(ParserCreate) \
  EXPAT(ParserCreateNS) \
  EXPAT(ParserFree) \
  EXPAT(ParserReset) \
  EXPAT(SetAttlistDeclHandler) \
  EXPAT(SetBase) \
  EXPAT(SetCdataSectionHandler) \
  EXPAT(SetCharacterDataHandler) \
  EXPAT(SetCommentHandler) \
  EXPAT(SetDefaultHandler) \
  EXPAT(SetDefaultHandlerExpand) \
  EXPAT(SetDoctypeDeclHandler) \
  EXPAT(SetElementDeclHandler) \
  EXPAT(SetElementHandler) \
  EXPAT(SetEncoding) \
  EXPAT(SetEndCdataSectionHandler) \
  EXPAT(SetEndDoctypeDeclHandler) \
  EXPAT(SetEndElementHandler) \
  EXPAT(SetEndNamespaceDeclHandler) \
  EXPAT(SetEntityDeclHandler) \
  EXPAT(SetExternalEntityRefHandler) \
  EXPAT(SetExternalEntityRefHandlerArg) \
  EXPAT(SetNamespaceDeclHandler) \
  EXPAT(SetNotStandaloneHandler) \
  EXPAT(SetNotationDeclHandler) \
  EXPAT(SetParamEntityParsing) \
  EXPAT(SetProcessingInstructionHandler) \
  EXPAT(SetReturnNSTriplet) \
  EXPAT(SetSkippedEntityHandler) \
  EXPAT(SetStartCdataSectionHandler) \
  EXPAT(SetStartDoctypeDeclHandler) \
  EXPAT(SetStartElementHandler) \
  EXPAT(SetStartNamespaceDeclHandler) \
  EXPAT(SetUnknownEncodingHandler) \
  EXPAT(SetUnparsedEntityDeclHandler) \
  EXPAT(SetUserData) \
  EXPAT(SetXmlDeclHandler) \
  EXPAT(UseForeignDTD) \
  EXPAT(UseParserAsHandlerArg) \
  RENAMED(MemFree, ExpatMemFree) \
  RENAMED(MemMalloc, ExpatMemMalloc) \
  RENAMED(MemRealloc, ExpatMemRealloc) \
  RENAMED(ParserCreate_MM, ParserCreateMM)
// clang-format on

#define TXE8_MEMBER(function, ...) decltype(&XML_##function) function;
#define TXE8_NAME(name) _t_ZOLFTabEntry{#name, "TXE8Expat_" #name},
#define TXE8_OTHER_NAME(function, name) TXE8_NAME(name)

struct _t_ZTXE8ExpatInterface {
  TXE8_ENTRIES(TXE8_MEMBER, TXE8_MEMBER)
  void* (*GetUserData)(XML_Parser parser);  // a macro in expat

  static constexpr const char* kName = "ZTXE8ExpatInterface";
  static constexpr std::array kEntries{TXE8_ENTRIES(TXE8_NAME, TXE8_OTHER_NAME) TXE8_NAME(GetUserData)};
};
