/*
 * Keeps, for each document in a review, what is known of that review, and answers who the reviewer
 * is and what that person may do. Host notifications drive it: an opening leads to a begin when
 * idle or to the handling of returned copies, and a closing ends the review and removes the
 * document's entry. Lookups go through State::read, which makes no entry; setters go through
 * State::change. Where nothing was set for a document, the record of its offline copy can answer
 * instead. The manager must exist before any of this runs, and outside code must expect its global
 * pointer to be null.
 */
#include "plugin/collab/CHVCollabMgr.h"

#include <algorithm>

#include "host/api/HSExtra.h"
#include "host/api/Notifications.h"
#include "plugin/collab/manager/CollabMgrState.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/model/CPDAnnot.h"
#include "resources/strings/collab-manager.h"

// Set by CHVCollabMgrInit and emptied by CHVCollabMgrTerm. It is still null while the manager is
// being constructed, because the assignment follows make_unique.
std::unique_ptr<CHVCollabMgr> gCHVCollabMgr;

namespace {

// The key of the reviewer's name in the record of an offline copy.
constexpr const char* kOfflineUserProp = "offlineUserName";
// These three keys are written by didAddOfflineDocument and read back by the getters below when
// the document itself has no value set.
constexpr const char* kPrivateAnnotsAllowedProp = "privateAnnotsAllowed";
constexpr const char* kHaveAdminPrivsProp = "haveAdminPrivs";
constexpr const char* kShowBasicAuditTrailProp = "showBasicAuditTrail";

// Answers the record of an offline copy; null when none names this very file.
HSCabinet exactOfflineRecord(PDDoc document) {
  // The search can also find a record by a weaker match and reports in quality how it matched.
  // Only a record with the kMatchDocID bit is passed on; the others become null.
  if (!document) return nullptr;
  int32_t quality = 0;
  HSCabinet record = gCPDOfflineMgr->findOfflineInfo(document, CPDOfflineMgr::docIsRemote(document), &quality);
  return quality & kMatchDocID ? record : nullptr;
}

// A null document gives an empty PDDoc, so callers can pass the result on and test it once.
PDDoc modelOf(HVDoc document) { return document ? HavrView::modelDocumentOf(document) : PDDoc(); }

// False when there is no record and also when the record lacks the key.
bool offlineFlag(HSCabinet record, const char* key) { return record && HSExtra::booleanEntry(record, key, false); }

// Collects the documents first, so that callers loop over a list of their own and not inside the
// host's enumeration.
std::vector<HVDoc> openDocuments() {
  std::vector<HVDoc> all;
  HavrView::enumerateDocuments(
      [](HVDoc document, void* all) {
        // The callback can capture nothing, so the vector arrives through the void pointer; the
        // parameter hides the outer variable of the same name.
        static_cast<std::vector<HVDoc>*>(all)->push_back(document);
        return true;
      },
      &all);
  return all;
}

}  // namespace

// --- Life ----------------------------------------------------------------------------------------

void CHVCollabMgrInit() { gCHVCollabMgr = std::make_unique<CHVCollabMgr>(); }
// reset empties the pointer before it destroys the manager, so a callback that comes during
// destruction finds null.
void CHVCollabMgrTerm() { gCHVCollabMgr.reset(); }

// The state must exist before the review rules are pointed at this manager, since its answers read
// state_.
CHVCollabMgr::CHVCollabMgr() : state_(std::make_unique<State>(*this)) { CHVReviewRulesReplace(this); }
// Runs before state_ is destroyed, so the rules no longer refer to the manager when its state
// goes.
CHVCollabMgr::~CHVCollabMgr() { CHVReviewRulesReplace(nullptr); }

// The manager is still under construction here, so this may keep the reference but must not call
// methods that need state_.
CHVCollabMgr::State::State(CHVCollabMgr& manager) : manager(manager) {
  restoreAnnotStoreSettingsFromPrefs();
  listen(true);
  gCPDOfflineMgr->addObserver(this);
  // This handler is not taken back in the destructor. It therefore captures nothing and looks at
  // the global pointer on each call, which may be null by then.
  HavrView::registerCanClose(
      [](HVDoc document, int32_t closeType, bool* closes, void*) {
        const auto store = gCHVCollabMgr ? gCHVCollabMgr->holdSharedReviewAnnotStore(document) : nullptr;
        // A shared review decides by its own store. Only without one does the question of unsent
        // comments in sendBeforeClosing apply.
        if (store) return store->canDoClose(closeType, closes);
        // False means that nothing was decided here; closes is left untouched.
        if (!gCHVCollabMgr || !gCHVCollabMgr->isOpenForCollab(document)) return false;
        *closes = gCHVCollabMgr->sendBeforeClosing(document);
        return true;
      },
      nullptr);
}

// Takes back what was registered on behalf of this object, because those registrations hold its
// address. The workflow manager is skipped if it is already gone.
CHVCollabMgr::State::~State() {
  if (CWorkflowMgr::sm_self) CWorkflowMgr::sm_self->removeObserver(this);
  gCPDAnnotFilter->removeHook(this);
  gCPDOfflineMgr->removeObserver(this);
  // Guarded, because an error must not leave a destructor.
  guarded([this] { listen(false); });
}

// Starts and stops through one list, so that each listener is withdrawn with the same function and
// the same client pointer it was registered with. Add new notifications here and both directions
// stay paired.
void CHVCollabMgr::State::listen(bool starts) {
  const auto hear = [&](const auto& notification, auto listener) {
    starts ? notification.listen(gExtensionID, listener, this)
           : notification.stopListening(gExtensionID, listener, this);
  };
  hear(Notifications::documentDidOpen,
       [](HVDoc document, int32_t, void* self) { static_cast<State*>(self)->didOpen(document); });
  hear(Notifications::documentWillClose,
       [](HVDoc document, void* self) { static_cast<State*>(self)->willClose(document); });
  hear(Notifications::popupContentsWillChange,
       [](HVDoc document, void* self) { static_cast<State*>(self)->manager.setDirty(document, true); });
}

// An offline copy is followed wherever it is shown. After that the ways part: openings tracked by
// returnedCopies stop here, documents outside the browser go to returnedCopies, and those in the
// browser begin a review when idle.
void CHVCollabMgr::State::didOpen(HVDoc document) {
  if (manager.isOpenForOfflineCollab(document)) gCPDOfflineMgr->follow(modelOf(document));
  if (!document || returnedCopies.isOpeningTracked()) return;
  if (!HavrView::isInBrowser(document)) return returnedCopies.didOpen(document);
  manager.beginOnIdle(document);
}

// The steps must all happen even if sending fails, or a later document could meet leftovers of
// this one. So each risky step is guarded, and the first error is kept and raised again at the
// very end.
void CHVCollabMgr::State::willClose(HVDoc document) {
  const bool hasEnded = guarded([&] { manager.end(document, true); });
  // Read at once, since the guarded calls that follow could replace the code.
  const int32_t error = hasEnded ? 0 : Core::errorCode();
  // The failed attempt may have stopped while sending, before the review was marked as ended. This
  // second one sends nothing and only ends it.
  if (!hasEnded) guarded([&] { manager.end(document, false); });
  // What the person was offered and has not taken in, the file lacks like any change that was not saved.
  guarded([&] {
    // Must come before the entry is extracted below, as the shared store is found through it.
    if (CAsyncAnnotStore* store = read(document).sharedStore.get(); store && store->getWaitingChanges().total() > 0)
      CPDDoc(store->getPDDoc()).setFlags(kDocNeedsSave);
  });
  // A begin that still waits for idle time would otherwise run for a closed document.
  idleTasks.drop(document);
  returnedCopies.forget(document);
  // The extracted entry keeps its reference to the store until the observer has been removed from
  // it.
  if (const auto entry = documents.extract(document); entry && entry.mapped().sharedStore)
    entry.mapped().sharedStore->removeObserver(this);
  removeUnusedFilterHook();
  if (!hasEnded) raiseHostError(error);
}

// Unknown documents share one empty entry, so asking never adds to the map. Don't keep the
// reference across a call that may add or remove the entry: it would go on showing the empty one,
// or dangle.
const CHVCollabMgr::State::Document& CHVCollabMgr::State::read(HVDoc document) const {
  static const Document kInNoReview;
  const auto known = documents.find(document);
  return known == documents.end() ? kInNoReview : known->second;
}

// A document counts as open while the host still has a model for it; a null document does not.
bool CHVCollabMgr::State::isOpen(HVDoc document) { return bool(modelOf(document)); }

// --- In which review a document is ---------------------------------------------------------------

bool CHVCollabMgr::isOpenForCollab(HVDoc document) const {
  // Either is enough: a browser review that has begun, or a shared store, which counts even when
  // isBegun is false.
  const State::Document& known = state_->read(document);
  return known.isBegun || known.sharedStore;
}

bool CHVCollabMgr::isOpenForEMailCollab(HVDoc document) const { return isOpenForEMailCollab(modelOf(document)); }

// Goes by the type of the workflow record, so approvals count as e-mail reviews too. No document
// or no record gives false.
bool CHVCollabMgr::isOpenForEMailCollab(PDDoc document) const {
  const CWorkflowInfo* review = document ? CWorkflowMgr::get().findInfoForDoc(document) : nullptr;
  return review && (review->getWorkflowType() == CWorkflowInfo::kEmailReview ||
                    review->getWorkflowType() == CWorkflowInfo::kApproval);
}

bool CHVCollabMgr::isOpenForOfflineCollab(HVDoc document) const { return isOpenForOfflineCollab(modelOf(document)); }
bool CHVCollabMgr::isOpenForOfflineCollab(PDDoc document) const { return exactOfflineRecord(document); }

// What the store itself brings in is no import.
bool CHVCollabMgr::announcesImports(PDDoc document) const {
  const HVDoc shown = HavrView::documentShowing(document);
  // In a begun review, changes count as an import unless the store is at work on the document or
  // receivingFromStore has marked it.
  if (state_->read(shown).isBegun) return !state_->isStoreAtWork(shown) && state_->receiving != document;
  // Outside a begun review, only a document that is not remote and has an offline record announces
  // imports.
  return !CPDOfflineMgr::docIsRemote(document) && gCPDOfflineMgr->findOfflineInfo(document, false);
}

std::optional<bool> CHVCollabMgr::takesIn(PDDoc document, int32_t page, PDAnnot incoming) {
  return state_->importWatcher.takesIn(document, page, incoming);
}

// The mark lasts as long as the returned object, so the caller must hold it while the store
// delivers.
Temporarily<PDDoc> CHVCollabMgr::receivingFromStore(PDDoc document) { return {state_->receiving, document}; }

// Outside a review this is false, whatever the entry still holds.
bool CHVCollabMgr::isDirty(HVDoc document) const { return isOpenForCollab(document) && state_->read(document).isDirty; }

void CHVCollabMgr::setDirty(HVDoc document, bool isDirty) {
  if (isOpenForCollab(document) && state_->read(document).isDirty != isDirty) {
    // The entry exists already, as isOpenForCollab is true only for a document that has one.
    // Observers hear of real changes only.
    state_->documents[document].isDirty = isDirty;
    observers_.tell([&](CHVCollabMgrObserver& observer) { observer.didDirtyCollab(document); });
  } else if (const PDDoc model = modelOf(document)) {
    const int32_t before = gCPDOfflineMgr->getOfflineWarningState(model);
    // Touches one bit and keeps the others. With only kOfflineSkipImport set, true adds the unsent
    // bit and a later false leaves kOfflineSkipImport as it was.
    const int32_t now = isDirty ? before | kOfflineUnsentChanges : before & ~kOfflineUnsentChanges;
    if (now != before) gCPDOfflineMgr->setOfflineWarningState(model, now);
  }
}

// --- The reviewer --------------------------------------------------------------------------------

HSCabinet CHVCollabMgr::State::offlineRecordOf(HVDoc document) const {
  // A document in a collaboration never falls back to its offline record. A record without a user
  // name counts as none, and then the stored flags are not used either.
  HSCabinet record = manager.isOpenForCollab(document) ? nullptr : exactOfflineRecord(modelOf(document));
  return record && HSExtra::hasEntry(record, kOfflineUserProp) ? record : nullptr;
}

// Asks in order: the name set for the document, the offline record, the review rules. Only a null
// name leads on to the next source; one that is empty but not null goes straight to the guest
// name.
CEStr CHVCollabMgr::getUserName(HVDoc document) const {
  CEStr name = state_->read(document).userName;
  if (name.isNull()) {
    HSCabinet offline = state_->offlineRecordOf(document);
    name = offline ? CEStr(HSExtra::textEntry(offline, kOfflineUserProp)) : CHVReviewRules::getUserName(document);
  }
  return name.isEmpty() ? CEStr::adopt(EStrNewFromIDImpl(IDS_COLLAB_GUEST)) : name;
}

// Outside a review the name is null, which tells prepNewAnnotParams to leave the author alone. Use
// getUserName where a name is needed in any case.
CEStr CHVCollabMgr::getReviewerName(HVDoc document) const {
  const bool isInReview =
      isOpenForCollab(document) || isOpenForEMailCollab(document) || isOpenForOfflineCollab(document);
  return isInReview ? getUserName(document) : CEStr();
}

void CHVCollabMgr::setUserName(HVDoc document, const CEStr& name) {
  state_->change(document, [&](State::Document& known) { known.userName = CEStr(name.utf8()); });
  observers_.tell([](CHVCollabMgrObserver& observer) { observer.didSetUsername(); });
}

void CHVCollabMgr::prepNewAnnotParams(HVDoc document, CAgg& params) const {
  if (CEStr name = getReviewerName(document); !name.isNull()) params[author_K] = std::move(name);
}

// Administrators own everything. Otherwise the author must equal the current user, or the shared
// store must recognise the comment by author, name and page. A comment without an author is judged
// by the one in newParams: if that says Ann and the user is Ann, it is her own.
bool CHVCollabMgr::ownAnnot(HVDoc document, const CPDAnnot* annot, const CAgg* newParams) const {
  if (getHaveAdminPrivs(document)) return true;
  CEStr author = annot->getParam(author_K).toEStr();
  if (author.isEmpty() && newParams) author = (*newParams)[author_K].toEStr();
  const CEStr user = getUserName(document);
  const CAsyncAnnotStore* const shared = getSharedReviewAnnotStore(document);
  return author == user || (shared && shared->isOwn(author, {annot->getParam(name_K).toEStr(), annot->getPage()}));
}

// True for an empty list; callers that need at least one comment must check that themselves.
bool CHVCollabMgr::ownAnnots(HVDoc document, const std::vector<CPDAnnot*>& annots) const {
  return std::ranges::all_of(annots, [&](const CPDAnnot* annot) { return ownAnnot(document, annot); });
}

bool CHVCollabMgr::collabAnnots(HVDoc document, const std::vector<CPDAnnot*>& annots) const {
  return isSharedReview(document) || CHVReviewRules::collabAnnots(document, annots);
}

bool CHVCollabMgr::shouldAllowCollabUserPropAccess(HVDoc document) const { return state_->isStoreAtWork(document); }

// A copy that is taken offline remembers who the reviewer is there.
void CHVCollabMgr::State::didAddOfflineDocument(const std::string& localID) {
  int32_t quality = 0;
  HSCabinet record = gCPDOfflineMgr->findOfflineInfo(localID, false, &quality);
  // A weaker match could be the record of another file, and the reviewer's name must not be
  // written there.
  if (!record || !(quality & kMatchDocID)) return;
  for (const HVDoc document : openDocuments()) {
    const PDDoc model = modelOf(document);
    // Only a document in the browser that leads to this same record can supply the values.
    if (!HavrView::isInBrowser(document) || exactOfflineRecord(model) != record) continue;
    const CWorkflowInfo* review = CWorkflowMgr::get().findInfoForDoc(model);
    // Passes over a document that is in no collaboration, unless its workflow record belongs to
    // this very model.
    if (!manager.isOpenForCollab(document) && (!review || review->getPDDoc() != model)) continue;
    HSExtra::putBoolean(record, kPrivateAnnotsAllowedProp, manager.getPrivateAnnotsAllowed(document));
    HSExtra::putBoolean(record, kHaveAdminPrivsProp, manager.getHaveAdminPrivs(document));
    HSExtra::putBoolean(record, kShowBasicAuditTrailProp, manager.getShowBasicAuditTrail(document));
    // This entry makes the record usable: offlineRecordOf ignores records without it, and with
    // them the three flags above.
    HSExtra::putText(record, kOfflineUserProp, HSTextFromEStr(manager.getUserName(document).get()));
    // The first document that fits settles it. If none fits, the record stays unchanged and
    // nothing is saved.
    return CPDOfflineMgr::saveAllOfflineInfo();
  }
}

// --- What the review prescribes ------------------------------------------------------------------

bool CHVCollabMgr::getPrivateAnnotsAllowed(HVDoc document) const {
  const std::optional<bool> known = state_->read(document).privateAnnotsAllowed;
  // Unset differs from false here: a false set for the document wins over a true in the offline
  // record.
  return known ? *known : offlineFlag(state_->offlineRecordOf(document), kPrivateAnnotsAllowedProp);
}

// In a shared review, anyone but the initiator gets false, even after setHaveAdminPrivs was called
// with true.
bool CHVCollabMgr::getHaveAdminPrivs(HVDoc document) const {
  // The others would take nobody else's changes.
  if (const CWorkflowInfo* review = getSharedReviewInfo(document);
      review && review->getDirection() != CWorkflowInfo::kInitiated)
    return false;
  const std::optional<bool> known = state_->read(document).haveAdminPrivs;
  return known ? *known : offlineFlag(state_->offlineRecordOf(document), kHaveAdminPrivsProp);
}

bool CHVCollabMgr::getShowBasicAuditTrail(HVDoc document) const {
  const std::optional<bool> known = state_->read(document).showBasicAuditTrail;
  return known ? *known : offlineFlag(state_->offlineRecordOf(document), kShowBasicAuditTrailProp);
}

bool CHVCollabMgr::getShowAnnotToolsWhenNoCollab(HVDoc document) const {
  return CHVReviewRules::getShowAnnotToolsWhenNoCollab(document) || state_->read(document).showsToolsWithoutReview;
}

CEStr CHVCollabMgr::getCommentFeed(HVDoc document) const { return state_->read(document).commentFeed; }
CEStr CHVCollabMgr::getTrackerUI(HVDoc document) const { return state_->read(document).trackerUI; }

void CHVCollabMgr::setPrivateAnnotsAllowed(HVDoc document, bool allowed) {
  state_->change(document, [&](State::Document& known) { known.privateAnnotsAllowed = allowed; });
}

void CHVCollabMgr::setHaveAdminPrivs(HVDoc document, bool has) {
  state_->change(document, [&](State::Document& known) { known.haveAdminPrivs = has; });
}

void CHVCollabMgr::setShowBasicAuditTrail(HVDoc document, bool shows) {
  state_->change(document, [&](State::Document& known) { known.showBasicAuditTrail = shows; });
}

void CHVCollabMgr::setShowAnnotToolsWhenNoCollab(HVDoc document, bool shows) {
  state_->change(document, [&](State::Document& known) { known.showsToolsWithoutReview = shows; });
}

void CHVCollabMgr::setCommentFeed(HVDoc document, const CEStr& url) {
  state_->change(document, [&](State::Document& known) { known.commentFeed = url; });
}

void CHVCollabMgr::setTrackerUI(HVDoc document, const CEStr& name) {
  state_->change(document, [&](State::Document& known) { known.trackerUI = name; });
}

// --- Copies that come back by e-mail -------------------------------------------------------------

void CHVCollabMgr::importNotesIntoReviewOnIdle(HVDoc copy, bool close) {
  state_->returnedCopies.mergeOnIdle(copy, close);
}
void CHVCollabMgr::abortImport(HVDoc copy) { state_->returnedCopies.abortImport(copy); }
bool CHVCollabMgr::inInternalOpen(HVDoc document) const {
  // Apart from the null check, the answer does not depend on which document is asked about: it is
  // true for each one while such an opening is tracked.
  return document && state_->returnedCopies.isOpeningTracked();
}
