/*
 * Looks up the comments on the first page that hold a state under a given model, sorted by author,
 * and makes the user the author of other people's comments. The lookups share
 * FindStateRootAnnotations, which goes through the page again at each call; those for approvals
 * merely fix the model.
 */
#include "plugin/collab/records/StateAnnots.h"

#include "host/api/HavrView.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/model/CHVReviewRules.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "synchronizer/shared/LostTexts.h"

namespace {

// Both entries have to fit, the model and CollabStatusRoot_K as the state. A view without a
// document gives an empty list.
std::vector<CPDAnnot*> FindStateRootAnnotations(HVDoc view, HSAtom model) {
  const PDDoc document = HavrView::modelDocumentOf(view);
  if (!document) return {};
  gCPDAnnotFactory->internPage(document, 0);
  std::vector<CPDAnnot*> annots = gCPDAnnotFactory->getAnnotVectorForPage(document, 0);
  std::erase_if(annots, [&](CPDAnnot* annot) {
    return annot->getParam(stateModel_K).toHSAtom() != model ||
           annot->getParam(state_K).toHSAtom() != CollabStatusRoot_K;
  });
  return annots;
}

}  // namespace

int32_t CountStateAnnots(HVDoc document, HSAtom model) {
  return int32_t(FindStateRootAnnotations(document, model).size());
}

StateAnnotsByAuthor DocumentGetStateAnnots(HVDoc document, const CEStr& author, HSAtom model) {
  StateAnnotsByAuthor found;
  for (CPDAnnot* annot : FindStateRootAnnotations(document, model)) {
    const CAgg name = annot->getParam(author_K);
    // A comment that has no author entry is left out even when all authors are asked for.
    if (name.getType() != CAgg::kVoid && (author.isEmpty() || name.toEStr() == author)) found[name.toEStr()] = annot;
  }
  return found;
}

CPDAnnot* DocumentGetStateAnnot(HVDoc document, const CEStr& author, HSAtom model) {
  const StateAnnotsByAuthor found = DocumentGetStateAnnots(document, author, model);
  // An empty author fills the map with everybody's comments, but the search is still for the empty
  // name, so the result is null unless a comment has just that as its author.
  const auto own = found.find(author);
  return own == found.end() ? nullptr : own->second;
}

StateAnnotsByAuthor ApprovalGetStateAnnots(HVDoc document, const CEStr& author) {
  return DocumentGetStateAnnots(document, author, ApprovalStatus_K);
}

CPDAnnot* ApprovalGetStateAnnot(HVDoc document, const CEStr& author) {
  return DocumentGetStateAnnot(document, author, ApprovalStatus_K);
}

void AssumeAuthorshipSingle(CPDAnnot* annot) {
  const CHSText user = gCHVReviewRules->getUserName(HavrView::documentShowing(annot->getDoc())).utf8();
  const CHSText author = annot->getParamAsText(author_K);
  // Keeps the user's own name from being put before the subject. When Bob takes over Ann's "Note"
  // it becomes "[Ann] Note", and when Cy takes it over from him, "[Bob] [Ann] Note".
  if (author == user) return;
  annot->setParams(
      CAgg::HSAtomMap{{author_K, user}, {subject_K, "[" + author + "] " + annot->getParamAsText(subject_K)}},
      kUserEdit);
}

void AssumeAuthorship(const std::vector<CPDAnnot*>& annots) {
  for (CPDAnnot* annot : annots) AssumeAuthorshipSingle(annot);
}

// A note that keeps somebody's words names them like that, too.
bool IsTakenOverFrom(const CPDAnnot& annot, const CEStr& author) {
  const std::string subject = annot.getParamAsText(subject_K).utf8();
  // Looks through the whole subject, because names pile up: "[Bob] [Ann] Note" is taken over from
  // both.
  return !author.isEmpty() && !isOfStranger(subject) && subject.find("[" + author.utf8() + "] ") != subject.npos;
}
