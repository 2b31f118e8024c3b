/*
 * Joins condition bits into sets, asks HFHVGenericBoolProc whether a set holds, and compares the
 * answers with tables. This is done with no document, then with a shown page, and last with review
 * rules that claim the document. Bits of a set must hold together, but kAlways outweighs kNever,
 * and without a document kOrNoDocument outweighs kHasDocument though not kNever.
 */
#include "plugin/model/CHVReviewRules.h"
#include "plugin/model/HFHVGenericBoolProc.h"
#include "tests/support/ShownPage.h"

namespace {

bool holds(uint32_t conditions) { return HFHVGenericBoolProc(HFHVConditions(conditions)); }

void expectAll(std::initializer_list<std::pair<uint32_t, bool>> cases) {
  for (const auto& [conditions, expected] : cases) EXPECT_EQ(holds(conditions), expected) << std::hex << conditions;
}

}  // namespace

TEST_F(WithPlugin, withoutADocumentOnlyFewConditionsHold) {
  expectAll({{0, true},
             {kAlways | kNever, true},
             {kNever, false},
             {kHasDocument, false},
             {kNotInReview, false},
             {kOrNoDocument | kHasDocument, true},
             {kOrNoDocument | kNever, false},
             {0x30, true}});  // bits without a meaning
}

TEST_F(ShownPage, conditionsOfTheActiveDocument) {
  expectAll({{kHasDocument | kMayComment | kNotCertified | kNotInBrowser | kNotInReview | kNotInEMailReview, true},
             {kHasSelectedText, false},
             {kIsCertified, false},
             {kInBrowser, false},
             {kInBrowserOnlyForReview, true},
             {kMaySummarize | kMayModify, true},
             {kHasDocument | kInReview, false}});

  // Denies the operations on the document object except kPermSecurity. kMaySummarize and
  // kMayModify fall with them, while kMayComment still holds.
  PDModel::setPermissionFilter(model, [](PDDoc, int32_t object, int32_t operation) {
    return object == kPermDocument && operation != kPermSecurity ? kPermDenied : kPermGranted;
  });
  expectAll({{kMaySummarize, false}, {kMayModify, false}, {kMayComment, true}});
  PDModel::setPermissionFilter(model, nullptr);
}

TEST_F(ShownPage, reviewsHaveTheirSay) {
  struct : CHVReviewRules {
    bool isOpenForCollab(HVDoc) const override { return true; }
    bool isOpenForEMailCollab(HVDoc) const override { return true; }
    bool ownAnnots(HVDoc, const std::vector<CPDAnnot*>&) const override { return false; }
  } review;
  // The rules object lives on this stack, so the global pointer must be put back before the
  // function ends, or later calls would reach a dead object.
  CHVReviewRules* const before = gCHVReviewRules;
  CHVReviewRulesReplace(&review);
  expectAll({{kMayComment, false}, {kInReview | kInEMailReview, true}, {kNotInReview, false}});
  CHVReviewRulesReplace(before);
}
