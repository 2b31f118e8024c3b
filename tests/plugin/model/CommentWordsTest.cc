// Words that lose their place in a comment are kept once, whoever brings them again.
#include <gtest/gtest.h>

#include "plugin/model/CommentWords.h"
#include "tests/support/ShownComments.h"

namespace {

class CommentWordsTest : public WithPlugin {
 protected:
  static CAgg words(const char* text) { return CAgg::HSAtomMap{{contents_K, text}, {author_K, "Ann"}}; }

  const ShownComments document_{{"/Subtype /Square /Rect [100 600 200 700] /NM (a) /T (Bo) /Contents (first, second)"}};
  // Refers into document_, which has to be declared first.
  CPDAnnot& comment_ = *document_.comment(0, 0);
};

TEST_F(CommentWordsTest, anAnswerKeepsEachTextOnceAtTheCommentThatItWasIn) {
  CPDAnnot* const answer = KeepWordsInAnswer(comment_, words("third"), kUserEdit);
  ASSERT_TRUE(answer);
  EXPECT_EQ(answer->getInReplyTo(), &comment_);
  HSFixedRect rect;
  PDModel::annotationRect(answer->getAnnot(), &rect);
  // Left and top are those of the comment's /Rect.
  EXPECT_EQ(rect.left, 100 * kFixedOne);
  EXPECT_EQ(rect.top, 700 * kFixedOne);

  EXPECT_FALSE(KeepWordsInAnswer(comment_, words("third"), kUserEdit)) << "they are there already";
  // A carriage return stands where the comment has a space, and the words still count as the same.
  EXPECT_FALSE(KeepWordsInAnswer(comment_, words("first,\rsecond"), kUserEdit)) << "the comment has them";
  EXPECT_TRUE(KeepWordsInAnswer(comment_, words("second"), kUserEdit)) << "who cuts a text means the rest";

  // Read before destroy() ends comment_. Name, page and rectangle are what places the later note.
  const CAgg deleted = comment_.getParams({name_K, page_K, rect_K});
  comment_.destroy(true);
  const CPDAnnot* const note = KeepWordsInPlaceOf(document_, deleted, words("fourth"), kUserEdit);
  ASSERT_TRUE(note);
  EXPECT_FALSE(note->getInReplyTo());
  PDModel::annotationRect(note->getAnnot(), &rect);
  EXPECT_EQ(rect.top, 700 * kFixedOne);
}

TEST_F(CommentWordsTest, anotherProgramThatWritesIntoTheCommentGivesItselfAway) {
  const auto marks = [this] {
    return HistoryOfWords(comment_.getAnnot(), comment_.getParam(contents_K).toEStr()).list();
  };
  const std::string first = DigestOfWords("first, second"), third = DigestOfWords("third");
  // With no marks remembered, the history is made from the words themselves: a question mark and
  // the digest with .1, then the digest.
  EXPECT_EQ(marks(), "?" + first + ".1," + first) << "from before its review";
  RememberMarks(comment_, History(first));
  EXPECT_EQ(marks(), first);
  // The words change but the remembered mark does not. As the two no longer agree, the old history
  // is dropped and one starts from the new words.
  comment_.setParam(contents_K, "third", kNoTrace);  // in no review
  EXPECT_EQ(marks(), "?" + third + ".1," + third);
}

}  // namespace
