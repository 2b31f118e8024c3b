// Makes an RSS 2.0 document of a channel record (see CXMLReader.h).
//
//   HostStream text(CAgg2XML::openStream(CRSSWriter(channel).writeMessage()));
//
// Extensions are written from their verbose form. A node with atoms as keys gives its "attr" and its "value". One with
// texts as keys also gives a child for every other key, or several for a vector. A "value" that is a map holds
// children, too. An item whose plain extensions have Inbox's "hidden" set is left out.
#pragma once

#include "plugin/core/values/CAgg.h"
#include "plugin/xml/CXMLElement.h"

class CRSSWriter {
 public:
  explicit CRSSWriter(CAgg channel) : channel_(std::move(channel)) {}

  CAgg writeMessage() const;  // the tree of the "rss" element

 private:
  static void addItem(CXMLElement channel, const CAgg& item);
  static void addElement(CXMLElement parent, const char* name, const CAgg& value);
  static void addEnclosure(CXMLElement parent, const CAgg& attachment);
  static void addExtensions(CXMLElement element, const CAgg& node);
  static void addChildren(CXMLElement parent, const CEStr& name, const CAgg& entry);

  CAgg channel_;
};
