/*
 * Answers one yes-or-no question from a bit mask packed into a pointer: each condition bit asks
 * for one test, and all requested tests must hold. The entry point first settles the bits that
 * need no document, then runs the table against the active one. A bit with neither a row in the
 * table nor a check in the function has no effect, so a new condition needs one of the two.
 */
#include "plugin/model/HFHVGenericBoolProc.h"

#include <algorithm>

#include "host/api/HavrView.h"
#include "host/api/PDModel.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/model/CHVReviewRules.h"
#include "plugin/viewer/HVDocQueries.h"

namespace {

struct Test {
  HFHVCondition condition;
  bool (*holds)(HVDoc document);
};

// These run only with a live document, so none of them checks for null, and kHasDocument can
// simply say true.
constexpr Test kTests[] = {
    {kHasDocument, [](HVDoc) { return true; }},
    {kMayComment,
     [](HVDoc document) {
       return HavrView::documentPermits(document, kPermAnnotations, kPermCreate) &&
              gCHVReviewRules->should(document, CPDFilterCategory::kFilterModify) &&
              PDModel::countPages(HavrView::modelDocumentOf(document)) > 0;
     }},
    {kHasSelectedText, [](HVDoc document) { return HavrView::selectionType(document) == Text_K; }},
    {kIsCertified, &HVDocIsCertified},
    {kNotCertified, [](HVDoc document) { return !HVDocIsCertified(document); }},
    {kInBrowser, [](HVDoc document) { return HavrView::isInBrowser(document); }},
    {kNotInBrowser, [](HVDoc document) { return !HavrView::isInBrowser(document); }},
    {kInReview, [](HVDoc document) { return gCHVReviewRules->isOpenForCollab(document); }},
    {kInEMailReview, [](HVDoc document) { return gCHVReviewRules->isOpenForEMailCollab(document); }},
    {kMaySummarize, [](HVDoc document) { return MarqelDocAllowsSummarize(HavrView::modelDocumentOf(document)); }},
    {kInBrowserOnlyForReview,
     [](HVDoc document) {
       return !HavrView::isInBrowser(document) || gCHVReviewRules->isOpenForCollab(document) ||
              gCHVReviewRules->getShowAnnotToolsWhenNoCollab(document);
     }},
    {kNotInReview, [](HVDoc document) { return !gCHVReviewRules->isOpenForCollab(document); }},
    {kNotInEMailReview, [](HVDoc document) { return !gCHVReviewRules->isOpenForEMailCollab(document); }},
    {kMayModify, [](HVDoc document) { return HavrView::documentPermits(document, kPermDocument, kPermModify); }},
};

HVDoc activeDocument() {
  const HVDoc document = HavrView::activeDocument();
  // A dead document counts as none, so no test is run on it.
  return document && !HavrView::documentIsDead(document) ? document : HVDoc{};
}

}  // namespace

bool HFHVGenericBoolProc(void* clientData) {
  const auto conditions = uint32_t(reinterpret_cast<uintptr_t>(clientData));
  // The order decides: kAlways wins when kNever is set too, and both win over kOrNoDocument.
  if (conditions & kAlways) return true;
  if (conditions & kNever) return false;
  const HVDoc document = activeDocument();
  if (!document && conditions & kOrNoDocument) return true;
  // For kMayComment | kNotInBrowser, which is 0x808, only those two rows call their test; for the
  // others the first operand is already true.
  return std::ranges::all_of(
      kTests, [&](const Test& test) { return !(conditions & test.condition) || (document && test.holds(document)); });
}
