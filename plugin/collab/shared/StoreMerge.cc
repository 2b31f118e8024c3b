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
#include "plugin/model/CHVActionHandler.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotImpl.h"
#include "plugin/model/CommentWords.h"
#include "plugin/platform/unix/Clock.h"
#include "synchronizer/shared/LostTexts.h"

namespace {

using Comment = ReviewComments::Comment;

// What a reply stands below. When that was a note which is gone: the comment that the note was about.
const DocumentComments::Local* answeredBy(const CAgg& reply, int32_t page, DocumentComments& document) {
  CEStr name = reply[inReplyTo_K].toEStr();
  const DocumentComments::Local* answered = nullptr;
  while (!name.isEmpty() && !(answered = document.find({name, page}))) name = partsOfNoteName(name.utf8()).first;
  return answered;
}

// Ties replies to the comments that they answer. These lie in other feeds, and may have come later than the reply, or
// once more.
void linkReplies(const ReviewComments& comments, DocumentComments& document) {
  for (const auto& [reference, shown] : comments.all()) {
    const Comment* const comment = shown.isGone() ? nullptr : shown.comment;
    const DocumentComments::Local* const parent =
        comment ? answeredBy(comment->record, reference.page, document) : nullptr;
    const DocumentComments::Local* const reply = parent ? document.find(reference) : nullptr;
    if (!reply || reply->modified != comment->modified || document.hasChanged(reference)) continue;
    CPDAnnot& annot = *reply->annot;
    if (CHVActionHandler::publicOne(annot.getReferencedAnnot()) == parent->annot) continue;
    annot.setParam(inReplyTo_K, "", kNoTrace);  // it may still name one that was deleted, and has come back
    annot.setParams(
        CAgg::HSAtomMap{{inReplyTo_K, parent->annot->getParam(name_K)}, {refType_K, comment->record[refType_K]}},
        kNoTrace);
  }
}

}  // namespace

// Lists the review's comments, with no more than the merge compares.
class CAsyncAnnotStore::CAsyncAnnotEnum : public CAnnotEnum {
 public:
  explicit CAsyncAnnotEnum(CAsyncAnnotStore& store) : store_(store), position_(store.comments_.all().begin()) {}

  bool next(CAgg& record) override {
    const auto end = store_.comments_.all().end();
    while (position_ != end && position_->second.isGone()) ++position_;
    if (position_ == end) return false;
    const auto& [reference, shown] = *position_++;
    const Comment* const comment = shown.comment;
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

// A plain name is that of the comment's owner; else one of this person's former names is theirs. Who has adopted it has
// not written it. A draft from before the person has got another e-mail address is theirs, too, but not what was
// published under the old one. `shown` is null for what nobody has published.
bool CAsyncAnnotStore::isOwn(const CEStr& author, const CAnnotRef& reference, const Shown* shown) const {
  if (IsSameReviewer(author, userName_)) return true;
  if (IsReviewer(author)) return !shown && formerDrafts_.contains(reference);
  const bool isClaimed = shown && shown->isClaimed;
  return (isClaimed && IsSameReviewer(shown->owner, userName_)) ||
         ((!isClaimed || shown->isAdopted) && isFormerName(author));
}

// An administrator's change to an own comment is news of somebody else. So is a deletion that the own feed lacks.
bool CAsyncAnnotStore::isOwnNews(MergeStep step, const CAnnotRef& reference, const Shown* shown,
                                 const Local* local) const {
  if (step == MergeStep::kRemove && shown && shown->version.isDeleted)
    return comments_.ownFeed().deletions.contains(reference);
  if (shown && shown->comment) return shown->comment->isInOwnFeed;
  return local && isOwn(local->author, reference, nullptr);
}

// --- What is to be done ----------------------------------------------------------------------------

// Whether the review has the comment from somebody else than this document: its own author, or who has adopted it.
bool CAsyncAnnotStore::isOfAnother(const CAnnotRef& reference, const Local& local, const Shown& shown) const {
  if (isOwn(local.author, reference, &shown)) return !shown.owner.isNull() && !isOwn(shown.owner, reference, &shown);
  return shown.isClaimed && IsReviewer(local.author) && !IsSameReviewer(local.author, shown.owner);
}

bool CAsyncAnnotStore::hasAdopted(const CAnnotRef& reference) const {
  return offeredToAdopt_.contains(reference) || comments_.ownFeed().adoptions.contains(reference);
}

// A draft is no flag, but one's own version whose mark the review does not know. An administrator may own all; words
// that nobody signs are no one's. What the own feed knows is published: who may speak, the review decides then.
bool CAsyncAnnotStore::isDraft(const CAnnotRef& reference, const Shown& shown, const Local* local) {
  if (!local) {  // who deletes what they have adopted has not meant that of another
    const bool isMeant =
        isAdmin() || isOwn(shown.owner, reference, &shown) || (shown.isAdopted && !hasAdopted(reference));
    const auto deletion = shown.isGone() || !isMeant ? std::nullopt : local_.deletionOf(reference);
    return deletion && deletion->hasHad(shown.version);
  }
  const bool isMine = isOwn(local->author, reference, &shown);
  if (!isMine && !isAdmin()) return false;
  const CommentVersion& here = local_.versionOf(reference, *local);
  const auto isNewTo = [&](const CommentVersion& there) {
    return there.knows(here) ? here.isLaterThan(there) : here.history.present().kind != Mark::kUnsigned;
  };
  const std::optional<CommentVersion> published = comments_.ownFeed().versionOf(reference);
  if (published && !isNewTo(*published)) return false;
  // Of a comment that somebody else has by now, an administrator's copy has only new words to tell.
  if (isOfAnother(reference, *local, shown) && (isMine || shown.version.knows(here))) return isMine;
  return isNewTo(shown.version);
}

// With the initiator's feed. What has been changed since the review began is none of that.
bool CAsyncAnnotStore::mayStillCome(const CAnnotRef& reference, const Local& local) {
  return awaitsInitiator() && !local_.hasChanged(reference) &&
         !local_.versionOf(reference, local).history.hasFormer() &&
         !(IsReviewer(local.author) && isOwn(local.author, reference, nullptr));
}

MergeStep CAsyncAnnotStore::stepOfUnpublished(const CAnnotRef& reference, const Local& local) {
  const bool isMine = isOwn(local.author, reference, nullptr), isLeft = notAdopted_.contains(reference);
  const bool hasMarks = !MarksOf(local.annot->getAnnot()).isEmpty();
  if (!isMine && !isLeft &&
      comments_.isDropped(reference, local.author, hasMarks ? std::nullopt : std::optional(local.modified)))
    return MergeStep::kRemove;
  if (mayStillCome(reference, local)) return MergeStep::kNothing;
  const bool isAdministrators = isLeft && isAdmin() && local_.hasChanged(reference);
  if (isMine || isAdministrators || (!isLeft && wasThereBefore(reference, local))) return MergeStep::kPublish;
  return isLeft ? MergeStep::kNothing : MergeStep::kOfferToAdopt;
}

// Either `shown` or `local` may be null.
MergeStep CAsyncAnnotStore::stepOf(const CAnnotRef& reference, const Shown* shown, const Local* local) {
  if (local && (!shown || shown->isGone()) && comments_.isVoid(reference, local_.versionOf(reference, *local)))
    return MergeStep::kRemove;
  if (!shown) return stepOfUnpublished(reference, *local);
  if (isDraft(reference, *shown, local))
    return !local ? MergeStep::kPublishDeletion : shown->isGone() ? MergeStep::kPublish : MergeStep::kPublishChange;
  if (shown->isGone()) return local ? MergeStep::kRemove : MergeStep::kNothing;
  const Comment& comment = *shown->comment;
  const CommentVersion& there = shown->version;
  const CommentVersion here = local ? local_.versionOf(reference, *local) : CommentVersion();
  const bool isSame = local && !isOfAnother(reference, *local, *shown) && here.modified == there.modified &&
                      here.history.present().digest == there.history.present().digest;
  if (isSame || comment.isRefused) return MergeStep::kNothing;
  if (local) return MergeStep::kRefresh;
  const bool canBeReceived = reference.page < PDModel::countPages(document_) &&
                             !gCPDAnnotFactory->isGenericType(comment.record[type_K].toHSAtom());
  return canBeReceived ? MergeStep::kAdd : MergeStep::kNothing;
}

// At the first load, changes by others wait until the person accepts them. Words that the review does not know do not
// stand for them until then.
bool CAsyncAnnotStore::comesInNow(MergeStep step, const CAnnotRef& reference, const Shown* shown,
                                  const Local* local) const {
  if (activity_ != Activity::kFirstLoad || (step != MergeStep::kRefresh && step != MergeStep::kRemove)) return true;
  return isOwn(local->author, reference, shown) ||
         (shown && !shown->version.knows(local_.versionOf(reference, *local)));
}

MergeStep CAsyncAnnotStore::stepOf(const CAgg* record, const CPDAnnot* annot, bool) {
  const CAnnotRef reference =
      record ? CAnnotRef::of(*record) : CAnnotRef{annot->getParam(name_K).toEStr(), annot->getPage()};
  const Shown* const shown = comments_.findShown(reference);
  const Local* const local = annot ? local_.find(reference) : nullptr;
  if (!shown && !local) return MergeStep::kNothing;
  const MergeStep step = stepOf(reference, shown, local);
  return comesInNow(step, reference, shown, local) ? step : MergeStep::kNothing;
}

void CAsyncAnnotStore::visitSteps(const StepVisitor& visit) {
  const auto tell = [&](const CAnnotRef& reference, const Shown* shown, const Local* local) {
    visit(stepOf(reference, shown, local), reference, shown, local);
  };
  const CAnnotRefLess less;
  auto stored = comments_.all().begin();
  const auto end = comments_.all().end();
  for (const auto& [reference, local] : local_.all()) {
    for (; stored != end && less(stored->first, reference); ++stored) tell(stored->first, &stored->second, nullptr);
    const bool isStored = stored != end && !less(reference, stored->first);
    tell(reference, isStored ? &stored++->second : nullptr, &local);
  }
  for (; stored != end; ++stored) tell(stored->first, &stored->second, nullptr);
}

const CAsyncAnnotStore::Differences& CAsyncAnnotStore::differences() {
  Differences found{
      .documentVersion = local_.getVersion(), .reviewVersion = comments_.getVersion(), .isAdmin = isAdmin()};
  if (differences_ && differences_->documentVersion == found.documentVersion &&
      differences_->reviewVersion == found.reviewVersion && differences_->isAdmin == found.isAdmin)
    return *differences_;
  const bool mayOffer = knowsAllFeeds() || syncState_ != kStateDone;  // or Publish would do nothing
  visitSteps([&](MergeStep step, const CAnnotRef& reference, const Shown* shown, const Local* local) {
    const bool isIncoming = step == MergeStep::kAdd || step == MergeStep::kRefresh || step == MergeStep::kRemove;
    if (isIncoming) (isOwnNews(step, reference, shown, local) ? found.isOwn : found.isOfOthers) = true;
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
  std::vector<Incoming> incoming;
  {
    const Temporarily busy(activity_, kind);
    if (sends) connect();  // a Synchronizer that has lost the review may have forgotten the own feed, too
    local_.nameAll();
    nameAuthors();
    if (sends) markForeignWords();
    if (sends) local_.writeVersions();
    if (receives) incoming = whatComesIn();
    const Temporarily receiving = local_.receiving();
    isDone = CAnnotStore::sync(sends, receives);
    if (isDone && receives) {
      for (const Incoming& each : incoming) local_.take(each.reference, each.version.history);
      linkReplies(comments_, local_);
      // What is still to be received was refused, and would be announced for ever.
      visitSteps([kind](MergeStep step, const CAnnotRef&, const Shown* shown, const Local*) {
        if (step == MergeStep::kAdd || (step == MergeStep::kRefresh && kind != Activity::kFirstLoad))
          shown->comment->isRefused = true;
      });
      differences_.reset();
    }
  }
  if (isDone)
    for (Incoming& each : incoming)
      if (each.lost) keep(std::move(*each.lost), kNoTrace);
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
  visitSteps([&](MergeStep step, const CAnnotRef&, const Shown*, const Local* local) {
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
  visitSteps([&](MergeStep step, const CAnnotRef& reference, const Shown*, const Local*) {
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

// Comments from before the review bear plain names. They get that of the reviewer. So do drafts from before the person
// has got another e-mail address. What the administrator has written into a comment from before is not its author's.
void CAsyncAnnotStore::nameAuthors() {
  std::vector<std::pair<CPDAnnot*, CEStr>> known;
  for (const auto& [reference, local] : local_.all()) {
    if (IsSameReviewer(local.author, userName_)) continue;
    const Shown* const shown = comments_.findShown(reference);
    const bool isClaimed = shown && shown->isClaimed;
    const bool isFromReview =
        shown && !shown->isGone() ? !shown->version.history.hasFormer() : !mayStillCome(reference, local);
    const bool mayClaim = local_.hasChanged(reference) || (knowsAllFeeds() && isFromReview);
    if (isOwn(local.author, reference, shown) && (isClaimed || mayClaim)) {
      known.emplace_back(local.annot, userName_);
    } else if (isClaimed && !IsReviewer(local.author) && shown->version.modified == local.modified) {
      known.emplace_back(local.annot, shown->owner);  // another version brings its author along
    }
  }
  const CKeepPDDocFlags keepFlags(document_);  // nobody is asked to save a name
  const Temporarily notByThePerson = local_.receiving();
  for (const auto& [annot, reviewer] : known) annot->setParam(author_K, reviewer, kNoTrace);
}
