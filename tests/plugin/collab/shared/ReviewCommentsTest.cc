// What a review has, from the feeds that its people have written.
#include "plugin/collab/shared/ReviewComments.h"
#include "plugin/core/miTime.h"
#include "plugin/model/CPDAnnotImpl.h"
#include "plugin/model/CommentWords.h"
#include "synchronizer/shared/LostTexts.h"
#include "tests/support/WithPlugin.h"

namespace {

using ReviewCommentsTest = WithPlugin;
using Texts = std::map<std::string, std::string>;

// Each comment has had the texts one after the other.
ReviewComments::Feed feedOf(const std::string& person,
                            const std::map<std::string, std::vector<std::string>>& comments) {
  const CEStr author = person + " (" + person + "@example.org)";
  ReviewComments::Feed feed{.reviewer = author, .isAtItsAddress = true};
  for (const auto& [name, texts] : comments) {
    // Only the last text becomes the words of the record. The earlier ones live on as digests in
    // the history, so a comment needs at least one text here.
    const CAgg::Vector runs{CAgg::Map{{"text", texts.back()}}};
    const CAgg record = CAgg::HSAtomMap{{name_K, name},          {page_K, 0},
                                        {author_K, author},      {modDate_K, miTimeGetTime(1'600'000'000)},
                                        {rect_K, HSFixedRect{}}, {richContents_K, runs}};
    ReviewComments::Comment comment(record, {});
    // The history grows from the oldest to the newest: {"first", "kept"} gives the digest of
    // "first", then that of "kept", which the record shows.
    for (const std::string& text : texts) comment.history.grow(DigestOfWords(text));
    feed.comments.emplace(CAnnotRef{name, 0}, std::move(comment));
  }
  return feed;
}

// Keyed by name alone, which is enough because feedOf puts its comments on page 0.
Texts shown(const ReviewComments& review) {
  Texts shown;
  for (const auto& [reference, one] : review.all())
    if (!one.isGone())
      shown[reference.name.utf8()] = CPDAnnotImpl::textOfRuns(one.comment->record[richContents_K]).utf8();
  return shown;
}

TEST_F(ReviewCommentsTest, aNoteWithWordsThatItsCommentHasGoesAlsoWhenSomebodyHasWrittenIntoACopyOfIt) {
  // The name of a note follows from the comment it belongs to and the digest of the words, so the
  // test can work out both names beforehand.
  const std::string note = nameForLostText("a", DigestOfWords("kept")),
                    answer = nameForLostText(note, DigestOfWords("by Bo"));
  ReviewComments review;
  review.setFeed("ann", feedOf("ann", {{"a", {"first", "kept"}}, {note, {"kept"}}}));
  // Bo's copy of the note starts with Ann's "kept" and goes on with his own words; the adoption is
  // entered under the same name and page.
  ReviewComments::Feed adopted = feedOf("bo", {{note, {"kept", "by Bo"}}});
  adopted.adoptions[{note, 0}] = miTimeGetTime(1'600'000'000);
  review.setFeed("bo", std::move(adopted));
  // "a" itself shows "kept", so the note would only repeat it. Bo's words survive under the name
  // of an answer to the note.
  EXPECT_EQ(shown(review), (Texts{{"a", "kept"}, {answer, "by Bo"}}));
}

// The forger claims to have written Bo's words, and to have replaced them.
TEST_F(ReviewCommentsTest, noFeedTakesTheWordsOfAnotherByClaimingTheirComment) {
  // One name sorts before "bo" and the other after it, so the outcome may not hang on the order of
  // the feeds.
  for (const char* forger : {"aaron", "zoe"}) {
    ReviewComments review;
    review.setFeed("bo", feedOf("bo", {{"a", {"genuine"}}}));
    review.setFeed(forger, feedOf(forger, {{"a", {"genuine", "forged"}}}));
    // Only the words are compared: under which names the two texts stand is left open.
    std::set<std::string> words;
    for (const auto& [name, text] : shown(review)) words.insert(text);
    EXPECT_EQ(words, (std::set<std::string>{"forged", "genuine"})) << forger;
  }
}

}  // namespace
