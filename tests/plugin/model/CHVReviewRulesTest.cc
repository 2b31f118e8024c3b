/*
 * Asks the review rules whether comments may be changed, and checks how the built-in state models
 * keep their notes. Outside a review, the document's permissions and the locked flag decide;
 * inside one, a comment must be both new and the user's own. Rules that claim every document is in
 * review are made locally, so the global ones stay as they are.
 */
#include "plugin/model/CHVActionHandler.h"
#include "plugin/model/CHVReviewRules.h"
#include "plugin/model/PrepNewAnnotParams.h"
#include "tests/support/ShownComments.h"

namespace {

using enum CPDFilterCategory;
using CHVReviewRulesTest = WithPlugin;

const char* const kSquare = "/Subtype /Square /F 4 /Rect [0 0 20 20] /T (Somebody else)";
// 132 is 128 for locked plus 4 for print.
const char* const kLockedSquare = "/Subtype /Square /F 132 /Rect [0 0 20 20]";

}  // namespace

TEST_F(CHVReviewRulesTest, outsideAReviewThePermissionAndTheFilterDecide) {
  const ShownComments document{{kSquare, kLockedSquare}};
  CPDAnnot *const free = document.comment(0, 0), *const locked = document.comment(0, 1);
  // Without a comment the question is about the document as a whole.
  EXPECT_TRUE(gCHVReviewRules->should(document.shown(), kFilterModify));
  EXPECT_TRUE(gCHVReviewRules->should(document.shown(), kFilterModify, free));
  // One locked comment is enough to refuse the whole list.
  EXPECT_FALSE(gCHVReviewRules->should(document.shown(), kFilterModify, {free, locked}));
  EXPECT_FALSE(gCHVReviewRules->should(HVDoc{}, kFilterModify));

  // Only annotations are denied and everything else is granted. Changing is then refused for the
  // document and for a comment that is not locked, while viewing stays allowed.
  PDModel::setPermissionFilter(
      document, [](PDDoc, int32_t object, int32_t) { return object == kPermAnnotations ? kPermDenied : kPermGranted; });
  EXPECT_FALSE(gCHVReviewRules->should(document.shown(), kFilterModify));
  EXPECT_FALSE(gCHVReviewRules->should(document.shown(), kFilterModify, free));
  EXPECT_TRUE(gCHVReviewRules->should(document.shown(), kFilterView, free));
  PDModel::setPermissionFilter(document, nullptr);
}

TEST_F(CHVReviewRulesTest, inAReviewOnlyOwnNewCommentsMayChange) {
  struct InReview : CHVReviewRules {
    bool isOpenForCollab(HVDoc) const override { return true; }
  } rules;
  const ShownComments document{{kSquare}};
  CPDAnnot* const annot = document.comment(0, 0);
  // The user's own name does not suffice: the comment was in the file already, and only
  // setWasAdded makes it a new one.
  annot->setParam(author_K, authorOfNewAnnots(document.shown()), kNoTrace);
  EXPECT_FALSE(rules.should(document.shown(), kFilterModify, annot));
  annot->setWasAdded(true);
  EXPECT_TRUE(rules.should(document.shown(), kFilterModify, annot));
  // Being new does not suffice either, once the author is somebody else.
  annot->setParam(author_K, "Somebody else", kNoTrace);
  EXPECT_FALSE(rules.should(document.shown(), kFilterModify, annot));
}

TEST_F(CHVReviewRulesTest, aStatusHasAHistoryAndACheckmarkHasNone) {
  const ShownComments document{{kSquare}};
  CPDAnnot* const annot = document.comment(0, 0);
  const CHVActionHandler &review = gCHVActionHandlers.at(Review_K), &marked = gCHVActionHandlers.at(Marked_K);
  EXPECT_TRUE(review.isStateSet(annot, None_K));
  EXPECT_TRUE(marked.isStateSet(annot, Unmarked_K));
  for (const HSAtom state : {HSAtom(Marked_K), HSAtom(Unmarked_K), HSAtom(Marked_K)}) marked.setState(annot, state);
  // The comment is Marked now, which is not the default, but a check mark does not count as long
  // as hidden ones are left out.
  EXPECT_FALSE(CHVActionHandler::hasAnyNonDefaultState(annot, /*includeHidden=*/false));
  for (const HSAtom state : {HSAtom(Accepted_K), HSAtom(Cancelled_K)}) review.setState(annot, state);
  // Three check marks leave one note, as each replaces the one before. Both review states stay in
  // the trail.
  EXPECT_EQ(marked.getAuditTrail(annot).size(), 1);
  EXPECT_EQ(review.getAuditTrail(annot).size(), 2);
  EXPECT_EQ(review.getStateName(Cancelled_K).utf8(), "Cancelled");
}
