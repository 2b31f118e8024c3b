/*
 * Asks gCPDAnnotFilter which comments take part in which purpose: being shown, printed, listed,
 * changed, exported and so on. The answer is put together from the annotation's flags, its place
 * in a thread or group, the filter set for the document, the hooks and the host's permissions, and
 * the tests vary these one by one. Changes to the settings are followed by setSimpleFilter(),
 * which turns them into the rules in force. The filter is shared by the tests, so observers and
 * hooks that live on the stack are removed before the test ends.
 */
#include <gtest/gtest.h>

#include "plugin/model/CPDAnnotFilter.h"
#include "plugin/model/CPDAnnotLess.h"
#include "tests/support/ShownComments.h"

namespace {

class CPDAnnotFilterTest : public WithPlugin {};

// The numbers of the categories that the comment takes part in.
std::string categoriesOf(CPDAnnot* annot) {
  // Each category adds its digit, so "023457" means that only 1 and 6 refuse. From the table
  // below, a hidden comment loses 1, one that doesn't print loses 0 and a locked one loses 2.
  std::string all;
  for (int category = 0; category <= 7; category++)
    if (gCPDAnnotFilter->should(CPDAnnotFilter::FilterCategory(category), annot)) all += std::to_string(category);
  return all;
}

std::string listed(const ShownComments& document) {
  gCPDAnnotFactory->internPDDoc(document);
  std::string all;
  // Uses the page's own order and the list filter, so the subjects come out in the order in which
  // the test wrote them.
  for (const CPDAnnot* annot : gCPDAnnotFactory->getAnnotVectorForPage(document, 0, CPDSortBy::kSortByInternal, false,
                                                                       CPDFilterCategory::kFilterList))
    all += annot->getParam(subject_K).toEStr().utf8();
  return all;
}

}  // namespace

TEST_F(CPDAnnotFilterTest, flagsAndThreadsDecideForEachPurpose) {
  // The flags add up: 292 is 256 + 32 + 4 and 132 is 128 + 4. A1 and A2 mean the first and second
  // row of this table, so a row put in above them changes what the answers refer to. The last
  // member follows the hidden second row and loses 1 with it.
  const struct {
    const char *annotation, *categories;
  } cases[] = {
      {"/F 4", "0123457"},
      {"/F 6", "023457"},                    // hidden
      {"/F 0", "123457"},                    // does not print
      {"/F 36", "023457"},                   // not seen
      {"/F 292", "0123457"},                 // seen while selected
      {"/F 132", "013457"},                  // locked
      {"/F 4 /IRT A1", "23457"},             // an answer lies in the pop-up
      {"/F 4 /IRT A1 /RT /Group", "01257"},  // a member of a group has no row
      {"/F 4 /IRT A2 /RT /Group", "0257"},   // and goes where its master goes
  };
  ShownComments::Page page;
  for (const auto& one : cases) page.push_back(std::string("/Subtype /Square ") + one.annotation);
  const ShownComments document{page};
  for (int i = 0; i < int(page.size()); i++)
    EXPECT_EQ(categoriesOf(document.comment(0, i)), cases[i].categories) << cases[i].annotation;
  // A question about several comments is answered yes only if each may be changed. The first could
  // be, but index 5 is the locked one.
  EXPECT_FALSE(
      gCPDAnnotFilter->should(CPDFilterCategory::kFilterModify, {document.comment(0, 0), document.comment(0, 5)}));
}

TEST_F(CPDAnnotFilterTest, anAnswerIsListedWithWhatItAnswersAndCirclesEnd) {
  // c and d answer each other and e answers itself. Following /IRT up to the first comment would
  // never end here unless circles are noticed.
  const ShownComments document{{"/Subtype /Text /Subj (a) /T (Ann)", "/Subtype /Text /Subj (b) /T (Bob) /IRT A1",
                                "/Subtype /Text /Subj (c) /T (Ann) /IRT A4",
                                "/Subtype /Text /Subj (d) /T (Bob) /IRT A3",
                                "/Subtype /Text /Subj (e) /T (Ann) /IRT A5"}};
  EXPECT_EQ(listed(document), "abcde");
  // Bob is switched off, yet his b stays, because it answers a comment by Ann that is shown. For
  // the circle of c and d only the end of the search matters, so their place in the list is left
  // open.
  gCPDAnnotFilter->getSettings(document)[Filter_K][Author_K] = CAgg::Map{{"Ann", true}, {"Bob", false}};
  gCPDAnnotFilter->setSimpleFilter(document);
  EXPECT_EQ(listed(document).substr(0, 2), "ab");
  EXPECT_TRUE(listed(document).ends_with("e"));
}

TEST_F(CPDAnnotFilterTest, whatShowsMayBeChangedButForItsOwnLock) {
  // Only Ann is shown. An answer shares the fate of the comment it answers: Bob's second row stays
  // with the first, and Ann's seventh is hidden with the sixth. A lock, on the other hand, isn't
  // handed down: the fourth row is locked, but the answer to it isn't.
  const struct {
    const char* annotation;
    bool mayBeChanged;
  } cases[] = {
      {"/T (Ann)", true},
      {"/T (Bob) /IRT A1", true},
      {"/T (Bob) /IRT A1 /RT /Group", true},  // the other half of a replacement
      {"/T (Bob) /IRT A2 /F 128", false},
      {"/T (Bob) /IRT A4", true},  // the lock above it is not its own
      {"/T (Bob)", false},
      {"/T (Ann) /IRT A6", false},  // hidden with what it answers
      {"/T (Ann) /IRT A6 /F 2 /StateModel (Review) /State (Accepted)", false},
  };
  ShownComments::Page page;
  for (const auto& one : cases) page.push_back(std::string("/Subtype /Text ") + one.annotation);
  const ShownComments document{page};
  gCPDAnnotFilter->getSettings(document)[Filter_K][Author_K]["Ann"] = true;
  gCPDAnnotFilter->setSimpleFilter(document);
  std::vector<CPDAnnot*> all;
  for (int i = 0; i < int(page.size()); i++) all.push_back(document.comment(0, i));
  // A copy, since keep() strips the vector in place and the full list is needed to look up what is
  // gone.
  std::vector<CPDAnnot*> changeable = all;
  gCPDAnnotFilter->keep(CPDFilterCategory::kFilterModify, changeable);
  for (std::size_t i = 0; i < all.size(); i++) {
    EXPECT_EQ(std::ranges::count(changeable, all[i]), cases[i].mayBeChanged) << cases[i].annotation;
    // The question about one comment and the sifting of many have to agree, or a command could be
    // enabled for a comment that it then skips.
    EXPECT_EQ(gCPDAnnotFilter->should(CPDFilterCategory::kFilterModify, all[i]), cases[i].mayBeChanged);
  }
}

TEST_F(CPDAnnotFilterTest, anAnswerStandsForItselfOnceItsCommentIsDeleted) {
  const ShownComments document{{"/Subtype /Text /F 4", "/Subtype /Text /F 4 /IRT A1"}};
  CPDAnnot* const answer = document.comment(0, 1);
  EXPECT_EQ(categoriesOf(answer), "23457");
  // Without its comment the answer is no longer shown inside another's pop-up, so it gains 0 and 1
  // and appears on the page by itself.
  document.comment(0, 0)->destroy(false);
  EXPECT_EQ(categoriesOf(answer), "0123457");
}

TEST_F(CPDAnnotFilterTest, theShowMenuHidesAndShows) {
  const ShownComments document{{"/Subtype /Text /Subj (a) /T (Ann) /CreationDate (D:20240110120000)",
                                "/Subtype /Square /Subj (b) /T (Ann) /CreationDate (D:20240110120001)",
                                "/Subtype /Highlight /Subj (c) /T (Bob) /CreationDate (D:20240101)"}};
  struct Log : CPDAnnotFilterObserver {
    void filterChanged(CPDFilterCategory category, PDDoc) override { text += std::to_string(int(category)); }
    std::string text;
  } log;
  gCPDAnnotFilter->addObserver(&log);
  // The same second as the creation of b and one second after a. The limit itself counts as new,
  // so b stays and a goes.
  const HSTimeRec since{2024, 1, 10, 12, 0, 1, 0, 0, 0};
  gCPDAnnotFilter->filterAll(document, &since);
  // One call for each of the categories 0 to 4; the others are not touched by this filter.
  EXPECT_EQ(log.text, "01234");
  EXPECT_EQ(listed(document), "b");
  EXPECT_TRUE(gCPDAnnotFilter->isEmptyRule(document));
  // Hiding everything is kept apart from a filter that the user has put together: the first counts
  // as an empty rule, the second as a set filter.
  EXPECT_FALSE(gCPDAnnotFilter->isFilterSet(document));
  gCPDAnnotFilter->filterAll(document, nullptr);
  EXPECT_EQ(listed(document), "");
  // Hidden from view and list, the comment still goes along in an export.
  EXPECT_TRUE(gCPDAnnotFilter->should(CPDFilterCategory::kFilterExport, document.comment(0, 0)));
  gCPDAnnotFilter->clearRules(document);
  EXPECT_EQ(listed(document), "abc");
  EXPECT_FALSE(gCPDAnnotFilter->isEmptyRule(document));
  gCPDAnnotFilter->removeObserver(&log);

  // Conditions on different keys must all hold, while the values within one key are alternatives:
  // Ann together with Draw or Markup leaves only her square. A map in which nothing is true shows
  // nothing, but an empty value means no condition at all. With Expiration_K, a comment from that
  // moment on shows even if its class is switched off.
  const struct {
    CAgg::HSAtomMap filter;
    const char* shown;
  } cases[] = {
      {{{Author_K, CAgg::Map{{"Ann", true}}}}, "ab"},
      {{{Author_K, CAgg::Map{{"Ann", true}}}, {Class_K, CAgg::HSAtomMap{{Draw_K, true}, {Markup_K, true}}}}, "b"},
      {{{Class_K, CAgg::HSAtomMap{{Draw_K, false}}}}, ""},
      {{{Class_K, CAgg::HSAtomMap{{Draw_K, false}}}, {Expiration_K, since}}, "b"},
      {{{Class_K, CAgg()}}, "abc"},
  };
  for (const auto& one : cases) {
    gCPDAnnotFilter->getSettings(document)[Filter_K] = one.filter;
    gCPDAnnotFilter->setSimpleFilter(document);
    EXPECT_EQ(listed(document), one.shown);
    // Wrapped in a string to compare the characters and not the two pointers.
    EXPECT_EQ(gCPDAnnotFilter->isFilterSet(document), one.shown != std::string("abc"));
  }
}

TEST_F(CPDAnnotFilterTest, hooksDecideFirst) {
  struct Hook : CPDAnnotFilterHook {
    Answer should(CPDFilterCategory, CPDAnnot*) override { return answer; }
    Answer answer = kReject;
  } hook;
  const ShownComments document{{"/Subtype /Text /F 198"}};  // hidden, locked and read-only
  // A rejection overrules each category but 7, and an acceptance overrules even the hidden and
  // locked flags. Once the hook is gone, the flags count again and cost the comment 1 and 2.
  gCPDAnnotFilter->addHook(&hook);
  EXPECT_EQ(categoriesOf(document.comment(0, 0)), "7");
  hook.answer = CPDAnnotFilterHook::kAccept;
  EXPECT_EQ(categoriesOf(document.comment(0, 0)), "01234567");
  gCPDAnnotFilter->removeHook(&hook);
  EXPECT_EQ(categoriesOf(document.comment(0, 0)), "03457");
}

// A comment that nobody has looked at yet has no handle, and is locked all the same.
TEST_F(CPDAnnotFilterTest, changesNeedPermissionWithoutAHandleToo) {
  const ShownComments document{{"/Subtype /Text", "/Subtype /Text /F 128", "/Subtype /Text /F 2"}};
  // Asks with the host's annotation and not through comment(), so the question itself doesn't call
  // for a handle.
  const auto should = [&](CPDFilterCategory category, int index) {
    return gCPDAnnotFilter->should(category, document.annotation(0, index));
  };
  EXPECT_TRUE(should(CPDFilterCategory::kFilterModify, 0));
  EXPECT_FALSE(should(CPDFilterCategory::kFilterModify, 1));
  // The hidden flag isn't held against an annotation asked about in this way; the lock is.
  EXPECT_TRUE(should(CPDFilterCategory::kFilterView, 2));
  // From here on the host refuses everything, so a comment that could be changed a moment ago
  // can't be any more, and its lock can't be edited either.
  PDModel::setPermissionFilter(document, [](PDDoc, int32_t, int32_t) { return kPermDenied; });
  EXPECT_FALSE(should(CPDFilterCategory::kFilterModify, 0));
  EXPECT_FALSE(gCPDAnnotFilter->canEditLock({document.comment(0, 0)}));
  EXPECT_FALSE(gCPDAnnotFilter->should(CPDFilterCategory::kFilterModify, PDAnnot()));
}

TEST_F(CPDAnnotFilterTest, flagsCountWhileTheyAreHeldBack) {
  const ShownComments document{{"/Subtype /Square /P P1 /Rect [10 10 50 50]"}};
  CPDAnnot* const annot = document.comment(0, 0);
  // Makes sure that the comment shows at first, so that the refusal below comes from the hidden
  // flag alone. That flag counts although delay_K is set along with it.
  ASSERT_TRUE(gCPDAnnotFilter->should(CPDFilterCategory::kFilterView, annot));
  annot->setParams(CAgg::HSAtomMap{{delay_K, true}, {hidden_K, true}}, kNoTrace);
  EXPECT_FALSE(gCPDAnnotFilter->should(CPDFilterCategory::kFilterView, annot));
}
