// All comments of a shared review, by the feeds that carry them. Where several feeds have one page and name, that of
// the comment's author counts, else the one that had it first: no feed can replace or remove a comment of another. Only
// the feed of the review's initiator can, who may be its administrator: there the later version counts.
//
// What bears a plain name, from before the review, comes with the initiator's feed. It belongs to whoever claims it:
// the reviewer whose feed has it under their own name, or has deleted it.
//
// Comments by people who take no part may be adopted. If two have adopted the same one, the earlier keeps it.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "plugin/collab/records/CommentDates.h"

class ReviewComments {
 public:
  struct Comment {
    Comment(CAgg record, CAgg enclosure);
    WordsHistory getWords() const;         // with the present ones
    const std::string& getDigest() const;  // of the present ones

    CAgg record;     // without the file or picture that it carries
    CAgg enclosure;  // where that is; void without one
    CEStr author;
    int64_t modified;
    WordsHistory words = {};              // none when they were never changed: ask getWords
    std::optional<int64_t> adopted = {};  // when its author has made somebody else's comment their own
    bool isClaimed = false;               // its author has written the feed
    bool isInOwnFeed = false, isInInitiatorsFeed = false;
    bool isRefused = false;           // the document would not take it as it is
    mutable std::string digest = {};  // ask getDigest
  };
  struct Feed {
    std::map<CAnnotRef, Comment, CAnnotRefLess> comments = {};
    CommentDates deletions = {};  // of comments that it has had
    CommentDates adoptions = {};  // of comments by others: when
    CommentWords words = {};      // of those that were changed, and of deleted ones
    CEStr reviewer = {};          // who has written it, as ReviewerID makes it; no text when it does not say
    int64_t published = 0;
    bool hasVanished = false;  // from the server
  };
  using All = std::map<CAnnotRef, Comment*, CAnnotRefLess>;

  void setOwnFeed(std::string key, CEStr reviewer) {
    ownKey_ = std::move(key);
    ownReviewer_ = std::move(reviewer);
  }
  const std::string& getOwnFeedKey() const { return ownKey_; }
  void setInitiatorsFeed(std::string key) { initiatorsKey_ = std::move(key); }

  const All& all() const { return all_; }
  const Comment* find(const CAnnotRef& reference) const;
  const Feed& ownFeed() const;
  bool hasOwnFeed() const { return hasFeed(ownKey_); }
  // True also when nobody knows who the initiator is.
  bool hasInitiatorsFeed() const { return initiatorsKey_.empty() || hasFeed(initiatorsKey_); }
  int32_t countReviewers() const;
  uint64_t getVersion() const { return version_; }  // another one after every change

  // When the feed of that author has dropped the comment. The own feed says so of each; of the others' it is enough
  // that they are newer and do not have it, or that it was there a moment ago.
  std::optional<int64_t> whenDeleted(const CAnnotRef& reference, const CEStr& author) const;
  // The same for a comment that still is in somebody's feed, where only an express deletion counts.
  std::optional<HSTimeRec> whenListed(const CAnnotRef& reference, const CEStr& author) const;

  // When that reviewer has made somebody else's comment their own.
  std::optional<int64_t> whenAdopted(const CAnnotRef& reference, const CEStr& reviewer) const;

  // True when the author has deleted the comment without having seen these words.
  bool isUnseenByDeletion(const CAnnotRef& reference, const CEStr& author, const WordsHistory& words) const;

  void setFeed(const std::string& key, Feed feed);
  // A feed that has vanished deletes nothing. Answers the comments that went with those of others.
  std::vector<CAnnotRef> keepOnlyFeeds(const std::set<std::string>& keys);

 private:
  bool hasFeed(const std::string& key) const {
    const auto found = feeds_.find(key);
    return found != feeds_.end() && !found->second.hasVanished;
  }
  void replace(const CAnnotRef& reference);
  bool speaksFor(const CEStr& author, const std::string& key, const Feed& feed) const;

  std::string ownKey_, initiatorsKey_;
  CEStr ownReviewer_;
  std::map<std::string, Feed> feeds_;
  All all_;
  std::set<CAnnotRef, CAnnotRefLess> vanished_;  // a feed once had them
  uint64_t version_ = 0;
};
