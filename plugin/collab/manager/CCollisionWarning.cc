/*
 * Warns when somebody else's comment is changed in a document that is open for an email review.
 * didPerformUndoable() sorts out the changes that do not count. Outside a block the warning is
 * scheduled at once; inside one it is only noted, and endUndoableBlock() schedules it when the
 * outermost block ends.
 */
#include "plugin/collab/manager/CCollisionWarning.h"

#include <algorithm>

#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/ui/comments/CAlert.h"
#include "resources/strings/collab-manager.h"

namespace {

void ShowCollisionWarningIdleProc(void*) {
  // Unregistered first, so that it runs once, even if idle calls go on while the alert is up.
  HavrView::unregisterIdle(&ShowCollisionWarningIdleProc, nullptr);
  CAlert::DoAnnotAlert(IDS_EMAIL_REVIEW_COLLISION_TITLE, IDS_EMAIL_REVIEW_COLLISION_MSG, IDS_EMAIL_REVIEW_COLLISION_TIP,
                       "Marqel:EmailCollisionConfirm");
}

void showCollisionWarning() { HavrView::registerIdle(&ShowCollisionWarningIdleProc, nullptr, 12); }

// Anybody may open a note, and move it aside, to read it. A final approval locks all comments.
bool isSignificant(const CAgg* params, const CAgg* previous) {
  const CAgg::HSAtomMap* written = params ? params->getIf<CAgg::kHSAtomMap>() : nullptr;
  // Without a map of what was written the change counts. Writing only popupOpen_K does not, nor
  // does a key that keeps its previous value.
  return !written || std::ranges::any_of(*written, [&](const auto& entry) {
    const auto& [key, value] = entry;
    return key != modDate_K && key != popupRect_K && key != popupOpen_K && key != readOnly_K &&
           !(previous && previous->hasSameValue(key, value));
  });
}

}  // namespace

CCollisionWarning::CCollisionWarning() { gCPDAnnotFactory->addObserver(this); }

CCollisionWarning::~CCollisionWarning() {
  gCPDAnnotFactory->removeObserver(this);
  // A warning still waiting must not come up after this object is gone.
  guarded([] { HavrView::unregisterIdle(&ShowCollisionWarningIdleProc, nullptr); });
}

void CCollisionWarning::didPerformUndoable(UndoType type, CPDAnnot* annot, const CAgg* params, const CAgg* previous) {
  if (type == kCreated || importing_.contains(annot->getDoc())) return;
  const HVDoc document = HavrView::documentShowing(annot->getDoc());
  if (!gCHVCollabMgr->isOpenForEMailCollab(document) || gCHVCollabMgr->ownAnnot(document, annot, params)) return;
  if (annot->getParam(author_K).toEStr().isEmpty()) return;  // nobody's, as a reply is while it is being made
  if (!isSignificant(params, previous)) return;
  const auto open = blocks_.find(annot->getDoc());
  if (open == blocks_.end()) return showCollisionWarning();
  open->second.isPending = true;
}

void CCollisionWarning::endUndoableBlock(PDDoc document, const CHSText&, const CHSText&, bool leavesNoRecord) {
  const auto open = blocks_.find(document);
  // At depth 2 the first end leaves 1 and returns; the second reaches 0 and goes on.
  if (open == blocks_.end() || --open->second.depth > 0) return;
  const bool isPending = open->second.isPending;
  blocks_.erase(open);
  if (isPending && !leavesNoRecord) showCollisionWarning();
}
