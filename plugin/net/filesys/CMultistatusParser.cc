/*
 * Turns the XML events of a WebDAV reply into records in entries. A start tag pushes its element
 * on open_, character data gathers in text_, and an end tag compares the innermost open elements
 * with known paths to decide where the text goes, then pops. The response being read is built up
 * in entry_, which is emptied at the start tag and handed over by endResponse at the end tag.
 * There the href becomes a full URL, and the Include setting decides whether the entry is kept.
 */
#include "plugin/net/filesys/CMultistatusParser.h"

#include <algorithm>
#include <cstdlib>

#include "host/api/Wirola.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/net/filesys/DAVPaths.h"

namespace {

// The names of the elements, in the order of CMultistatusParser::Element.
constexpr std::string_view kNames[] = {"DAV:response",
                                       "DAV:href",
                                       "DAV:propstat",
                                       "DAV:prop",
                                       "DAV:creationdate",
                                       "DAV:getlastmodified",
                                       "DAV:getcontentlength",
                                       "DAV:getetag",
                                       "DAV:resourcetype",
                                       "DAV:collection",
                                       "DAV:checked-in",
                                       "DAV:version-name",
                                       "DAV:creator-displayname",
                                       "DAV:comment"};

}  // namespace

// The order of the declarations matters: members are initialized in that order, and
// comparableQueried_ is computed from queried_, not from the parameter, which has been moved from.
CMultistatusParser::CMultistatusParser(std::string queriedURL, Include include)
    : CXMLParser(nullptr, 0),
      queried_(std::move(queriedURL)),
      comparableQueried_(ComparableURL(queried_)),
      include_(include) {}

void CMultistatusParser::startElementHandler(const char* name, const char**) {
  text_.clear();
  // A name that is not in kNames gives the index of its end, 14, which is kOther. So the array and
  // the enum must change together, and kOther must stay last.
  open_.push_back(Element(std::ranges::find(kNames, name) - std::begin(kNames)));
  if (open_.back() == kResponse) entry_ = {};
}

void CMultistatusParser::cDataHandler(const char* data, int length) {
  if (open_.back() != kOther) text_.append(data, size_t(length));
}

bool CMultistatusParser::endsWith(std::initializer_list<Element> elements) const {
  return open_.size() >= elements.size() &&
         std::equal(elements.begin(), elements.end(), open_.end() - std::ssize(elements));
}

void CMultistatusParser::endElementHandler(const char*) {
  // The parents decide, not just the name: an href directly in the response is the URL of the
  // entry, but one inside checked-in goes to extra. The last branch takes whatever else lies
  // directly in prop.
  const Element element = open_.back();
  if (element == kResponse)
    endResponse();
  else if (endsWith({kResponse, kHref}))
    entry_.url = CEStr(text_).strip().utf8();
  else if (endsWith({kResponse, kPropstat, kProp, kCheckedIn, kHref}))
    entry_.extra["checkedIn"] = text_;
  else if (endsWith({kResponse, kPropstat, kProp, kResourceType, kCollection}))
    entry_.properties.kind = kItemFolder;
  else if (endsWith({kResponse, kPropstat, kProp, element}))
    takeProperty(element);
  open_.pop_back();
}

void CMultistatusParser::takeProperty(Element property) {
  HSItemProperties& item = entry_.properties;
  if (property == kCreationDate) item.creationDateKnown = Wirola::parseDate(text_.c_str(), &item.creationDate);
  if (property == kLastModified) item.modificationDateKnown = Wirola::parseDate(text_.c_str(), &item.modificationDate);
  if (property == kLastModified) entry_.lastModified = CEStr(text_).strip().utf8();
  if (property == kETag) entry_.etag = CEStr(text_).strip().utf8();
  // Text without a leading number gives 0, and "-5" is raised to 0 too.
  if (property == kContentLength) item.length = std::max(std::strtoll(text_.c_str(), nullptr, 10), 0LL);
  if (property == kVersionName) entry_.extra[Name_K] = text_;
  if (property == kCreator) entry_.extra[Creator_K] = text_;
  if (property == kComment) entry_.extra[Comment_K] = text_;
}

void CMultistatusParser::endResponse() {
  DAVEntry entry = std::exchange(entry_, {});
  if (!entry.url.empty()) entry.url = MakeURLFromHref(entry.url, queried_);
  if (entry.url.empty()) return;
  entry.properties.exists = true;
  // An href has no query.
  const bool isQueried = comparableQueried_.starts_with(ComparableURL(entry.url));
  // The key of the entry ends with the '\0' that ComparableURL puts behind the path, so the prefix
  // test compares whole paths: "/a" does not match a queried "/ab". A query in the queried URL
  // comes after that '\0' and does not disturb the match.
  if (include_ == Include::kAll || isQueried == (include_ == Include::kOnlyQueried))
    entries.push_back(std::move(entry));
}
