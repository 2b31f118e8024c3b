/*
 * Sets review states on comments and reads them back as current state, audit trail and filter
 * result. A state is kept as a hidden note in reply to the comment, so it has an author and a
 * date, is undone like other changes and goes with its comment. A model without history keeps one
 * note for each author, and one with history keeps them all. Several tests therefore turn on which
 * note counts when dates are equal, misleading or out of order.
 */
#include <gtest/gtest.h>

#include "plugin/model/CHVActionHandler.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/model/CPDAnnotFilter.h"
#include "tests/support/ShownComments.h"

namespace {

HSAtom atom(const char* word) { return CAgg(word).toHSAtom(); }

// Builds a model of three states that have no properties of their own. With history, setState adds
// a note to the earlier ones; without it, the author's earlier note gives way.
CHVActionHandler newModel(const char* name, HSAtom defaultState, bool history) {
  CAgg::HSAtomMap states;
  for (const char* state : {"None", "Accepted", "Rejected"}) states[atom(state)] = CAgg::HSAtomMap();
  return {atom(name), CHSText(name), states, defaultState, false, history};
}

class CHVActionHandlerTest : public WithPlugin {
 protected:
  CHVActionHandlerTest() { be("Ann"); }
  // The handlers and the preference are global, and tests change both, so they are put back here
  // for the tests that follow.
  ~CHVActionHandlerTest() override {
    CHVActionHandlersInit();
    gCHVPrefMgr->setPref("alwaysUseIdent", true);
  }
  // Comments are written under that name from now on.
  static void be(const char* author) {
    gCHVPrefMgr->setPref("alwaysUseIdent", false);
    gCPDAnnotFactory->setDefaults(Annot_K, kNoAtom, CAgg::HSAtomMap{{author_K, author}});
  }
};

}  // namespace

TEST_F(CHVActionHandlerTest, eachPersonHasOneStateThatChangesAndCanBeTakenBack) {
  const CHVActionHandler review = newModel("Review", atom("None"), false);
  const ShownComments document{{"/Subtype /Square /F 4 /Rect [0 0 20 20]"}};
  CPDAnnot* const annot = document.comment(0, 0);
  // A comment without any notes is in the default state. One that is on no page is in no state at
  // all, not even the default.
  EXPECT_TRUE(review.isStateSet(annot, atom("None")));
  const CPDAnnot* const onNoPage =
      gCPDAnnotFactory->newAnnot(document, CAgg::HSAtomMap{{type_K, Square_K}, {page_K, -1}}, kNoTrace);
  EXPECT_FALSE(review.isStateSet(onNoPage, atom("None")));

  review.setState(annot, atom("Accepted"));
  review.setState(annot, atom("Rejected"));
  be("Bob");
  review.setState(annot, atom("Accepted"));
  std::vector<CPDAnnot*> notes = CHVActionHandler::getStates(annot);
  // Three calls leave two notes, since Ann's Rejected took the place of her Accepted.
  ASSERT_EQ(notes.size(), 2);  // of one second, perhaps
  // Equal dates would leave the order open, so the notes are sorted by author: Ann's is at 0 and
  // Bob's at 1.
  std::ranges::sort(notes, {}, [](const CPDAnnot* note) { return note->getParam(author_K).toEStr().utf8(); });
  EXPECT_EQ(notes[0]->getInReplyTo(), annot);
  EXPECT_EQ(notes[1]->getInReplyTo(), annot);
  EXPECT_EQ(notes[0]->getParam(contents_K), CAgg("Rejected set by Ann"));
  EXPECT_FALSE(gCPDAnnotFilter->should(CPDFilterCategory::kFilterView, notes[0]));
  EXPECT_EQ(review.getCurrentState(annot, "Ann"), atom("Rejected"));
  // Bob's Accepted is enough here, although Ann's state is Rejected.
  EXPECT_TRUE(review.isStateSet(annot, atom("Accepted")));
  EXPECT_EQ(review.getCurrentState(annot).size(), 2);

  // The static question and the filter rule below are not handed a model, so this one is
  // registered under the name that its notes carry.
  gCHVActionHandlers[atom("Review")] = review;
  EXPECT_TRUE(CHVActionHandler::hasAnyNonDefaultState(annot, false));
  using Rule = CPDAnnotFilterMegaRule;
  const CAgg accepted = CAgg::HSAtomMap{{stateModel_K, atom("Review")}, {state_K, atom("Accepted")}};
  EXPECT_TRUE(Rule(Rule::kState, Rule::kEqual, accepted).should(annot));
  // One matching person decides both rules: Bob's Accepted makes kEqual true and kNotEqual false,
  // even though Ann's Rejected differs.
  EXPECT_FALSE(Rule(Rule::kState, Rule::kNotEqual, accepted).should(annot));

  while (document.history().undo()) {
  }
  EXPECT_TRUE(CHVActionHandler::getStates(annot).empty());
  EXPECT_FALSE(CHVActionHandler::hasAnyNonDefaultState(annot, false));
}

TEST_F(CHVActionHandlerTest, aHistoryGrowsInOrder) {
  const CHVActionHandler migration = newModel("Migration", kNoAtom, true);
  // Both squares have the same name. States set on the second must not turn up on the first, so a
  // name alone cannot tie a note to its comment.
  const ShownComments document{{"/Subtype /Square /NM (twin)", "/Subtype /Square /NM (twin)"}};
  document.comment(0, 0);
  CPDAnnot* const annot = document.comment(0, 1);
  EXPECT_EQ(migration.getCurrentState(annot, "Ann"), kNoAtom);
  // The middle state is not in the model and leaves no note, so three calls give a trail of two.
  for (const char* state : {"Accepted", "Unheard of", "Rejected"}) migration.setState(annot, atom(state));
  const std::vector<CAgg> trail = migration.getAuditTrail(annot);
  ASSERT_EQ(trail.size(), 2);
  EXPECT_EQ(trail[0][state_K], CAgg("Accepted"));
  EXPECT_EQ(trail[1][state_K], CAgg("Rejected"));
  EXPECT_TRUE(CHVActionHandler::getStates(document.comment(0, 0)).empty());
}

// All of one second, as by a script.
TEST_F(CHVActionHandlerTest, aCheckMarkBetweenTwoStatesDoesNotBringTheOldOneBack) {
  const ShownComments document{ShownComments::Page(20, "/Subtype /Square")};
  for (int i = 0; i < 20; i++) {
    CPDAnnot* const annot = document.comment(0, i);
    gCHVActionHandlers.at(Review_K).setState(annot, Accepted_K);
    gCHVActionHandlers.at(Marked_K).setState(annot, Marked_K);
    gCHVActionHandlers.at(Review_K).setState(annot, Rejected_K);
    // Review keeps its history, so the Accepted note is still there, and with equal dates the time
    // cannot tell it from Rejected. The one set last has to win, also with a note of another model
    // written in between.
    EXPECT_EQ(gCHVActionHandlers.at(Review_K).getCurrentState(annot, "Ann"), Rejected_K);
  }
}

TEST_F(CHVActionHandlerTest, statesGoWithTheirCommentAndComeBackWithIt) {
  const ShownComments document{{"/Subtype /Square", "/Subtype /Text /IRT A1 /Contents (reply)",
                                "/Subtype /Text /F 2 /T (Bob) /StateModel (Review) /State (Accepted) /IRT A1"}};
  CPDAnnot* const annot = document.comment(0, 0);
  gCHVActionHandlers.at(Marked_K).setState(annot, Marked_K);
  // Four annotations are on the page by now: the square, the reply, Bob's state and the new check
  // mark. Both state notes go with the square, and only the reply stays.
  annot->destroy(true);
  const auto countAnnots = [&] { return PDModel::countAnnotations(CSmartPDPage(document, 0)); };
  EXPECT_EQ(countAnnots(), 1) << "the reply";
  for (int i = 0; i < 2; i++) {
    document.history().undo();
    // The comment is fetched anew after each undo, because annot was destroyed. The second round
    // shows that what came back can be removed and restored once more, states included.
    EXPECT_TRUE(gCHVActionHandlers.at(Marked_K).isStateSet(document.comment(0, 0), Marked_K));
    EXPECT_EQ(gCHVActionHandlers.at(Review_K).getCurrentState(document.comment(0, 0), "Bob"), Accepted_K);
    document.history().redo();
    EXPECT_EQ(countAnnots(), 1);
  }
}

TEST_F(CHVActionHandlerTest, onlyHiddenNotesCount) {
  const std::string rejected = "/Subtype /Text /T <FEFF0041006E006E> /StateModel (Review) /State (Rejected) ";
  const std::string accepted = "/Subtype /Text /T (Ann) /StateModel (Review) /State (Accepted) ";
  // A1 is the first annotation of the page, the square. Of the six notes only the first two count
  // for it: the third is not hidden, the fourth answers that visible note, and the last two answer
  // each other.
  const ShownComments document{{"/Subtype /Square", accepted + "/F 2 /IRT A1 /M (D:20250101)",
                                rejected + "/F 2 /IRT A1 /M (D:20240101)", accepted + "/IRT A1",
                                accepted + "/F 2 /IRT A4", accepted + "/F 2 /IRT A7", accepted + "/F 2 /IRT A6"}};
  const CHVActionHandler review = newModel("Review", atom("None"), false);
  EXPECT_EQ(CHVActionHandler::getStates(document.comment(0, 0)).size(), 2);
  // The date decides, not the place in the list: Accepted of 2025 stands before Rejected of 2024
  // and still is the current state.
  EXPECT_EQ(review.getCurrentState(document.comment(0, 0), "Ann"), atom("Accepted"));
  EXPECT_LE(CHVActionHandler::getStates(document.comment(0, 5)).size(), 1);  // a circle of two
}

TEST_F(CHVActionHandlerTest, aCheckMarkSetInTwoCopiesCanBeRemovedOnceTheyAreMerged) {
  const std::string marked = "/Subtype /Text /F 2 /T (Ann) /StateModel (Marked) /State (Marked) /IRT A1 ";
  const ShownComments document{{"/Subtype /Square", marked + "/M (D:20240101)", marked + "/M (D:20990101)"}};
  CPDAnnot* const annot = document.comment(0, 0);
  // One note is dated 2099, later than any note written now. Unmarked can hold only if that note
  // no longer counts, so it is not enough to write a newer one or to deal with just one of the
  // two.
  gCHVActionHandlers.at(Marked_K).setState(annot, Unmarked_K);
  EXPECT_TRUE(gCHVActionHandlers.at(Marked_K).isStateSet(annot, Unmarked_K));
}

// People review copies of a document, whose lists have the comments in other orders.
TEST_F(CHVActionHandlerTest, theLatestStateIsTheSameInAllCopies) {
  const struct {
    const char *author, *state, *date;
    int answered;  // one of these, or the comment
  } notes[] = {{"Ann", "Accepted", "20250102", -1},
               {"Kai", "Rejected", "20250103", -1},
               {"Kai", "Accepted", "20250104", 0},
               {"Kai", "None", "20250101", 2}};  // from a computer whose clock is behind
  const CHVActionHandler review = newModel("Review", atom("None"), true);
  std::vector<int> order{0, 1, 2, 3};
  // The order starts sorted and the loop ends when it is sorted again, so all 24 orders of the
  // four notes are tried.
  do {
    ShownComments::Page page{"/Subtype /Square"};
    for (const int which : order) {
      const auto& [author, state, date, answered] = notes[which];
      // The square is A1 and the notes follow from A2, hence the 2. In the order 2, 0, 1, 3 note 0
      // is at position 1, so note 2 answers A3, which comes after it in the list.
      const auto place = answered < 0 ? 1 : 2 + std::distance(order.begin(), std::ranges::find(order, answered));
      page.push_back("/Subtype /Text /F 2 /StateModel (Review) /T (" + std::string(author) + ") /State (" + state +
                     ") /M (D:" + date + ") /IRT A" + std::to_string(place));
    }
    const ShownComments document{page};
    std::string trail;
    for (const CAgg& record : review.getAuditTrail(document.comment(0, 0)))
      trail += record[author_K].toEStr().utf8() + " " + record[state_K].toEStr().utf8() + ", ";
    // Dates give the order, except that an answer comes after the note it answers. Kai's None has
    // the earliest date, but answers the Accepted of 20250104 and so comes last.
    EXPECT_EQ(trail, "Ann Accepted, Kai Rejected, Kai Accepted, Kai None, ");
  } while (std::ranges::next_permutation(order).found);
}
