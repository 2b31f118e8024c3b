// Browser-based reviews: their beginning, each exchange with the store, and their end.
#include <algorithm>

#include "host/api/viewer/Collaboration.h"
#include "host/api/viewer/StatusItems.h"
#include "plugin/collab/manager/BrowserCookies.h"
#include "plugin/collab/manager/CollabMgrState.h"
#include "plugin/collab/manager/MissingPlace.h"
#include "plugin/collab/records/DocumentID.h"
#include "plugin/collab/records/FollowedDocument.h"
#include "plugin/collab/records/ReviewEnvironment.h"
#include "plugin/core/files/CFileModeScope.h"
#include "plugin/core/miTime.h"
#include "plugin/core/url/URLParts.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotMgr.h"
#include "plugin/script/CAggToQSVal.h"
#include "plugin/script/HQSUtil.h"
#include "plugin/script/ScriptHandles.h"
#include "plugin/ui/comments/CAlert.h"
#include "plugin/ui/framework/CHVCursor.h"
#include "plugin/viewer/HFHVSelection.h"
#include "plugin/viewer/HVDocQueries.h"
#include "resources/strings/buttons.h"
#include "resources/strings/collab-manager.h"

namespace {

constexpr uint32_t kFileModeWhileSyncing = 0x1000;

// Null counts as not alive. Ask again after any call that runs scripts or loads comments, because
// the document can close meanwhile.
bool isAlive(HVDoc document) { return document && !HavrView::documentIsDead(document); }

// While an object of this class lives, the page is not drawn; at the end it is drawn once.
class PageViewOperation {
 public:
  explicit PageViewOperation(HVDoc document)
      : document_(document), pageView_(isAlive(document) ? HavrView::pageViewOf(document) : HVPageView()) {
    // Begin and end must balance. For a dead document or one without a view, pageView_ is null and
    // both are left out.
    if (pageView_) HavrView::beginPageViewOperation(pageView_);
  }
  ~PageViewOperation() {
    guarded([this] {
      // The document may have closed while this object lived, and its view must not be touched
      // then. The guard keeps errors inside the destructor.
      if (pageView_ && isAlive(document_)) HavrView::endPageViewOperation(pageView_);
    });
  }
  // A copy would end the same operation twice.
  PageViewOperation(const PageViewOperation&) = delete;
  PageViewOperation& operator=(const PageViewOperation&) = delete;

 private:
  HVDoc document_;
  HVPageView pageView_;
};

// Collab.createAnnotStore(type, doc, user, settings), as a cookie asks for it. False when that made none.
bool createStoreByScript(PDDoc document, const BrowserCookies& cookies, const CEStr& user) {
  // Stays false if there is no such cookie, if an error interrupts the call, or if the script
  // itself answers false. The caller then tries the start-up script.
  bool isMade = false;
  if (cookies.store)
    guarded([&] {
      QSObject scripted = QSHFT::documentObject(document);
      QSContext context = QSHFT::contextOfObject(scripted);
      const ScriptBracket bracket(context);
      const ScriptObject collab(scriptProperty(QSHFT::globalObject(context), "Collab"));
      const ScriptValue type(context), self(scripted), name(context), settings(context), result(context);
      CAggToQSVal(type, cookies.store->type);
      CAggToQSVal(name, user);
      CAggToQSVal(settings, cookies.store->settings);
      const ScriptArguments arguments(context, {type, self, name, settings});
      // Without a Collab object nothing is called. Success needs both a call that went through and
      // a result that is true.
      isMade = collab && QSObjectSafeCallWithPDDoc(collab, document, "createAnnotStore", arguments, result) &&
               QSHFT::valueToBoolean(result);
    });
  return isMade;
}

// Somebody else wrote the script: it runs among the document's own scripts, without rights.
void runStartUpScript(PDDoc document) {
  const CWorkflowInfo* review = CWorkflowMgr::get().findInfoForDoc(document);
  const std::string script = review ? review->getInitJS().utf8() : "";
  // Most of the work below is for the script engine, so a review without a start-up script leaves
  // it alone.
  if (script.empty()) return;
  QSObject scripted = QSHFT::documentObject(document);
  QSContext context = QSHFT::contextOfObject(scripted);
  const ScriptEvent event(context, "Internal", scripted);
  QSHFT::runScript(script.c_str(), document, event.get(), QSHFT::newValue(context, kEngineOwns));
}

void selectTarget(HVDoc document, const BrowserCookies& cookies) {
  // The target may be a comment that only the store holds, so this must run after the store has
  // loaded. The old selection is cleared only once the target is found.
  if (!cookies.target) return;
  const PDAnnot annot =
      CPDAnnotMgr::fromName(HavrView::modelDocumentOf(document), cookies.target->page, cookies.target->name);
  if (!annot) return;
  HavrView::clearSelection(document, true);
  HFHVSelectAnnot(document, annot);
}

// Answers whether comments came.
bool importFromOfflineCopy(HVDoc document, int32_t warningState) {
  // Having gone back online outweighs the wish to skip: with both bits set, the comments are still
  // imported.
  const bool wentBackOnline = warningState & kOfflineWentBackOnline;
  if (!wentBackOnline && warningState & kOfflineSkipImport) return false;
  return gCPDOfflineMgr->getAnnotsFromOfflineCopy(HavrView::modelDocumentOf(document), wentBackOnline);
}

// What the store has lost is sent again.
bool hasMoreThanFile(PDDoc document) {
  const FollowedDocument* const followed = CWorkflowMgr::get().findFollowed(document);
  return followed && followed->hasMoreThanFile();
}

// Ends the filter before comments are sent, so that the reviewer sees all that goes out.
void showAllComments(HVDoc document) {
  // Must come before sync suspends the drawing of the page, or the reviewer would not see the
  // comments before they go out.
  gCPDAnnotFilter->clearRules(HavrView::modelDocumentOf(document));
  if (const HVPageView pageView = isAlive(document) ? HavrView::pageViewOf(document) : HVPageView()) {
    HavrView::invalidate(pageView, nullptr);
    HavrView::drawNow(pageView);
  }
}

}  // namespace

// Tells whether a review must not begin for this document: it is a local file and no offline copy,
// or another live document with the same identifier has already begun one. A document without an
// identifier is never held back.
bool CHVCollabMgr::isCollabDupe(HVDoc document) const {
  const PDDoc model = HavrView::modelDocumentOf(document);
  const std::string id = CollabGetDocID(model), url = DocumentURL(model);
  if (id.empty()) return false;
  if (miSameUrlText(url.substr(0, 5), "file:", true) && !isOpenForOfflineCollab(document)) return true;
  return std::ranges::any_of(state_->documents, [&](const auto& entry) {
    const auto& [other, known] = entry;
    return known.isBegun && other != document && isAlive(other) &&
           CollabGetDocID(HavrView::modelDocumentOf(other)) == id;
  });
}

void CHVCollabMgr::beginOnIdle(HVDoc document, bool runInit) {
  // Filed under the document, so that willClose can drop it.
  state_->idleTasks.add(document, [=, this] { begin(document, runInit); });
}

// Finds or makes the store, loads it, takes in comments from an offline copy, and only then marks
// the review as begun and tells the observers. Scripts and loading can close the document or begin
// the review themselves, hence the repeated checks.
void CHVCollabMgr::begin(HVDoc document, bool runInit) {
  if (!isAlive(document) || HavrViewUserInterface::refusesCollaboration(document)) return;
  // Only one exchange runs at a time. While any store is at work, or a certified document still
  // defers collaboration, the attempt is put off until the next idle time.
  if (!state_->storesAtWork.empty() || (HVDocIsCertified(document) && HavrView::defersCollaboration(document)))
    return beginOnIdle(document, runInit);

  const PDDoc model = HavrView::modelDocumentOf(document);
  const BrowserCookies cookies = processCookies(model);
  if (isOpenForCollab(document) || isCollabDupe(document)) return;
  // The store that the cookie asks for comes first; the script of the review runs only if that
  // produced none.
  if (!createStoreByScript(model, cookies, getUserName(document))) runStartUpScript(model);
  if (!isAlive(document) || isOpenForCollab(document)) return;  // what those scripts may have done
  std::shared_ptr<CAnnotStore> store = CAnnotStore::newFromDoc(model, getUserName(document));
  SetPlaceIsMissing(document, !store);
  if (!store) return;

  // Counted before loading, since the store may add comments of its own.
  const bool hadLocal = gCPDAnnotFactory->getAddedAnnotCount(model) > 0;
  const int32_t warningState = gCPDOfflineMgr->getOfflineWarningState(model);
  // The old value was read above and still decides about the import below. Only these two bits are
  // cleared; kOfflineSkipImport, for one, stays.
  gCPDOfflineMgr->setOfflineWarningState(model, warningState & ~(kOfflineWentBackOnline | kOfflineUnsentChanges));
  bool isLoaded = false;
  // Without runInit the store is not loaded and isLoaded stays false, which tells sync to load it
  // before the first sending.
  if (runInit) {
    const CHVCursor busy;
    const PageViewOperation operation(document);
    // While this lives the store counts as at work: other documents wait to begin, and what
    // arrives is not announced as an import.
    const State::StoreAtWork atWork(*state_, document);
    isLoaded = store->init(false);
  }
  if (!isAlive(document)) return;
  HavrView::afterCollaborationChange(document);
  store.reset();

  selectTarget(document, cookies);
  const bool hasImported = importFromOfflineCopy(document, warningState);
  if (!isAlive(document)) return;
  // This makes an entry if there is none, so it must follow the check above; otherwise a document
  // that has closed would get a new one.
  State::Document& known = state_->documents[document];
  known.isBegun = true;
  known.isLoaded = isLoaded;
  // Dirty from the start if there is something the store may lack. Two comments added before the
  // review began are enough, even if the offline copy brought none.
  known.isDirty = hadLocal || hasImported || hasMoreThanFile(model);

  CWorkflowMgr::get().showToolbarsForWorkflow(document, CWorkflowMgr::get().findInfoForDoc(model));
  // The entry is complete by now, so observers who ask isOpenForCollab get true.
  observers_.tell([&](CHVCollabMgrObserver& observer) { observer.didBeginCollab(document); });
  HavrViewUserInterface::collaborationDidBegin(document);
  // The alert comes last: while it shows, others may ask the document to begin.
  if (hasImported) CAlert::Message(document, IDS_OFFLINE_DID_IMPORT, "Marqel:ImportFromOffline");
}

// Answers whether the exchange succeeded. Comments go out only if send is set and the document is
// dirty, so a call to send with nothing changed sends nothing.
bool CHVCollabMgr::sync(HVDoc document, bool send, bool receive, bool tellUpload) {
  if (!State::isOpen(document)) return false;
  const CHVCursor busy;
  // Begins without loading, because this exchange does the loading itself where it is needed.
  if (!isOpenForCollab(document)) begin(document, false);
  const PDDoc model = HavrView::modelDocumentOf(document);
  if (!model) return false;

  const CFileModeScope mode(PDModel::documentFile(model), kFileModeWhileSyncing);
  const State::StoreAtWork atWork(*state_, document);
  std::shared_ptr<CAnnotStore> store = CAnnotStore::newFromDoc(model, getUserName(document));
  HavrView::clearSelection(document, true);  // ends an edit, which makes it dirty. What comes in may be of that comment
  if (!store) return false;

  // Read after the selection was cleared, since ending an edit can make the document dirty and
  // that edit should go out too.
  const bool wasDirty = isDirty(document), sends = send && wasDirty;
  if (sends) showAllComments(document);
  bool hasOwnComments = true;
  // Wrapped in a function so that the page is drawn again as soon as the exchange ends, before any
  // alert or observer.
  const bool isDone = [&] {
    const PageViewOperation operation(document);
    // Own comments that the document never got would count as deleted.
    const State::Document& known = state_->read(document);
    if (sends && known.isBegun && !known.isLoaded) hasOwnComments = store->init(false);
    // If loading failed, the store is told to keep what it has, so that missing comments are not
    // taken for deletions.
    if (!hasOwnComments) store->keepOwnComments();
    return State::isOpen(document) && store->sync(sends, receive);
  }();
  store.reset();
  // The document closed during the exchange; nothing may be stored for it any more.
  if (!State::isOpen(document)) return isDone;

  if (sends && isDone) {
    if (CWorkflowInfo* review = CWorkflowMgr::get().findInfoForDoc(model)) review->setRespondedDate(miTimeGetTime());
    // If loading failed and nothing was received, isLoaded stays as it was, and the next sending
    // tries to load again. With receive set, it becomes true.
    state_->documents[document].isLoaded |= hasOwnComments || receive;
    setDirty(document, false);
    if (tellUpload && !isSharedReview(document)) CAlert::Message(document, IDS_FORCED_UPLOAD, "Marqel:ForcedUpload");
  } else if (!sends && receive) {
    setDirty(document, wasDirty || hasMoreThanFile(model));  // what came in is no change of the reviewer's
  }
  HavrView::afterCollaborationChange(document);
  // Observers are told after a failed exchange too, so this call is no sign of success.
  observers_.tell([&](CHVCollabMgrObserver& observer) { observer.didSyncCollab(document); });
  return isDone;
}

// A document with a comment store is not saved: its comments live in the store, or nowhere.
bool CHVCollabMgr::sendBeforeClosing(HVDoc document) {
  bool isSent = !isDirty(document);
  if (!isSent) guarded([&] { isSent = sync(document, true, false, true); });
  if (isSent || !State::isOpen(document)) return true;
  constexpr int32_t kYes = 2;
  CAlert question;
  question.setMessage(IDS_CLOSE_WITHOUT_SENDING);
  question.setIcon(kAlertCaution);
  question.setButton(1, IDS_NO);
  question.setButton(kYes, IDS_YES);
  // Anything but Yes keeps the document open and its comments dirty.
  if (question.execute(document) != kYes) return false;
  // The person has given these comments up. Once they are no longer dirty, the sync in end does
  // not try to send them again.
  setDirty(document, false);
  return true;
}

void CHVCollabMgr::sendLastComments(HVDoc document) {
  // Holds during the whole exchange, so that code called from it can ask isSendingLastComments.
  const Temporarily sending(state_->isSendingLastComments, true);
  guarded([&] {
    if (isDirty(document)) sync(document, true, false, true);
  });
  // Cleared even if sending failed: this was the last attempt, and closing should neither repeat
  // it nor ask.
  if (State::isOpen(document)) setDirty(document, false);
}

bool CHVCollabMgr::isSendingLastComments() const { return state_->isSendingLastComments; }

void CHVCollabMgr::end(HVDoc document, bool sendFirst) {
  if (!isOpenForCollab(document)) return;
  // Holds its own reference, so the store survives whatever the forced exchange sets off. Comments
  // are pushed out only in the browser and only if some still wait to be published.
  if (const std::shared_ptr<CAsyncAnnotStore> store = state_->read(document).sharedStore) {
    if (sendFirst && HavrView::isInBrowser(document) && store->countPendingToPublishComments() > 0)
      store->doForceSyncIfRequired();
  } else if (sendFirst) {
    // An error here leaves the review marked as begun; willClose then calls again with sendFirst
    // false.
    sync(document, true, false, true);
  }
  HavrView::afterCollaborationChange(document);
  // A shared store stays in the entry, so such a document still counts as open for collaboration
  // until willClose removes it.
  state_->change(document, [](State::Document& known) { known.isBegun = known.isDirty = false; });
  observers_.tell([&](CHVCollabMgrObserver& observer) { observer.didEndCollab(document); });
}
