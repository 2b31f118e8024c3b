// Replies lie under the comment that they answer, and go where it goes.
#include <gtest/gtest.h>

#include "tests/support/ShownComments.h"

namespace {

class RepliesTest : public WithPlugin {
 protected:
  // Subject, left and top side of each annotation of a page, in the order of its list.
  static std::string places(const ShownComments& document, int page) {
    // The document has to be interned before the factory can be asked for the comments of a page.
    gCPDAnnotFactory->internPDDoc(document);
    std::string all;
    for (CPDAnnot* comment : gCPDAnnotFactory->getAnnotVectorForPage(document, page)) {
      HSFixedRect rect;
      PDModel::annotationRect(comment->getAnnot(), &rect);
      all += comment->getParam(subject_K).toEStr().utf8() + "(" + std::to_string(rect.left / kFixedOne) + "," +
             std::to_string(rect.top / kFixedOne) + ") ";
    }
    return all;
  }

  // "comment" is the second in the list, so A2 points to it and A1 to "answer". "state" and
  // "second" hang on "answer", two levels below the comment. "member" belongs to a group with it
  // and is no reply.
  const ShownComments document_{
      {"/Subtype /Text /Subj (answer) /NM (answer) /IRT A2 /F 28 /Rect [100 182 120 200]",
       "/Subtype /Square /Subj (comment) /NM (comment) /C [1 0 0] /F 4 /Rect [100 150 160 200]",
       "/Subtype /Square /Subj (member) /NM (member) /IRT A2 /RT /Group /F 4 /Rect [300 150 360 200]",
       "/Subtype /Text /Subj (state) /NM (state) /IRT A1 /F 30 /Rect [100 182 120 200] /StateModel (Review)",
       "/Subtype /Text /Subj (second) /NM (second) /IRT A1 /RT /R /F 28 /Rect [110 182 130 200]"},
      {}};
  // Members are set up in the order of their declaration, so document_ must stay above these two.
  const std::string before_ = places(document_, 0);
  CPDAnnot& comment_ = *document_.comment(0, 1);
};

TEST_F(RepliesTest, followOnThePage) {
  // Left 100 becomes 150 and top 200 becomes 170. The answers to the answer shift by the same
  // amount, while the group member stays at (300, 200).
  comment_.setParam(rect_K, comment_.getParam(rect_K).toCFPRect().offset(50, -30), kUserEdit);
  EXPECT_EQ(places(document_, 0), "answer(150,170) comment(150,170) member(300,200) state(150,170) second(160,170) ");
  document_.history().undo();
  EXPECT_EQ(places(document_, 0), before_);
  // Nothing is left to undo, so the moves of the replies belong to the user's single step.
  EXPECT_FALSE(document_.history().canUndo());
}

TEST_F(RepliesTest, followToAnotherPage) {
  // Page and rectangle are set in one call to make one step in the history.
  comment_.setParams(CAgg::HSAtomMap{{page_K, 1}, {rect_K, comment_.getParam(rect_K).toCFPRect().offset(50, -30)}},
                     kUserEdit);
  EXPECT_EQ(places(document_, 0), "member(300,200) ");
  const std::string after = places(document_, 1);
  // The order counts too: on the new page the replies come before what they answer, so they lie
  // beneath it.
  EXPECT_EQ(document_.subjects(1), "second state answer comment ");
  EXPECT_EQ(gCPDAnnotFactory->getAnnotVectorForPage(document_, 1)[2]->getInReplyTo(), &comment_);

  document_.history().undo();
  EXPECT_EQ(places(document_, 0), before_);
  EXPECT_EQ(places(document_, 1), "");
  EXPECT_FALSE(document_.history().canUndo());
  document_.history().redo();
  EXPECT_EQ(places(document_, 1), after);
}

}  // namespace
