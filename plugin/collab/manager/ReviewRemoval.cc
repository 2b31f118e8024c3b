#include "plugin/collab/manager/ReviewRemoval.h"

#include "host/api/HavrSupport.h"
#include "host/api/HavrView.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/sync/CResourceManager.h"

namespace {

CWorkflowInfo* reviewWith(const std::string& docID) { return CWorkflowMgr::get().findInfoForDocID(docID); }

// Followed as a link, an address would open the document for reading only.
HVDoc openToSave(CWorkflowInfo& review) {
  const std::string url = review.getRemoteURL();
  if (url.empty()) return review.openForCollab(false);
  const CHSPathName path = CHSPathName::fromPlatformPath(url, HavrSupport::fileSystemOfName(CHTTP_K));
  return HavrView::openFile(path.getFileSystem(), path.get(), nullptr);
}

// Opens the document of a review, and takes in its comments. A script in the document makes it join the review; if
// scripts are switched off, this does.
void openWithComments(const std::string& docID) {
  const HVDoc view = openToSave(*reviewWith(docID));
  if (!view) raiseHostError(kErrorFileNotOpened);
  CWorkflowInfo* const review = reviewWith(docID);
  if (!review) return;
  if (!gCHVCollabMgr->isSharedReview(view)) {
    review->setPDDoc(HavrView::modelDocumentOf(view));
    gCHVCollabMgr->setDocumentIsSharedReview(view, review, false, false);
  }
  gCHVCollabMgr->syncSharedReview(view, true, false);
}

}  // namespace

bool HasUnreadComments(const CWorkflowInfo& review) {
  const CEStr url = review.getCommentSourceURL();
  CResourceManager* const resources = CResourceManager::sm_instance;
  const CResource* const source = url.isEmpty() || !resources ? nullptr : resources->findInDependencyCache(url);
  return source && resources->hasUnread(source->getID(), true);
}

bool OpensForRemoval(const CWorkflowInfo& review) {
  return review.getWorkflowType() == CWorkflowInfo::kSharedReview && !review.getPDDoc() &&
         (review.lacksComments() || HasUnreadComments(review)) &&
         (!review.getRemoteURL().empty() || review.getLocalPath().isExistingFile());
}

void RemoveReview(CWorkflowInfo* review, bool keepsComments) {
  const std::string id = review->getDocID();
  if (review->getWorkflowType() == CWorkflowInfo::kSharedReview) CResourceManager::sm_instance->startup();
  if (keepsComments && OpensForRemoval(*review)) {
    openWithComments(id);
    review = reviewWith(id);
  } else if (const HVDoc view = CPDDoc(review->getPDDoc()).getHVDoc(); gCHVCollabMgr->isSharedReview(view)) {
    gCHVCollabMgr->syncSharedReview(view, true, false);  // with what waits to be taken in
    review = reviewWith(id);
  }
  CWorkflowMgr::get().removeInfo(review);
  StopFetchingReview(id);
}
