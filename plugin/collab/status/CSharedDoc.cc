/*
 * Runs the shared review of one document: it starts checks and publishes in the annotation store,
 * hears of their progress as its observer, and turns the results into bezels and a status button.
 * A check goes from sync to the store and comes back through didChangeSyncState, which calls
 * doUpdate to offer or import what is waiting. A publish goes through publish and comes back
 * through didPublish. The fields pendingSync_, isPublishing_ and offered_ link a request to its
 * later result, so their order of change matters. Host procedures run through Call, which keeps
 * the record alive until they return.
 */
#include "plugin/collab/status/CSharedDoc.h"

#include "host/api/HavrViewUserInterface.h"
#include "host/api/Notifications.h"
#include "host/api/viewer/Collaboration.h"
#include "host/api/viewer/StatusItems.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/shared/ReviewerIdentity.h"
#include "plugin/collab/status/SharedReviewCommands.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/script/CQSProxy.h"
#include "plugin/tracker/panel/TrackerPanel.h"
#include "plugin/ui/comments/StateMenus.h"
#include "plugin/ui/framework/views/PickerViews.h"
#include "plugin/viewer/HFHVMenu.h"
#include "plugin/viewer/IconBundles.h"
#include "resources/strings/buttons.h"
#include "resources/strings/collab-script.h"
#include "resources/strings/shared-review.h"

using enum TransferState;
using Mode = CStatusBezel::Mode;

namespace {

// With 3600 ticks to the minute there are 60 to the second. The longest interval is 7 * 24 * 60 =
// 10080 minutes, or 36288000 ticks, which still fits an int32_t.
constexpr int32_t kTicksAMinute = 3600, kUsualCheckMinutes = 15, kMostCheckMinutes = 7 * 24 * 60;
constexpr const char *kSection = "Tracker", *kCheckMinutes = "SharedReviewCommentCheck";
// One turn of the animation takes 18 * 3 = 54 ticks, a little under a second.
constexpr int32_t kFrames = 18, kFramePeriod = 3;
constexpr int32_t kPriority = 0x30014;
constexpr const char* kErrorIcon = "A_SharedRevStatError_Lg_N.png";

// Four names a, b, c, d become "a, b, c …"; exactly three are listed without the ellipsis, and an
// empty list gives an empty text.
std::string listed(const std::vector<std::string>& names) {
  constexpr std::size_t kMostNames = 3;
  std::string text;
  for (std::size_t i = 0; i < std::min(names.size(), kMostNames); i++) text += (i == 0 ? "" : ", ") + names[i];
  return names.size() > kMostNames ? text + " …" : text;
}

bool isRunning(TransferState state) { return state == kStateInProgress || state == kStateInProgressWithErrors; }

}  // namespace

// The document must have a store already, since it is used here without a check. No shared_ptr
// owns the record yet, so shared_from_this cannot work; whatever shows the record's state is
// therefore deferred to didAppear.
CSharedDoc::CSharedDoc(HVDoc document) : document_(document) {
  observed_ = gCHVCollabMgr->holdSharedReviewAnnotStore(document);
  store()->addObserver(this);
  isOffline_ = review() && review()->isWorkingOffline();
  planChecks();
  Notifications::preferenceDidChange.listen(gExtensionID, &preferenceDidChange, this);
  HavrViewUserInterface::callDeferred(&Call<&CSharedDoc::didAppear>, this);
}

// Uses the weak pointer, not store(), because the manager may no longer know the store of an ended
// review. The procedures must be unregistered here as well: they hold a bare pointer, and Call
// could not lock a record that is being destroyed.
CSharedDoc::~CSharedDoc() {
  if (const auto observed = std::static_pointer_cast<CAsyncAnnotStore>(observed_.lock()))
    observed->removeObserver(this);
  guarded([this] {
    Notifications::preferenceDidChange.stopListening(gExtensionID, &preferenceDidChange, this);
    for (auto* procedure :
         {&Call<&CSharedDoc::syncResourceOnIdle>, &Call<&CSharedDoc::didAppear>, &Call<&CSharedDoc::doCheckIfOffline>,
          &Call<&CSharedDoc::buttonUpdate>, &Call<&CSharedDoc::offerAgain>})
      HavrView::unregisterIdle(procedure, this);
    for (CHVBaseView& view : statusViews_) view.DestroyView();
  });
}

CAsyncAnnotStore* CSharedDoc::store() const {
  return gCHVCollabMgr ? gCHVCollabMgr->getSharedReviewAnnotStore(document_) : nullptr;
}

CWorkflowInfo* CSharedDoc::review() const { return store() ? store()->getWorkflowInfo() : nullptr; }

// Shows what the store does already: it has begun before anybody listened.
void CSharedDoc::didAppear() {
  if (!review()) return;
  CWorkflowMgr::get().showToolbarsForWorkflow(document_, review());
  HavrView::afterCollaborationChange(document_);
  // Plays a finished first sync through the usual path. As pendingSync_ is kNone, a failure raises
  // the offline question but no error bezel.
  if (!hasSynced_ && !isRunning(store()->getSyncState()))
    didChangeSyncState({}, kStateInProgress, store()->getSyncState());
  updateButton();
}

void CSharedDoc::getProps(HSCabinet properties) const {
  if (!review()) return;
  const HSAtom name = Core::atomFromText("ReviewingSharedStatus");
  // The description depends on the offline state, so setIsConnected has to refresh the status
  // items whenever it changes.
  const StrIDS description = isOffline_ ? IDS_SHARED_REVIEW_OFFLINE_DMB_TIP : IDS_SHARED_REVIEW_STATUS_INTRO_TIP;
  HSExtra::putAtom(properties, "MDCE:Name", name);
  HSExtra::putAtom(properties, "MDCE:ToolBar", name);
  HSExtra::putAtom(properties, "MDCE:TaskPanel", kNoAtom);
  HSExtra::putPointer(properties, "MDCE:Icon", "HVIcon", miGetIconBundle6FromName("A_OnlineSharedReview_Lg_N.png"),
                      nullptr);
  HSExtra::putText(properties, "MDCE:Description", CHSText(miGetZString(description)).release());
  HSExtra::putInteger(properties, "MDCE:Priority", kPriority);
  HSExtra::putBoolean(properties, "MDCE:Active", true);
}

// --- Working offline -------------------------------------------------------------------------------

void CSharedDoc::setIsConnected(bool connected) {
  // Does nothing when the state stays the same. Sync and publish rely on this: they call it with
  // true each time, and otherwise each call would hide the bezel and forget the offer.
  if (std::exchange(isOffline_, !connected) == !connected) return;
  if (review()) review()->setIsWorkingOffline(!connected);
  bezel_.hide();
  // Forgotten so that doUpdate sees the waiting comments as new and offers them again once the
  // person is back online.
  offered_ = {};
  HavrView::refreshStatusItems(document_, true);
  doUpdate();
}

void CSharedDoc::doCheckIfOffline() {
  constexpr int32_t kWorkOffline = 1, kTryAgain = -1, kAskLater = 2, kTicksToNextQuestion = 60;
  // Asked again on every call, because this runs deferred or delayed: meanwhile the person may
  // have gone offline, the review may have ended or a sync may have succeeded.
  if (isOffline_ || !review() || review()->isWorkingOffline() || store()->getSyncState() == kStateDone) return;
  // Zero matches none of the three answers, so nothing follows when the dialog gives no number.
  int32_t answer = 0;
  guarded([&] {
    const CQS::Val object = CQS::docObject(store()->getPDDoc());
    const CQS::Val source(CHSText(review()->getCommentSourceURL().utf8()), object.context());
    const CQS::Val status(store()->getSyncStatusCode(), object.context());
    answer = object["CBSharedReviewIfOfflineDialog"](source, status).integer();
  });
  if (answer == kAskLater)
    HavrViewUserInterface::callDelayed(&Call<&CSharedDoc::doCheckIfOffline>, this, kTicksToNextQuestion);
  if (answer == kWorkOffline) setIsConnected(false);
  if (answer != kTryAgain || !CResourceManager::sm_instance) return;
  CResourceManager::sm_instance->forgetLogins();
  sync(SyncType::kByUser);
}

void CSharedDoc::returnToSender() {
  HavrView::clearSelection(document_, true);
  if (review())
    review()->returnToInitiator(miGetZString(IDS_RETURN_TO_INITIATOR_SUBJECT),
                                miGetZString(IDS_RETURN_TO_INITIATOR_MESSAGE), HavrView::modelDocumentOf(document_));
}

// --- Checking --------------------------------------------------------------------------------------

// Plans the regular checks. The first tick comes at once, and is no check.
void CSharedDoc::planChecks() {
  const int32_t minutes = HavrView::integerPreference(kSection, kCheckMinutes, kUsualCheckMinutes);
  // Registering again brings another immediate tick, which must again not count as a check.
  hasTicked_ = false;
  HavrView::unregisterIdle(&Call<&CSharedDoc::syncResourceOnIdle>, this);
  // A preference of 0 or less becomes one minute, and anything above a week becomes a week.
  HavrView::registerIdle(&Call<&CSharedDoc::syncResourceOnIdle>, this,
                         std::clamp(minutes, 1, kMostCheckMinutes) * kTicksAMinute);
}

void CSharedDoc::preferenceDidChange(const char* section, const char* key, void* record) {
  if (std::string_view(section) == kSection && std::string_view(key) == kCheckMinutes)
    static_cast<CSharedDoc*>(record)->planChecks();
}

void CSharedDoc::syncResourceOnIdle() {
  // Checks are skipped offline because sync would end working offline by itself.
  if (std::exchange(hasTicked_, true) && !isOffline_) sync(SyncType::kPeriodic);
}

// One check runs at a time. If the person asks while a periodic one is pending, the store is not
// called again, but pendingSync_ becomes kByUser and the running check reports as if it had been
// asked for. A periodic tick never lowers a pending user check. The type is stored before the
// store is called, so that a result reported from within that call already finds it.
void CSharedDoc::sync(SyncType type) {
  if (!store()) return;
  setIsConnected(true);
  const bool isPending = pendingSync_ != SyncType::kNone, isWished = type == SyncType::kByUser;
  if (isWished && CResourceManager::sm_instance) CResourceManager::sm_instance->forgetCancelledLogins();
  if (!isPending || isWished) pendingSync_ = type;
  if (!isPending) store()->syncState(isWished);
  updateButton();
}

// What has arrived matters more than what has not: the button still shows the failure.
void CSharedDoc::didChangeSyncState(PDDoc, State, State newState) {
  updateButton();
  // Intermediate states only redraw the button; everything below belongs to a finished sync.
  if (isRunning(newState)) return;
  // Taking the type also ends the pending check, which lets the next one start. It is kNone for a
  // sync that this record did not ask for.
  const SyncType type = std::exchange(pendingSync_, SyncType::kNone);
  // Only the first result can bring up the question about working offline; later failures get at
  // most the error bezel.
  if (!std::exchange(hasSynced_, true) && newState == kStateFailed)
    HavrViewUserInterface::callDeferred(&Call<&CSharedDoc::doCheckIfOffline>, this);
  // After a check from here the same waiting comments are offered once more, even if their bezel
  // was closed before.
  if (type != SyncType::kNone) offered_ = {};
  doUpdate();
  if (offered_.total() > 0) return;
  if (newState == kStateFailed) {
    if (type != SyncType::kNone) setErrorStatus(store()->getSyncStatusCode(), false);
  } else if (tellsOfFeedsNotRead(type == SyncType::kByUser)) {
    setErrorStatus(CAsyncAnnotStore::kStatusFeedsNotRead, false);
  } else if (type == SyncType::kByUser) {
    // Empty changes make this a plain notice that fades, not an offer.
    showBezel(Announcement::kWaiting, {});
  } else if (bezel_.shows(Mode::kError) && store()->getPublishState() != kStateFailed) {
    bezel_.hide();
  }
}

// The person who asks hears of them each time, others once.
bool CSharedDoc::tellsOfFeedsNotRead(bool isAsked) {
  std::vector<std::string> names = store()->getFeedsNotRead();
  // Compared with the last list, even if that was empty. If file A fails twice in a row, a
  // periodic check tells of it once; if A is read in between and then fails again, it is told
  // again.
  const bool areOthers = names != feedsNotRead_;
  feedsNotRead_ = std::move(names);
  return !feedsNotRead_.empty() && (isAsked || areOthers);
}

// The offer in the message bar is not updated while a check runs: its numbers would change under the person's eyes.
void CSharedDoc::doUpdate() {
  // With automatic import the update goes on even offline or during a check, since there is no
  // offer that could change under the person.
  if (!store() || (!store()->getAutoImport() && (isOffline_ || isRunning(store()->getSyncState())))) return;
  if (store()->getAutoImport() && store()->getWaitingChanges().total() > 0)
    gCHVCollabMgr->syncSharedReview(document_, true, false);
  // Read again after the import, so that anything it has left behind is offered by hand.
  const Changes waiting = store()->getWaitingChanges();
  if (waiting.total() == 0) {
    offered_ = {};
    if (bezel_.shows(Mode::kOffer)) bezel_.hide();
  } else if (std::exchange(offered_, waiting) != waiting) {
    showBezel(Announcement::kWaiting, waiting);
  }
}

// The news of a publish has covered the offer.
void CSharedDoc::didFade() { HavrViewUserInterface::callDeferred(&Call<&CSharedDoc::offerAgain>, this); }

// Emptying offered_ makes doUpdate see a difference and show the offer afresh. If doUpdate stops
// early because a check is running, offered_ stays empty and the end of that check makes the
// offer.
void CSharedDoc::offerAgain() {
  if (std::exchange(offered_, {}).total() > 0) doUpdate();
}

bool CSharedDoc::didClick() {
  if (!store() || !bezel_.shows(Mode::kOffer)) return false;
  // Copied before the import, because afterwards these comments no longer count as waiting and the
  // notice needs their numbers.
  const Changes waiting = store()->getWaitingChanges();
  // False tells the bezel that the click was not used, and it then closes itself.
  if (!gCHVCollabMgr->syncSharedReview(document_, true, false)) return false;
  offered_ = {};
  showBezel(Announcement::kAdded, waiting);
  return true;
}

// --- Publishing ------------------------------------------------------------------------------------

bool CSharedDoc::canPublish() const { return store() && store()->hasSomethingToPublish(); }

// When the store does not take it, didPublish hears why: at once, or after the store has waited for the server.
void CSharedDoc::publish() {
  if (isPublishing_ || !store()) return;
  setIsConnected(true);
  HavrView::clearSelection(document_, true);  // which ends typing
  if (CResourceManager::sm_instance) CResourceManager::sm_instance->forgetCancelledLogins();
  takeOwnershipOfComments();
  // Checked again, because the review may have ended while the person was being asked about
  // ownership.
  if (!store()) return;
  const bool isTaken = gCHVCollabMgr->syncSharedReview(document_, false, true);
  // Taken from the store's state, not from isTaken: a publish that is waiting for the server still
  // counts as running and blocks a second one until didPublish.
  isPublishing_ = isRunning(store()->getPublishState());
  if (isTaken && isPublishing_) showBezel(Announcement::kQueued, store()->getPublishedChanges());
  updateButton();
}

void CSharedDoc::takeOwnershipOfComments() {
  const std::vector<CPDAnnot*> comments = store()->commentsToAdopt();
  // Refusing is passed on to the store, unless the store went away during the question.
  if (!comments.empty() &&
      !HVDocSharedReviewTakeOwnership(document_, comments, IDS_SHARED_REVIEW_TAKE_OWNERSHIP, IDS_NO) && store())
    store()->declineToAdopt();
}

void CSharedDoc::didPublish(PDDoc, State state) {
  const bool wasAsked = std::exchange(isPublishing_, false);
  updateButton();
  if (state == kStateFailed) return setErrorStatus(store()->getPublishStatusCode(), true);
  if (!wasAsked && bezel_.shows(Mode::kOffer)) return;  // an upload that has waited must not take the offer away
  // An upload that nobody has just asked for is announced only if it carried something; otherwise
  // it merely clears an old error.
  if (wasAsked || store()->getPublishedChanges().total() > 0) {
    showBezel(Announcement::kPublished, store()->getPublishedChanges());
  } else if (bezel_.shows(Mode::kError)) {
    bezel_.hide();
  }
}

// --- The bezel -------------------------------------------------------------------------------------

void CSharedDoc::showBezel(Announcement what, const Changes& changes) {
  if (isOffline_) return;
  const bool isOffer = what == Announcement::kWaiting && changes.total() > 0;
  const bool isOfPublish = what == Announcement::kQueued || what == Announcement::kPublished;
  // Only offers get the wording for the person's own news, alone or mixed with that of others.
  if (isOffer && store()->hasOwnNews())
    what = store()->hasNewsOfOthers() ? Announcement::kMixedWaiting : Announcement::kOwnWaiting;
  if (what == Announcement::kPublished && review() && review()->getCommentServer().isEmpty())
    what = Announcement::kPublishedInFolder;
  bezel_.showAlert(
      document_, isOffer ? Mode::kOffer : Mode::kPlain, MessageOfChanges(what, changes),
      miGetIconBundle6FromName(isOfPublish ? "A_PublishComments_Lg_N.png" : "A_CheckForNewComments_Lg_N.png"));
}

void CSharedDoc::setErrorStatus(int32_t status, bool whilePublishing) {
  if (isOffline_) return;
  // The review may be gone by now; the message then gets an empty server and counts as never
  // connected.
  const CWorkflowInfo* record = review();
  CHSText text = MessageOfFailure(status, whilePublishing, record ? record->getCommentServer() : CEStr(),
                                  record && record->hasConnectedOnce());
  // Fills the placeholder with at most three file names, as listed shortens them.
  text.replace("{cFiles}", CHSText(listed(store()->getFeedsNotRead())));
  // Working offline would not help with single files.
  const bool isOfFiles = status == CAsyncAnnotStore::kStatusFeedsNotRead && !whilePublishing;
  bezel_.showAlert(document_, isOfFiles ? Mode::kPlain : Mode::kError, text, miGetIconBundle6FromName(kErrorIcon));
}

// --- The button that shows how the server is -------------------------------------------------------

HVView CSharedDoc::createStatusView(HVView parent) {
  const CHVPropertyButtonView button(HVPropertyButtonView::create(parent, 0));
  // The view and the menu keep a bare pointer to this record, which is why the destructor destroys
  // the views.
  button.SetComputeIconProc([](void* record) { return static_cast<CSharedDoc*>(record)->getStatusIcon(); }, this);
  button.SetHelpText(miGetZString(IDS_SHARED_REVIEW_TOOLBUTTON_DOWNLOAD_STATUS_TIP).c_str());
  const HVMenuReference menu(HavrView::newMenu("FeedMenu", "Marqel:FeedMenu", gExtensionID));
  HavrView::setMenuWillShow(
      menu.get(), [](HVMenu shown, void* record) { static_cast<CSharedDoc*>(record)->willPopup(shown); }, this);
  button.SetMenu(menu.get());
  // The host may have destroyed earlier views; their entries are dropped here so that the list
  // does not grow with each new toolbar.
  statusViews_.remove_if([](const CHVBaseView& view) { return !view.view(); });
  statusViews_.emplace_back(button.view());
  return button.view();
}

void CSharedDoc::updateButton() {
  // Starts the animation, or after a result gives one last redraw: buttonUpdate repaints first and
  // unregisters itself once neither a check nor a publish is pending.
  HavrView::registerIdle(&Call<&CSharedDoc::buttonUpdate>, this, kFramePeriod);
  HavrView::updateToolbar(HavrView::toolbarNamed("ReviewingSharedStatus"));
}

void CSharedDoc::buttonUpdate() {
  frame_ = (frame_ + 1) % kFrames;
  for (const CHVBaseView& view : statusViews_) view.InvalidateRect(nullptr);
  if (pendingSync_ == SyncType::kNone && !isPublishing_)
    HavrView::unregisterIdle(&Call<&CSharedDoc::buttonUpdate>, this);
}

HVIconBundle CSharedDoc::getStatusIcon() const {
  if (pendingSync_ != SyncType::kNone || isPublishing_) {
    // Frames count from 0 and icons from 01: frame 8 gives "09", frame 9 gives "10" and frame 17
    // gives "18".
    const std::string number = (frame_ < 9 ? "0" : "") + std::to_string(frame_ + 1);
    return miGetIconBundle6FromName("A_SharedReviewConnect" + number + "_Lg_N.png");
  }
  // The error icon also stands for working offline and for an ended review, not just for failures.
  const bool isWell =
      !isOffline_ && store() && store()->getSyncState() != kStateFailed && store()->getPublishState() != kStateFailed;
  return miGetIconBundle6FromName(isWell ? "A_SharedRevStatOK_Lg_N.png" : kErrorIcon);
}

void CSharedDoc::willPopup(HVMenu menu) {
  const auto add = [&](const char* name, StrIDS title, HavrView::ExecuteProcedure* execute) {
    HFHVMenuAddMenuItemEx(menu, HavrView::kMenuEnd, {.name = name, .title = title, .execute = execute, .data = this});
  };
  // Filled anew at each opening, because the last title depends on whether the person is offline.
  HVClearMenu(menu);
  add("Marqel:Tracker", IDS_SHARED_REVIEW_TRACKER_MENUITEM, &Call<&CSharedDoc::showTracker>);
  add("Marqel:SaveArchive", IDS_SHARED_REVIEW_SAVE_ARCHIVE_COPY_MENUITEM, &Call<&CSharedDoc::saveAnArchiveCopy>);
  add("Marqel:ChangeConnected",
      isOffline_ ? IDS_SHARED_REVIEW_WORK_CONNECTED_MENUITEM : IDS_SHARED_REVIEW_WORK_DISCONNECTED_MENUITEM,
      &Call<&CSharedDoc::didChangeConnectedState>);
}

void CSharedDoc::showTracker() {
  if (review()) ReviewPanelSelect(CWorkflowInfo::kSharedReview, review()->getDocID().c_str());
}

void CSharedDoc::saveAnArchiveCopy() {
  // The pointer starts out null, and until something sets it the menu item does nothing.
  if (gSaveAnArchiveCopy) gSaveAnArchiveCopy(document_);
}
