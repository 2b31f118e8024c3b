// The question before a document with unpublished comments closes. The viewer's scripts have the dialog.
#include "host/api/HavrView.h"
#include "plugin/collab/shared/CAsyncAnnotStore.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/script/CQSProxy.h"
#include "plugin/viewer/HVAlertError.h"

namespace {

enum CloseAnswer : int32_t { kStayOpen = -1, kDiscard = 1, kKeepDraft = 2, kPublish = 3 };

int32_t askBeforeClosing(CPDDoc document, bool forceSync) {
  int32_t answer = kStayOpen;
  guarded([&] {
    const CQS::Val object = CQS::docObject(document);
    const CQS::Val isUnsaved(int32_t(document.getFlags() & kDocNeedsSave), object.context());
    answer = object["CBSharedReviewCloseDialog"](object, isUnsaved, CQS::Val(forceSync, object.context())).integer();
  });
  return answer;
}

bool save(HVDoc view) {
  bool isSaved = false;
  if (!guarded([&] { isSaved = HavrView::saveDocument(view); })) HVAlertError(view, Core::errorCode());
  return isSaved;
}

}  // namespace

bool CAsyncAnnotStore::doForceSyncIfRequired() {
  bool closes = true;
  return showCloseReviewDialog(true, &closes);
}

bool CAsyncAnnotStore::showCloseReviewDialog(bool forceSync, bool* closes) {
  const HVDoc view = CPDDoc(document_).getHVDoc();
  if (view) HavrView::clearSelection(view, true);  // which ends typing
  const int32_t pending = differences().outgoing;  // an upload that has failed goes on without the viewer
  if (!view || pending == 0) return false;
  const bool hasOwnWindow = !HavrView::isInBrowser(view);
  if (hasOwnWindow && (!workflowInfo_ || workflowInfo_->isWorkingOffline())) return false;

  switch (askBeforeClosing(document_, forceSync)) {
    case kDiscard:
      if (workflowInfo_) workflowInfo_->setDraftCommentCount(0);
      *closes = true;
      break;
    case kKeepDraft:
      if (!hasOwnWindow) break;
      if (workflowInfo_) workflowInfo_->setDraftCommentCount(pending);
      *closes = save(view);
      break;
    case kPublish:
      *closes = (!hasOwnWindow || save(view)) && publishOnClosing(forceSync);
      break;
    default:
      *closes = forceSync;
  }
  return true;
}

// What the Synchronizer has taken, it uploads also after the document has closed. Else the document stays open.
bool CAsyncAnnotStore::publishOnClosing(bool forceSync) {
  const bool isTaken = sync(true, false);
  if (workflowInfo_) workflowInfo_->setDraftCommentCount(isTaken ? 0 : countPendingToPublishComments());
  return isTaken || forceSync;
}
