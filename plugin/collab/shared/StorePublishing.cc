// From the changes that the merge has found to a new own feed, and what becomes of its upload.
#include "plugin/collab/manager/CHVCollabMgr.h"
#include "plugin/collab/shared/CAsyncAnnotStore.h"
#include "plugin/collab/shared/ReviewFeed.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/miTime.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotMgr.h"
#include "plugin/sync/link/CCommands.h"
#include "synchronizer/shared/uri/ResourceUrl.h"

using namespace ResourceStatus;

namespace {

HSTimeRec secondAfter(HSTimeRec time) {
  std::tm fields{};
  fields.tm_year = time.year - 1900, fields.tm_mon = time.month - 1, fields.tm_mday = time.date;
  fields.tm_hour = time.hour, fields.tm_min = time.minute, fields.tm_sec = time.second + 1;
  timegm(&fields);  // carries
  time.year = int16_t(fields.tm_year + 1900), time.month = int16_t(fields.tm_mon + 1);
  time.date = int16_t(fields.tm_mday), time.hour = int16_t(fields.tm_hour);
  time.minute = int16_t(fields.tm_min), time.second = int16_t(fields.tm_sec);
  return time;
}

// A feed drops control codes: the comment would come back from there under another name, as a second one.
bool canTravel(const CEStr& name) {
  return !name.isEmpty() && std::ranges::none_of(name.utf16(), [](char16_t unit) { return unit < ' '; });
}

}  // namespace

int32_t CAsyncAnnotStore::countPendingToPublishComments() {
  const bool hasFailed = uploads_.getStatusCode() != kOK;
  return differences().outgoing + (hasFailed ? std::max(1, published_.total()) : 0);
}

bool CAsyncAnnotStore::hasSomethingToPublish() { return uploads_.isRunning() || countPendingToPublishComments() > 0; }

// The others tell comments apart by their names, and take a change only with a later date.
void CAsyncAnnotStore::prepareToPublish() {
  const bool mayEditAll = isAdmin();
  std::vector<CPDAnnot*> unnamed;
  std::vector<std::pair<CPDAnnot*, HSTimeRec>> outdated;
  const CAnnotRef* last = nullptr;
  for (const auto& [reference, local] : local_.all()) {
    const CAnnotRef* const before = std::exchange(last, &reference);
    if (!mayEditAll && local.author != userName_) continue;
    if (!canTravel(reference.name) || (before && !CAnnotRefLess()(*before, reference))) {
      unnamed.push_back(local.annot);
    } else if (const Comment* comment = local.wasEdited ? comments_.find(reference) : nullptr) {
      if (local.modified <= comment->modified && isOffered(*comment, &local))
        outdated.emplace_back(local.annot, secondAfter(comment->record[modDate_K].toHSTimeRec()));
    }
  }
  for (const auto& [annot, date] : outdated) annot->setParam(modDate_K, date, kNoTrace);
  for (CPDAnnot* annot : unnamed) {
    CPDAnnotMgr::setUniqueName(annot->getPage(), annot->getAnnot());
    local_.didRename(annot);
  }
}

bool CAsyncAnnotStore::update(const Refs& deleted, const Records& added, const Records& changed) {
  if (!connect()) return refusePublish(resources_ ? kNoAnswer : kStatusNoIdentity);
  if (!knowsOwnFeed()) return waitForOwnFeed();
  ResourceID feed = findOwnFeed();
  if (feed == kNoResource)
    feed = resources_->addResource(sourceResourceID_, addresses_.destination, CResource::kSuspend, 0);
  if (feed == kNoResource) return refusePublish(kNoAnswer);

  // The merge also names what this document has not received yet.
  Refs removed;
  std::ranges::copy_if(deleted, std::back_inserter(removed), [this](const CAnnotRef& reference) {
    return local_.wasDeleted(reference) && comments_.ownFeed().contains(reference);
  });
  // Nor does an administrator, to whom all is their own, publish again what its author has deleted.
  Records records;
  std::ranges::copy_if(added, std::back_inserter(records), [this](const CAgg& record) {
    return record[author_K].toEStr() == userName_ || shouldTakeOwnership(record);
  });
  const auto addedCount = int32_t(records.size());
  records.insert(records.end(), changed.begin(), changed.end());
  const Changes unconfirmed = uploads_.getState() == kStateDone ? Changes() : published_;
  if (!writeOwnFeed(feed, removed, records)) return refusePublish(kStatusNotWritten);

  published_ = {unconfirmed.added + addedCount, unconfirmed.changed + int32_t(changed.size()),
                unconfirmed.deleted + int32_t(removed.size())};
  publishWaits_ = false;
  local_.didPublish();
  resources_->setIsRead(feed, true);
  if (const HVDoc view = CPDDoc(document_).getHVDoc()) gCHVCollabMgr->setDirty(view, false);
  setPublishState(kStateInProgress, kOK);
  return true;
}

// All or nothing: a comment that went without its file would never be sent again.
bool CAsyncAnnotStore::writeOwnFeed(ResourceID feed, const Refs& deleted, const Records& records) {
  ReviewComments::Feed comments = comments_.ownFeed();
  for (const CAnnotRef& reference : deleted) comments.erase(reference);
  std::vector<ResourceID> written{feed};
  const bool areWritten = guarded([&] {
    for (CAgg record : records) {
      const CAnnotRef reference = CAnnotRef::of(record);
      const Comment* former = comments_.find(reference);
      CAgg enclosure = former && former->author == record[author_K].toEStr() ? former->enclosure : CAgg();
      if (const HSAtom key = ReviewAttachments::keyOf(record); key == kNoAtom) {
        enclosure = {};
      } else if (const MoxObj object = record[key].toMoxObj();
                 object && (!enclosure.has(URL_K) || ReviewAttachments::hasArrived(enclosure))) {
        auto pushed = attachments_.pushAnnotAttachment(feed, addresses_.getAttachmentURL(reference), object);
        written.push_back(pushed.id);
        enclosure = std::move(pushed.enclosure);
      }
      for (const HSAtom key : {HSAtom(FSMoxObj_K), HSAtom(SMoxObj_K), HSAtom(APMoxObj_K)}) record.remove(key);
      comments.insert_or_assign(reference, Comment(std::move(record), std::move(enclosure)));
    }
  });
  if (!areWritten) return false;

  const std::size_t reportCount = reports_.size();
  const bool isStored = resources_->setResource(feed, ChannelOfComments(comments, *workflowInfo_, isAdmin()));
  reports_.resize(reportCount);  // that was no word from the server
  CResource* const resource = resources_->findInDependencyCache(feed, false);
  if (!resource) return false;
  if (!isStored) {
    resource->setContents({});
    resource->updateContents();
  }
  feedVersions_[feed] = resource->getVersion();
  if (!isStored) return false;

  comments_.setFeed(comments_.getOwnFeedKey(), std::move(comments));
  reviewers_[userName_] = miTimeGetTime();
  uploads_.awaitFailedAgain();
  for (const ResourceID id : written) uploads_.await(id);
  return true;
}

// --- Before the first publish on a computer --------------------------------------------------------

// A new feed takes the place of the old one, with all that was published from other computers.
bool CAsyncAnnotStore::knowsOwnFeed() {
  if (knowsOwnFeed_) return true;
  const ResourceID feed = findOwnFeed();
  if (feed == kNoResource) return knowsOwnFeed_ = isListed_ && addresses_.isOwnFeedListed();
  const CResource& resource = *resources_->findInDependencyCache(feed, true);
  const bool isRead = isGood(resource.getStatus()) || resource.getContents().getType() != CAgg::kVoid;
  const bool isMissing =
      resource.getStatus() == kNotFound && (isListed_ || ResourceUrl(addresses_.destination).isHttp());
  return knowsOwnFeed_ = (isRead || isMissing) && feedVersions_[feed] == resource.getVersion();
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

// Those that an earlier run has left to the Synchronizer.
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
    if (!busy_ && knowsOwnFeed()) {
      sync(true, false);
    } else if (downloads_.isRunning()) {
      setPublishState(kStateInProgress, kOK);
    } else {
      setPublishState(kStateFailed, syncState_ == kStateFailed ? getSyncStatusCode() : kNotFound);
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
  publishStatusCode_ = status;
  if (std::exchange(publishState_, state) != state && state != kStateInProgress)
    observers_.tell([&](CObserver& observer) { observer.didPublish(document_, state); });
}
