// Where the files of a shared review lie:
//
//   https://server/reviews/plan/                         the source
//   https://server/reviews/plan/ann.at.example.org.xml   the own feed
//   https://server/reviews/plan/attachments/0-name.bin   what the comment "name" on the first page carries
#pragma once

#include <string>
#include <string_view>

#include "plugin/feeds/comments/CAnnotRef.h"

struct ReviewAddresses {
  ReviewAddresses() = default;
  // An empty destination is derived from the source and the e-mail address.
  ReviewAddresses(std::string source, std::string destination, const std::string& email);

  bool isFolder() const { return source.ends_with('/'); }  // else the source is one feed
  bool isOwnFeedListed() const;                            // it is the source, or reading the source finds it
  std::string getAttachmentURL(const CAnnotRef& comment) const;
  static bool isNameOfFeed(std::string_view url);  // as reviewers' feeds are called, whatever the file holds

  std::string source, destination;
};
