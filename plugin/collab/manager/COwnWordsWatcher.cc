#include "plugin/collab/manager/COwnWordsWatcher.h"

#include "plugin/collab/shared/ReviewerIdentity.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CommentWords.h"

COwnWordsWatcher::COwnWordsWatcher() { gCPDAnnotFactory->addOmniObserver(this); }
COwnWordsWatcher::~COwnWordsWatcher() { gCPDAnnotFactory->removeOmniObserver(this); }

// Foreign words stay foreign, whoever adds to them.
void COwnWordsWatcher::paramsWillChange(CPDAnnot* annot, const CAgg& change) {
  if (!change.has(contents_K) && !change.has(richContents_K)) return;
  const CEStr author = annot->getParam(author_K).toEStr();
  if (IsReviewer(author) && IsSameReviewer(author, HVDocSharedReviewGetIdentity()) &&
      WordsOf(*annot).writer == Writer::kReviewer)
    changing_.insert(annot);
}

void COwnWordsWatcher::paramsDidChange(CPDAnnot* annot, const CAgg&) {
  if (changing_.erase(annot) > 0) RememberWords(*annot, WordsOf(*annot).history);
}
