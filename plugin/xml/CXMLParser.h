// An XML parser whose callbacks are virtual functions: a reader overrides those that it needs. Names and data are
// UTF-8, as expat gives them. External entities are never opened. For a whole document as a tree see CXML2CAgg.
#pragma once

#include <exception>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "plugin/core/text/CEStr.h"
#include "plugin/xml/broker/CTXE8Expat.h"

class CXMLParser {
 public:
  // A null encoding means the one that the document names. With a separator the parser knows namespaces, and reports a
  // name as URI, separator and local name; separator 0 stands for nothing between them.
  explicit CXMLParser(const char* encoding) { reset(encoding); }
  CXMLParser(const char* encoding, char separator) { reset(encoding, separator); }
  // Reads an external entity of the document that `parent` is at, with the context that its handler was given.
  CXMLParser(const CXMLParser& parent, const char* context, const char* encoding) { reset(parent, context, encoding); }
  virtual ~CXMLParser();
  CXMLParser(const CXMLParser&) = delete;
  CXMLParser& operator=(const CXMLParser&) = delete;

  // Makes the parser ready for another document.
  void reset(const char* encoding);
  void reset(const char* encoding, char separator);
  void reset(const CXMLParser& parent, const char* context, const char* encoding);

  // --- Parsing: false for a failure, also without an engine. What a handler throws comes out here. ---
  bool parse(std::string_view piece, bool isFinal);
  bool parse(HSStream stream);
  // The same without a copy: the caller fills the buffer that it gets.
  void* getBuffer(int length) { return __XML_GetBuffer(parser_, length); }
  bool parseBuffer(int length, bool isFinal) { return parser_ && finish(__XML_ParseBuffer(parser_, length, isFinal)); }

  XML_Error getErrorCode() const;
  virtual CEStr getErrorString() const;  // for a person; empty without an error

  XML_Index getCurrentByteIndex() const { return __XML_GetCurrentByteIndex(parser_); }
  int getCurrentByteCount() const { return __XML_GetCurrentByteCount(parser_); }
  XML_Size getCurrentLineNumber() const { return __XML_GetCurrentLineNumber(parser_); }
  XML_Size getCurrentColumnNumber() const { return __XML_GetCurrentColumnNumber(parser_); }
  int getSpecifiedAttributeCount() const { return __XML_GetSpecifiedAttributeCount(parser_); }

  void setEncoding(const char* encoding) { __XML_SetEncoding(parser_, encoding); }
  void setBase(const char* base) { __XML_SetBase(parser_, base); }
  const char* getBase() const { return __XML_GetBase(parser_); }
  void defaultCurrent() { __XML_DefaultCurrent(parser_); }

  // --- Names, by the namespace declarations in scope ---
  // The URI of a prefix, or of the prefix of a whole name; empty when there is none.
  std::string_view getNS(std::string_view name) const;
  CTXE8Expat::NameParts makeQName(std::string_view expanded) const;
  std::string normalizeQName(std::string_view expanded) const;  // "URI:local", or the name when it has no namespace
  std::string qualify(std::string_view name) const;  // the same of a name with its prefix, as documents have it
  // The local part of "URI:local" when that is the URI of the prefix; else all of it.
  std::string_view unqualify(std::string_view qualified, std::string_view prefix) const;
  static const char* getAtt(const char** attributes, std::string_view name);

 protected:
  virtual void startElementHandler(const char* name, const char** attributes) {}
  virtual void endElementHandler(const char* name) {}
  virtual void cDataHandler(const char* data, int length) {}
  virtual void processingInstructionHandler(const char* target, const char* data) {}
  virtual void commentHandler(const char* data) {}
  virtual void startCdataSectionHandler() {}
  virtual void endCdataSectionHandler() {}
  virtual void defaultHandlerExpand(const char* data, int length) {}
  virtual void unparsedEntityDeclHandler(const char* name, const char* base, const char* systemId, const char* publicId,
                                         const char* notation) {}
  virtual void notationDeclHandler(const char* name, const char* base, const char* systemId, const char* publicId) {}
  virtual void startNamespaceDeclHandler(const char* prefix, const char* uri) {}
  virtual void endNamespaceDeclHandler(const char* prefix) {}
  virtual int notStandaloneHandler() { return 1; }
  virtual int externalEntityRefHandler(const char* context, const char* base, const char* systemId,
                                       const char* publicId) {
    return 1;  // go on without it
  }
  virtual int unknownEncodingHandler(const char* name, XML_Encoding* info) { return 1; }

  // Handlers call this to refuse a document: no handler is called any more, and the parse fails.
  void refuseDocument() { isRefused_ = true; }
  // From then on, names end in the separator and the prefix that the document used.
  void reportPrefixes() { __XML_SetReturnNSTriplet(parser_, 1); }

 private:
  template <auto Handler>
  struct Trampoline;

  void init(XML_Parser parser, char separator);
  bool finish(XML_Status status);
  void myStartNamespaceDeclHandler(const char* prefix, const char* uri);
  void myEndNamespaceDeclHandler(const char* prefix);

  XML_Parser parser_ = nullptr;  // null without an engine
  char separator_ = 0;
  std::map<std::string, std::vector<std::string>, std::less<>>
      nsTable_;                   // for each prefix its URIs, the outermost first
  std::exception_ptr exception_;  // on its way round expat, which is C
  bool isRefused_ = false;
};
