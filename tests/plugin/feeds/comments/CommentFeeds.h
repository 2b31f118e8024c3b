// Records of comments to the text of a feed, and back.
#pragma once

#include "plugin/feeds/comments/CRSSAnnotCollection.h"
#include "tests/plugin/feeds/FeedText.h"

inline std::string feedOf(const CRSSAnnotCollection& comments) {
  CAgg channel;
  // toVector() hands out the list inside channel, so the articles land in the channel itself and
  // the overload for a CAgg can write it as text.
  comments.convertToArticles(channel[Items_K].toVector());
  return feedOf(std::move(channel));
}

inline std::string feedOfRecords(CAgg::Vector records) {
  CRSSAnnotCollection comments;
  comments.annotations = std::move(records);
  return feedOf(comments);
}

inline void readFeed(const std::string& feed, CRSSAnnotCollection& comments) {
  CAgg channel = channelOf(feed);
  for (const CAgg& item : channel[Items_K].toVector()) comments.addArticle(item);
}

inline CAgg::Vector recordsOf(const std::string& feed) {
  CRSSAnnotCollection comments;
  readFeed(feed, comments);
  // A member is not moved implicitly on return as a local would be; without std::move the records
  // would be copied.
  return std::move(comments.annotations);
}
