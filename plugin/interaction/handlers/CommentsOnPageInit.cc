/*
 * Connects comments to the script hooks and to the preferences. Init fills in the two hooks and
 * adds a static observer; Term empties the hooks and removes that same observer. gCHVPrefMgr must
 * exist at both calls.
 */
#include "plugin/interaction/handlers/CommentsOnPageInit.h"

#include "plugin/interaction/handlers/CHVAnnotAnnotHandler.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/script/ViewerHooks.h"
#include "plugin/ui/comments/CommentSelection.h"

namespace {

class LookOfComments : public CHVPrefMgr::CHVPrefMgrObserver {
  void prefWasSet(const CEStr& name) override {
    if (name != "showMarkupModifiers" && name != "alwaysZoomZoom") return;
    // Preferences hold for the whole viewer, so the page view of every open document is refreshed;
    // a document without one is skipped.
    for (int32_t index = 0; index < HavrView::documentCount(); ++index)
      if (const HVPageView pageView = HavrView::pageViewOf(HavrView::documentAt(index)))
        HavrViewUserInterface::refreshPageView(pageView);
  }
} gLookOfComments;

std::vector<CPDAnnot*> selectedAnnots(HVDoc document) {
  return pdAnnotArrayToCPDAnnotVector(selectedPDAnnots(document));
}

HVIconBundle iconOfAnnot(PDAnnot annot) {
  CHVAnnotAnnotHandler* const handler = CHVAnnotAnnotHandler::fromAnnot(annot);
  // Null when no handler belongs to the comment.
  return handler ? handler->getIconFromAnnot(annot, CHVAnnotHandler::kIcon83x83) : nullptr;
}

}  // namespace

void CommentsOnPageInit() {
  gHQSViewerHooks = {.selectedAnnots = &selectedAnnots, .iconOfAnnot = &iconOfAnnot};
  gCHVPrefMgr->addObserver(&gLookOfComments);
}

void CommentsOnPageTerm() {
  gHQSViewerHooks = {};
  gCHVPrefMgr->removeObserver(&gLookOfComments);
}
