#include "plugin/collab/manager/ReviewRemoval.h"

#include "host/api/HavrView.h"
#include "plugin/collab/manager/CHVCollabMgr.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/sync/CResourceManager.h"

namespace {

CWorkflowInfo* reviewWith(const std::string& docID) { return CWorkflowMgr::get().findInfoForDocID(docID); }

// The script in the document makes it join its review, unless scripts are switched off.
void openWithComments(const std::string& docID) {
  const HVDoc view = reviewWith(docID)->openForCollab(false);
  CWorkflowInfo* const review = reviewWith(docID);
  if (!view || !review) return;
  if (!gCHVCollabMgr->isSharedReview(view)) {
    review->setPDDoc(HavrView::modelDocumentOf(view));
    gCHVCollabMgr->setDocumentIsSharedReview(view, review, false, false);
  }
  gCHVCollabMgr->syncSharedReview(view, true, false);
}

}  // namespace

bool OpensForRemoval(const CWorkflowInfo& review) {
  return review.getWorkflowType() == CWorkflowInfo::kSharedReview && review.lacksComments() && !review.getPDDoc() &&
         review.getRemoteURL().empty() && review.getLocalPath().isExistingFile();
}

void RemoveReview(CWorkflowInfo* review) {
  const std::string id = review->getDocID();
  if (review->getWorkflowType() == CWorkflowInfo::kSharedReview) CResourceManager::sm_instance->startup();
  if (OpensForRemoval(*review)) {
    openWithComments(id);
    review = reviewWith(id);
  }
  CWorkflowMgr::get().removeInfo(review);
  StopFetchingReview(id);
}
