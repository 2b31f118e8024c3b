// All comments of a shared review, by the feeds that carry them. Where several feeds have one page and name, the own
// feed counts, else the one that had it first: no feed can replace or remove a comment of another.
#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <string>

#include "plugin/feeds/comments/CAnnotRef.h"

// Dates of comments are compared in whole seconds.
int64_t SecondsOfDate(const CAgg& date);

class ReviewComments {
 public:
  struct Comment {
    Comment(CAgg record, CAgg enclosure);

    CAgg record;     // without the file or picture that it carries
    CAgg enclosure;  // where that is; void without one
    CEStr author;
    int64_t modified;
    bool isOwnFeeds = false;
    bool isRefused = false;  // the document would not take it as it is
  };
  using Feed = std::map<CAnnotRef, Comment, CAnnotRefLess>;
  using All = std::map<CAnnotRef, Comment*, CAnnotRefLess>;

  void setOwnFeedKey(std::string key) { ownKey_ = std::move(key); }
  const std::string& getOwnFeedKey() const { return ownKey_; }

  const All& all() const { return all_; }
  const Comment* find(const CAnnotRef& reference) const;
  const Feed& ownFeed() const;
  bool hasVanished(const CAnnotRef& reference) const { return vanished_.contains(reference); }  // a feed once had it
  uint64_t getVersion() const { return version_; }  // another one after every change

  void setFeed(const std::string& key, Feed feed);
  bool keepOnlyFeeds(const std::set<std::string>& keys);  // true when others went

 private:
  void replace(const CAnnotRef& reference);

  std::string ownKey_;
  std::map<std::string, Feed> feeds_;
  All all_;
  std::set<CAnnotRef, CAnnotRefLess> vanished_;
  uint64_t version_ = 0;
};
