/*
 * Reads a feed or an outline list as a stream and extracts what is needed to tell items apart, to
 * fetch what they refer to and to plan the next fetch. The parser reports each element at its end;
 * SummaryReader learns the format from the root, then takes finished items and settings and lets
 * their nodes go. Items get a guid where the format has one and a hash of their content.
 * References are collected in one list for the whole file, and ttl and skip lists go into the
 * timetable.
 */
#include "synchronizer/program/reading/FeedSummary.h"

#include <strings.h>

#include <algorithm>
#include <cstdlib>
#include <tuple>

#include "synchronizer/program/reading/XmlFile.h"
#include "synchronizer/shared/FeedNames.h"
#include "synchronizer/shared/credentials/SecurityUtils.h"

namespace {

// All of them are entered in one go, while commands wait. Items beyond cannot be marked read for good.
constexpr std::size_t kMostItems = 200'000, kMostReferences = 50'000;

// The viewer keeps names that have a character beyond Latin-1 in another encoding, and those come last.
bool isEarlierAttribute(const std::pair<std::string, std::string>& a, const std::pair<std::string, std::string>& b) {
  const auto isWide = [](const std::string& name) {
    // In UTF-8 no byte of a character up to U+00FF is above 0xC3: "é" is C3 A9, but "ł" begins
    // with C5.
    return std::ranges::any_of(name, [](unsigned char byte) { return byte > 0xC3; });
  };
  return std::tuple(isWide(a.first), a.first) < std::tuple(isWide(b.first), b.first);
}

void flattenForHash(const XmlNode& node, std::string& text) {
  text.append(node.space).append(node.name).append(node.text);
  // Sorted in a copy, so that the order of attributes in the file does not change the hash. The
  // order of child elements does.
  auto attributes = node.attributes;
  std::ranges::sort(attributes, isEarlierAttribute);
  for (const auto& [name, value] : attributes) text.append(name).append(value);
  for (const XmlNode& child : node.children) flattenForHash(child, text);
}

void hashElement(const XmlNode& element, std::string& hash) {
  // Appends to the digest so far and digests the result, so one value covers the elements of an
  // item in their order. Blanks and line breaks are removed first, and a text that is merely
  // wrapped anew keeps its hash.
  flattenForHash(element, hash);
  std::erase_if(hash, [](char c) { return c == ' ' || (c >= '\t' && c <= '\r'); });
  hash = SecurityUtils::CreateDigest(hash);
}

class SummaryReader {
 public:
  // Takes the children of channel and root one by one, and keeps none.
  bool didEnd(const XmlNode& element, const std::vector<XmlNode>& open) {
    // The first element to end is usually deep inside, so the format is taken from the outermost
    // open one.
    if (format_ == kNotKnownYet) format_ = formatOf(open.empty() ? element : open.front());
    // Answering true lets the parser drop the element. Once the limit of items is reached, nothing
    // further is read, including settings that come later.
    if (format_ == kNoFeed || summary_.items.size() >= kMostItems) return true;
    if (format_ == kOPML) {
      // Outlines may be nested to any depth below body. Their address is an attribute, so no
      // children need to be kept.
      if (element.name == "outline" && open.size() >= 2 && open[1].name == "body") readOutline(element);
      return true;
    }
    if (open.size() == 1) {
      readChildOfRoot(element);
      return true;
    }
    // False keeps the element as a child of its parent, which is how the parts of an item are
    // still there when the item ends.
    if (open.size() != 2 || format_ == kAtom || open[1].name != "channel") return false;
    if (!hasReadChannel_) readChildOfChannel(element);
    return true;
  }

  std::optional<FeedSummary> summary() && {
    return format_ == kNoFeed ? std::nullopt : std::optional(std::move(summary_));
  }

 private:
  enum Format { kNotKnownYet, kNoFeed, kRSS091, kRSS10, kRSS20, kAtom, kOPML };

  static Format formatOf(const XmlNode& root) {
    if (root.is(kAtom03Namespace, "feed") || root.is(kAtom10Namespace, "feed")) return kAtom;
    if (root.is("", "opml")) return kOPML;
    if (!root.is("", "rss") && !root.is(kRDFNamespace, "RDF")) return kNoFeed;
    const std::string version = root.attribute("version");
    if (version == "0.91" || version == "0.92" || version == "0.93") return kRSS091;
    // An rss root with an unknown version, or none, is read like 0.91: its items get no guid and
    // its extensions are not followed.
    return version == "2.0" ? kRSS20 : version == "1.0" || root.name == "RDF" ? kRSS10 : kRSS091;
  }

  // Answers the name of one of RSS's own elements; empty for any other.
  std::string_view coreName(const XmlNode& element) const {
    // A title from a foreign namespace gives an empty name in RSS 2.0 and so does not get into the
    // hash. RSS 1.0 puts its own elements into a namespace, so there the name alone decides.
    return format_ == kRSS10 || element.space.empty() ? std::string_view(element.name) : "";
  }

  void readChildOfRoot(const XmlNode& element) {
    if (format_ == kAtom) return element.name == "entry" ? readEntry(element) : readExtension(element);
    // Set when the first channel ends, after its children were read. Those of a second channel are
    // then skipped.
    if (element.name == "channel") hasReadChannel_ = true;
    if (element.name == "item" && format_ == kRSS10) readItem(element);
  }

  void readChildOfChannel(const XmlNode& element) {
    const std::string_view name = coreName(element);
    if (name == "item" && format_ != kRSS10) readItem(element);
    if (name == "ttl") readMinutes(element);
    if (name == "skipHours") readSkipHours(element);
    if (name == "skipDays") readSkipDays(element);
    readExtension(element);
  }

  void readItem(const XmlNode& element) {
    FeedItem& item = summary_.items.emplace_back();
    std::string enclosure;
    for (const XmlNode& child : element.children) {
      const std::string_view name = coreName(child);
      if (name == "guid" && format_ == kRSS20) item.guid = child.value();
      if (name == "enclosure") enclosure = child.attribute("url");
      // Elements outside this list can change without giving the item another hash. An item with
      // none of them keeps an empty hash.
      if (name == "description" || name == "title" || name == "author" || child.is(kXHTMLNamespace, "body") ||
          (child.is(kRSSContentNamespace, "encoded") && !child.value().empty()))
        hashElement(child, item.hash);
    }
    readReferencesOfItem(element, enclosure);
  }

  void readEntry(const XmlNode& element) {
    FeedItem& item = summary_.items.emplace_back();
    std::string enclosure;
    for (const XmlNode& child : element.children) {
      if (child.name == "id") item.guid = child.value();
      if (child.name == "link" && child.attribute("rel") == "enclosure") enclosure = child.attribute("href");
      if (child.name == "content" || child.name == "summary") hashElement(child, item.hash);
    }
    readReferencesOfItem(element, enclosure);
  }

  void readReferencesOfItem(const XmlNode& item, const std::string& enclosure) {
    if (!enclosure.empty()) refer({FeedReference::kEnclosure, enclosure});
    // The base address may stand behind the elements that need it, so it is looked for in a pass
    // of its own. It is cut to 1024 bytes.
    std::string base;
    for (const XmlNode& child : item.children)
      if (child.is(kInboxNamespace, "baseURL")) base = child.trimmedValue().substr(0, 1024);
    for (const XmlNode& child : item.children)
      if (child.name != "supplement") readExtension(child, base);
  }

  void readExtension(const XmlNode& element, const std::string& base = "") {
    constexpr std::pair<std::string_view, FeedReference::Kind> kKinds[] = {{"icon", FeedReference::kIcon},
                                                                           {"feedUI", FeedReference::kFeedUI},
                                                                           {"subfeed", FeedReference::kSubfeed},
                                                                           {"supplement", FeedReference::kSupplement}};
    if (format_ != kRSS20 && format_ != kAtom) return;
    for (const auto& [name, kind] : kKinds)
      if (element.is(kInboxNamespace, name)) refer({kind, element.trimmedValue(), base});
  }

  void readOutline(const XmlNode& outline) {
    if (isOutlineOfPage(outline.attribute("type"))) return;
    // The first spelling that has a value wins, and an outline gives at most one reference.
    for (const char* spelling : kOutlineAddressNames)
      if (std::string url = outline.attribute(spelling); !url.empty())
        return refer({FeedReference::kOutline, std::move(url)});
  }

  void refer(FeedReference reference) {
    // References beyond the limit are dropped silently, while items are still read.
    if (summary_.references.size() < kMostReferences) summary_.references.push_back(std::move(reference));
  }

  void readMinutes(const XmlNode& ttl) {
    constexpr long kYear = 365 * 24 * 60;
    // Text that is no number gives 0 and leaves the usual interval in place. The upper limit is
    // 525,600 minutes.
    const long minutes = std::strtol(ttl.value().c_str(), nullptr, 10);
    if (minutes > 0) summary_.timetable.minutes = int32_t(std::min(minutes, kYear));
  }

  void readSkipHours(const XmlNode& list) {
    for (const XmlNode& hour : list.children) {
      const long number = std::strtol(hour.value().c_str(), nullptr, 10);
      // Both 0 and 24 mean midnight and set the lowest bit.
      if (hour.name == "hour" && number >= 0 && number <= 24) summary_.timetable.skipHours |= 1u << number % 24;
    }
  }

  void readSkipDays(const XmlNode& list) {
    // The position is the number of the bit, with Sunday as 0, as Timetable::nextFetch expects
    // from c_encoding(). Names must match exactly, including capitals.
    constexpr std::string_view kDays[] = {"Sunday", "Monday", "Tuesday", "Wednesday", "Thursday", "Friday", "Saturday"};
    for (const XmlNode& day : list.children)
      for (int number = 0; number < 7; number++)
        if (day.trimmedValue() == kDays[number]) summary_.timetable.skipDays |= 1u << number;
  }

  Format format_ = kNotKnownYet;
  bool hasReadChannel_ = false;  // only the first counts
  FeedSummary summary_;
};

}  // namespace

bool isOtherXml(const FileDescriptor& file) {
  std::string root;
  // The root ends last, and its name is all that is needed, so every element is let go at once. A
  // file that breaks off is not counted as XML, whatever its root.
  const bool isWhole = readXmlFile(file, [&root](const XmlNode& element, const std::vector<XmlNode>& open) {
    if (open.empty()) root = element.name;
    return true;
  });
  return isWhole && strcasecmp(root.c_str(), "html") != 0;
}

std::optional<FeedSummary> readFeedSummary(const FileDescriptor& file) {
  SummaryReader reader;
  // A file that breaks off yields nothing, even if complete items were read before, so half a feed
  // is not taken for a whole one.
  if (!readXmlFile(file, std::bind_front(&SummaryReader::didEnd, &reader))) return std::nullopt;
  return std::move(reader).summary();
}
