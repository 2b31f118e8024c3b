/*
 * Copies the title and the tree of outlines into the record while the reader is constructed, so no
 * further call is needed to fill it. Outlines nest as in the document: one with children gets an
 * item list of its own.
 */
#include "plugin/feeds/COPMLReader.h"

#include "plugin/xml/CXMLElement.h"
#include "synchronizer/shared/FeedNames.h"

bool COPMLReader::CanHandle(const CAgg& root) { return XMLName(root) == "opml" && XMLNameSpace(root).isEmpty(); }

COPMLReader::COPMLReader(const CAgg& document) {
  if (XMLName(document) != "opml") return;
  for (const CAgg& child : XMLChildElements(document)) {
    if (XMLName(child) == "head") readHeader(child);
    if (XMLName(child) == "body") readOutlines(child, record[Items_K].toVector());
  }
}

void COPMLReader::readHeader(const CAgg& head) {
  for (const CAgg& child : XMLChildElements(head))
    if (XMLName(child) == "title") record[Title_K] = XMLValue(child);
}

void COPMLReader::readOutlines(const CAgg& parent, CAgg::Vector& items) {
  for (const CAgg& child : XMLChildElements(parent)) {
    if (XMLName(child) != "outline") continue;
    CAgg& outline = items.emplace_back();
    const CEStr text = XMLAttribute(child, "text");
    outline[Title_K] = text.isEmpty() ? XMLAttribute(child, "title") : text;
    outline[Description_K] = XMLAttribute(child, "description");
    // The first spelling with a non-empty value wins, as later ones find URL_K set. The order of
    // the list is thus the order of preference.
    for (const char* spelling : kOutlineAddressNames)
      if (CEStr url = XMLAttribute(child, spelling); !url.isEmpty() && !outline.has(URL_K))
        outline[URL_K] = std::move(url);
    // For feeds programs write all sorts of types, or none. A link leads to a page.
    outline[Type_K] = outline.has(URL_K) && !isOutlineOfPage(XMLAttribute(child, "type").utf8()) ? RSS_K : Group_K;
    // The recursion appends to this outline's own list and not to `items`, whose growth could move
    // the element that `outline` refers to.
    if (!XMLChildren(child).empty()) readOutlines(child, outline[Items_K].toVector());
  }
}
