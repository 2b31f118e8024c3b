// What differs between the review and the document, and the store's side of the merge.
#include <algorithm>

#include "plugin/appearance/objects/CKeepPDDocFlags.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/shared/CAsyncAnnotStore.h"
#include "plugin/collab/shared/ReviewerIdentity.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/Temporarily.h"
#include "plugin/core/miTime.h"
#include "plugin/feeds/comments/ReceivedComments.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotImpl.h"
#include "plugin/model/CommentWords.h"
#include "plugin/platform/unix/Clock.h"
#include "synchronizer/shared/LostTexts.h"

namespace {

// Ties replies to the comments that they answer. These lie in other feeds, and may have come later than the reply.
void linkReplies(const ReviewComments& comments, DocumentComments& document) {
  for (const auto& [reference, comment] : comments.all()) {
    const CAgg& record = comment->record;
    const CEStr answered = record[inReplyTo_K].toEStr();
    const DocumentComments::Local* parent = answered.isEmpty() ? nullptr : document.find({answered, reference.page});
    const DocumentComments::Local* reply = parent ? document.find(reference) : nullptr;
    if (!reply || reply->modified != comment->modified || reply->isDraft) continue;
    CPDAnnot& annot = *reply->annot;
    if (annot.getReferencedAnnot()) continue;
    annot.setParam(inReplyTo_K, "", kNoTrace);  // it may still name one that was deleted, and has come back
    annot.setParams(CAgg::HSAtomMap{{inReplyTo_K, answered}, {refType_K, record[refType_K]}}, kNoTrace);
  }
}

}  // namespace

// Lists the review's comments, with no more than the merge compares.
class CAsyncAnnotStore::CAsyncAnnotEnum : public CAnnotEnum {
 public:
  explicit CAsyncAnnotEnum(CAsyncAnnotStore& store) : store_(store), position_(store.comments_.all().begin()) {}

  bool next(CAgg& record) override {
    if (position_ == store_.comments_.all().end()) return false;
    const auto& [reference, comment] = *position_++;
    record = CAgg::HSAtomMap{{name_K, reference.name},
                             {page_K, reference.page},
                             {author_K, comment->author},
                             {modDate_K, std::as_const(comment->record)[modDate_K]}};
    return true;
  }

 private:
  CAsyncAnnotStore& store_;
  ReviewComments::All::const_iterator position_;
};

std::unique_ptr<CAnnotEnum> CAsyncAnnotStore::enumerate(bool) { return std::make_unique<CAsyncAnnotEnum>(*this); }

// A plain name is that of the reviewer who has claimed the comment; else one of this person's former names is theirs.
// Who has adopted it has not written it. `comment` may be null.
bool CAsyncAnnotStore::isOwn(const CEStr& author, const Comment* comment) const {
  if (IsSameReviewer(author, userName_)) return true;
  const bool isClaimed = comment && comment->isClaimed && !IsReviewer(author);
  if (isClaimed && IsSameReviewer(comment->author, userName_)) return true;
  return (!isClaimed || comment->adopted) && isFormerName(author);
}

// An administrator's change to an own comment is news of somebody else. So is a deletion that the own feed lacks.
bool CAsyncAnnotStore::isOwnNews(MergeStep step, const Comment* comment, const Local* local) const {
  if (comment && step == MergeStep::kRemove) return !comment->isInOwnFeed && isOwn(local->author, comment);
  if (comment && (comment->isInOwnFeed || local)) return comment->isInOwnFeed;
  return isOwn(comment ? comment->author : local->author, comment);
}

// --- What is to be done ----------------------------------------------------------------------------

// A copy that does not count: what somebody else has put under the name of an own comment, or what its author or an
// administrator has deleted since.
bool CAsyncAnnotStore::isVoid(const CAnnotRef& reference, const Comment& comment, const Local* local) const {
  const bool isOthersCopy = !comment.isInOwnFeed && local && IsSameReviewer(local->author, userName_);
  if (isOthersCopy && !isOwn(comment.author, &comment)) return true;
  if (isOthersCopy && !comment.isInInitiatorsFeed) return comment.modified != local->modified;
  const std::optional<HSTimeRec> listed = comments_.whenListed(reference, comment.author);
  return listed && SecondsOfDate(*listed) > comment.modified;
}

// When an administrator's words have taken the place of own ones, the own feed says so.
Kinship CAsyncAnnotStore::kinshipOfWords(const CAnnotRef& reference, const Local& here,
                                         const Comment& published) const {
  if (!published.words.isKnown() && !here.getWords().hasFormerWords()) return Kinship::kUndecided;
  if (published.getDigest() == here.getWords().present()) return Kinship::kUndecided;  // as kinshipOf says, but quicker
  WordsHistory there = published.getWords();
  const CommentWords& own = comments_.ownFeed().words;
  if (const auto known = own.find(reference); known != own.end() && known->second.present() == there.present())
    there.takeIn(known->second);
  return kinshipOf(here.getWords(), there);
}

// Not every comment that the author's feed lacks was deleted. The feed that takes the place of one that has vanished
// need not have all, and a file that was mailed may have what is not published yet: a program that notes words lists
// deletions, too. Where the deletion has known the words, the date does not count, since only the place may have
// changed.
std::optional<int64_t> CAsyncAnnotStore::whenDeletedThere(const CAnnotRef& reference, const Local& local,
                                                          bool isMine) const {
  const CEStr& author = isMine ? userName_ : local.author;
  if (const std::optional<HSTimeRec> listed = comments_.whenListed(reference, author)) {
    const bool datesCount = isMine || comments_.isUnseenByDeletion(reference, author, local.getWords());
    return datesCount ? SecondsOfDate(*listed) : MergeCase::kEver;
  }
  if (notAdopted_.contains(reference)) return std::nullopt;
  const std::optional<int64_t> dropped = comments_.whenDeleted(reference, author);
  return dropped == MergeCase::kEver || local.getWriter() == Writer::kUnknown ? dropped : std::nullopt;
}

// Either `comment` or `local` may be null.
MergeStep CAsyncAnnotStore::stepOf(const CAnnotRef& reference, const Comment* comment, const Local* local,
                                   bool isAdmin) const {
  const CEStr& author = local ? local->author : comment->author;
  const bool isMine = isOwn(author, comment);
  MergeCase found{.mayChange = isMine || isAdmin,
                  .isDraft = local && local->isDraft,
                  .startedTheReview = knowsAllFeeds() && hasStartedTheReview() && !notAdopted_.contains(reference),
                  .isClaimed = knowsAllFeeds() && comment && comment->isClaimed,
                  .hasDeclinedToAdopt = notAdopted_.contains(reference)};
  if (comment && !isVoid(reference, *comment, local)) found.stored = comment->modified;
  if (!local && local_.deletions().contains(reference) && (found.mayChange || comment->isInOwnFeed))
    found.deletedHere = local_.whenDeleted(reference, comment->getWords());
  if (local) {
    found.here = local->modified;
    found.isAwaited = awaitsInitiator() && !local->isDraft && !IsSameReviewer(author, userName_);
    if (!found.stored) found.deletedThere = whenDeletedThere(reference, *local, isMine);
    found.isForeign = isForeign(reference, found.stored ? comment : nullptr, *local);
    if (isMine && found.stored) found.kinship = kinshipOfWords(reference, *local, *comment);
    // Its author may have given two versions one date, and mailed the file with the other.
    if (!isMine && found.isClaimed && !local->isDraft && found.stored == found.here &&
        local->getWords().present() != comment->getDigest())
      found.kinship = Kinship::kTheirsAreLater;
    found.isPublishedAgain =
        isMine && found.deletedThere && comments_.isUnseenByDeletion(reference, userName_, local->getWords());
    // Another file with the same draft has published it.
    if (local->isDraft && local->isSaved && found.stored == found.here &&
        local->getWords().present() == comment->getWords().present())
      found.isDraft = false;
    // The feeds have only the plain name from before the review: the person claims it by publishing it.
    if (found.stored == found.here && IsSameReviewer(author, userName_) && !IsReviewer(comment->author))
      found.isPublishedAgain = true;
  }
  const MergeStep step = MergeStepOf(found);
  if (step != MergeStep::kAdd && step != MergeStep::kRefresh) return step;
  const bool canBeReceived =
      !comment->isRefused && (local || (reference.page < PDModel::countPages(document_) &&
                                        !gCPDAnnotFactory->isGenericType(comment->record[type_K].toHSAtom())));
  return canBeReceived ? step : MergeStep::kNothing;
}

// At the first load, changes by others wait until the person accepts them.
MergeStep CAsyncAnnotStore::stepOf(const CAgg* record, const CPDAnnot* annot, bool) {
  const CAnnotRef reference =
      record ? CAnnotRef::of(*record) : CAnnotRef{annot->getParam(name_K).toEStr(), annot->getPage()};
  const Comment* const comment = record ? comments_.find(reference) : nullptr;
  const Local* const local = annot ? local_.find(reference) : nullptr;
  if (!comment && !local) return MergeStep::kNothing;
  const MergeStep step = stepOf(reference, comment, local, isAdmin());
  if (activity_ != Activity::kFirstLoad || (step != MergeStep::kRefresh && step != MergeStep::kRemove)) return step;
  const bool isAtOnce =
      isOwn(local->author, comment) || isForeign(reference, step == MergeStep::kRefresh ? comment : nullptr, *local);
  return isAtOnce ? step : MergeStep::kNothing;
}

void CAsyncAnnotStore::visitSteps(const StepVisitor& visit) {
  const bool isAdministrator = isAdmin();
  const auto tell = [&](const CAnnotRef& reference, Comment* comment, const Local* local) {
    visit(stepOf(reference, comment, local, isAdministrator), reference, comment, local);
  };
  const CAnnotRefLess less;
  auto stored = comments_.all().begin();
  const auto end = comments_.all().end();
  for (const auto& [reference, local] : local_.all()) {
    for (; stored != end && less(stored->first, reference); ++stored) tell(stored->first, stored->second, nullptr);
    const bool isStored = stored != end && !less(reference, stored->first);
    tell(reference, isStored ? stored++->second : nullptr, &local);
  }
  for (; stored != end; ++stored) tell(stored->first, stored->second, nullptr);
}

const CAsyncAnnotStore::Differences& CAsyncAnnotStore::differences() {
  Differences found{
      .documentVersion = local_.getVersion(), .reviewVersion = comments_.getVersion(), .isAdmin = isAdmin()};
  if (differences_ && differences_->documentVersion == found.documentVersion &&
      differences_->reviewVersion == found.reviewVersion && differences_->isAdmin == found.isAdmin)
    return *differences_;
  const bool mayOffer = knowsAllFeeds() || syncState_ != kStateDone;  // or Publish would do nothing
  visitSteps([&](MergeStep step, const CAnnotRef&, const Comment* comment, const Local* local) {
    const bool isIncoming = step == MergeStep::kAdd || step == MergeStep::kRefresh || step == MergeStep::kRemove;
    if (isIncoming) (isOwnNews(step, comment, local) ? found.isOwn : found.isOfOthers) = true;
    found.incoming.added += step == MergeStep::kAdd;
    found.incoming.changed += step == MergeStep::kRefresh;
    found.incoming.deleted += step == MergeStep::kRemove;
    found.outgoing += step >= MergeStep::kPublish && (step != MergeStep::kOfferToAdopt || mayOffer);
  });
  return differences_.emplace(found);
}

// --- Merging ---------------------------------------------------------------------------------------

bool CAsyncAnnotStore::init(bool) { return exchange(false, true, Activity::kFirstLoad); }

bool CAsyncAnnotStore::sync(bool send, bool receive) { return exchange(send, receive, Activity::kBusy); }

bool CAsyncAnnotStore::exchange(bool sends, bool receives, Activity kind) {
  if (activity_ != Activity::kIdle) return false;
  bool isDone = false;
  std::vector<KeptWords> giving;
  {
    const Temporarily busy(activity_, kind);
    if (sends) connect();  // a Synchronizer that has lost the review may have forgotten the own feed, too
    local_.nameAll();
    nameAuthors();
    if (sends) markForeignWords();
    if (sends) settleDates();
    if (receives) giving = wordsThatWillGive(kind);
    const Temporarily receiving = local_.receiving();
    isDone = CAnnotStore::sync(sends, receives);
    if (isDone && receives) {
      linkReplies(comments_, local_);
      // What is still to be received was refused, and would be announced for ever.
      visitSteps([kind](MergeStep step, const CAnnotRef&, Comment* comment, const Local*) {
        if (step == MergeStep::kAdd || (step == MergeStep::kRefresh && kind != Activity::kFirstLoad))
          comment->isRefused = true;
      });
      differences_.reset();
    }
  }
  if (isDone)
    for (KeptWords& words : giving) keep(std::move(words), kNoTrace);
  if (isDone && sends) announce();  // others may have kept the same words before
  handleReports();
  return isDone;
}

bool CAsyncAnnotStore::complete(Records& records) {
  for (CAgg& record : records) {
    const CAnnotRef reference = CAnnotRef::of(record);
    const Comment* comment = comments_.find(reference);
    if (!comment) continue;
    record = comment->record;
    record[popupOpen_K] = false;
    attachments_.fill(record, comment->enclosure);
  }
  return true;
}

// --- Comments that no feed has ---------------------------------------------------------------------

std::vector<CPDAnnot*> CAsyncAnnotStore::commentsToAdopt() {
  std::vector<CPDAnnot*> comments;
  if (!knowsAllFeeds()) return comments;
  nameAuthors();
  visitSteps([&](MergeStep step, const CAnnotRef&, const Comment*, const Local* local) {
    if (step == MergeStep::kOfferToAdopt) comments.push_back(local->annot);
  });
  // A publish that fails may be repeated when the document is opened next.
  for (const CPDAnnot* comment : comments)
    offeredToAdopt_[{comment->getParam(name_K).toEStr(), comment->getPage()}] = miTimeGetTime();
  if (workflowInfo_) workflowInfo_->setOfferedToAdopt(TextOfDates(offeredToAdopt_));
  return comments;
}

void CAsyncAnnotStore::declineToAdopt() {
  Refs declined;
  visitSteps([&](MergeStep step, const CAnnotRef& reference, const Comment*, const Local*) {
    if (step == MergeStep::kOfferToAdopt) declined.push_back(reference);
  });
  leaveUnpublished(declined);
}

void CAsyncAnnotStore::leaveUnpublished(const Refs& comments) {
  if (comments.empty()) return;
  for (const CAnnotRef& reference : comments) {
    notAdopted_[reference] = miTimeGetTime();
    offeredToAdopt_.erase(reference);
  }
  if (workflowInfo_) {
    workflowInfo_->setNotAdopted(TextOfDates(notAdopted_));
    workflowInfo_->setOfferedToAdopt(TextOfDates(offeredToAdopt_));
  }
  differences_.reset();
}

// Whether an adopted comment in the own feed has lost to somebody else, who had made it their own before.
bool CAsyncAnnotStore::hasLost(const CAnnotRef& reference, const Comment& adopted) const {
  const Comment* const counting = comments_.find(reference);
  return adopted.adopted && counting != &adopted && counting->isClaimed && !IsSameReviewer(counting->author, userName_);
}

// What the other person says takes the place of such comments. What this one has written into them since becomes an
// answer; `answers` gets those that are published already. False when there was none.
bool CAsyncAnnotStore::giveWay(Records& answers) {
  bool gaveWay = false;
  for (const auto& [reference, adopted] : comments_.ownFeed().comments) {
    const Local* const local = hasLost(reference, adopted) ? local_.find(reference) : nullptr;
    if (!local) continue;
    gaveWay = true;
    if (!IsSameReviewer(local->author, userName_)) continue;
    CPDAnnot& comment = *local->annot;
    const bool isPublished = !local->isDraft && local->modified == adopted.modified;
    CAgg words = comment.getParams({contents_K, richContents_K, modDate_K, subject_K});
    if (kinshipOf(local->getWords(), adopted.getWords()) == Kinship::kTheirsAreLater) {  // this file is an older one
      words[richContents_K] = adopted.record[richContents_K];
      words[contents_K] = CPDAnnotImpl::textOfRuns(adopted.record[richContents_K]);
    }
    const bool isForeign = IsSubjectOfStranger(words);
    const bool isChanged = !isPublished || adopted.modified != adopted.adopted || isForeign;
    if (!isForeign) words.remove(subject_K);
    Records others{comments_.find(reference)->record};
    complete(others);
    const Temporarily receiving = local_.receiving();
    RefreshReceivedComment(comment, others.front());
    if (!isChanged) continue;
    words[author_K] = userName_;
    words[creationDate_K] = words[modDate_K];
    if (const CPDAnnot* const answer = KeepWordsInAnswer(comment, std::move(words), kNoTrace); answer && isPublished)
      answers.push_back(answer->getParams());
  }
  return gaveWay;
}

bool CAsyncAnnotStore::isLeftToAuthor(const CAnnotRef& reference, const CEStr& author) {
  const Comment* const comment = comments_.find(reference);
  // Under a plain name anybody may have written into a copy of the claimed comment.
  const bool mayReplaceOwn = isOwn(author, nullptr) || !local_.find(reference);
  if (comment) return comment->isClaimed && !(comment->isInOwnFeed && mayReplaceOwn);
  return IsReviewer(author) && !IsSameReviewer(author, userName_) && comments_.whenListed(reference, author);
}

// Comments from before the review bear plain names. They get that of the reviewer.
void CAsyncAnnotStore::nameAuthors() {
  std::vector<std::pair<CPDAnnot*, CEStr>> known;
  visitSteps([&](MergeStep, const CAnnotRef&, const Comment* comment, const Local* local) {
    if (!local || IsReviewer(local->author)) return;
    const bool isClaimed = comment && comment->isClaimed;
    const bool mayClaim = local->isDraft || (knowsAllFeeds() && (comment || !awaitsInitiator()));
    if (isOwn(local->author, comment) && (isClaimed || mayClaim)) {
      known.emplace_back(local->annot, userName_);
    } else if (isClaimed && comment->modified == local->modified) {  // another version brings its author along
      known.emplace_back(local->annot, comment->author);
    }
  });
  const CKeepPDDocFlags keepFlags(document_);  // nobody is asked to save a name
  for (const auto& [annot, reviewer] : known) annot->setParam(author_K, reviewer, kNoTrace);
}
