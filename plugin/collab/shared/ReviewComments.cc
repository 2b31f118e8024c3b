#include "plugin/collab/shared/ReviewComments.h"

#include <algorithm>

#include "plugin/collab/shared/ReviewerIdentity.h"
#include "plugin/collab/stores/Merge.h"
#include "plugin/model/CPDAnnotImpl.h"
#include "plugin/model/CommentWords.h"

namespace {

using Comment = ReviewComments::Comment;

// Anybody can write a feed that bears another's name, but not at this person's address, nor at the initiator's.
int rankOf(const Comment& comment) {
  if (comment.isClaimed) return comment.isInOwnFeed || comment.isInInitiatorsFeed ? 3 : 2;
  return comment.isInInitiatorsFeed ? 2 : comment.isInOwnFeed;
}

// A comment's own author comes before all who have adopted it.
bool wasEarlier(const Comment& one, const Comment& other) {
  const int64_t adopted = one.adopted.value_or(0), othersAdopted = other.adopted.value_or(0);
  return adopted != othersAdopted ? adopted < othersAdopted : one.author.compare(other.author) < 0;
}

bool outranks(const Comment& one, const Comment& other) {
  if (one.isClaimed && other.isClaimed && (one.adopted || other.adopted) && !IsSameReviewer(one.author, other.author))
    return wasEarlier(one, other);
  const bool isByAdministrator =
      (one.isInInitiatorsFeed && !one.isClaimed) || (other.isInInitiatorsFeed && !other.isClaimed);
  if (isByAdministrator && one.isClaimed != other.isClaimed)
    return one.modified > other.modified || (one.isClaimed && one.modified == other.modified);
  return rankOf(one) > rankOf(other);
}

}  // namespace

ReviewComments::Comment::Comment(CAgg givenRecord, CAgg givenEnclosure)
    : record(std::move(givenRecord)),
      enclosure(std::move(givenEnclosure)),
      author(std::as_const(record)[author_K].toEStr()),
      modified(SecondsOfDate(std::as_const(record)[modDate_K])) {}

// A program that keeps no history may have changed the comment since.
WordsHistory ReviewComments::Comment::getWords() const {
  WordsHistory all = words;
  all.become(getDigest());
  return all;
}

const std::string& ReviewComments::Comment::getDigest() const {
  if (digest.empty()) digest = DigestOfWords(CPDAnnotImpl::textOfRuns(record[richContents_K]));
  return digest;
}

const ReviewComments::Comment* ReviewComments::find(const CAnnotRef& reference) const {
  const auto found = all_.find(reference);
  return found == all_.end() ? nullptr : found->second;
}

const ReviewComments::Feed& ReviewComments::ownFeed() const {
  static const Feed none;
  const auto found = feeds_.find(ownKey_);
  return found == feeds_.end() ? none : found->second;
}

int32_t ReviewComments::countReviewers() const {
  std::set<std::u16string> reviewers;
  for (const auto& [key, feed] : feeds_)
    if (!feed.reviewer.isNull()) reviewers.insert(feed.reviewer.utf16());
  return int32_t(reviewers.size());
}

// --- Deletions -------------------------------------------------------------------------------------

bool ReviewComments::speaksFor(const CEStr& author, const std::string& key, const Feed& feed) const {
  return IsSameReviewer(author, ownReviewer_) ? key == ownKey_ : IsSameReviewer(feed.reviewer, author);
}

std::optional<HSTimeRec> ReviewComments::whenListed(const CAnnotRef& reference, const CEStr& author) const {
  std::optional<HSTimeRec> latest;
  for (const auto& [key, feed] : feeds_) {
    const auto deletion = feed.deletions.find(reference);
    if (deletion == feed.deletions.end()) continue;
    if (key != initiatorsKey_ && IsReviewer(author) && !speaksFor(author, key, feed)) continue;
    if (!latest || SecondsOfDate(deletion->second) > SecondsOfDate(*latest)) latest = deletion->second;
  }
  return latest;
}

std::optional<int64_t> ReviewComments::whenAdopted(const CAnnotRef& reference, const CEStr& reviewer) const {
  for (const auto& [key, feed] : feeds_)
    if (const auto found = feed.adoptions.find(reference);
        found != feed.adoptions.end() && IsSameReviewer(feed.reviewer, reviewer))
      return SecondsOfDate(found->second);
  return std::nullopt;
}

std::optional<int64_t> ReviewComments::whenDeleted(const CAnnotRef& reference, const CEStr& author) const {
  if (const std::optional<HSTimeRec> listed = whenListed(reference, author)) return SecondsOfDate(*listed);
  std::optional<int64_t> latest;
  if (IsSameReviewer(author, ownReviewer_)) return latest;
  if (vanished_.contains(reference)) return MergeCase::kEver;
  for (const auto& [key, feed] : feeds_)
    if (speaksFor(author, key, feed)) latest = std::max(latest, std::optional(feed.published));
  return latest;
}

bool ReviewComments::isUnseenByDeletion(const CAnnotRef& reference, const CEStr& author,
                                        const WordsHistory& words) const {
  return std::ranges::any_of(feeds_, [&](const auto& entry) {
    const auto& [key, feed] = entry;
    const auto seen = feed.words.find(reference);
    return seen != feed.words.end() && !seen->second.has(words.present()) && speaksFor(author, key, feed);
  });
}

// --- Feeds -----------------------------------------------------------------------------------------

void ReviewComments::setFeed(const std::string& key, Feed feed) {
  Feed& present = feeds_[key];
  const Feed former = std::exchange(present, std::move(feed));
  for (auto& [reference, comment] : present.comments) {
    comment.isInOwnFeed = key == ownKey_;
    comment.isClaimed = IsReviewer(comment.author) && IsSameReviewer(comment.author, present.reviewer);
    if (const auto adoption = present.adoptions.find(reference); adoption != present.adoptions.end())
      comment.adopted = SecondsOfDate(adoption->second);
    // What another program has written there is no administrator's change.
    comment.isInInitiatorsFeed = key == initiatorsKey_ && (comment.isClaimed || !IsSubjectOfStranger(comment.record));
    if (const auto words = present.words.find(reference); words != present.words.end()) comment.words = words->second;
  }
  for (const auto& [reference, comment] : former.comments) {
    const auto counting = all_.find(reference);
    if (counting->second != &comment) continue;
    if (const auto kept = present.comments.find(reference); kept != present.comments.end()) {
      counting->second = &kept->second;
    } else {
      replace(reference);
    }
  }
  for (auto& [reference, comment] : present.comments) {
    const auto [counting, isNew] = all_.emplace(reference, &comment);
    if (outranks(comment, *counting->second)) counting->second = &comment;
    if (isNew) vanished_.erase(reference);
  }
  version_++;
}

// The feed whose comment counted has dropped it.
void ReviewComments::replace(const CAnnotRef& reference) {
  Comment* best = nullptr;
  for (auto& [key, feed] : feeds_)
    if (const auto other = feed.comments.find(reference); other != feed.comments.end())
      if (!best || outranks(other->second, *best)) best = &other->second;
  if (best) {
    all_[reference] = best;
  } else {
    all_.erase(reference);
    vanished_.insert(reference);
  }
}

// The deletions of a feed that has vanished still count, and go into the next one at its address.
std::vector<CAnnotRef> ReviewComments::keepOnlyFeeds(const std::set<std::string>& keys) {
  std::vector<CAnnotRef> left;
  for (const auto& [key, feed] : feeds_) {
    if (keys.contains(key) || feed.hasVanished) continue;
    std::vector<CAnnotRef> comments;
    for (const auto& [reference, comment] : feed.comments) comments.push_back(reference);
    setFeed(key, {.deletions = feed.deletions,
                  .adoptions = feed.adoptions,
                  .words = feed.words,
                  .reviewer = feed.reviewer,
                  .hasVanished = true});
    for (const CAnnotRef& reference : comments)
      if (vanished_.erase(reference) > 0 && key != ownKey_) left.push_back(reference);
  }
  return left;
}
