#include "plugin/collab/manager/COwnWordsWatcher.h"

#include "host/api/HavrView.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/shared/ReviewerIdentity.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CommentWords.h"

COwnWordsWatcher::COwnWordsWatcher() { gCPDAnnotFactory->addOmniObserver(this); }
COwnWordsWatcher::~COwnWordsWatcher() { gCPDAnnotFactory->removeOmniObserver(this); }

// Foreign words stay foreign, whoever adds to them.
void COwnWordsWatcher::paramsWillChange(CPDAnnot* annot, const CAgg& change) {
  if (!change.has(contents_K) && !change.has(richContents_K)) return;
  if (gCHVCollabMgr->getSharedReviewAnnotStore(HavrView::documentShowing(annot->getDoc()))) return;  // which does it
  const CEStr author = annot->getParam(author_K).toEStr();
  if (IsReviewer(author) && IsSameReviewer(author, HVDocSharedReviewGetIdentity()) &&
      MarksOf(annot->getAnnot()).present().digest == DigestOfWords(annot->getParam(contents_K).toEStr()))
    changing_.insert(annot);
}

void COwnWordsWatcher::paramsDidChange(CPDAnnot* annot, const CAgg&) {
  if (changing_.erase(annot) == 0) return;
  History marks = MarksOf(annot->getAnnot());
  marks.grow(DigestOfWords(annot->getParam(contents_K).toEStr()));
  RememberMarks(*annot, marks);
}
