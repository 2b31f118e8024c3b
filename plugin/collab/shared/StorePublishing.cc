// Makes a new own feed of the changes that the merge has found, and follows its upload.
#include "host/api/HavrView.h"
#include "plugin/appearance/objects/CKeepPDDocFlags.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/shared/CAsyncAnnotStore.h"
#include "plugin/collab/shared/ReviewFeed.h"
#include "plugin/collab/shared/ReviewerIdentity.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/miTime.h"
#include "plugin/feeds/comments/AttributeText.h"
#include "plugin/feeds/comments/CRSSAnnotCollection.h"
#include "plugin/model/CHVActionHandler.h"
#include "plugin/model/CPDAnnot.h"
#include "plugin/model/CommentWords.h"
#include "plugin/sync/link/CCommands.h"
#include "synchronizer/shared/FeedNames.h"
#include "synchronizer/shared/LostTexts.h"
#include "synchronizer/shared/SizeLimits.h"
#include "synchronizer/shared/uri/ResourceUrl.h"

using namespace ResourceStatus;

namespace {

// Check marks are not published. So a comment that answers one is published as an answer to what the mark is about.
void skipPrivateNotes(ReviewComments::Feed& feed, DocumentComments& document) {
  for (auto& [reference, comment] : feed.comments) {
    if (std::as_const(comment.record)[inReplyTo_K].toEStr().isEmpty()) continue;
    const DocumentComments::Local* const local = document.find(reference);
    const CPDAnnot* const answered = local ? local->annot->getInReplyTo() : nullptr;
    const CPDAnnot* const seen = CHVActionHandler::publicOne(answered);
    if (seen != answered) comment.record[inReplyTo_K] = seen ? seen->getParam(name_K) : CAgg("");
  }
}

}  // namespace

// --- What the others learn unasked -----------------------------------------------------------------

void CAsyncAnnotStore::announceReviewer() {
  isNewcomer_ = true;
  if (connect()) announce();
  handleReports();
}

// Whether the initiator had it in the document when the review began. Then all others have it, and would take it for
// deleted without that feed.
bool CAsyncAnnotStore::wasThereBefore(const CAnnotRef& reference, const Local& local) {
  if (!hasStartedTheReview() || !before_.contains(reference) || local_.hasChanged(reference)) return false;
  const CWorkflowInfo::Date start = workflowInfo_->getSentDate();
  return start ? local.modified <= SecondsOfDate(*start) : !comments_.hasOwnFeed();
}

// Called after each check, until there is nothing left to tell: what the initiator's document had before the review,
// and whose comments those are.
void CAsyncAnnotStore::announce() {
  if (activity_ != Activity::kIdle || !workflowInfo_ || !resources_ || !resources_->isResourceKnown(sourceResourceID_))
    return;
  const Temporarily busy(activity_, Activity::kBusy);
  local_.nameAll();
  nameAuthors();
  const bool isInitiator = hasStartedTheReview();
  if (!knowsOwnFeed() || (isInitiator && !knowsAllFeeds())) return;
  Records records;
  visitSteps([&](MergeStep step, const CAnnotRef& reference, const Shown* shown, const Local* local) {
    const bool isTheirs = local && step == MergeStep::kNothing && shown && !shown->isGone() &&
                          !IsReviewer(shown->comment->author) && IsSameReviewer(local->author, userName_);
    if (isTheirs || (step == MergeStep::kPublish && !shown && wasThereBefore(reference, *local)))
      records.push_back(local->annot->getParams());
  });
  if (records.empty() && (comments_.hasOwnFeed() || !(isInitiator || isNewcomer_))) return;
  const ResourceID feed = findOrAddOwnFeed();
  if (uploads_.getState() == kStateDone) published_ = {};
  if (feed != kNoResource && writeOwnFeed(feed, nullptr, records) == kOK) setPublishState(kStateInProgress, kOK);
}

// --- Publishing ------------------------------------------------------------------------------------

int32_t CAsyncAnnotStore::countPendingToPublishComments() {
  const bool hasFailed = uploads_.getStatusCode() != kOK;
  return differences().outgoing + (hasFailed ? std::max(1, published_.total()) : 0);
}

bool CAsyncAnnotStore::hasSomethingToPublish() {
  return isTyping_ || uploads_.isRunning() || countPendingToPublishComments() > 0;
}

void CAsyncAnnotStore::noteIsTyped(HVDoc document, void* store) {
  auto& self = *static_cast<CAsyncAnnotStore*>(store);
  if (HavrView::modelDocumentOf(document) == self.document_) self.isTyping_ = true;
}

void CAsyncAnnotStore::selectionWasCleared(HVDoc document, void* store) {
  auto& self = *static_cast<CAsyncAnnotStore*>(store);
  if (HavrView::modelDocumentOf(document) == self.document_) self.isTyping_ = false;
}

void CAsyncAnnotStore::commentsWillLeave(PDDoc document, bool isCopy) {
  if (document != document_ || !resources_) return;
  savesCopy_ = isCopy;
  if (activity_ != Activity::kIdle) return;
  const CKeepPDDocFlags keepFlags(document_);
  local_.nameAll();
  nameAuthors();
  local_.writeVersions();
  local_.expose([](const CAnnotRef&) { return false; });
}

// Writes down which deletions the saved file has: the file itself cannot tell a comment that it has lost from one that
// it never had. And which drafts: they stay the person's when their e-mail address changes.
void CAsyncAnnotStore::wasSaved(PDDoc document, int32_t error, void* store) {
  auto& self = *static_cast<CAsyncAnnotStore*>(store);
  if (document != self.document_ || error != 0 || self.savesCopy_) return;
  if (!self.workflowInfo_) return;
  CommentDates drafts, deletions;
  CommentMarks marks;
  for (const auto& [reference, local] : self.local_.all())
    if (!self.comments_.findShown(reference) && self.isOwn(local.author, reference, nullptr))
      drafts[reference] = miTimeGetTime(local.modified);
  for (const auto& [reference, deletion] : self.local_.deletions()) {
    const Shown* const shown = self.comments_.findShown(reference);
    if (shown && shown->isGone() && shown->version.hasHad(deletion)) continue;
    deletions[reference] = miTimeGetTime(deletion.modified);
    marks[reference] = deletion.history;
  }
  self.workflowInfo_->setUnsent(document, {TextOfDates(drafts), TextOfDates(deletions), TextOfMarks(marks)});
}

bool CAsyncAnnotStore::update(const Refs& deleted, const Records& added, const Records& changed) {
  if (!connect()) return refusePublish(whyNotConnected());
  if (!knowsOwnFeed()) return waitForOwnFeed();
  const ResourceID feed = findOrAddOwnFeed();
  if (feed == kNoResource) return refusePublish(kNoAnswer);

  const Changes unconfirmed = uploads_.getState() == kStateDone ? Changes() : published_;
  Records records = added;
  records.insert(records.end(), changed.begin(), changed.end());
  if (const int32_t status = writeOwnFeed(feed, &deleted, records); status != kOK) return refusePublish(status);

  published_ = {unconfirmed.added + int32_t(added.size()), unconfirmed.changed + int32_t(changed.size()),
                unconfirmed.deleted + int32_t(deleted.size())};
  publishWaits_ = false;
  local_.expose([this](const CAnnotRef& reference) { return comments_.ownFeed().comments.contains(reference); });
  workflowInfo_->setUnsent(document_, {});
  resources_->setIsRead(feed, true);
  if (const HVDoc view = CPDDoc(document_).getHVDoc()) gCHVCollabMgr->setDirty(view, false);
  setPublishState(kStateInProgress, kOK);
  return true;
}

ResourceID CAsyncAnnotStore::findOrAddOwnFeed() {
  const ResourceID feed = findOwnFeed();
  return feed != kNoResource
             ? feed
             : resources_->addResource(sourceResourceID_, addresses_.destination, CResource::kSuspend, 0);
}

// What the review shows as notes of this person has lost its place in their feed. From now on the feed has the notes.
void CAsyncAnnotStore::putNotesInto(Feed& own) const {
  for (const auto& [reference, shown] : comments_.all())
    if (!shown.isGone() && shown.comment->isInOwnFeed) own.comments.emplace(reference, *shown.comment);
}

// Deletions of what was never published count, too: a saved draft would come back when the document closes without
// saving.
void CAsyncAnnotStore::takeDeletedOutOf(Feed& own, const Refs& deleted) {
  const std::set<CAnnotRef, CAnnotRefLess> meant(deleted.begin(), deleted.end());
  for (const auto& [reference, deletion] : local_.deletions()) {
    const Shown* const shown = comments_.findShown(reference);
    // Another computer's words may just have come. Or it has deleted others.
    const bool isNews = !shown || (shown->isGone() ? !shown->version.hasHad(deletion)
                                                   : meant.contains(reference) && isDraft(reference, *shown, nullptr));
    if (!isNews) continue;
    CommentVersion version = deletion;
    if (shown) version.replace(shown->version);  // else what has given way to that would come back
    own.comments.erase(reference);
    if (offeredToAdopt_.contains(reference)) own.adoptions.try_emplace(reference, miTimeGetTime(version.modified));
    const auto adoption = own.adoptions.find(reference);
    if (isAdmin())
      own.adoptions[reference] = miTimeGetTime(ReviewComments::kDeletedForAll);
    else if (adoption != own.adoptions.end() && miTimeSeconds(adoption->second) == ReviewComments::kDeletedForAll)
      adoption->second = miTimeGetTime(ReviewComments::kDeletedForAll - 1);
    own.deletions[reference] = miTimeGetTime(version.modified);
    own.marks[reference] = std::move(version.history);
  }
}

// Another computer has written into the comment, too. Answers whether its version stays. A note keeps what is lost.
bool CAsyncAnnotStore::isOutlived(Feed& own, const CAgg& record, CommentVersion& version) {
  const CAnnotRef reference = CAnnotRef::of(record);
  const auto keep = [&](const CAgg& lost, const Mark& mark) {
    CAgg note = NoteWithWordsOf(lost, userName_, mark);
    const CAnnotRef name = CAnnotRef::of(note);
    if (!own.deletions.contains(name) && needsNote(name, lost)) own.comments.try_emplace(name, std::move(note), CAgg());
  };
  if (const auto marks = own.marks.find(reference); marks != own.marks.end())
    version.replace({.history = marks->second, .isDeleted = true});
  const auto present = own.comments.find(reference);
  if (present == own.comments.end()) return false;
  CommentVersion there = present->second.version();
  if (!there.outlives(version)) {
    if (version.replace(there)) keep(present->second.record, there.history.present());
    return false;
  }
  if (there.replace(version)) keep(record, version.history.present());
  present->second.history = there.history;
  return true;
}

// Nothing else is new in those, but the others shall know of all words that have been replaced here.
void CAsyncAnnotStore::tellMarks(Feed& own) {
  for (auto& [reference, comment] : own.comments) {
    const Local* const local = local_.find(reference);
    if (!local || !maySpeakFor(local->author)) continue;
    History former = local_.versionOf(reference, *local).history;
    former.takePresent();
    comment.history = comment.version().history;
    comment.history.growFrom(std::move(former));
  }
}

// Sends what the comment carries, and answers the enclosure for its item. No result for a file that is too large.
std::optional<CAgg> CAsyncAnnotStore::sendEnclosure(const CAgg& record, ResourceID feed,
                                                    std::vector<ResourceID>& uploads) {
  const HSAtom key = ReviewAttachments::keyOf(record);
  if (key == kNoAtom) return CAgg();
  const CAnnotRef reference = CAnnotRef::of(record);
  const Comment* const former = comments_.find(reference);
  const CAgg known = former && IsSameReviewer(former->author, record[author_K].toEStr()) ? former->enclosure : CAgg();
  if (known.has(URL_K) && !ReviewAttachments::hasArrived(known)) return known;
  if (ReviewAttachments::isShippedStamp(record)) return CAgg();
  const MoxObj object = record[key].toMoxObj();
  if (!object) return known;
  auto pushed = attachments_.pushAnnotAttachment(feed, addresses_.getAttachmentURL(reference), object);
  if (!pushed) return std::nullopt;
  if (pushed->id != kNoResource) uploads.push_back(pushed->id);
  return std::move(pushed->enclosure);
}

// Puts all comments into the feed, or none: one that went without its attached file would never be sent again.
int32_t CAsyncAnnotStore::putInto(Feed& own, const Records& records, ResourceID id, std::vector<ResourceID>& uploads) {
  int32_t status = kStatusNotWritten;
  guarded([&] {
    for (CAgg record : records) {
      const CAnnotRef reference = CAnnotRef::of(record);
      const Local* const local = local_.find(reference);
      CommentVersion version = local ? local_.versionOf(reference, *local) : Comment(record, {}).version();
      // Files from before the review have no marks. Whoever else has the same words may know more.
      if (const Shown* const shown = comments_.findShown(reference);
          shown && !shown->isGone() && shown->version.history.present().digest == version.history.present().digest &&
          shown->version.knows(version))
        version.history = shown->version.history;
      if (isOutlived(own, record, version)) continue;
      std::optional<CAgg> enclosure = sendEnclosure(record, id, uploads);
      if (!enclosure) {
        status = kStatusTooLarge;
        return;
      }
      // Others may have got the same words of a stranger.
      const bool isKept =
          IsSubjectOfStranger(record) && IsSameReviewer(std::as_const(record)[author_K].toEStr(), userName_);
      if (offeredToAdopt_.contains(reference) || isKept)
        own.adoptions.try_emplace(reference, record[modDate_K].toHSTimeRec());
      for (const HSAtom sent : {HSAtom(FSMoxObj_K), HSAtom(SMoxObj_K), HSAtom(APMoxObj_K)}) record.remove(sent);
      Comment& comment =
          own.comments.insert_or_assign(reference, Comment(std::move(record), *std::move(enclosure))).first->second;
      comment.history = std::move(version.history);
      own.deletions.erase(reference);
      own.marks.erase(reference);
    }
    status = kOK;
  });
  return status;
}

// Hands the feed to the Synchronizer, and answers kOK, or why not. No result when another viewer was quicker, or a
// download: that is read now.
std::optional<int32_t> CAsyncAnnotStore::handOver(const Feed& own, ResourceID id) {
  const std::size_t reportCount = reports_.size();
  const bool isStored = resources_->setResource(id, ChannelOfFeed(own, *workflowInfo_));
  reports_.resize(reportCount);  // that was no word from the server
  CResource* const resource = resources_->findInDependencyCache(id, false);
  if (!resource) return kStatusNotWritten;
  const int32_t refusal = resource->getStatus() == kTooLarge ? kStatusFeedTooLarge : kStatusNotWritten;
  if (!isStored) {
    const std::string known = resource->getStoredVersion();
    resource->setContents({});
    resource->updateContents();
    if (resource->getStoredVersion() != known && syncCommentsFromResource(*resource)) return std::nullopt;
  }
  feedVersions_[id] = resource->getVersion();
  return isStored ? int32_t{kOK} : refusal;
}

int32_t CAsyncAnnotStore::writeOwnFeed(ResourceID id, const Refs* deleted, const Records& records) {
  Feed own = comments_.ownFeed();
  own.reviewer = userName_;
  own.isAdmin |= isAdmin();  // what an administrator has deleted stays so when they have no rights any more
  own.isAtItsAddress = true;
  own.hasVanished = false;
  putNotesInto(own);
  if (deleted) takeDeletedOutOf(own, *deleted);
  std::vector<ResourceID> uploads{id};
  if (const int32_t status = putInto(own, records, id, uploads); status != kOK) return status;
  if (deleted) tellMarks(own);
  skipPrivateNotes(own, local_);

  const std::optional<int32_t> status = handOver(own, id);
  if (!status) return writeOwnFeed(id, deleted, records);
  if (*status != kOK) return *status;
  comments_.setFeed(comments_.getOwnFeedKey(), std::move(own));
  uploads_.awaitFailedAgain();
  for (const ResourceID upload : uploads) uploads_.await(upload);
  return kOK;
}

// --- Before the first publish on a computer --------------------------------------------------------

// A new feed takes the place of the old one, with all that was published from other computers.
bool CAsyncAnnotStore::knowsOwnFeed() {
  if (knowledge_ < Knowledge::kOwnFeed && findsOwnFeedRead()) knowledge_ = Knowledge::kOwnFeed;
  return knowledge_ >= Knowledge::kOwnFeed;
}

bool CAsyncAnnotStore::findsOwnFeedRead() {
  const bool isListed = knowledge_ >= Knowledge::kList;
  const ResourceID feed = findOwnFeed();
  if (feed == kNoResource) return isListed && addresses_.isOwnFeedListed();
  const CResource& resource = *resources_->findInDependencyCache(feed, true);
  const bool isRead = isGood(resource.getStatus()) || resource.getContents().getType() != CAgg::kVoid;
  const bool isMissing =
      resource.getStatus() == kNotFound && (isListed || ResourceUrl(addresses_.destination).isHttp());
  return (isRead || isMissing) && feedVersions_[feed] == resource.getVersion();
}

bool CAsyncAnnotStore::waitForOwnFeed() {
  publishWaits_ = true;
  syncState();
  resources_->requestResource(findOwnFeed(), false);
  followPublish({kNoResource, kNotTried});
  return false;
}

bool CAsyncAnnotStore::refusePublish(int32_t status) {
  publishWaits_ = false;
  publishState_ = kStateInProgress;  // each refusal is told
  setPublishState(kStateFailed, status);
  return false;
}

// --- How the uploads stand -------------------------------------------------------------------------

// Follows the uploads that an earlier run has left to the Synchronizer.
void CAsyncAnnotStore::resumeUploads() {
  const ResourceID feed = findOwnFeed();
  if (feed == kNoResource) return;
  std::vector<ResourceID> ids = resources_->getDirectDependencies(feed);
  ids.push_back(feed);
  for (const ResourceID id : ids)
    if (isUploadState(resources_->commands().getResourceInfo(id).state)) uploads_.await(id);
}

void CAsyncAnnotStore::followPublish(const Report& report) {
  if (publishWaits_) {
    if (activity_ == Activity::kIdle && knowsOwnFeed()) {
      sync(true, false);
    } else if (downloads_.isRunning()) {
      setPublishState(kStateInProgress, kOK);
    } else {
      setPublishState(kStateFailed, syncState_ == kStateFailed   ? getSyncStatusCode()
                                    : !getFeedsNotRead().empty() ? int32_t{kStatusFeedsNotRead}
                                                                 : kNotFound);
    }
    return;
  }
  if (!uploads_.has(report.id)) return;
  if (!isGood(report.status)) {
    uploads_.fail(report.id, report.status);
  } else if (!isUploadState(resources_->commands().getResourceInfo(report.id).state)) {  // else of an earlier transfer
    uploads_.forget(report.id);
  }
  if (!uploads_.isRunning()) setPublishState(uploads_.getState(), uploads_.getStatusCode());
}

void CAsyncAnnotStore::setPublishState(State state, int32_t status) {
  const bool isOtherStatus = std::exchange(publishStatusCode_, status) != status;
  const bool isNews = std::exchange(publishState_, state) != state || (state == kStateFailed && isOtherStatus);
  if (isNews && state == kStateDone && syncState_ == kStateFailed) syncState(false);  // the server is there again
  if (isNews && state != kStateInProgress)
    observers_.tell([&](CObserver& observer) { observer.didPublish(document_, state); });
}
