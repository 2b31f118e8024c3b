/*
 * Walks the children of the feed, and of each entry, once in document order and files them by
 * local name in the channel or a new item. Names it does not know go to readExtension(). Because
 * of the single pass, an entry inherits only an author that stands before it in the feed.
 */
#include "plugin/feeds/CATOMReader.h"

#include "plugin/xml/CXMLElement.h"
#include "synchronizer/shared/FeedNames.h"

namespace {

// Every entry gets a copy of the feed's author, so a long one would make gigabytes of a small file.
CAgg inheritedAuthor(const CAgg& author) {
  constexpr int32_t kLongest = 1000;
  // Only a text can be cut. Any other value, such as void for a feed without an author, is passed
  // on unchanged; a text of 5000 characters gives its first 1000.
  const CEStr* text = author.getIf<CAgg::kEStr>();
  return text && text->charLen() > kLongest ? CAgg(text->substr(0, kLongest)) : author;
}

}  // namespace

bool CATOMReader::CanHandle(const CAgg& root) {
  const CEStr nameSpace = XMLNameSpace(root);
  return XMLName(root) == "feed" && (nameSpace == kAtom03Namespace || nameSpace == kAtom10Namespace);
}

void CATOMReader::read(const CAgg& document, CAgg& channel) const {
  if (CanHandle(document)) readMessage(document, channel);
}

void CATOMReader::readMessage(const CAgg& feed, CAgg& channel) {
  for (const CAgg& child : XMLChildElements(feed)) {
    const std::string name = XMLName(child).utf8();
    if (name == "entry")
      readEntry(channel, child, channel[Items_K].toVector());
    else if (name == "title")
      channel[Title_K] = XMLValue(child);
    else if (name == "link")
      channel[Link_K] = XMLAttribute(child, "href");
    else if (name == "tagline")
      channel[Description_K] = XMLValue(child);
    else if (name == "modified")
      readDate(child, channel);
    else if (name == "author")
      readPerson(child, channel[Author_K]);
    else
      readExtension(child, channel);
  }
}

void CATOMReader::readEntry(CAgg& channel, const CAgg& entry, CAgg::Vector& items) {
  CAgg& item = items.emplace_back();
  item[Author_K] = inheritedAuthor(channel[Author_K]);
  for (const CAgg& child : XMLChildElements(entry)) {
    const std::string name = XMLName(child).utf8();
    if (name == "content" || name == "summary")
      readDescription(child, item);
    else if (name == "id")
      item[Guid_K] = XMLValue(child);
    else if (name == "title")
      item[Title_K] = XMLValue(child);
    else if (name == "link")
      readLocation(child, item);
    else if (name == "modified")
      readDate(child, item);
    else if (name == "author")
      readPerson(child, item[Author_K]);
    else
      readExtension(child, item);
  }
}

void CATOMReader::readDescription(const CAgg& element, CAgg& item) {
  // Hashed before the return below, so that a summary which is passed over still counts for the
  // item's hash.
  hashElement(element, item[Hash_K].toEStr());
  CEStr& description = item[Description_K].toEStr();
  if (XMLName(element) == "summary" && !description.isEmpty()) return;
  // Without a mode, or with "xml", the child elements are themselves the markup. In other modes,
  // such as "escaped", the element's text is taken.
  if (const CEStr mode = XMLAttribute(element, "mode"); mode.isEmpty() || mode == "xml")
    appendChildren(element, description);
  else
    description = XMLValue(element);
}

// Takes the person's address, or else the name.
void CATOMReader::readPerson(const CAgg& person, CAgg& author) {
  // The order of the two does not matter for an author that starts void: a name fills it and a
  // later address replaces that, while a name after the address is skipped.
  for (const CAgg& child : XMLChildElements(person))
    if (XMLName(child) == "email" || (XMLName(child) == "name" && author.getType() == CAgg::kVoid))
      author = XMLValue(child);
}

// Enclosures go to the attachment, where the last one stays. Of the other links the first is kept,
// unless a "related" one follows: after "alternate" and "self" the item has the former, and a
// "related" after them replaces it.
void CATOMReader::readLocation(const CAgg& link, CAgg& item) {
  const CEStr relation = XMLAttribute(link, "rel");
  if (relation == "enclosure")
    item[Attachment_K][URL_K] = XMLAttribute(link, "href");
  else if (relation == "related" || !item.has(Link_K))
    item[Link_K] = XMLAttribute(link, "href");
}
