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
}

// The functions, for engine and plug-in alike: those that the plug-in calls.
// clang-format off
#define TXE8_ENTRIES(EXPAT) \
  EXPAT(GetCurrentByteIndex) \
  EXPAT(GetErrorCode) \
  EXPAT(Parse) \
  EXPAT(ParserCreate) \
  EXPAT(ParserCreateNS) \
  EXPAT(ParserFree) \
  EXPAT(SetCdataSectionHandler) \
  EXPAT(SetCharacterDataHandler) \
  EXPAT(SetCommentHandler) \
  EXPAT(SetDefaultHandlerExpand) \
  EXPAT(SetElementHandler) \
  EXPAT(SetExternalEntityRefHandler) \
  EXPAT(SetNamespaceDeclHandler) \
  EXPAT(SetNotStandaloneHandler) \
  EXPAT(SetNotationDeclHandler) \
  EXPAT(SetProcessingInstructionHandler) \
  EXPAT(SetReturnNSTriplet) \
  EXPAT(SetUnknownEncodingHandler) \
  EXPAT(SetUnparsedEntityDeclHandler) \
  EXPAT(SetUserData) \
  EXPAT(UseParserAsHandlerArg)
// clang-format on

#define TXE8_MEMBER(function) decltype(&XML_##function) function;
#define TXE8_NAME(function) _t_ZOLFTabEntry{#function, "TXE8Expat_" #function},

struct _t_ZTXE8ExpatInterface {
  TXE8_ENTRIES(TXE8_MEMBER)
  void* (*GetUserData)(XML_Parser parser);  // a macro in expat

  static constexpr const char* kName = "ZTXE8ExpatInterface";
  static constexpr std::array kEntries{TXE8_ENTRIES(TXE8_NAME) _t_ZOLFTabEntry{"GetUserData", "TXE8Expat_GetUserData"}};
};
