/*
 * Keeps one container object that owns the five sources, registers them with the tracker and
 * watches the managers whose changes alter their content. The observer callbacks do not publish
 * themselves: they call schedule, which sets a flag and asks for one deferred call, and that call
 * ends in publishIfDue, where all five sources publish. SelectReviewInTracker takes the same path
 * without waiting. The managers have to exist before ReviewPanelInit, as its constructor signs up
 * with them.
 */
#include "plugin/tracker/sources/CReviewTrackerContainer.h"

#include "host/api/HavrViewUserInterface.h"
#include "plugin/collab/offline/CPDOfflineMgr.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/model/CHVReviewRules.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/sync/CResourceManager.h"
#include "plugin/tracker/sources/COfflineSource.h"
#include "plugin/tracker/sources/CReviewServerSource.h"
#include "plugin/tracker/sources/CReviewSource.h"
#include "plugin/tracker/sources/ReviewFeeds.h"
#include "plugin/viewer/IconBundles.h"
#include "resources/strings/tracker.h"

namespace {

constexpr const char* kContainer = MARQEL_REVIEW_CONTAINER_URN;

// A check of all reviews brings news of each of their feeds. In 1/60 s.
constexpr int32_t kGatheringTime = 15;

class CReviewTrackerContainer final : CWorkflowMgr::CWorkflowMgrObserver,
                                      CPDOfflineMgrObserver,
                                      CHVCollabMgrObserver,
                                      CResourceManager::Observer {
 public:
  CReviewTrackerContainer() {
    const RSTrackerContainerParam param{.containerID = kContainer,
                                        .title = title_.get(),
                                        .icon = miGetIconBundle6FromName("A_ReviewTracker_Lg_N.png"),
                                        .order = 1};
    if (gSOAPHFT) SOAP::registerTrackerContainer(&param);
    CWorkflowMgr::get().addObserver(this);
    gCHVReviewRules->addObserver(this);
    if (gCPDOfflineMgr) gCPDOfflineMgr->addObserver(this);
    CResourceManager::sm_instance->observers().add(this);
    // Comes last, after the container they name has been registered and the observers are in
    // place.
    for (CTrackerSource* source : sources()) source->registerSource();
  }

  ~CReviewTrackerContainer() override {
    // The deferred call holds a bare pointer to this object and would otherwise run after it is
    // gone.
    guarded([this] { HavrViewUserInterface::cancelDeferredCall(&UpdateSourceDoIt, this); });
    // The managers that are tested here may have ended already. gCHVReviewRules is used without a
    // test, so it has to outlive the container.
    if (CResourceManager::sm_instance) CResourceManager::sm_instance->observers().remove(this);
    if (gCPDOfflineMgr) gCPDOfflineMgr->removeObserver(this);
    gCHVReviewRules->removeObserver(this);
    if (CWorkflowMgr::sm_self) CWorkflowMgr::sm_self->removeObserver(this);
  }

  void publishIfDue() {
    // The flag is cleared before anything is published, so a change reported while the sources are
    // at work schedules another round instead of being lost.
    if (!std::exchange(isUpdatePending_, false)) return;
    HavrViewUserInterface::cancelDeferredCall(&UpdateSourceDoIt, this);
    // Whether a tracker is active is asked anew before each source, since that may change while
    // one of them publishes.
    for (CTrackerSource* source : sources())
      if (TrackerPanelActive()) guarded([&] { source->updateSourceContent(); });
  }

 private:
  // The order in which the sources are registered and published.
  std::array<CTrackerSource*, 5> sources() { return {&updated_, &sent_, &joined_, &offline_, &servers_}; }

  void didChange() override { schedule(); }
  void didAddOfflineDocument(const std::string&) override { schedule(); }
  void didChangeOfflineDocument(const std::string&) override { schedule(); }
  void didRemoveOfflineDocument(const std::string&) override { schedule(); }
  void didBeginCollab(HVDoc document) override { didSyncCollab(document); }
  void didEndCollab(HVDoc document) override { didSyncCollab(document); }

  void didSyncCollab(HVDoc document) override {
    // A document that belongs to no known review leaves the feeds as they are.
    if (TrackerPanelActive() && CWorkflowMgr::get().findInfoForDoc(HavrView::modelDocumentOf(document))) schedule();
  }

  void didChangeNews(ResourceID id) override {
    CResourceManager& resources = *CResourceManager::sm_instance;
    // The root is unknown until a first review has registered a resource, and until then no news
    // can concern these feeds.
    const CResource* const reviews = resources.findInDependencyCache(kCollaborationRootURN);
    if (reviews && resources.hasDependency(reviews->getID(), id, false)) schedule(kGatheringTime);
  }

  // Publishes the feeds after that delay, if the tracker is open. A window that opens later asks for all of them
  // anyway.
  void schedule(int32_t delay = 0) {
    // The first request sets the time: if five feeds arrive within 15/60 s, they share one
    // publication, and a schedule(0) in between does not bring it forward. The panel is tested
    // first, as a flag set without a call to clear it would block all later requests.
    if (TrackerPanelActive() && !std::exchange(isUpdatePending_, true))
      HavrViewUserInterface::callDelayed(&UpdateSourceDoIt, this, delay);
  }

  static void UpdateSourceDoIt(void* container) { static_cast<CReviewTrackerContainer*>(container)->publishIfDue(); }

  const CHSText title_ = miGetZString(IDS_REVIEW_TRACKER_NAME);
  bool isUpdatePending_ = false;

  // The tracker gets the addresses of these sources as client data, so they must not move or go
  // before the container does. Names keeps only pointers, which is why its texts are literals and
  // constants.
  CUpdatedReviewSource updated_{{kContainer, ReviewFeeds::kUpdated, IDS_REVIEW_PANEL_UPDATED_REVIEWS,
                                 IDS_REVIEW_PANEL_UPDATED_REVIEWS_DESC, "local://A_RevTrackerSentRev_Sm_N.png"}};
  CReviewSource sent_{{kContainer, ReviewFeeds::kSent, IDS_REVIEW_PANEL_MY_REVIEWS, IDS_REVIEW_PANEL_MY_REVIEWS_DESC,
                       "local://A_RevTrackerSentRev_Sm_N.png"},
                      CWorkflowInfo::kInitiated};
  CReviewSource joined_{{kContainer, ReviewFeeds::kJoined, IDS_REVIEW_PANEL_PARTICIPANT_REVIEWS,
                         IDS_REVIEW_PANEL_PARTICIPANT_REVIEWS_DESC, "local://A_RevTrackerJoinedRev_Sm_N.png"},
                        CWorkflowInfo::kReceived};
  COfflineSource offline_{{kContainer, ReviewFeeds::kOffline, IDS_REVIEW_PANEL_OFFLINE_DOCS,
                           IDS_REVIEW_PANEL_OFFLINE_DOCS_DESC, "local://C_OfflineReview_Md_N.png"}};
  CReviewServerSource servers_{{kContainer, ReviewFeeds::kServers, IDS_REVIEW_SERVER_TITLE, IDS_REVIEW_SERVER_DESC,
                                "local://A_RevTrackerServer_Sm_N.png"}};
};

CReviewTrackerContainer* gContainer = nullptr;

}  // namespace

void ReviewPanelInit() {
  if (!gContainer) gContainer = new CReviewTrackerContainer;
}

// gContainer is null before the destructor starts, so SelectReviewInTracker does nothing from then
// on, and a second call deletes a null pointer, which has no effect.
void ReviewPanelDestroy() { delete std::exchange(gContainer, nullptr); }

void SelectReviewInTracker(const char* docID) {
  const CWorkflowInfo* const info = CWorkflowMgr::get().findInfoForDocID(docID);
  if (!info || !gContainer) return;
  // The choice is by direction alone: a review with unread comments is selected among the sent or
  // joined ones, not in the feed of updates.
  const char* const feed = ReviewFeeds::feedOf(*info);
  TrackerPanelShow(kContainer, true);
  // Follows the showing, since sources are skipped while no tracker is active, and precedes the
  // selection, so that a review with a pending change has its item published first.
  gContainer->publishIfDue();
  TrackerPanelSelect(kContainer, feed, docID);
}
