// The facts that the program needs of a feed or a list of feeds: how to recognise its items, what it names, when to ask
// again.
//
// Guids and hashes must be those of the viewer's readers in plugin/feeds/, or read marks would not find their items.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "synchronizer/program/Timetable.h"
#include "synchronizer/shared/files/FileDescriptor.h"

struct FeedItem {
  std::string guid, hash;  // either may be empty
  auto operator<=>(const FeedItem&) const = default;
};

struct FeedReference {
  enum Kind { kOutline, kEnclosure, kIcon, kFeedUI, kSubfeed, kSupplement };
  Kind kind;
  std::string url;        // as it is written
  std::string base = {};  // the "baseURL" of its item
};

struct FeedSummary {
  std::vector<FeedItem> items;
  std::vector<FeedReference> references;
  Timetable timetable;
};

// Answers none unless the file is well-formed RSS, Atom or OPML.
std::optional<FeedSummary> readFeedSummary(const FileDescriptor& file);
// This is for a file that is no feed: true when it is a file of its own kind, not a web page or half a file.
bool isOtherXml(const FileDescriptor& file);
