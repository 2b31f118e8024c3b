/*
 * Builds and reads XML elements kept as value trees, and turns a parsed tree, whose names carry
 * full URIs, into one with prefixes and declarations. That copy goes from the top down with one
 * namespace scope for each open element, so a declaration is added only where the prefix does not
 * already stand for the URI. An element's name has to be handled before its attributes, because
 * looking up its prefix also gathers the prefixes for them.
 */
#include "plugin/xml/CXMLElement.h"

#include <string>

#include "plugin/xml/EntityEncode.h"
#include "plugin/xml/NamespaceScopes.h"
#include "plugin/xml/XMLNamespaces.h"

namespace {

class Preparation {
 public:
  void copy(const CAgg& source, CXMLElement target) {
    scopes_.push();
    Prefixes used;
    target.setName(prefixed(source, target, XMLNameSpace(source), XMLName(source), false, used));
    if (const CAgg::Map* attributes = source[attr_K].getIf<CAgg::kMap>()) {
      for (const auto& [name, value] : *attributes) {
        const auto [local, uri] = ParseQName(name);
        // CAgg2XML writes attribute values as they stand, so they are escaped here, while text is
        // only marked for escaping.
        target.setAttribute(uri.isEmpty() ? name : prefixed(source, target, uri, local, true, used),
                            EscapeAttribute(value.toEStr()));
      }
    }
    for (const CAgg& child : XMLChildren(source))
      if (XMLIsElement(child))
        copy(child, target.addElement(""));
      else
        target.addText(child[text_K], true);
    scopes_.pop();
  }

 private:
  // The prefixes of one element: those that its document used, and those that its names have by now.
  struct Prefixes {
    std::map<std::string, std::string> ofAttributes, taken;
  };

  static std::string prefixInDocument(const CAgg& source, const std::string& uri, bool isAttribute, Prefixes& used) {
    if (isAttribute) return used.ofAttributes[uri];
    std::optional<std::string> own;
    if (const CAgg::Map* declared = source[nsDict_K].getIf<CAgg::kMap>()) {
      for (const auto& [prefix, value] : *declared) {
        const std::string itsURI = value.toEStr().utf8();
        // The empty prefix is of no use to attributes, so only named ones are kept for them. Of
        // several for one URI the last stays, whereas own takes the first.
        if (!prefix.isEmpty()) used.ofAttributes[itsURI] = prefix.utf8();
        if (!own && itsURI == uri) own = prefix.utf8();
      }
    }
    return own.value_or("");
  }

  CEStr prefixed(const CAgg& source, CXMLElement target, const CEStr& nameSpace, const CEStr& local, bool isAttribute,
                 Prefixes& used) {
    const std::string uri = nameSpace.utf8();
    std::string prefix = prefixInDocument(source, uri, isAttribute, used);
    if (uri == kXMLNamespace) prefix = "xml";
    // The default namespace does not hold for attributes.
    while ((isAttribute && prefix.empty()) || used.taken.try_emplace(prefix, uri).first->second != uri)
      prefix = "a" + std::to_string(inventedPrefixes_++);
    // An element with the empty prefix for "urn:x" gets xmlns="urn:x"; an attribute in the same
    // namespace then needs an invented prefix and gets xmlns:a0="urn:x". A child without a
    // namespace gets xmlns="", which undoes the inherited default.
    if (scopes_.uriOf(prefix) != uri) {
      scopes_.bind(prefix, uri);
      target.setAttribute(prefix.empty() ? "xmlns" : "xmlns:" + prefix, EscapeAttribute(nameSpace));
    }
    return prefix.empty() ? local : CEStr(prefix + ":") + local;
  }

  NamespaceScopes scopes_;
  int inventedPrefixes_ = 0;
};

}  // namespace

CEStr CXMLElement::getValue() const { return XMLValue(node_); }

CXMLElement CXMLElement::addElement(const CEStr& name) {
  // The handle refers into the vector: adding another child to the same parent can move this one
  // and leave the handle dangling.
  CXMLElement child(node_[children_K].toVector().emplace_back());
  child.setName(name);
  return child;
}

CAgg& CXMLElement::addText(CAgg text, bool isToBeEscaped) {
  CAgg& child = node_[children_K].toVector().emplace_back();
  child[type_K] = text_K;
  child[text_K] = std::move(text);
  if (isToBeEscaped) child[encoded_K] = true;
  return child;
}

std::span<const CAgg> XMLChildren(const CAgg& element) {
  const CAgg::Vector* children = element[children_K].getIf<CAgg::kVector>();
  return children ? std::span(*children) : std::span<const CAgg>();
}

const CAgg& XMLChild(const CAgg& element, const CEStr& name) {
  // Static, so that the reference returned for a missing child stays valid after the call.
  static const CAgg none;
  for (const CAgg& child : XMLChildElements(element))
    if (XMLName(child) == name) return child;
  return none;
}

CEStr XMLAttribute(const CAgg& element, const CEStr& name) {
  const CEStr* value = element[attr_K][name].getIf<CAgg::kEStr>();
  return value ? *value : "";
}

CEStr XMLAttribute(const CAgg& element, const CEStr& nameSpace, const CEStr& localName) {
  if (element[attr_K].isCollectionTypeEmpty()) return "";
  // The key is the URI and the local name joined by a colon: "urn:x" and "id" look up "urn:x:id".
  return XMLAttribute(element, CEStr(nameSpace.utf8() + ':' + localName.utf8()));
}

CEStr XMLValue(const CAgg& element) {
  CEStr value = "";
  // Only text directly in the element counts: "x", a child element holding "y", and "z" give "xz".
  // Text held as a stream is passed over.
  for (const CAgg& child : XMLChildren(element))
    if (const CEStr* text = child[text_K].getIf<CAgg::kEStr>()) value += *text;
  return value;
}

CAgg PrepareParsedXML(const CAgg& element) {
  CAgg prepared;
  Preparation().copy(element, CXMLElement(prepared));
  return prepared;
}
