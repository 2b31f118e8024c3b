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
  virtual ~CXMLParser();
  CXMLParser(const CXMLParser&) = delete;
  CXMLParser& operator=(const CXMLParser&) = delete;

  // Makes the parser ready for another document.
  void reset(const char* encoding);
  void reset(const char* encoding, char separator);

  // --- Parsing: false for a failure, also without an engine. What a handler throws comes out here. ---
  bool parse(std::string_view piece, bool isFinal);
  bool parse(HSStream stream);

  XML_Error getErrorCode() const;
  virtual CEStr getErrorString() const;  // for a person; empty without an error

  XML_Index getCurrentByteIndex() const { return __XML_GetCurrentByteIndex(parser_); }

  // --- Names, by the namespace declarations in scope ---
  // The URI of a prefix, or of the prefix of a whole name; empty when there is none.
  std::string_view getNS(std::string_view name) const;
  CTXE8Expat::NameParts makeQName(std::string_view expanded) const;
  std::string normalizeQName(std::string_view expanded) const;  // "URI:local", or the name when it has no namespace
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
