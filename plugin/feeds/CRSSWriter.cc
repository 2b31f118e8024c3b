/*
 * Builds the element tree of an RSS 2.0 document from a channel record. The channel's own fields
 * come first, then its extensions, then the items, each made in the same way; a field that the
 * record lacks gets no element. For extensions, addExtensions() and addChildren() call each other
 * down the nested record until they meet a text or a void value.
 */
#include "plugin/feeds/CRSSWriter.h"

#include "plugin/net/http/HTTPUtils.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/xml/EntityEncode.h"
#include "plugin/xml/XMLNamespaces.h"
#include "resources/strings/feeds.h"
#include "synchronizer/shared/FeedNames.h"

namespace {

CEStr dateOf(const CAgg& record) { return getARPADateString(record[ModDate_K].toHSTimeRec()); }

// The XML writer takes attributes as they stand: it neither escapes them nor finds prefixes for their namespaces.
void setAttributes(CXMLElement element, const CAgg& attributes) {
  // Assigning a new map drops all attributes the element had, so they have to be given in one
  // call.
  CAgg::Map& written = (element.node()[attr_K] = CAgg::Map()).toMap();
  CAgg given = attributes;
  for (auto& [name, value] : given.toMap()) {
    CEStr writtenName = name;
    if (name.indexOf(u':') >= 0) {
      const auto [local, nameSpace] = ParseQName(name);
      // The size of the map makes the prefix unique, since each declaration adds an entry. Two
      // such attributes on an empty map get "a0" and "a2", because the first adds both its
      // declaration and itself. The prefix "xml" is reserved and needs no declaration.
      const CEStr prefix = nameSpace == kXMLNamespace ? "xml" : "a" + CEStr(written.size());
      if (prefix != "xml") written["xmlns:" + prefix] = EscapeAttribute(nameSpace);
      writtenName = prefix + ":" + local;
    }
    written[writtenName] = EscapeAttribute(value.toEStr());
  }
}

}  // namespace

CAgg CRSSWriter::writeMessage() const {
  CAgg tree;
  CXMLElement root(tree);
  root.setName("rss");
  root.setAttribute("version", "2.0");
  const CXMLElement channel = root.addElement("channel");

  using Field = std::pair<const char*, HSAtom>;
  for (const auto& [name, key] :
       {Field{"title", Title_K}, {"link", Link_K}, {"ttl", TTL_K}, {"description", Description_K}})
    if (channel_.has(key)) addElement(channel, name, channel_[key]);
  if (channel_.has(ModDate_K)) addElement(channel, "lastBuildDate", dateOf(channel_));
  addElement(channel, "generator", miGetZString(IDS_SOAP_JS_BUILTIN));
  addExtensions(channel, channel_[VerboseExtension_K]);

  const CEStr hiddenKey = MARQEL_INBOX_NAMESPACE ":hidden";
  // A channel without a vector of items is written without any, and its record stays as it is.
  if (const CAgg::Vector* items = channel_[Items_K].getIf<CAgg::kVector>())
    for (const CAgg& item : *items)
      if (!item[Extension_K][hiddenKey].toHSBool()) addItem(channel, item);
  return tree;
}

void CRSSWriter::addItem(CXMLElement channel, const CAgg& item) {
  const CXMLElement element = channel.addElement("item");
  using Field = std::pair<const char*, HSAtom>;
  for (const auto& [name, key] : {Field{"title", Title_K},
                                  {"link", Link_K},
                                  {"guid", Guid_K},
                                  {"author", Author_K},
                                  {"description", Description_K}})
    if (item.has(key)) addElement(element, name, item[key]);
  // Asks for the address and not just for the attachment, as a length or type alone makes no
  // enclosure.
  if (!item[Attachment_K][URL_K].toEStr().isEmpty()) addEnclosure(element, item[Attachment_K]);
  if (item.has(ModDate_K)) addElement(element, "pubDate", dateOf(item));
  addExtensions(element, item[VerboseExtension_K]);
}

void CRSSWriter::addElement(CXMLElement parent, const char* name, const CAgg& value) {
  parent.addElement(name).addText(value.toEStr(), true);
}

void CRSSWriter::addEnclosure(CXMLElement parent, const CAgg& attachment) {
  setAttributes(parent.addElement("enclosure"), CAgg::Map{{"url", attachment[URL_K]},
                                                          {"length", attachment[ContentLength_K]},
                                                          {"type", attachment[ContentType_K]}});
}

// Writes into an element that exists already, so a void node adds nothing and leaves it empty. For
// a map with "attr", "value" and "b", the first two go to the element itself and "b" becomes a
// child. Of a node with atoms as keys, keys other than these two are not written.
void CRSSWriter::addExtensions(CXMLElement element, const CAgg& node) {
  if (node.getType() == CAgg::kHSAtomMap) {
    if (node.has(attr_K)) setAttributes(element, node[attr_K]);
    addExtensions(element, node[value_K]);
  } else if (const CAgg::Map* entries = node.getIf<CAgg::kMap>()) {
    for (const auto& [key, entry] : *entries)
      if (key == "attr")
        setAttributes(element, entry);
      else if (key == "value")
        addExtensions(element, entry);
      else
        addChildren(element, key, entry);
  } else if (node.getType() != CAgg::kVoid) {
    element.addText(node.toEStr(), true);
  }
}

void CRSSWriter::addChildren(CXMLElement parent, const CEStr& name, const CAgg& entry) {
  // The readers keep children of the same name one level further down.
  const CAgg::Vector* several = entry.getIf<CAgg::kVector>();
  // A vector inside "value" is spread over several elements only if the entry has no attributes,
  // which belong to a single element. A vector of three gives three children of this name, an
  // empty one gives none, and any other entry gives one.
  if (!several && !entry.has(attr_K)) several = entry[value_K].getIf<CAgg::kVector>();
  for (const CAgg& child : several ? std::span(*several) : std::span(&entry, 1))
    addExtensions(parent.addElement(name), child);
}
