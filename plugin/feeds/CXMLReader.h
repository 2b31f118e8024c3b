// What the readers of RSS, Atom and OPML share. Each turns a parsed document (see CXMLElement.h) into a channel record:
//
//   if (CRSSReader::CanHandle(root)) channel = CRSSReader().readMessage(root);
//   else if (CATOMReader::CanHandle(root)) CATOMReader().read(root, channel);
//   else if (COPMLReader::CanHandle(root)) channel = COPMLReader(root).record;
//
// The records are CAgg maps with atoms as keys. A key is there when the document has something for it.
//
//   channel   Title, Link, Description, Author, ModDate, TTL (minutes), Image, Items, Extension, VerboseExtension
//   item      Title, Link, Description, Author, ModDate, Guid, Comments, Attachment, Hash, Extension, VerboseExtension
//   image     Title, Link, URL, Extension, VerboseExtension
//   attachment  URL, ContentLength, ContentType
//   outline   Title, Description, Type (the atom RSS when there is an address, else Group), URL, Items; the items of an
//             OPML list are these
//
// Elements of other namespaces are kept twice, in maps with "URI:local" as keys:
//
//   Extension         the text, or else a map of the children; a vector for texts of the same name
//   VerboseExtension  {attr, value: the text}, or else {attr, and for each name of a child {value: the child}};
//                     that value is a vector for children of the same name
//
// Nothing in a document makes a reader fail: what it does not know, it passes over.
#pragma once

#include "plugin/core/CLazyAtom.h"
#include "plugin/core/values/CAgg.h"

class CXMLReader {
 public:
  virtual ~CXMLReader() = default;

  // What went wrong, for a person; empty when all is well.
  virtual CEStr getErrorString() const { return ""; }

  enum class Form { kPlain, kVerbose };
  static CAgg& getExtValue(CAgg& slot, Form form) { return form == Form::kVerbose ? slot[value_K] : slot; }
  static void parseExtension(CAgg& slot, const CAgg& element, Form form);
  // The time stays as it is when the text is no date.
  static void parseARPADate(const CEStr& text, HSTimeRec& time);
  // An element as markup; a text as it is, since that is how feeds carry HTML.
  static CEStr flattenXML(const CAgg& node);
  // Chains the element to the hash by which an item is known as read. White space does not count.
  static void hashElement(const CAgg& element, CEStr& hash);
  static void flattenForHash(const CAgg& element, CEStr& text);

  CAgg record;  // the channel

 protected:
  CEStr errorOfEmptyRecord() const;

  // Keeps the element in both forms; does nothing for one without a namespace.
  static void readExtension(const CAgg& element, CAgg& target);
  static void readDate(const CAgg& element, CAgg& target);
  static void appendChildren(const CAgg& element, CEStr& markup);
};
