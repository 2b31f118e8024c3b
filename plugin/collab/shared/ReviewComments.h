// All comments of a shared review, by the feeds that carry them. Where several feeds have one page and name,
// CommentVersion.h tells which version counts. Only the feed of its owner speaks for a comment, or for its deletion:
// that of its author, else of whoever has adopted it first, and last of an adopter who has deleted their copy. The
// initiator's takes part, too, for the same owner: it has what was there before the review, and when it says that its
// writer is the administrator, they speak for everybody.
//
// What another of these feeds says, and nobody has replaced, is shown as a note of its writer. Nothing is published for
// that.
#pragma once

#include <cstdint>
#include <deque>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "plugin/collab/records/CommentDates.h"
#include "synchronizer/shared/CommentVersion.h"

class ReviewComments {
 public:
  // The date of an adoption when an administrator has deleted the comment for all. Feeds that are joined keep the
  // earliest: so it stays, and a later deletion without the rights is dated before it.
  static constexpr int64_t kDeletedForAll = 100'000'000;  // in 1973

  // A comment in a feed.
  struct Comment {
    Comment(CAgg record, CAgg enclosure);
    CommentVersion version() const;

    CAgg record;     // without the file or picture that it carries
    CAgg enclosure;  // where that is; void without one
    CEStr author;
    int64_t modified;
    History history = {};  // of words that were changed: ask version()
    bool isInOwnFeed = false;
    bool isRefused = false;           // the document would not take it as it is
    mutable std::string digest = {};  // of its words
  };
  struct Feed {
    std::map<CAnnotRef, Comment, CAnnotRefLess> comments = {};
    CommentDates deletions = {};    // of comments that it has had
    CommentDates adoptions = {};    // of comments by others: when
    CommentMarks marks = {};        // of the deleted ones
    CEStr reviewer = {};            // who has written it, as ReviewerID makes it; no text when it does not say
    bool isAdmin = false;           // as it says itself, which counts in the initiator's feed alone
    int64_t publishedUnlisted = 0;  // by an earlier version, which does not list what it deletes
    bool isAtItsAddress = false;    // where its reviewer publishes: anybody can write a feed that bears another's name
    bool hasVanished = false;       // from the server

    // A deletion is a version, too. Nothing for what it never had.
    std::optional<CommentVersion> versionOf(const CAnnotRef& reference) const;
  };
  // A comment as all have it, with the marks of all that has given way to it.
  struct Shown {
    Comment* comment = nullptr;  // null when only deletions are left
    CommentVersion version = {};
    CEStr owner = {};        // no text when an administrator has deleted it
    bool isClaimed = false;  // by the owner's own feed
    bool isAdopted = false;  // the owner has not written it
    bool isVoid = false;     // a note that nobody needs any more

    bool isGone() const { return version.isDeleted || isVoid; }
  };
  using All = std::map<CAnnotRef, Shown, CAnnotRefLess>;

  void setOwnFeed(std::string key, CEStr reviewer) {
    ownKey_ = std::move(key);
    ownReviewer_ = std::move(reviewer);
  }
  const std::string& getOwnFeedKey() const { return ownKey_; }
  void setInitiatorsFeed(std::string key) { initiatorsKey_ = std::move(key); }

  const All& all() const;
  const Comment* find(const CAnnotRef& reference) const;     // null also for one that is gone
  const Shown* findShown(const CAnnotRef& reference) const;  // that, too
  const Feed& ownFeed() const;
  bool hasOwnFeed() const { return hasFeed(ownKey_); }
  // True also when nobody knows who the initiator is.
  bool hasInitiatorsFeed() const { return initiatorsKey_.empty() || hasFeed(initiatorsKey_); }
  int32_t countReviewers() const;
  uint64_t getVersion() const { return version_; }  // another one after every change

  // Whether the feed of its author has dropped a comment, and does not list what it deletes. It has when the comment
  // was there a moment ago; else `modified` tells, unless the comment has marks.
  bool isDropped(const CAnnotRef& reference, const CEStr& author, std::optional<int64_t> modified) const;
  // Whether the note keeps words that its comment has had itself: they had a place all the time.
  bool isVoid(const CAnnotRef& reference, const CommentVersion& note) const;

  void setFeed(const std::string& key, Feed feed);
  // A feed that has vanished deletes nothing. Answers the comments that went with those of others.
  std::vector<CAnnotRef> keepOnlyFeeds(const std::set<std::string>& keys);

 private:
  struct Candidate;
  using Candidates = std::map<CAnnotRef, std::vector<Candidate>, CAnnotRefLess>;
  bool hasFeed(const std::string& key) const {
    const auto found = feeds_.find(key);
    return found != feeds_.end() && !found->second.hasVanished;
  }
  bool isGenuine(const std::string& key, const Feed& feed) const;
  void choose() const;
  Shown choose(const CAnnotRef& reference, Candidates& all) const;
  void keepWords(const CAnnotRef& reference, const Candidate& lost, Candidates& all) const;

  std::string ownKey_, initiatorsKey_;
  CEStr ownReviewer_;
  mutable std::map<std::string, Feed> feeds_;
  mutable All all_;
  mutable std::deque<Comment> notes_;  // that keep words, and that the feed which had these lacks
  mutable bool isChosen_ = true;
  std::set<CAnnotRef, CAnnotRefLess> vanished_;  // a feed once had them
  uint64_t version_ = 0;
};

// A reply that keeps the words of such a record, as the Synchronizer makes it when it joins two versions of a feed.
CAgg NoteWithWordsOf(const CAgg& lost, const CEStr& author, const Mark& mark);
