/*
 * Drives expat and turns its C callbacks into virtual calls. Every reset goes through init, which
 * frees the former parser, clears the last document's names and refusal, and hooks a Trampoline to
 * the events. During a parse the trampolines find the object and hold back what its handlers
 * throw, until finish rethrows it or reports the refusal. Namespace events also keep nsTable_, so
 * what the name functions answer holds only for the point that the parse has reached.
 */
#include "plugin/xml/CXMLParser.h"

#include <algorithm>
#include <utility>

#include "host/api/HavrSupport.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/xml/EntityEncode.h"
#include "resources/strings/soap.h"

template <class Result, class... Parameters, Result (CXMLParser::*Handler)(Parameters...)>
struct CXMLParser::Trampoline<Handler> {
  // An exception must not unwind through expat's C frames, so it is stored and the document
  // refused. After that no handler runs, so the first exception is not overwritten. The empty
  // Result is 0 for handlers that answer int, which expat takes as a failure.
  static Result callOn(void* object, Parameters... arguments) {
    auto& self = *static_cast<CXMLParser*>(object);
    try {
      if (!self.isRefused_) return (self.*Handler)(arguments...);
    } catch (...) {
      self.exception_ = std::current_exception();
      self.refuseDocument();
    }
    return Result();
  }
  template <class Parser>  // expat declares it as void* for nearly all handlers
  static Result call(Parser parser, Parameters... arguments) {
    return callOn(__XML_GetUserData(static_cast<XML_Parser>(parser)), arguments...);
  }
};

// --- Life ---

CXMLParser::~CXMLParser() {
  if (parser_) __XML_ParserFree(parser_);
}

void CXMLParser::reset(const char* encoding) { init(LazyLoadXML() ? __XML_ParserCreate(encoding) : nullptr, 0); }

void CXMLParser::reset(const char* encoding, char separator) {
  init(LazyLoadXML() ? __XML_ParserCreateNS(encoding, separator) : nullptr, separator);
}

void CXMLParser::reset(const CXMLParser& parent, const char* context, const char* encoding) {
  init(__XML_ExternalEntityParserCreate(parent.parser_, context, encoding), parent.separator_);
  // Comes after init, which clears the table. Expat does not report again the declarations that
  // the entity inherits, so they are copied.
  nsTable_ = parent.nsTable_;
}

void CXMLParser::init(XML_Parser parser, char separator) {
  // Must not happen inside a handler: it would free the parser that is calling.
  if (parser_) __XML_ParserFree(parser_);
  parser_ = parser;
  separator_ = separator;
  nsTable_.clear();
  isRefused_ = false;
  if (!parser) return;

  using Self = CXMLParser;
  __XML_UseParserAsHandlerArg(parser);
  // An entity parser starts with its parent's user data; without this line its events would reach
  // the parent's object.
  __XML_SetUserData(parser, this);
  __XML_SetElementHandler(parser, &Trampoline<&Self::startElementHandler>::call,
                          &Trampoline<&Self::endElementHandler>::call);
  __XML_SetCharacterDataHandler(parser, &Trampoline<&Self::cDataHandler>::call);
  __XML_SetProcessingInstructionHandler(parser, &Trampoline<&Self::processingInstructionHandler>::call);
  __XML_SetCommentHandler(parser, &Trampoline<&Self::commentHandler>::call);
  __XML_SetCdataSectionHandler(parser, &Trampoline<&Self::startCdataSectionHandler>::call,
                               &Trampoline<&Self::endCdataSectionHandler>::call);
  // The Expand form leaves expat expanding internal entities; the plain default handler would stop
  // that.
  __XML_SetDefaultHandlerExpand(parser, &Trampoline<&Self::defaultHandlerExpand>::call);
  __XML_SetUnparsedEntityDeclHandler(parser, &Trampoline<&Self::unparsedEntityDeclHandler>::call);
  __XML_SetNotationDeclHandler(parser, &Trampoline<&Self::notationDeclHandler>::call);
  __XML_SetNamespaceDeclHandler(parser, &Trampoline<&Self::myStartNamespaceDeclHandler>::call,
                                &Trampoline<&Self::myEndNamespaceDeclHandler>::call);
  __XML_SetNotStandaloneHandler(parser, &Trampoline<&Self::notStandaloneHandler>::call);
  __XML_SetExternalEntityRefHandler(parser, &Trampoline<&Self::externalEntityRefHandler>::call);
  __XML_SetUnknownEncodingHandler(parser, &Trampoline<&Self::unknownEncodingHandler>::callOn, this);
}

// --- Parsing ---

bool CXMLParser::finish(XML_Status status) {
  // The exchange empties exception_, so the next parse does not throw it again. isRefused_ stays
  // set until a reset, and until then every parse answers false.
  if (exception_) std::rethrow_exception(std::exchange(exception_, nullptr));
  return status == XML_STATUS_OK && !isRefused_;
}

bool CXMLParser::parse(std::string_view piece, bool isFinal) {
  constexpr std::size_t kLongest = 1 << 20;  // at once: expat copies it, and goes on to its end after a refusal
  if (!parser_) return false;
  // Of 2.5 MiB, two pieces of 1 MiB go first, not final, and the last 0.5 MiB carries isFinal.
  // Exactly 1 MiB skips the loop.
  for (; piece.size() > kLongest; piece.remove_prefix(kLongest))
    if (!finish(__XML_Parse(parser_, piece.data(), int(kLongest), false))) return false;
  return finish(__XML_Parse(parser_, piece.data(), int(piece.size()), isFinal));
}

bool CXMLParser::parse(HSStream stream) {
  std::string buffer(1 << 16, '\0');
  while (true) {
    const int32_t count = HavrSupport::readStream(buffer.data(), 1, int32_t(buffer.size()), stream);
    if (count <= 0) return parse({}, true);
    if (!parse({buffer.data(), std::size_t(count)}, false)) return false;
  }
}

XML_Error CXMLParser::getErrorCode() const {
  // After a refusal expat's own code may still say that there is no error.
  return !parser_ || isRefused_ ? XML_ERROR_ABORTED : __XML_GetErrorCode(parser_);
}

CEStr CXMLParser::getErrorString() const {
  return getErrorCode() == XML_ERROR_NONE ? "" : miGetZString(IDS_SOAP_PARSE_PROBLEM);
}

// --- Names ---

// A null URI takes the default namespace away.
void CXMLParser::myStartNamespaceDeclHandler(const char* prefix, const char* uri) {
  // Pushed before the start handler is told, and popped after the end handler is told, so both see
  // the binding through getNS. An empty URI hides an outer default namespace until its element
  // ends.
  nsTable_[prefix ? prefix : ""].push_back(uri ? uri : "");
  if (uri) startNamespaceDeclHandler(prefix, uri);
}

void CXMLParser::myEndNamespaceDeclHandler(const char* prefix) {
  endNamespaceDeclHandler(prefix);
  const auto entry = nsTable_.find(prefix ? prefix : "");
  if (entry == nsTable_.end()) return;
  entry->second.pop_back();
  // getNS and makeQName call back() unchecked, so no empty list may stay.
  if (entry->second.empty()) nsTable_.erase(entry);
}

std::string_view CXMLParser::getNS(std::string_view name) const {
  const auto entry = nsTable_.find(name.substr(0, name.find(':')));
  return entry == nsTable_.end() ? std::string_view() : entry->second.back();
}

CTXE8Expat::NameParts CXMLParser::makeQName(std::string_view expanded) const {
  if (separator_) return CTXE8Expat::CopyNameParts(expanded, separator_);
  // Without a separator the longest URI in force that begins the name is the best guess.
  std::size_t length = 0;
  // With "urn:a" and "urn:ab" in force, "urn:abc" gives "urn:ab" and "c".
  for (const auto& [prefix, uris] : nsTable_)
    if (expanded.starts_with(uris.back())) length = std::max(length, uris.back().size());
  return {expanded.substr(0, length), expanded.substr(length), {}};
}

std::string CXMLParser::normalizeQName(std::string_view expanded) const {
  const CTXE8Expat::NameParts name = makeQName(expanded);
  return name.uri.empty() ? std::string(name.local) : std::string(name.uri).append(":").append(name.local);
}

std::string CXMLParser::qualify(std::string_view name) const {
  const std::size_t colon = name.find(':');
  // A name without a prefix takes the default namespace, kept under the empty prefix. With p bound
  // to "urn:x", "p:item" becomes "urn:x:item"; with p unbound, "item".
  const std::string_view uri = getNS(colon == name.npos ? "" : name);
  const std::string_view local = colon == name.npos ? name : name.substr(colon + 1);
  return uri.empty() ? std::string(local) : std::string(uri).append(":").append(local);
}

std::string_view CXMLParser::unqualify(std::string_view qualified, std::string_view prefix) const {
  const std::string_view uri = getNS(prefix);
  const bool isOfIt = !uri.empty() && qualified.size() > uri.size() && qualified.starts_with(uri);
  return isOfIt ? qualified.substr(uri.size() + 1) : qualified;
}

const char* CXMLParser::getAtt(const char** attributes, std::string_view name) {
  for (; *attributes; attributes += 2)
    if (*attributes == name) return attributes[1];
  return nullptr;
}
