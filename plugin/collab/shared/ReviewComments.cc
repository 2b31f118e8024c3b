#include "plugin/collab/shared/ReviewComments.h"

#include <algorithm>
#include <tuple>

#include "plugin/collab/shared/ReviewerIdentity.h"
#include "plugin/feeds/comments/AttributeText.h"
#include "plugin/feeds/comments/CRSSAnnotCollection.h"
#include "plugin/model/CPDAnnotImpl.h"
#include "plugin/model/CommentWords.h"
#include "synchronizer/shared/FeedNames.h"
#include "synchronizer/shared/LostTexts.h"

CAgg NoteWithWordsOf(const CAgg& lost, const CEStr& author, const Mark& mark) {
  CAgg::Map attributes;
  for (const auto& [name, value] : attributesOfReply(
           {lost[name_K].toEStr().utf8(), std::to_string(lost[page_K].toHSInt32()), setVectorString(lost[rect_K]),
            setDate(lost[modDate_K].toHSTimeRec()), lost[subject_K].toEStr().utf8(), mark.text()}))
    attributes[name] = value;
  CAgg item;
  item[Author_K] = author;
  item[VerboseExtension_K][MARQEL_XFDF_NAMESPACE ":text"][attr_K] = std::move(attributes);
  CRSSAnnotCollection notes;
  notes.addArticle(item);
  CAgg note = notes.annotations.empty() ? CAgg() : std::move(notes.annotations.front());
  note[richContents_K] = lost[richContents_K];
  return note;
}

ReviewComments::Comment::Comment(CAgg givenRecord, CAgg givenEnclosure)
    : record(std::move(givenRecord)),
      enclosure(std::move(givenEnclosure)),
      author(std::as_const(record)[author_K].toEStr()),
      modified(SecondsOfDate(std::as_const(record)[modDate_K])) {}

// An earlier version may have changed the comment since, and keeps no history.
CommentVersion ReviewComments::Comment::version() const {
  if (digest.empty()) digest = DigestOfWords(CPDAnnotImpl::textOfRuns(record[richContents_K]));
  CommentVersion version{history, modified};
  version.history.grow(digest);
  return version;
}

const ReviewComments::All& ReviewComments::all() const {
  if (!isChosen_) choose();
  return all_;
}

const ReviewComments::Shown* ReviewComments::findShown(const CAnnotRef& reference) const {
  const auto found = all().find(reference);
  return found == all_.end() ? nullptr : &found->second;
}

const ReviewComments::Comment* ReviewComments::find(const CAnnotRef& reference) const {
  const Shown* const shown = findShown(reference);
  return shown && !shown->isGone() ? shown->comment : nullptr;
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

// --- Which version counts --------------------------------------------------------------------------

// What a feed has of a comment.
struct ReviewComments::Candidate {
  const Feed* feed;
  Comment* comment;  // null when it was deleted there
  CommentVersion version;
  std::optional<int64_t> adopted;
  bool isAuthors;  // in the feed of who has the comment, else in that of the initiator
  bool isOfInitiator;

  const CEStr& author() const { return isAuthors || !comment ? feed->reviewer : comment->author; }
  // A comment's own author comes before all who have adopted it.
  std::tuple<int64_t, bool, std::u16string> rankAsOwner() const {
    return {adopted.value_or(0), !comment, std::u16string(author().utf16())};
  }
};

bool ReviewComments::isGenuine(const std::string& key, const Feed& feed) const {
  if (feed.isAtItsAddress || !IsReviewer(feed.reviewer)) return feed.isAtItsAddress;
  return std::ranges::none_of(feeds_, [&](const auto& other) {
    return other.first != key && other.second.isAtItsAddress && IsSameReviewer(other.second.reviewer, feed.reviewer);
  });
}

void ReviewComments::choose() const {
  isChosen_ = true;
  all_.clear();
  notes_.clear();
  std::map<CAnnotRef, Candidates, CAnnotRefLess> found;
  for (auto& [key, feed] : feeds_) {
    const bool isGenuineFeed = isGenuine(key, feed), isOfInitiator = key == initiatorsKey_;
    const auto adopted = [&feed = feed](const CAnnotRef& reference) -> std::optional<int64_t> {
      const auto adoption = feed.adoptions.find(reference);
      return adoption == feed.adoptions.end() ? std::nullopt : std::optional(SecondsOfDate(adoption->second));
    };
    for (auto& [reference, comment] : feed.comments) {
      comment.adopted = adopted(reference);
      comment.isInOwnFeed = key == ownKey_;
      comment.isClaimed = isGenuineFeed && IsReviewer(comment.author) && IsSameReviewer(comment.author, feed.reviewer);
      found[reference].push_back(
          {&feed, &comment, comment.version(), comment.adopted, comment.isClaimed, isOfInitiator});
    }
    for (const auto& [reference, date] : feed.deletions) {
      if (feed.comments.contains(reference)) continue;
      CommentVersion deletion{.modified = SecondsOfDate(date), .isDeleted = true};
      if (const auto marks = feed.marks.find(reference); marks != feed.marks.end()) deletion.history = marks->second;
      found[reference].push_back(
          {&feed, nullptr, std::move(deletion), adopted(reference), isGenuineFeed && !isOfInitiator, isOfInitiator});
    }
  }
  for (auto& [reference, candidates] : found) all_[reference] = choose(reference, std::move(candidates));
  for (auto& [reference, note] : notes_) all_.try_emplace(reference, Shown{&note, note.version()});
  for (auto& [reference, shown] : all_) shown.isVoid = !shown.version.isDeleted && isVoid(reference, shown.version);
}

ReviewComments::Shown ReviewComments::choose(const CAnnotRef& reference, Candidates candidates) const {
  // Nobody deletes what another reviewer has written. Only the initiator does, who may be the administrator.
  std::vector<CEStr> authors;
  for (const Candidate& one : candidates)
    if (one.comment && IsReviewer(one.comment->author)) authors.push_back(one.comment->author);
  std::erase_if(candidates, [&](const Candidate& one) {
    const auto isOther = [&](const CEStr& author) { return !IsSameReviewer(author, one.feed->reviewer); };
    return !one.comment && !one.isOfInitiator && std::ranges::any_of(authors, isOther);
  });
  const auto maySpeak = [](const Candidate& one) { return one.isAuthors || one.isOfInitiator; };
  if (std::ranges::any_of(candidates, maySpeak)) std::erase_if(candidates, std::not_fn(maySpeak));
  if (candidates.empty()) return {.version = {.isDeleted = true}};

  const Candidate* owner = nullptr;
  for (const Candidate& one : candidates)
    if (one.isAuthors && (!owner || one.rankAsOwner() < owner->rankAsOwner())) owner = &one;
  const auto speaksForOwner = [&](const Candidate& one) {
    const bool isForSame = !owner || IsSameReviewer(one.author(), owner->author());
    if (one.isAuthors) return isForSame && one.adopted == owner->adopted;
    return isForSame || !one.comment || !IsReviewer(one.author());
  };
  Candidates speaking;
  std::ranges::copy_if(candidates, std::back_inserter(speaking), speaksForOwner);

  const auto rankOf = [&](const Candidate& one) {
    const bool isLatest =
        std::ranges::none_of(speaking, [&](const Candidate& other) { return other.version.isLaterThan(one.version); });
    const Mark mark = one.version.history.present();
    return std::tuple(isLatest, !one.version.isDeleted, one.isAuthors, one.version.modified, mark.digest, mark.times);
  };
  const auto winner = std::ranges::max_element(speaking, {}, rankOf);
  Shown shown{winner->comment, winner->version};
  for (const Candidate& one : speaking)
    if (&one != &*winner && (one.version.isDeleted || shown.version.hasHad(one.version)))
      shown.version.replace(one.version);
  for (const Candidate& one : candidates) {
    if (!one.comment || shown.version.hasHad(one.version)) continue;
    if (shown.version.replace(one.version)) keepWords(reference, one);
  }
  return shown;
}

void ReviewComments::keepWords(const CAnnotRef& reference, const Candidate& lost) const {
  const CAgg& record = lost.comment->record;
  const Mark mark = lost.version.history.present();
  if (mark.digest == Mark::kNoWords || !record[stateModel_K].toEStr().isEmpty()) return;
  Comment note(NoteWithWordsOf(record, lost.feed->reviewer, mark), {});
  note.adopted = lost.isAuthors ? lost.adopted : lost.version.modified;
  note.isClaimed = true;
  note.isInOwnFeed = lost.feed == &ownFeed();
  notes_.try_emplace({nameForLostText(reference.name.utf8(), mark.text()), reference.page}, std::move(note));
}

bool ReviewComments::isVoid(const CAnnotRef& reference, const CommentVersion& note) const {
  const auto [about, mark] = partsOfNoteName(reference.name.utf8());
  if (about.empty() || note.history.present().times > 1 || note.history.present().digest != mark.digest) return false;
  const Shown* const comment = findShown({about, reference.page});
  return comment && comment->version.history.hasHad(mark);
}

// --- Feeds -----------------------------------------------------------------------------------------

bool ReviewComments::isDropped(const CAnnotRef& reference, const CEStr& author, std::optional<int64_t> modified) const {
  if (IsSameReviewer(author, ownReviewer_)) return false;
  return std::ranges::any_of(feeds_, [&](const auto& entry) {
    const int64_t published = entry.second.publishedUnlisted;
    return published > 0 && IsSameReviewer(entry.second.reviewer, author) &&
           (vanished_.contains(reference) || (modified && published > *modified));
  });
}

void ReviewComments::setFeed(const std::string& key, Feed feed) {
  const Feed former = std::exchange(feeds_[key], std::move(feed));
  const auto has = [](const CAnnotRef& reference) {
    return [&reference](const auto& any) { return any.second.comments.contains(reference); };
  };
  for (const auto& [reference, comment] : former.comments)
    if (std::ranges::none_of(feeds_, has(reference))) vanished_.insert(reference);
  for (const auto& [reference, comment] : feeds_[key].comments) vanished_.erase(reference);
  isChosen_ = false;
  version_++;
}

// The deletions of a feed that has vanished still count, and go into the next one at its address.
std::vector<CAnnotRef> ReviewComments::keepOnlyFeeds(const std::set<std::string>& keys) {
  std::vector<CAnnotRef> left;
  for (const auto& [key, feed] : feeds_) {
    if (keys.contains(key) || feed.hasVanished) continue;
    std::vector<CAnnotRef> comments;
    for (const auto& [reference, comment] : feed.comments) comments.push_back(reference);
    Feed rest = feed;
    rest.comments.clear();
    rest.hasVanished = true;
    setFeed(key, std::move(rest));
    for (const CAnnotRef& reference : comments)
      if (vanished_.erase(reference) > 0 && key != ownKey_) left.push_back(reference);
  }
  return left;
}
