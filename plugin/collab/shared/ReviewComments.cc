/*
 * Decides which version of each comment counts when the feeds of several reviewers differ. Feeds
 * come in through setFeed() and keepOnlyFeeds(), which only mark the choice as outdated; the next
 * question makes choose() build it anew, so pointers to shown comments hold no longer than until a
 * feed changes. For each name the candidates of all feeds are gathered, an owner is determined,
 * and the latest version among those that speak for the owner wins. Words that lose without being
 * part of the winner's history live on as notes.
 */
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
  // The attributes take the same way as an item of a feed, so the note gets its properties from
  // the same reader. If that yields nothing, the note has only the rich text that is added next.
  CAgg note = notes.annotations.empty() ? CAgg() : std::move(notes.annotations.front());
  note[richContents_K] = lost[richContents_K];
  return note;
}

// The parameters have been moved from by the time author and modified are set. Both therefore read
// the member record, which has to be declared before them.
ReviewComments::Comment::Comment(CAgg givenRecord, CAgg givenEnclosure)
    : record(std::move(givenRecord)),
      enclosure(std::move(givenEnclosure)),
      author(std::as_const(record)[author_K].toEStr()),
      modified(SecondsOfDate(std::as_const(record)[modDate_K])) {}

// An earlier version may have changed the comment since, and keeps no history.
CommentVersion ReviewComments::Comment::version() const {
  // Computed at the first call and then kept, so the text of the record must not change
  // afterwards.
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
  // Lets callers have a reference even when the own feed is not among the feeds.
  static const Feed none;
  const auto found = feeds_.find(ownKey_);
  return found == feeds_.end() ? none : found->second;
}

int32_t ReviewComments::countReviewers() const {
  // A set of names, so that somebody with two feeds counts once. Feeds that name no reviewer do
  // not count.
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
  bool isClaimed;  // by who has written the feed, as its author or as who has adopted it
  bool isOfInitiator;

  // An administrator deletes what anybody has written, and claims none of it. Earlier versions note no date for that.
  bool isAdministrators() const {
    return isOfInitiator && !comment && (adopted ? *adopted == kDeletedForAll : feed->isAdmin);
  }
  bool maySpeak() const { return isClaimed || isOfInitiator; }
  const CEStr& author() const { return comment ? comment->author : feed->reviewer; }
  // The lowest has the comment. Whoever has written it comes before all who have adopted it.
  auto rankAsOwner() const {
    // False sorts before true, and the fields are compared from left to right. Among claimed
    // comments a writer has 0 in third place and so comes before somebody who adopted at 500, who
    // comes before one who adopted at 700. An adopted comment that was deleted falls behind in the
    // second place already. The name at the end settles ties without regard to the order of the
    // feeds.
    return std::tuple(!isClaimed, adopted && !comment, adopted.value_or(0), !comment, std::u16string(author().utf16()));
  }
};

bool ReviewComments::isGenuine(const std::string& key, const Feed& feed) const {
  // A feed at its own address is genuine, and one elsewhere without a proper reviewer is not. Any
  // other counts until a feed of the same reviewer turns up at its address.
  if (feed.isAtItsAddress || !IsReviewer(feed.reviewer)) return feed.isAtItsAddress;
  return std::ranges::none_of(feeds_, [&](const auto& other) {
    return other.first != key && other.second.isAtItsAddress && IsSameReviewer(other.second.reviewer, feed.reviewer);
  });
}

std::optional<CommentVersion> ReviewComments::Feed::versionOf(const CAnnotRef& reference) const {
  // If a feed lists a name both as a comment and as deleted, the comment counts.
  if (const auto comment = comments.find(reference); comment != comments.end()) return comment->second.version();
  const auto deletion = deletions.find(reference);
  if (deletion == deletions.end()) return std::nullopt;
  const auto known = marks.find(reference);
  return CommentVersion{known == marks.end() ? History() : known->second, SecondsOfDate(deletion->second), true};
}

void ReviewComments::choose() const {
  // Set first, because isVoid() below gets back to all() through findShown(), which would
  // otherwise call this method again without end.
  isChosen_ = true;
  all_.clear();
  notes_.clear();
  Candidates found;
  for (auto& [key, feed] : feeds_) {
    const bool isGenuineFeed = isGenuine(key, feed), isOfInitiator = key == initiatorsKey_;
    const auto add = [&, &feed = feed](const CAnnotRef& reference, Comment* comment, bool isClaimed) {
      const auto adoption = feed.adoptions.find(reference);
      std::optional<int64_t> adopted;
      if (adoption != feed.adoptions.end()) adopted = SecondsOfDate(adoption->second);
      std::vector<Candidate>& all = found[reference];
      // versionOf() has a result here: a null comment is passed only for a name among the feed's
      // deletions.
      all.push_back({&feed, comment, comment ? comment->version() : *feed.versionOf(reference), adopted,
                     isGenuineFeed && isClaimed, isOfInitiator});
      // Without the claim an administrator's deletion cannot make the administrator the owner, and
      // the comment stays with its writer.
      if (all.back().isAdministrators()) all.back().isClaimed = false;
    };
    for (auto& [reference, comment] : feed.comments) {
      comment.isInOwnFeed = key == ownKey_;
      add(reference, &comment, IsReviewer(comment.author) && IsSameReviewer(comment.author, feed.reviewer));
    }
    for (const auto& [reference, date] : feed.deletions)
      if (!feed.comments.contains(reference)) add(reference, nullptr, true);
  }
  // The notes that this makes are further candidates, and come later: their names begin with that of their comment.
  for (const auto& [reference, candidates] : found) all_[reference] = choose(reference, found);
  // Needs a pass of its own, since it looks up the comment that a note is about, and all_ has to
  // be complete for that.
  for (auto& [reference, shown] : all_) shown.isVoid = !shown.version.isDeleted && isVoid(reference, shown.version);
}

ReviewComments::Shown ReviewComments::choose(const CAnnotRef& reference, Candidates& all) const {
  std::vector<Candidate>& candidates = all.at(reference);
  // If nobody may speak, all candidates stay, so a comment known only from the feeds of others
  // still shows.
  if (std::ranges::any_of(candidates, &Candidate::maySpeak))
    std::erase_if(candidates, std::not_fn(&Candidate::maySpeak));

  // Two cannot both have written it, unless it was there before the review: one of their feeds lies, and may know more
  // marks than it has replaced.
  const auto isFromBefore = [](const Candidate& one) { return one.comment && !IsReviewer(one.author()); };
  const auto isWriters = [](const Candidate& one) { return one.comment && one.isClaimed && !one.adopted; };
  if (std::ranges::count_if(candidates, isWriters) > 1 && std::ranges::none_of(candidates, isFromBefore))
    for (Candidate& one : candidates) {
      // Reduced to its present words, neither version can claim through its history to have
      // replaced the other's. Those of the loser can then become a note instead of vanishing.
      const Mark present = one.version.history.present();
      one.version.history = {};
      one.version.history.add(present);
    }

  // This refers into candidates, so nothing may be added to or erased from that vector from here
  // on.
  const Candidate& owner = *std::ranges::min_element(candidates, {}, &Candidate::rankAsOwner);
  const auto speaksForOwner = [&](const Candidate& one) {
    const bool isForSame = IsSameReviewer(one.author(), owner.author());
    // The same author is not enough for a claimed one: whoever adopted at 700 does not speak for
    // the owner who adopted at 500, nor for the writer, who has no such date.
    if (one.isClaimed) return isForSame && one.adopted == owner.adopted;
    return isForSame || one.isAdministrators() || !IsReviewer(one.author());
  };
  std::vector<Candidate> speaking;
  std::ranges::copy_if(candidates, std::back_inserter(speaking), speaksForOwner);

  const auto rankOf = [&](const Candidate& one) {
    const bool isLatest =
        std::ranges::none_of(speaking, [&](const Candidate& other) { return other.version.isLaterThan(one.version); });
    const Mark mark = one.version.history.present();
    // Several versions can be latest when none knows of the other. A comment then beats a
    // deletion, so nothing is lost by doubt; next come the claim and the date. Digest and count
    // only break ties, so that the same feeds give the same winner everywhere.
    return std::tuple(isLatest, !one.version.isDeleted, one.isClaimed, one.version.modified, mark.digest, mark.times);
  };
  const auto winner = std::ranges::max_element(speaking, {}, rankOf);
  Shown shown{winner->comment, winner->version};
  // An administrator's deletion is nobody's version of the comment, so the shown one then names no
  // owner.
  if (!winner->isAdministrators()) {
    shown.owner = owner.author();
    shown.isClaimed = owner.isClaimed;
    shown.isAdopted = owner.isClaimed && owner.adopted;
  }
  // Comes before the loop below because it widens the history which that loop asks: words that a
  // deletion or an earlier version already covers are not taken for lost there.
  for (const Candidate& one : speaking)
    if (&one != &*winner && (one.version.isDeleted || shown.version.hasHad(one.version)))
      shown.version.replace(one.version);
  // Runs over all candidates, also those that do not speak for the owner, as their words would
  // otherwise disappear without a trace.
  for (const Candidate& one : candidates) {
    if (!one.comment || shown.version.hasHad(one.version)) continue;
    if (shown.version.replace(one.version)) keepWords(reference, one, all);
  }
  return shown;
}

// One more candidate for the note's name, unless that feed has it, or had.
void ReviewComments::keepWords(const CAnnotRef& reference, const Candidate& lost, Candidates& all) const {
  const CAgg& record = lost.comment->record;
  const Mark mark = lost.version.history.present();
  // Nothing to keep if there are no words, or if the record sets a state instead of saying
  // something.
  if (mark.digest == Mark::kNoWords || !record[stateModel_K].toEStr().isEmpty()) return;
  const CAnnotRef name{nameForLostText(reference.name.utf8(), mark.text()), reference.page};
  // A deletion counts as well: a note that was deleted in this feed does not come back.
  if (lost.feed->versionOf(name)) return;
  // Its address goes into the candidates and from there into all_, so notes_ must be a container
  // whose elements stay in place as it grows.
  Comment& note = notes_.emplace_back(NoteWithWordsOf(record, lost.feed->reviewer, mark), CAgg());
  note.isInOwnFeed = lost.feed == &ownFeed();
  // Several feeds may yield the same note. One that merely holds a copy gets the date of the words
  // as its adoption, and so ranks behind the feed of the writer, which has none.
  all[name].push_back(
      {lost.feed, &note, note.version(), lost.isClaimed ? lost.adopted : lost.version.modified, true, false});
}

bool ReviewComments::isVoid(const CAnnotRef& reference, const CommentVersion& note) const {
  const auto [about, mark] = partsOfNoteName(reference.name.utf8());
  // Only a note that is still as it was made can be void: one version, with the words that its
  // name stands for. Once somebody has edited it, it stays.
  if (about.empty() || note.history.present().times > 1 || note.history.present().digest != mark.digest) return false;
  const Shown* const comment = findShown({about, reference.page});
  // The comment's history has these words after all, so they were replaced knowingly and the note
  // is not needed.
  return comment && comment->version.history.hasHad(mark);
}

// --- Feeds -----------------------------------------------------------------------------------------

bool ReviewComments::isDropped(const CAnnotRef& reference, const CEStr& author, std::optional<int64_t> modified) const {
  if (IsSameReviewer(author, ownReviewer_)) return false;
  return std::ranges::any_of(feeds_, [&](const auto& entry) {
    const int64_t published = entry.second.publishedUnlisted;
    // With a comment modified at 100, a feed published unlisted at 200 drops it, while one
    // published at 50 does so only if the comment has vanished from the feeds. Without a date only
    // the latter counts.
    return published > 0 && IsSameReviewer(entry.second.reviewer, author) &&
           (vanished_.contains(reference) || (modified && published > *modified));
  });
}

void ReviewComments::setFeed(const std::string& key, Feed feed) {
  const Feed former = std::exchange(feeds_[key], std::move(feed));
  const auto has = [](const CAnnotRef& reference) {
    return [&reference](const auto& any) { return any.second.comments.contains(reference); };
  };
  // The new feed is in place by now, so a comment has vanished only if neither this feed nor
  // another still has it.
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
    // Copied out first, since setFeed() replaces the very entry that the loop refers to. It adds
    // no key, so the iteration can go on.
    std::vector<CAnnotRef> comments;
    for (const auto& [reference, comment] : feed.comments) comments.push_back(reference);
    Feed rest = feed;
    rest.comments.clear();
    rest.hasVanished = true;
    setFeed(key, std::move(rest));
    // Taken out of vanished_ for the own feed too, but only those of others are reported to the
    // caller. A comment that another feed still has was never put in and is not reported.
    for (const CAnnotRef& reference : comments)
      if (vanished_.erase(reference) > 0 && key != ownKey_) left.push_back(reference);
  }
  return left;
}
