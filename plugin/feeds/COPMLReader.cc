#include "plugin/feeds/COPMLReader.h"

#include "plugin/xml/CXMLElement.h"

bool COPMLReader::CanHandle(const CAgg& root) { return XMLName(root) == "opml" && XMLNameSpace(root).isEmpty(); }

COPMLReader::COPMLReader(const CAgg& document) {
  if (XMLName(document) != "opml") return;
  for (const CAgg& child : XMLChildElements(document)) {
    if (XMLName(child) == "head") record = readHeader(child);
    if (XMLName(child) == "body") readOutlines(child, record[Items_K].toVector());
  }
}

CAgg COPMLReader::readHeader(const CAgg& head) {
  CAgg channel;
  for (const CAgg& child : XMLChildElements(head))
    if (XMLName(child) == "title") channel[Title_K] = XMLValue(child);
  return channel;
}

void COPMLReader::readOutlines(const CAgg& parent, CAgg::Vector& items) {
  for (const CAgg& child : XMLChildElements(parent)) {
    if (XMLName(child) != "outline") continue;
    CAgg& outline = items.emplace_back();
    outline[Title_K] = XMLAttribute(child, "text");
    outline[Description_K] = XMLAttribute(child, "description");
    outline[Type_K] = XMLAttribute(child, "type") == "rss" ? RSS_K : Group_K;
    for (const char* spelling : {"xmlURL", "xmlUrl", "url"})
      if (CEStr url = XMLAttribute(child, spelling); !url.isEmpty() && !outline.has(URL_K))
        outline[URL_K] = std::move(url);
    if (!XMLChildren(child).empty()) readOutlines(child, outline[Items_K].toVector());
  }
}
