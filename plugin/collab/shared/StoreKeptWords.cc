// What comes in from the review, and the words that lose their place to it.
#include "plugin/collab/shared/CAsyncAnnotStore.h"
#include "plugin/collab/shared/ReviewerIdentity.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CommentWords.h"
#include "synchronizer/shared/LostTexts.h"

// What an exchange will do to the document, with the words that nothing else will have then.
std::vector<CAsyncAnnotStore::Incoming> CAsyncAnnotStore::whatComesIn() {
  std::vector<Incoming> all;
  visitSteps([&](MergeStep step, const CAnnotRef& reference, const Shown* shown, const Local* local) {
    if (step != MergeStep::kAdd && step != MergeStep::kRefresh && step != MergeStep::kRemove) return;
    if (!comesInNow(step, reference, shown, local)) return;
    Incoming incoming{reference, shown ? shown->version : CommentVersion{}};
    const std::optional<CommentVersion> here = local_.presentOf(reference);
    if (here && shown && incoming.version.replace(*here)) incoming.lost = wordsOf(reference, *local);
    all.push_back(std::move(incoming));
  });
  return all;
}

ReviewedDocument::Published CAsyncAnnotStore::publishedOf(const CAnnotRef& reference) const {
  const Shown* const shown = comments_.findShown(reference);
  const Comment* const comment = comments_.find(reference);
  return {shown ? &shown->version : nullptr, comment ? comment->author : CEStr()};
}

// Whoever has deleted such a note did so for themselves, and one's own words do not depend on the note of another. That
// comes in again when it was deleted only here.
bool CAsyncAnnotStore::needsNote(const CAnnotRef& note, const CAgg& words) {
  if (!ReviewedDocument::needsNote(note, words)) return false;
  const Shown* const there = comments_.findShown(note);
  const bool isOthers = there && !IsSameReviewer(there->owner, userName_);
  if (!there || (isOthers && (there->version.isDeleted || !IsSubjectOfStranger(words)))) return true;
  if (!there->isGone() && !local_.find(note)) local_.take(note, {});
  return false;
}

// What nobody has published yet has no other words. So its subject tells where these come from.
void CAsyncAnnotStore::markForeignWords() {
  std::vector<CPDAnnot*> foreign;
  visitSteps([&](MergeStep step, const CAnnotRef& reference, const Shown*, const Local* local) {
    if (step == MergeStep::kPublish && !MarksOf(local->annot->getAnnot()).isEmpty() &&
        local_.versionOf(reference, *local).history.present().kind == Mark::kUnsigned &&
        !IsSubjectOfStranger(local->annot->getParams({subject_K})))
      foreign.push_back(local->annot);
  });
  const Temporarily notByThePerson = local_.receiving();
  for (CPDAnnot* const comment : foreign) {
    const HSTimeRec later = DateAfter(comment->getParam(modDate_K).toHSTimeRec());
    comment->setParams(CAgg::HSAtomMap{{subject_K, kSubjectOfReturnedText}, {modDate_K, later}}, kNoTrace);
  }
}
