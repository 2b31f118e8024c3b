// Reads what a WebDAV server answers to PROPFIND and REPORT: one entry for each "DAV:response".
//
// If a reply is not well-formed XML, only the entries before the fault are there.
#pragma once

#include <initializer_list>

#include "host/api/FileSystemRecord.h"
#include "plugin/core/values/CAgg.h"
#include "plugin/xml/CXMLParser.h"

struct DAVEntry {
  std::string url;
  HSItemProperties properties;
  std::string etag, lastModified;  // as the server writes them
  CAgg extra;                      // of versions: "checkedIn", "Name", "Creator", "Comment"
};

class CMultistatusParser : public CXMLParser {
 public:
  enum class Include { kAll, kOnlyQueried, kAllButQueried };
  CMultistatusParser(std::string queriedURL, Include include);

  std::vector<DAVEntry> entries;

 private:
  enum Element {
    kResponse,
    kHref,
    kPropstat,
    kProp,
    kCreationDate,
    kLastModified,
    kContentLength,
    kETag,
    kResourceType,
    kCollection,
    kCheckedIn,
    kVersionName,
    kCreator,
    kComment,
    kOther
  };

  void startElementHandler(const char* name, const char** attributes) override;
  void cDataHandler(const char* data, int length) override;
  void endElementHandler(const char* name) override;

  bool endsWith(std::initializer_list<Element> elements) const;
  void takeProperty(Element property);
  void endResponse();

  const std::string queried_, comparableQueried_;
  const Include include_;
  std::vector<Element> open_;
  std::string text_;
  DAVEntry entry_;  // its URL is still the bare href
};
