// The store's life, its resources, and what it makes of the reports about them.
#include "plugin/collab/shared/CAsyncAnnotStore.h"

#include <chrono>
#include <thread>

#include "host/api/HavrView.h"
#include "host/api/Notifications.h"
#include "host/api/viewer/StatusItems.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/records/ReviewURLs.h"
#include "plugin/collab/shared/ReviewFeed.h"
#include "plugin/collab/shared/ReviewerIdentity.h"
#include "plugin/collab/stores/CAggregatePM.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/core/Temporarily.h"
#include "plugin/core/miTime.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/net/http/HTTPUtils.h"
#include "plugin/sync/link/CCommands.h"
#include "resources/strings/collab-manager.h"
#include "synchronizer/shared/FeedNames.h"
#include "synchronizer/shared/SizeLimits.h"
#include "synchronizer/shared/uri/ResourceUrl.h"

using namespace ResourceStatus;

namespace {

std::string keyOf(const CResource& resource) { return ResourceUrl::keyOf(resource.getURL().utf8()); }

// Whether one file is at fault: it is too large, nobody else may read it, or it is no feed: a web page, or half a
// file.
constexpr bool isOfOneFile(int32_t status) { return status == 403 || status == kTooLarge || status == 502; }

}  // namespace

CAsyncAnnotStore::CAsyncAnnotStore(PDDoc document, const CEStr&, CWorkflowInfo* workflowInfo)
    : CAnnotStore(document, HVDocSharedReviewGetIdentity()),
      ReviewedDocument(document),
      workflowInfo_(workflowInfo),
      email_(IdentityText(kEmail)),
      attachments_(document, comments_, local_) {
  if (workflowInfo && workflowInfo->getWorkflowType() == CWorkflowInfo::kSharedReview && !email_.isEmpty())
    resources_ = CResourceManager::sm_instance;
  if (resources_) {
    reviewURN_ = CollaborationURN(workflowInfo->getDocID());
    addresses_ = {workflowInfo->getCommentSourceURL().utf8(), workflowInfo->getCommentDestinationURL().utf8(),
                  email_.utf8()};
    comments_.setOwnFeed(ResourceUrl::keyOf(addresses_.destination), userName_);
    noteFormerNames();
    if (hasStartedTheReview()) {
      comments_.setInitiatorsFeed(comments_.getOwnFeedKey());
    } else if (const std::string initiator = workflowInfo->getInitiator().utf8(); !initiator.empty()) {
      comments_.setInitiatorsFeed(ResourceUrl::keyOf(ReviewAddresses(addresses_.source, "", initiator).destination));
    }
    const CWorkflowInfo::Unsent unsent = workflowInfo->getUnsent(document);
    local_.setDeletions({DatesOfText(unsent.deletions), MarksOfText(unsent.deletedWords)});
    formerDrafts_ = DatesOfText(unsent.drafts);
    if (hasStartedTheReview()) {
      if (workflowInfo->getSentComments().isEmpty()) {
        local_.nameAll();
        for (const auto& [reference, local] : local_.all()) before_[reference] = miTimeGetTime(local.modified);
        workflowInfo->setSentComments(TextOfDates(before_));
        workflowInfo->setSentPageCount(PDModel::countPages(document));
      }
      before_ = DatesOfText(workflowInfo->getSentComments());
    }
    notAdopted_ = DatesOfText(workflowInfo->getNotAdopted());
    offeredToAdopt_ = DatesOfText(workflowInfo->getOfferedToAdopt());
    listen(true);
    if (const HVDoc view = CPDDoc(document).getHVDoc()) gCHVCollabMgr->setUserName(view, userName_);
    resources_->startup();
    resources_->forgetCancelledLogins();
    guarded([this] { syncState(false); });  // by the time of the answer the person may be writing
    resources_->observers().add(this);
  }
  HavrView::refreshStatusItems(CPDDoc(document).getHVDoc(), true);
  gCPDAnnotFactory->addObserver(this);
  CWorkflowMgr::get().addObserver(this);
}

CAsyncAnnotStore::~CAsyncAnnotStore() {
  gCPDAnnotFactory->removeObserver(this);
  if (CWorkflowMgr::sm_self) CWorkflowMgr::sm_self->removeObserver(this);
  guarded([this] { listen(false); });
  if (!resources_ || !CResourceManager::sm_instance) return;
  resources_->observers().remove(this);
  disconnect();
}

void CAsyncAnnotStore::listen(bool starts) {
  const auto hear = [&](const auto& notification, auto listener) {
    starts ? notification.listen(gExtensionID, listener, this)
           : notification.stopListening(gExtensionID, listener, this);
  };
  hear(Notifications::modelDocumentWasSaved, &wasSaved);
  hear(Notifications::popupContentsWillChange, &noteIsTyped);
  hear(Notifications::selectionWasCleared, &selectionWasCleared);
  hear(Notifications::preferenceDidChange, &preferenceDidChange);
}

// Whoever corrects their name goes on under the right one. With another address they would be somebody else, whose feed
// this is not: that waits until the document is opened again.
void CAsyncAnnotStore::preferenceDidChange(const char* section, const char*, void* store) {
  if (std::string_view(section) != "Identity") return;
  auto& self = *static_cast<CAsyncAnnotStore*>(store);
  self.noteFormerNames();
  const CEStr name = ReviewerID(IdentityText(kName), self.email_);
  if (name == self.userName_) return;
  self.userName_ = name;
  self.comments_.setOwnFeed(self.comments_.getOwnFeedKey(), name);
  if (const HVDoc view = CPDDoc(self.document_).getHVDoc()) gCHVCollabMgr->setUserName(view, name);
}

void CAsyncAnnotStore::noteFormerNames() {
  for (const HVIdentityField field : {kLoginName, kName})
    if (CEStr name = IdentityText(field); !name.isEmpty() && !isFormerName(name))
      formerNames_.push_back(std::move(name));
}

bool CAsyncAnnotStore::isFormerName(const CEStr& author) const { return std::ranges::count(formerNames_, author) > 0; }

bool CAsyncAnnotStore::hasStartedTheReview() const {
  return workflowInfo_ && workflowInfo_->getDirection() == CWorkflowInfo::kInitiated;
}

// The initiator's feed has all comments from before the review, and may still be missing.
bool CAsyncAnnotStore::awaitsInitiator() const { return !hasStartedTheReview() && !comments_.hasInitiatorsFeed(); }

void CAsyncAnnotStore::didAdd(CWorkflowInfo* info) {
  if (info->getPDDoc() == document_) workflowInfo_ = info;
}

void CAsyncAnnotStore::willRemove(CWorkflowInfo* info) {
  if (info == workflowInfo_) workflowInfo_ = nullptr;
}

// Notices the first change of a comment in the file from which the initiator began the review: that file is not to be
// overwritten without a question.
void CAsyncAnnotStore::didPerformUndoable(UndoType, CPDAnnot* annot, const CAgg*, const CAgg*) {
  if (!workflowInfo_ || annot->getDoc() != document_ || std::exchange(firstChangeChecked_, true)) return;
  if (workflowInfo_->shouldCheckOriginalDoc() && workflowInfo_->isOriginalDoc())
    CPDDoc(document_).setFlags(kDocNeedsFullSave);
}

// --- Resources -------------------------------------------------------------------------------------

// Called again when the Synchronizer was not there at first, or has lost the review since.
bool CAsyncAnnotStore::connect() {
  if (!resources_ || !workflowInfo_) return false;
  if (resources_->isResourceKnown(sourceResourceID_)) return true;
  disconnect();
  {
    const Temporarily busy(activity_, Activity::kBusy);
    const ResourceID root = resources_->getRootResourceID(kCollaborationRootURN);
    const ResourceID review = resources_->addResource(root, reviewURN_, CResource::kSuspend, 0);
    sourceResourceID_ = resources_->addResource(review, addresses_.source, CResource::kRequest,
                                                addresses_.isFolder() ? CResourceManager::IS_DIRECTORY : 0);
    if (sourceResourceID_ == kNoResource) return false;
    resources_->commands().noteOwnFeed(addresses_.destination);
    if (!addresses_.isOwnFeedListed())
      unlistedOwnFeedID_ = resources_->addResource(review, addresses_.destination, CResource::kRequest, 0);
    for (const ResourceID id : roots()) resources_->addReference(id);
    syncReviewState(false);
  }
  if (isGood(resources_->findInDependencyCache(sourceResourceID_, true)->getStatus()) ||
      !resources_->getDirectDependencies(sourceResourceID_).empty())
    knowledge_ = Knowledge::kList;
  resumeUploads();
  return true;
}

int32_t CAsyncAnnotStore::whyNotConnected() const { return resources_ ? kNoAnswer : kStatusNoIdentity; }

void CAsyncAnnotStore::disconnect() {
  for (const ResourceID id : roots()) resources_->removeReference(id);
  sourceResourceID_ = unlistedOwnFeedID_ = kNoResource;
  knowledge_ = Knowledge::kNothing;
  feedVersions_.clear();
  uploads_ = {};
}

std::vector<ResourceID> CAsyncAnnotStore::roots() const {
  std::vector<ResourceID> ids{sourceResourceID_, unlistedOwnFeedID_};
  std::erase_if(ids, [this](ResourceID id) { return !resources_->isResourceKnown(id); });
  return ids;
}

// What may hold comments: the source if it is one feed, else the files in it, and an own feed that lies elsewhere.
std::vector<ResourceID> CAsyncAnnotStore::feeds() const {
  std::vector<ResourceID> ids = roots();
  const CResource* const source = resources_->findInDependencyCache(sourceResourceID_, false);
  if (!source || !addresses_.isFolder()) return ids;
  std::erase(ids, sourceResourceID_);
  std::ranges::copy(source->getDirectDependencies(), std::back_inserter(ids));
  return ids;
}

// All resources below the roots, with the roots themselves.
std::vector<ResourceID> CAsyncAnnotStore::dependencies() const {
  std::vector<ResourceID> ids = roots();
  for (const ResourceID root : roots()) std::ranges::copy(resources_->getDependencies(root), std::back_inserter(ids));
  return ids;
}

bool CAsyncAnnotStore::concerns(ResourceID id) const {
  return std::ranges::any_of(roots(), [&](ResourceID root) { return resources_->hasDependency(root, id, false); });
}

bool CAsyncAnnotStore::isAtItsAddress(const std::string& key, const CEStr& reviewer) const {
  if (IsSameReviewer(reviewer, userName_)) return key == comments_.getOwnFeedKey();
  return key ==
         ResourceUrl::keyOf(ReviewAddresses(addresses_.source, "", AddressOfReviewer(reviewer).utf8()).destination);
}

ResourceID CAsyncAnnotStore::findOwnFeed() const {
  const CResource* feed = resources_->findInDependencyCache(addresses_.destination);
  return feed && concerns(feed->getID()) ? feed->getID() : kNoResource;
}

void CAsyncAnnotStore::syncState(bool isWished) {
  if (!connect()) {
    downloads_.fail(kNoResource, whyNotConnected());
  } else {
    const std::vector<ResourceID> ids = dependencies();
    knownDependencies_ = {ids.begin(), ids.end()};
    downloads_ = {};
    for (const ResourceID root : roots()) resources_->requestResource(root, true, isWished);
    const bool isAsked = resources_->commands().isAlive();
    for (const ResourceID id : ids) isAsked ? downloads_.await(id) : downloads_.fail(id, kNoAnswer);
  }
  syncState_ = kStateInProgress;
  setSyncState(downloads_.getState());
}

bool CAsyncAnnotStore::syncStateAndWait() {
  const auto end = std::chrono::steady_clock::now() + std::chrono::minutes(1);
  CAggregatePM progress(document_, 1);
  progress.setText(IDS_PROGRESS_FETCHING);
  void* data = nullptr;
  auto* const isCancelled = HavrView::cancelProcedure(&data);
  HavrView::cancelRequested(1);  // forgets an Escape that was meant for something else
  syncState();
  while (downloads_.isRunning() && std::chrono::steady_clock::now() < end && !isCancelled(data)) {
    std::this_thread::sleep_for(std::chrono::milliseconds(10));
    resources_->processUpdatesOnIdle();
    progress.requireDocument();  // a log-in may have been asked for meanwhile
  }
  return syncState_ == kStateDone;
}

void CAsyncAnnotStore::setIsRead() {
  if (!resources_) return;
  resources_->setIsRead(dependencies(), true);
  if (workflowInfo_) workflowInfo_->setLastReviewersCount(comments_.countReviewers());
}

// --- Reports ---------------------------------------------------------------------------------------

// A new resource may have its contents already. Then no report of them follows, so it is looked at now.
void CAsyncAnnotStore::didAddResource(ResourceID id) {
  if (!concerns(id)) return;
  reports_.push_back({kNoResource, kNotTried});
  handleReports();
}

void CAsyncAnnotStore::didUpdateResource(ResourceID id, int32_t status, CResource::State) {
  if (!concerns(id) && !uploads_.has(id)) return;
  reports_.push_back({id, status});
  handleReports();
}

void CAsyncAnnotStore::handleReports() {
  while (activity_ == Activity::kIdle && !reports_.empty()) {
    const Report report = reports_.front();
    reports_.pop_front();
    handle(report);
  }
}

void CAsyncAnnotStore::handle(const Report& report) {
  // A server that does not find the folder has told that no feeds are there. A folder of the file system that is
  // missing may only not be mounted, and tells nothing.
  if (report.id == sourceResourceID_ &&
      (isGood(report.status) || (report.status == kNotFound && ResourceUrl(addresses_.source).isHttp())))
    knowledge_ = std::max(knowledge_, Knowledge::kList);
  bool hasNews = false;
  {
    const Temporarily busy(activity_, Activity::kBusy);
    if (!attachments_.isAttachment(report.id) || feedVersions_.contains(report.id)) {
      hasNews = syncReviewState(!autoImport_);
      followDependencies();
    }
    attachments_.didTransfer(report.id);
  }
  if (hasNews) observers_.tell([this](CObserver& observer) { observer.didUpdateComments(document_); });
  const bool isCheckOver = updateConnectionStatus(report);
  followPublish(report);
  if (isCheckOver && syncState_ == kStateDone) announce();
}

// Reads the feeds that have changed; true when there were any. Only a folder that could be read tells that one is gone.
bool CAsyncAnnotStore::syncReviewState(bool marksRead) {
  const CResource* source = resources_->findInDependencyCache(sourceResourceID_, false);
  if (!source) return false;
  const bool tellsOfAll = isGood(source->getStatus());
  bool hasNews = false;
  std::set<std::string> keys;
  for (const ResourceID id : feeds()) {
    const CResource* feed = resources_->findInDependencyCache(id, false);
    if (!feed) continue;
    keys.insert(keyOf(*feed));
    if (!syncCommentsFromResource(*feed)) continue;
    hasNews = true;
    if (marksRead) resources_->setIsRead(id, true);
  }
  if (!tellsOfAll) return hasNews;
  const uint64_t version = comments_.getVersion();
  leaveUnpublished(comments_.keepOnlyFeeds(keys));
  return comments_.getVersion() != version || hasNews;
}

// A file that is empty, half written or no feed leaves the comments that it had before.
bool CAsyncAnnotStore::syncCommentsFromResource(const CResource& feed) {
  if (std::exchange(feedVersions_[feed.getID()], feed.getVersion()) == feed.getVersion()) return false;
  const CAgg& channel = feed.getContents();
  if ((feed.getType() != CResource::kRSS && feed.getType() != CResource::kAtom) || channel.getType() == CAgg::kVoid)
    return false;
  ReviewComments::Feed contents = FeedOfChannel(channel, feed.getItems(), feed.getURL().utf8());
  std::vector<std::pair<CAnnotRef, CAgg>> enclosures;
  for (const auto& [reference, comment] : contents.comments)
    if (comment.enclosure.has(URL_K)) enclosures.emplace_back(reference, comment.enclosure);
  const ResourceID id = feed.getID();
  contents.isAtItsAddress = isAtItsAddress(keyOf(feed), contents.reviewer);
  comments_.setFeed(keyOf(feed), std::move(contents));
  for (const auto& [reference, enclosure] : enclosures) attachments_.expect(id, reference, enclosure);
  return true;
}

// --- How the downloads stand -----------------------------------------------------------------------

void CAsyncAnnotStore::followDependencies() {
  const std::vector<ResourceID> ids = dependencies();
  std::set<ResourceID> gone = std::exchange(knownDependencies_, {ids.begin(), ids.end()});
  for (const ResourceID id : knownDependencies_) {
    if (gone.erase(id)) continue;
    const ResourceInfo info = resources_->commands().getResourceInfo(id);
    if (info.state != kRequest) continue;
    const int32_t status = resources_->findInDependencyCache(id, true)->getStatus();
    if (status == kNotTried) {
      downloads_.await(id);
    } else if (failsCheck({id, status})) {
      downloads_.fail(id, status);
    }
  }
  for (const ResourceID id : gone) downloads_.forget(id);
}

// Nothing is wrong with the server when it lacks a single file, such as an attachment that is still to be uploaded, or
// when one cannot be read.
bool CAsyncAnnotStore::failsCheck(const Report& report) const {
  if (isGood(report.status)) return false;
  if (report.id == sourceResourceID_) return true;
  return report.status != kNotFound && report.status != kNotTried && !isOfOneFile(report.status) &&
         resources_->getResourceType(report.id) != CResource::kDirectory;
}

std::vector<std::string> CAsyncAnnotStore::getFeedsNotRead() const {
  std::vector<std::string> names;
  if (!resources_) return names;
  for (const ResourceID id : feeds())
    if (const CResource* feed = resources_->findInDependencyCache(id, false);
        feed && id != sourceResourceID_ && isOfOneFile(feed->getStatus()))
      names.push_back(ExtractFileNameFromURL(feed->getURL().utf8()).utf8());
  return names;
}

// A feed that is missing may be there again in a moment. Only of the own one it is known when nobody has made it yet.
bool CAsyncAnnotStore::findsAllFeedsRead() {
  if (!knowsOwnFeed()) return false;
  return std::ranges::all_of(feeds(), [this](ResourceID id) {
    const CResource* feed = resources_->findInDependencyCache(id, false);
    return feed && (isGood(feed->getStatus()) || keyOf(*feed) == comments_.getOwnFeedKey() ||
                    !ReviewAddresses::isNameOfFeed(feed->getURL().utf8()));
  });
}

bool CAsyncAnnotStore::updateConnectionStatus(const Report& report) {
  if (knownDependencies_.contains(report.id)) {
    failsCheck(report) ? downloads_.fail(report.id, report.status) : downloads_.forget(report.id);
  }
  return setSyncState(downloads_.getState());
}

bool CAsyncAnnotStore::setSyncState(State state) {
  const State former = std::exchange(syncState_, state);
  const bool knewAllFeeds = knowsAllFeeds();
  if (knewAllFeeds) knowledge_ = Knowledge::kOwnFeed;
  if (resources_ && state == kStateDone && findsAllFeedsRead()) knowledge_ = Knowledge::kAllFeeds;
  const bool isNews = former != state || knewAllFeeds != knowsAllFeeds();
  if (isNews) differences_.reset();
  if (former != state)
    observers_.tell([&](CObserver& observer) { observer.didChangeSyncState(document_, former, state); });
  return isNews && state == kStateDone;
}
