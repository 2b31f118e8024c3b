// Shared reviews: the store that each of their documents has until it closes.
#include <algorithm>

#include "host/api/viewer/Collaboration.h"
#include "host/api/viewer/StatusItems.h"
#include "plugin/collab/manager/CollabMgrState.h"
#include "plugin/model/CHVActionHandler.h"
#include "plugin/model/CPDAnnot.h"
#include "plugin/script/CAggToQSVal.h"
#include "plugin/script/HQSUtil.h"
#include "plugin/script/ScriptHandles.h"

namespace {

// Everybody's comments must fit the same pages.
int16_t CommentingPermRequestFilter(PDDoc document, int32_t object, int32_t operation) {
  const bool isGranted = object == kPermAnnotations || (object == kPermDocument && operation != kPermModify);
  return isGranted ? kPermGranted : kPermDenied;
}

// Answers true when there was a dialog, and the review still is there.
bool runStatusDialog(PDDoc document, const CWorkflowInfo& review, bool syncsAfterwards) {
  QSObject scripted = QSHFT::documentObject(document);
  QSContext context = QSHFT::contextOfObject(scripted);
  const ScriptBracket bracket(context);
  const ScriptValue id(context), self(scripted), driver(context), syncs(context), result(context);
  CAggToQSVal(id, review.getDocID());
  CAggToQSVal(driver, review.getDriverURI().utf8());
  CAggToQSVal(syncs, syncsAfterwards);
  const ScriptArguments arguments(context, {id, self, driver, syncs});
  return QSObjectSafeCallWithPDDoc(scripted, document, "CBSharedReviewStatusDialog", arguments, result) &&
         QSHFT::valueToBoolean(result);
}

}  // namespace

bool CHVCollabMgr::isSharedReview(HVDoc document) const { return getSharedReviewAnnotStore(document); }

CAsyncAnnotStore* CHVCollabMgr::getSharedReviewAnnotStore(HVDoc document) const {
  return state_->read(document).sharedStore.get();
}

std::shared_ptr<CAnnotStore> CHVCollabMgr::holdSharedReviewAnnotStore(HVDoc document) const {
  return state_->read(document).sharedStore;
}

CWorkflowInfo* CHVCollabMgr::getSharedReviewInfo(HVDoc document) const {
  const CAsyncAnnotStore* store = getSharedReviewAnnotStore(document);
  return store ? store->getWorkflowInfo() : nullptr;
}

void CHVCollabMgr::setDocumentIsSharedReview(HVDoc document, CWorkflowInfo* record, bool syncAfterDialog,
                                             bool showStatusDialog) {
  if (!State::isOpen(document) || isSharedReview(document)) return;
  const PDDoc model = HavrView::modelDocumentOf(document);
  CWorkflowMgr::get().leaveToStore(model);
  const auto store = std::make_shared<CAsyncAnnotStore>(model, getUserName(document), record);
  state_->change(document, [&](State::Document& known) { known.sharedStore = store; });
  store->addObserver(state_.get());
  CWorkflowMgr::get().addObserver(state_.get());
  gCPDAnnotFilter->addHook(state_.get());
  store->init(false);
  if (!isSharedReview(document)) return;  // it has closed
  PDModel::setPermissionFilter(model, &CommentingPermRequestFilter);
  if (showStatusDialog)
    state_->idleTasks.add(document, [=, this] { state_->showStatusDialog(document, syncAfterDialog); });
}

void CHVCollabMgr::State::showStatusDialog(HVDoc document, bool syncsAfterwards) {
  const std::shared_ptr<CAsyncAnnotStore> store = read(document).sharedStore;
  if (!store || !store->getWorkflowInfo()) return;
  const bool importedBefore = store->getAutoImport();
  store->setAutoImport(true);
  guarded([&] {
    // A newcomer gets all that is there, also what a quick folder has delivered already.
    if (syncsAfterwards && store->getWaitingChanges().total() > 0) manager.syncSharedReview(document, true, false);
    if (runStatusDialog(store->getPDDoc(), *store->getWorkflowInfo(), syncsAfterwards) && syncsAfterwards)
      store->announceReviewer();
  });
  store->setAutoImport(importedBefore);
  if (!manager.isSharedReview(document)) return;
  store->setIsRead();
  didUpdateComments(store->getPDDoc());  // what was offered before the dialog has come in
}

// Somebody may have removed a review from the tracker, here or in another viewer.
void CHVCollabMgr::State::didChange() {
  std::vector<HVDoc> left;
  for (const auto& [document, known] : documents)
    if (known.sharedStore && !known.sharedStore->getWorkflowInfo()) left.push_back(document);
  for (const HVDoc document : left) leaveSharedReview(document);
}

// The document stays open, as an ordinary one with all its comments.
void CHVCollabMgr::State::leaveSharedReview(HVDoc document) {
  const auto found = documents.find(document);
  if (found == documents.end()) return;  // an observer of another one has closed it
  const Document left = std::exchange(found->second, {});
  found->second.inviter = left.inviter;
  if (left.sharedStore) left.sharedStore->removeObserver(this);
  removeUnusedFilterHook();
  const PDDoc model = HavrView::modelDocumentOf(document);
  PDModel::setPermissionFilter(model, nullptr);
  manager.observers_.tell([&](CHVCollabMgrObserver& observer) { observer.didEndCollab(document); });
  HavrView::afterCollaborationChange(document);
  HavrView::refreshStatusItems(document, true);
}

// A hook is asked at each drawing of each comment.
void CHVCollabMgr::State::removeUnusedFilterHook() {
  if (std::ranges::none_of(documents, [](const auto& entry) { return bool(entry.second.sharedStore); }))
    gCPDAnnotFilter->removeHook(this);
}

bool CHVCollabMgr::syncSharedReview(HVDoc document, bool receive, bool send) {
  const std::shared_ptr<CAsyncAnnotStore> store = state_->read(document).sharedStore;
  if (!store) return false;
  HavrView::clearSelection(document, true);  // ends an edit: what comes in may be of the same comment
  const bool isDone = isSharedReview(document) && store->sync(send, receive);
  if (isDone && receive && store->getWaitingChanges().total() == 0) state_->didUpdateComments(store->getPDDoc());
  return isDone;
}

void CHVCollabMgr::State::didUpdateComments(PDDoc model) {
  const HVDoc document = HavrView::documentShowing(model);
  if (CAnnotStore* store = manager.getSharedReviewAnnotStore(document))
    manager.observers_.tell([&](CHVCollabMgrObserver& observer) { observer.didUpdateAsyncComments(document, store); });
}

// In a shared review the comments that were saved in the file take part, too, but no private ones.
CPDAnnotFilterHook::Answer CHVCollabMgr::State::should(CPDFilterCategory category, CPDAnnot* annot) {
  if (category != CPDFilterCategory::kFilterPublish ||
      !manager.isSharedReview(HavrView::documentShowing(annot->getDoc())))
    return kNoOpinion;
  return CHVActionHandler::isPrivate(annot->getParams({stateModel_K})) ? kReject : kAccept;
}
