/*
 * Settles the version of a document first, then copies its channel, image and items into a record.
 * The version is a member that readMessage() must set before the other methods run: it decides
 * where items are looked for, which namespaces count as RSS's own, and whether guids and
 * extensions are kept. Elements are taken in document order, so a repeated title or link
 * overwrites the earlier one, while descriptions follow a ranking.
 */
#include "plugin/feeds/CRSSReader.h"

#include "plugin/xml/CXMLElement.h"
#include "synchronizer/shared/FeedNames.h"

namespace {

bool is(const CAgg& element, const char* name, const char* nameSpace) {
  return XMLName(element) == name && XMLNameSpace(element) == nameSpace;
}

CAgg attachmentOf(const CAgg& enclosure) {
  return CAgg::HSAtomMap{{URL_K, XMLAttribute(enclosure, "url")},
                         {ContentLength_K, XMLAttribute(enclosure, "length")},
                         {ContentType_K, XMLAttribute(enclosure, "type")}};
}

}  // namespace

bool CRSSReader::CanHandle(const CAgg& root) { return is(root, "rss", "") || is(root, "RDF", kRDFNamespace); }

CAgg CRSSReader::readMessage(const CAgg& document) {
  // The version attribute is asked before the name of the root. An "RDF" root without it counts as
  // 1.0, and "rss" with "3.0" falls through to 0.91. When neither tells anything, the result is
  // void and the version stays as it was.
  const CEStr version = XMLAttribute(document, "version"), root = XMLName(document);
  if (version == "2.0")
    version_ = Version::k20;
  else if (version == "0.91" || version == "0.92" || version == "0.93")
    version_ = Version::k091;
  else if (version == "1.0" || root == "RDF")
    version_ = Version::k10;
  else if (root == "rss")
    version_ = Version::k091;
  else
    return {};

  CAgg channel;
  readChannel(XMLChild(document, "channel"), channel);
  // In 1.0 the items stand beside the channel, not inside it. readChannel() skips items for this
  // version, so that they are taken from one place only.
  if (version_ == Version::k10)
    for (const CAgg& child : XMLChildElements(document))
      if (XMLName(child) == "item") readItem(child, channel[Items_K].toVector());
  return channel;
}

std::string CRSSReader::coreName(const CAgg& element) const {
  // Elements of 1.0 have a namespace themselves, so there the local name alone counts. In the
  // other versions a prefixed element such as "media:title" gives an empty name, which keeps it
  // from overwriting the real title and lets it reach the namespace tests further down.
  return version_ == Version::k10 || XMLNameSpace(element).isEmpty() ? XMLName(element).utf8() : "";
}

void CRSSReader::readChannel(const CAgg& channel, CAgg& target) const {
  for (const CAgg& child : XMLChildElements(channel)) {
    const std::string name = coreName(child);
    if (name == "item") {
      if (version_ != Version::k10) readItem(child, target[Items_K].toVector());
    } else if (name == "title") {
      target[Title_K] = XMLValue(child);
    } else if (name == "link") {
      target[Link_K] = XMLValue(child);
    } else if (name == "description") {
      // Yields to an encoded content that came earlier; one that comes later overwrites it. The
      // fuller text wins in either order.
      if (!target.has(Description_K)) target[Description_K] = XMLValue(child);
    } else if (name == "lastBuildDate") {
      readDate(child, target);
    } else if (name == "ttl") {
      (target[TTL_K] = XMLValue(child)).toHSInt32();
    } else if (name == "image") {
      readImage(child, target[Image_K]);
    } else if (is(child, "encoded", kRSSContentNamespace)) {
      target[Description_K] = XMLValue(child);
    } else if (version_ == Version::k20) {
      readExtension(child, target);
    }
  }
}

void CRSSReader::readImage(const CAgg& image, CAgg& target) const {
  for (const CAgg& child : XMLChildElements(image)) {
    const CEStr name = XMLName(child), nameSpace = XMLNameSpace(child);
    if (nameSpace.isEmpty() || (version_ == Version::k10 && nameSpace == kRDFNamespace)) {
      if (name == "title") target[Title_K] = XMLValue(child);
      if (name == "link") target[Link_K] = XMLValue(child);
      if (name == "url") target[URL_K] = XMLValue(child);
    } else if (version_ == Version::k20) {
      readExtension(child, target);
    }
  }
}

void CRSSReader::readItem(const CAgg& item, CAgg::Vector& items) const {
  CAgg& target = items.emplace_back();
  // The hash takes in title, author and the description texts. Link, date, guid and enclosure stay
  // out, so a change to those alone leaves it the same.
  const auto hash = [&](const CAgg& child) { hashElement(child, target[Hash_K].toEStr()); };
  for (const CAgg& child : XMLChildElements(item)) {
    const std::string name = coreName(child);
    if (name == "description") {
      hash(child);
      // The plain description is hashed even when a fuller text already holds its place.
      if (!target.has(Description_K)) target[Description_K] = XMLValue(child);
    } else if (name == "guid") {
      if (version_ == Version::k20) target[Guid_K] = XMLValue(child);
    } else if (name == "title") {
      hash(child);
      target[Title_K] = XMLValue(child);
    } else if (name == "link") {
      target[Link_K] = XMLValue(child);
    } else if (name == "pubDate") {
      readDate(child, target);
    } else if (name == "author") {
      hash(child);
      target[Author_K] = XMLValue(child);
    } else if (name == "enclosure") {
      target[Attachment_K] = attachmentOf(child);
    } else if (name == "comments") {
      if (CEStr text = XMLValue(child); !text.isEmpty()) target[Comments_K] = std::move(text);
    } else if (is(child, "encoded", kRSSContentNamespace)) {
      // An empty element must not wipe out a description that was found before, nor does it enter
      // the hash.
      if (CEStr text = XMLValue(child); !text.isEmpty()) {
        target[Description_K] = std::move(text);
        hash(child);
      }
    } else if (is(child, "body", kXHTMLNamespace)) {
      // Collected apart from the record, so that an empty body leaves the description alone. Of
      // several filled bodies and encoded contents the last one stays.
      CEStr markup;
      appendChildren(child, markup);
      if (!markup.isEmpty()) target[Description_K] = std::move(markup);
      hash(child);
    } else if (version_ == Version::k20) {
      readExtension(child, target);
    }
  }
}
