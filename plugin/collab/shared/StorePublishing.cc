// Makes a new own feed of the changes that the merge has found, and follows its upload.
#include "host/api/HavrView.h"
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
#include "plugin/model/CPDAnnotImpl.h"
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

// All reviewers have the comment in their copy of the document. It only lacks its reviewer, or the initiator has not
// published it yet: without them, the others would take it for deleted.
bool CAsyncAnnotStore::isFromBefore(const Comment* comment, const Local& local) const {
  if (local.isDraft || local.getWriter() == Writer::kStranger) return false;
  if (comment) return comment->modified == local.modified;
  if (!hasStartedTheReview()) return false;
  const CWorkflowInfo::Date start = workflowInfo_->getSentDate();
  return start ? local.modified <= SecondsOfDate(*start) : !comments_.hasOwnFeed();
}

// Called after each check, until there is nothing left to tell.
void CAsyncAnnotStore::announce() {
  if (activity_ != Activity::kIdle || !workflowInfo_ || !resources_ || !resources_->isResourceKnown(sourceResourceID_))
    return;
  const Temporarily busy(activity_, Activity::kBusy);
  local_.nameAll();
  nameAuthors();
  const bool isInitiator = hasStartedTheReview();
  if (!knowsOwnFeed() || (isInitiator && !knowsAllFeeds())) return;
  // What is being typed into a comment that gives way must be in it by then.
  const bool mustGiveWay = std::ranges::any_of(comments_.ownFeed().comments,
                                               [this](const auto& own) { return hasLost(own.first, own.second); });
  if (const HVDoc view = CPDDoc(document_).getHVDoc(); view && mustGiveWay) HavrView::clearSelection(view, true);
  Records records;
  visitSteps([&](MergeStep step, const CAnnotRef&, const Comment* comment, const Local* local) {
    if ((step == MergeStep::kPublish || step == MergeStep::kPublishChange) && isFromBefore(comment, *local))
      records.push_back(local->annot->getParams());
  });
  const bool gaveWay = giveWay(records);
  if (records.empty() && !gaveWay && (comments_.hasOwnFeed() || !(isInitiator || isNewcomer_))) return;
  const ResourceID feed = findOrAddOwnFeed();
  if (uploads_.getState() == kStateDone) published_ = {};
  if (feed != kNoResource && writeOwnFeed(feed, {}, records) == kOK) setPublishState(kStateInProgress, kOK);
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

// The comment was changed here, and elsewhere since the version that was changed here: on another computer of the
// author, or by the administrator.
bool CAsyncAnnotStore::wasChangedElsewhere(const CAnnotRef& reference, const Comment& published,
                                           const Local* local) const {
  if (!local) return false;
  const Kinship kinship = kinshipOfWords(reference, *local, published);
  if (kinship != Kinship::kUndecided) return kinship != Kinship::kOursAreLater;
  return local->isDraft && local->base && SecondsOfDate(*local->base) < published.modified;
}

// After this the dates alone tell which version is the later one, also to the others, and when the file is opened
// again, which may have a draft that was never published: an edit may be of the same second as the one before, be an
// undo, or follow one on a computer whose clock is ahead. Of two changes to one version the later shall stay, so the
// other one is no reason for a later date, unless it lies in the future and tells nothing.
void CAsyncAnnotStore::settleDates() {
  std::vector<std::pair<CPDAnnot*, HSTimeRec>> outdated;
  constexpr int64_t kMinute = 60;  // by which clocks differ that are set by the network, and more
  const int64_t latestCredible = SecondsOfDate(miTimeGetTime()) + kMinute;
  visitSteps([&](MergeStep step, const CAnnotRef& reference, const Comment* comment, const Local* local) {
    if (!local || !local->isDraft || (step != MergeStep::kPublish && step != MergeStep::kPublishChange)) return;
    std::vector<HSTimeRec> former;
    if (local->base) former.push_back(*local->base);
    if (step == MergeStep::kPublishChange) {
      const bool isRival = wasChangedElsewhere(reference, *comment, local) && comment->modified <= latestCredible;
      if (!isRival) former.push_back(comment->record[modDate_K].toHSTimeRec());
    } else if (const auto listed = comments_.whenListed(reference, local->author)) {
      former.push_back(*listed);
    }
    if (local->saved && !local->isSaved) former.push_back(*local->saved);
    const auto latest = std::ranges::max_element(former, {}, [](const HSTimeRec& date) { return SecondsOfDate(date); });
    if (latest != former.end() && SecondsOfDate(*latest) >= local->modified)
      outdated.emplace_back(local->annot, DateAfter(*latest));
  });
  for (const auto& [annot, date] : outdated) annot->setParam(modDate_K, date, kNoTrace);
}

void CAsyncAnnotStore::willBeSaved(PDDoc document, const PDSaveParameters* parameters, void* store) {
  auto& self = *static_cast<CAsyncAnnotStore*>(store);
  if (document != self.document_) return;
  self.savesCopy_ = parameters->flags & kSaveCopy;
  if (self.activity_ != Activity::kIdle) return;
  self.local_.nameAll();
  self.nameAuthors();
  self.settleDates();
}

// Writes down which drafts and deletions the saved file has: the file itself cannot tell a comment that it has lost
// from one that it never had.
void CAsyncAnnotStore::wasSaved(PDDoc document, int32_t error, void* store) {
  auto& self = *static_cast<CAsyncAnnotStore*>(store);
  if (document != self.document_ || error != 0 || self.savesCopy_) return;
  self.local_.didSave();
  if (!self.workflowInfo_) return;
  CommentDates drafts;
  CommentWords draftWords;
  for (const auto& [reference, local] : self.local_.all()) {
    if (!local.isDraft || !local.base || !self.isOwn(local.author, self.comments_.find(reference))) continue;
    drafts[reference] = *local.base;
    draftWords[reference].become(local.getWords().present());
  }
  self.workflowInfo_->setUnsent(document,
                                {TextOfDates(drafts), TextOfWords(draftWords), TextOfDates(self.local_.deletions()),
                                 TextOfWords(self.local_.deletedWords())});
}

bool CAsyncAnnotStore::update(const Refs& deleted, const Records& added, const Records& changed) {
  if (!connect()) return refusePublish(whyNotConnected());
  if (!knowsOwnFeed()) return waitForOwnFeed();
  const ResourceID feed = findOrAddOwnFeed();
  if (feed == kNoResource) return refusePublish(kNoAnswer);

  const Changes unconfirmed = uploads_.getState() == kStateDone ? Changes() : published_;
  Records records = added;
  records.insert(records.end(), changed.begin(), changed.end());
  if (const int32_t status = writeOwnFeed(feed, deleted, records); status != kOK) return refusePublish(status);

  published_ = {unconfirmed.added + int32_t(added.size()), unconfirmed.changed + int32_t(changed.size()),
                unconfirmed.deleted + int32_t(deleted.size())};
  publishWaits_ = false;
  local_.didPublish();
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

namespace {

std::string wordsOf(const CAgg& record) { return CPDAnnotImpl::textOfRuns(record[richContents_K]).utf8(); }

// Keeps displaced words in a reply, as the Synchronizer does when it joins two versions of a feed.
void keepWordsOf(const CAgg& lost, const CEStr& author, ReviewComments::Feed& own) {
  CAgg::Map attributes;
  for (const auto& [name, value] : attributesOfReply(
           {lost[name_K].toEStr().utf8(), std::to_string(lost[page_K].toHSInt32()), setVectorString(lost[rect_K]),
            setDate(lost[modDate_K].toHSTimeRec()), lost[subject_K].toEStr().utf8(), digestOfWords(wordsOf(lost))}))
    attributes[name] = value;
  CAgg item;
  item[Author_K] = author;
  item[VerboseExtension_K][MARQEL_XFDF_NAMESPACE ":text"][attr_K] = std::move(attributes);
  CRSSAnnotCollection reply;
  reply.addArticle(item);
  for (CAgg& record : reply.annotations) {
    record[richContents_K] = lost[richContents_K];
    const CAnnotRef name = CAnnotRef::of(record);
    own.comments.insert_or_assign(name, ReviewComments::Comment(std::move(record), {}));
  }
}

// Puts what is published now in the place of what the review has, unless that is later. True when it stays.
bool takesItsPlace(ReviewComments::Feed& own, const ReviewComments::Comment& published, CAgg& record,
                   const WordsHistory& words, const CEStr& reviewer) {
  const std::string here = wordsOf(record), there = wordsOf(published.record);
  const int64_t modified = SecondsOfDate(record[modDate_K]);
  const LaterText later =
      laterOf({}, {here, modified, words, IsSubjectOfStranger(record)},
              {there, published.modified, published.getWords(), IsSubjectOfStranger(published.record)});
  if (later.needsReply) keepWordsOf(later.isOurs ? published.record : std::as_const(record), reviewer, own);
  if (later.isOurs && later.modified != modified) record[modDate_K] = miTimeGetTime(later.modified);
  return later.isOurs;
}

// All that either side has had is known from now on: it was replaced on purpose, or a reply has it.
void noteWords(ReviewComments::Feed& own, const CAnnotRef& reference, const ReviewComments::Comment* published,
               const DocumentComments::Local& local, bool publishedStays) {
  const bool haveChanged = local.getWords().hasFormerWords() || (published && published->words.isKnown());
  if (!haveChanged && !own.words.contains(reference)) return;
  const WordsHistory there = published ? published->getWords() : WordsHistory(), &here = local.getWords();
  WordsHistory& words = own.words[reference];
  words.takeIn(there);
  words.takeIn(here);
  words.become((publishedStays ? there : here).present());
}

}  // namespace

void CAsyncAnnotStore::takeDeletedOutOf(Feed& own, const Refs& deleted) {
  const CommentWords deletedWords = local_.deletedWords();
  std::set<CAnnotRef, CAnnotRefLess> gone;
  for (const CAnnotRef& reference : deleted) {
    const Comment* const comment = comments_.find(reference);  // another computer's words may just have come
    if (comment && !local_.whenDeleted(reference, comment->getWords())) continue;
    gone.insert(reference);
    own.comments.erase(reference);
  }
  // Deletions of what was never published count, too: a saved draft would come back when the document closes without
  // saving.
  for (const auto& [reference, date] : local_.deletions())
    if (gone.contains(reference) || !comments_.find(reference)) {
      own.deletions[reference] = date;
      if (const auto words = deletedWords.find(reference); words != deletedWords.end())
        own.words[reference].takeIn(words->second);
    }
}

// Takes out what somebody else had adopted before. As long as it has not given way here, its words are nowhere else.
void CAsyncAnnotStore::takeLostOutOf(Feed& own) {
  for (const auto& [reference, comment] : comments_.ownFeed().comments) {
    if (!hasLost(reference, comment)) continue;
    const Local* const local = local_.find(reference);
    const bool hasGivenWay = local && !IsSameReviewer(local->author, userName_);
    if (hasGivenWay && own.comments.erase(reference) > 0)
      own.deletions[reference] = DateAfter(comment.record[modDate_K].toHSTimeRec());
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
      const Comment* published = comments_.find(reference);
      const Local* const local = local_.find(reference);
      if (published && isVoid(reference, *published, local)) published = nullptr;
      const bool stays = published && wasChangedElsewhere(reference, *published, local) &&
                         !takesItsPlace(own, *published, record, local->getWords(), userName_);
      if (local) noteWords(own, reference, published, *local, stays);
      if (stays) continue;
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
      own.comments.insert_or_assign(reference, Comment(std::move(record), *std::move(enclosure)));
      own.deletions.erase(reference);
    }
    status = kOK;
  });
  return status;
}

// Hands the feed to the Synchronizer, and answers kOK, or why not. No result when another viewer was quicker, or a
// download: that is read now.
std::optional<int32_t> CAsyncAnnotStore::handOver(const Feed& own, ResourceID id) {
  const std::size_t reportCount = reports_.size();
  const bool isStored = resources_->setResource(id, ChannelOfFeed(own, *workflowInfo_, isAdmin()));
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

int32_t CAsyncAnnotStore::writeOwnFeed(ResourceID id, const Refs& deleted, const Records& records) {
  Feed own = comments_.ownFeed();
  own.reviewer = userName_;
  own.hasVanished = false;
  takeDeletedOutOf(own, deleted);
  takeLostOutOf(own);
  std::vector<ResourceID> uploads{id};
  if (const int32_t status = putInto(own, records, id, uploads); status != kOK) return status;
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
