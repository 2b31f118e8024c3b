// The XML engine libTXE8SharedExpat: it registers the functions of expat with the interface broker.
#pragma once

#include <expat.h>

#include "host/api/libZOL.h"

inline constexpr const char* kTXE8Library = "libTXE8SharedExpat.so";
inline constexpr uint32_t kTXE8Version = 0x030300D0;  // 3.3.208: a byte, a byte, and 16 bits

// Each answers 0 for a failure.
extern "C" {
[[gnu::visibility("default")]] int32_t TXE8_ExpatInit(ZOLLookUp* lookUp, uint32_t version, uint32_t* status);
[[gnu::visibility("default")]] int32_t TXE8_ExpatTerminate();
// The version of the interface, and the three numbers of expat's.
[[gnu::visibility("default")]] int32_t TXE8_ExpatGetVersion(uint32_t* packed, uint32_t* major, uint32_t* minor,
                                                            uint32_t* micro);
}

// The entries, for engine and plug-in alike.
//   EXPAT(entry, function)  expat's XML_function
//   OWN(entry, type)        expat has no such function; but for GetUserData, a call is reported as an error
//   UNUSED(entry)           the same, and the plug-in has no way to call it
// clang-format off
#define TXE8_ENTRIES(EXPAT, OWN, UNUSED) \
  EXPAT(DefaultCurrent, DefaultCurrent) \
  EXPAT(ErrorString, ErrorString) \
  EXPAT(ExpatVersion, ExpatVersion) \
  EXPAT(ExpatVersionInfo, ExpatVersionInfo) \
  EXPAT(GetBase, GetBase) \
  EXPAT(GetBuffer, GetBuffer) \
  EXPAT(GetCurrentByteCount, GetCurrentByteCount) \
  EXPAT(GetCurrentByteIndex, GetCurrentByteIndex) \
  EXPAT(GetCurrentColumnNumber, GetCurrentColumnNumber) \
  EXPAT(GetCurrentLineNumber, GetCurrentLineNumber) \
  EXPAT(GetErrorCode, GetErrorCode) \
  OWN(GetExtendedErrorCode, int(XML_Parser)) \
  EXPAT(GetFeatureList, GetFeatureList) \
  EXPAT(GetIdAttributeIndex, GetIdAttributeIndex) \
  EXPAT(GetInputContext, GetInputContext) \
  EXPAT(GetSpecifiedAttributeCount, GetSpecifiedAttributeCount) \
  OWN(GetUserData, void*(XML_Parser)) \
  EXPAT(Parse, Parse) \
  EXPAT(ParseBuffer, ParseBuffer) \
  EXPAT(ParserCreate, ParserCreate) \
  EXPAT(ParserCreateMM, ParserCreate_MM) \
  EXPAT(ParserCreateNS, ParserCreateNS) \
  EXPAT(ExternalEntityParserCreate, ExternalEntityParserCreate) \
  EXPAT(FreeContentModel, FreeContentModel) \
  EXPAT(ExpatMemMalloc, MemMalloc) \
  EXPAT(ExpatMemRealloc, MemRealloc) \
  EXPAT(ExpatMemFree, MemFree) \
  EXPAT(ParserFree, ParserFree) \
  EXPAT(ParserReset, ParserReset) \
  EXPAT(SetBase, SetBase) \
  EXPAT(SetUserData, SetUserData) \
  OWN(SetUserHandlerError, void(XML_Parser, int)) \
  EXPAT(UseForeignDTD, UseForeignDTD) \
  EXPAT(UseParserAsHandlerArg, UseParserAsHandlerArg) \
  EXPAT(SetAttlistDeclHandler, SetAttlistDeclHandler) \
  EXPAT(SetElementDeclHandler, SetElementDeclHandler) \
  EXPAT(SetEntityDeclHandler, SetEntityDeclHandler) \
  EXPAT(SetXmlDeclHandler, SetXmlDeclHandler) \
  EXPAT(SetCdataSectionHandler, SetCdataSectionHandler) \
  EXPAT(SetCharacterDataHandler, SetCharacterDataHandler) \
  EXPAT(SetCommentHandler, SetCommentHandler) \
  EXPAT(SetDefaultHandler, SetDefaultHandler) \
  EXPAT(SetDefaultHandlerExpand, SetDefaultHandlerExpand) \
  EXPAT(SetDoctypeDeclHandler, SetDoctypeDeclHandler) \
  OWN(SetDocTypeNameHandler, void(XML_Parser, HostProcedure)) \
  OWN(SetDocTypePublicIDHandler, void(XML_Parser, HostProcedure)) \
  OWN(SetDocTypeSystemIDHandler, void(XML_Parser, HostProcedure)) \
  EXPAT(SetElementHandler, SetElementHandler) \
  EXPAT(SetEncoding, SetEncoding) \
  EXPAT(SetEndCdataSectionHandler, SetEndCdataSectionHandler) \
  EXPAT(SetEndDoctypeDeclHandler, SetEndDoctypeDeclHandler) \
  EXPAT(SetEndElementHandler, SetEndElementHandler) \
  EXPAT(SetEndNamespaceDeclHandler, SetEndNamespaceDeclHandler) \
  EXPAT(SetExternalEntityRefHandler, SetExternalEntityRefHandler) \
  EXPAT(SetExternalEntityRefHandlerArg, SetExternalEntityRefHandlerArg) \
  OWN(SetExtErrorParmHandler, void(XML_Parser, HostProcedure)) \
  OWN(SetInternalEntityDeclHandler, void(XML_Parser, HostProcedure)) \
  EXPAT(SetNamespaceDeclHandler, SetNamespaceDeclHandler) \
  EXPAT(SetNotationDeclHandler, SetNotationDeclHandler) \
  EXPAT(SetNotStandaloneHandler, SetNotStandaloneHandler) \
  EXPAT(SetParamEntityParsing, SetParamEntityParsing) \
  EXPAT(SetProcessingInstructionHandler, SetProcessingInstructionHandler) \
  OWN(SetPrologTokenRoleHandler, void(XML_Parser, HostProcedure)) \
  EXPAT(SetReturnNSTriplet, SetReturnNSTriplet) \
  EXPAT(SetSkippedEntityHandler, SetSkippedEntityHandler) \
  EXPAT(SetStartCdataSectionHandler, SetStartCdataSectionHandler) \
  EXPAT(SetStartDoctypeDeclHandler, SetStartDoctypeDeclHandler) \
  EXPAT(SetStartElementHandler, SetStartElementHandler) \
  EXPAT(SetStartNamespaceDeclHandler, SetStartNamespaceDeclHandler) \
  EXPAT(SetUnknownEncodingHandler, SetUnknownEncodingHandler) \
  EXPAT(SetUnparsedEntityDeclHandler, SetUnparsedEntityDeclHandler) \
  OWN(SetNamespaceResolverHandler, void(XML_Parser, HostProcedure)) \
  UNUSED(GetLimit) \
  UNUSED(SetLimit) \
  UNUSED(SetLimitHandler) \
  UNUSED(IsValidXMLName)
// clang-format on

#define TXE8_EXPAT_MEMBER(entry, function) decltype(&XML_##function) entry;
#define TXE8_OWN_MEMBER(entry, ...) std::add_pointer_t<__VA_ARGS__> entry;
#define TXE8_UNUSED_MEMBER(entry) HostProcedure entry;
#define TXE8_NAME(entry) _t_ZOLFTabEntry{#entry, "TXE8Expat_" #entry},
#define TXE8_FIRST_NAME(entry, ...) TXE8_NAME(entry)

struct _t_ZTXE8ExpatInterface {
  TXE8_ENTRIES(TXE8_EXPAT_MEMBER, TXE8_OWN_MEMBER, TXE8_UNUSED_MEMBER)
  static constexpr const char* kName = "ZTXE8ExpatInterface";
  static constexpr std::array kEntries{TXE8_ENTRIES(TXE8_FIRST_NAME, TXE8_FIRST_NAME, TXE8_NAME)};
  using Procedures = std::array<HostProcedure, kEntries.size()>;
};
