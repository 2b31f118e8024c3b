// The XML tree: how every document travels through the plug-in. A node is a CAgg with atoms as keys.
//
//   type "element"     name (local), nameSpace (URI), attr (name to value), children, nsDict (prefix to URI)
//   type "text"        text; for the writer it may be a stream, and with `encoded` true it is escaped on its way out
//   type "processing"  name, attr; only for the writer
//
// An attribute in a namespace is named "URI:local". The reader (CXML2CAgg) stores all text plain, and the writer
// (CAgg2XML) takes attributes and unmarked text as escaped already: between the two goes PrepareParsedXML.
#pragma once

#include <ranges>
#include <span>

#include "plugin/core/CLazyAtom.h"
#include "plugin/core/values/CAgg.h"

// A handle on an element, for building a tree. The handle of a child is good until its parent gets the next child.
class CXMLElement {
 public:
  explicit CXMLElement(CAgg& node) : node_(node) { node[type_K] = element_K; }

  CAgg& node() const { return node_; }
  CEStr getValue() const;

  void setName(const CEStr& name) { node_[name_K] = name; }  // "local", "prefix:local" or "URI:local"
  void setAttribute(const CEStr& name, CEStr escapedValue) { node_[attr_K].toMap()[name] = std::move(escapedValue); }
  CXMLElement addElement(const CEStr& name);
  CAgg& addText(CAgg text, bool isToBeEscaped);  // answers the new node

 private:
  CAgg& node_;
};

// --- Reading one; nothing here changes or copies a node ---

inline bool XMLIsElement(const CAgg& node) { return node[type_K] == CAgg(element_K); }
inline CEStr XMLName(const CAgg& element) { return element[name_K].toEStr(); }
inline CEStr XMLNameSpace(const CAgg& element) { return element[nameSpace_K].toEStr(); }
std::span<const CAgg> XMLChildren(const CAgg& element);
inline auto XMLChildElements(const CAgg& element) { return XMLChildren(element) | std::views::filter(&XMLIsElement); }
// The first child element of that local name; a void value, which reads as an empty element, when there is none.
const CAgg& XMLChild(const CAgg& element, const CEStr& name);
CEStr XMLAttribute(const CAgg& element, const CEStr& name);  // empty when it is missing
CEStr XMLAttribute(const CAgg& element, const CEStr& nameSpace, const CEStr& localName);
CEStr XMLValue(const CAgg& element);  // its own texts, joined

// Makes of what the reader gave a tree that the writer turns into the same document: texts are marked, attributes
// escaped, and names get their prefixes and declarations.
CAgg PrepareParsedXML(const CAgg& element);
