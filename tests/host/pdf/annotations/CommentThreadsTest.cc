/*
 * Links comments on a page into reply threads and groups, then asks CoreTool who answers whom, who
 * leads a group and where in its thread a comment stands. The fixture gives each test a new
 * document with six text comments, and its helpers turn annotations back into their places on the
 * page, so that expectations are plain numbers. Links are made through CoreTool as well as by
 * writing /IRT and /RT directly, and the answers must follow both.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

#include "host/api/CoreTool.h"
#include "host/api/HavrTextServices.h"
#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"

using viewer::atom;

namespace {

class CommentThreads : public testing::Test {
 protected:
  CommentThreads() : document_(PDModel::newDocument()) {
    constexpr HSFixedRect box{0, 100 * kFixedOne, 100 * kFixedOne, 0};
    page_ = PDModel::newPage(document_, -1, &box);
    // On the new page comments_[i] has number i. The numbers shift as soon as a test removes a
    // comment that is not the last.
    for (PDAnnot& comment : comments_) comment = PDModel::addNewAnnotation(page_, PDModel::kAtEnd, atom("Text"), &box);
  }
  ~CommentThreads() override {
    PDModel::releasePage(page_);
    PDModel::closeDocument(document_);
  }
  std::vector<int> repliesTo(int comment) const {
    std::vector<int> replies;
    for (int32_t i = 0; i < CoreTool::replyCount(page_, comments_[comment]); ++i)
      replies.push_back(numberOf(CoreTool::replyAtIndex(page_, comments_[comment], i)));
    return replies;
  }
  // Walks on until CoreTool hands out an annotation that is not valid, which marks the end of the
  // group.
  std::vector<int> groupOf(int comment) const {
    std::vector<int> group;
    for (PDAnnot member = CoreTool::firstOfGroup(page_, comments_[comment]); PDModel::isAnnotationValid(member);
         member = CoreTool::nextOfGroup(page_, member))
      group.push_back(numberOf(member));
    return group;
  }
  int numberOf(PDAnnot annotation) const { return PDModel::annotationIndex(page_, annotation); }

  PDDoc document_;
  PDPage page_;
  PDAnnot comments_[6];
};

using List = std::vector<int>;

}  // namespace

TEST_F(CommentThreads, repliesComeInTheOrderOfThePageAndFollowEveryChange) {
  const auto& c = comments_;
  EXPECT_EQ(repliesTo(0), List());
  CoreTool::linkReply(page_, c[0], c[4]);
  CoreTool::linkReply(page_, c[0], c[1]);
  CoreTool::linkReply(page_, c[1], c[3]);
  EXPECT_EQ(repliesTo(0), (List{1, 4}));

  const MoxObj state = PDModel::annotationObject(c[1]);
  int32_t index = 0, count = 0;
  // The thread reads 0, 1, 3, 4, since the reply to comment 1 comes before the next reply to
  // comment 0. So comment 4 has index 3 of 4.
  ASSERT_TRUE(CoreTool::placeInThread(page_, c[4], &index, &count));
  EXPECT_EQ(index, 3);
  EXPECT_EQ(count, 4);
  Mox::putEntry(state, atom("StateModel"), Mox::newString(PDModel::objectStore(document_), false, "Review", 6));
  ASSERT_TRUE(CoreTool::placeInThread(page_, c[4], &index, &count));
  EXPECT_EQ(count, 3) << "a review state is no comment of the thread";

  // 3 answers 1 and 1 answers 0, so 0 cannot answer 3. The call has to raise and leave the links
  // as they are.
  EXPECT_FALSE(viewer::shielded([&] { CoreTool::linkReply(page_, c[3], c[0]); })) << "that would be a circle";
  PDModel::removeAnnotation(page_, 0);
  EXPECT_EQ(CoreTool::repliedTo(page_, c[4]), PDAnnot());
  // Back in place 0, it gives the others their old numbers again, and both replies are found
  // without being linked anew.
  PDModel::addAnnotation(page_, 0, c[0]);
  EXPECT_EQ(repliesTo(0), (List{1, 4}));
  Mox::removeEntry(PDModel::annotationObject(c[4]), atom("IRT"));
  EXPECT_EQ(repliesTo(0), (List{1}));
}

// Files of others have chains of groups, also in circles. Who asks for the first of each must get it at once.
TEST_F(CommentThreads, longChainsKnowTheirFirstThroughAllChanges) {
  constexpr int kLength = 30'000;
  constexpr HSFixedRect box{0, 100 * kFixedOne, 100 * kFixedOne, 0};
  std::vector<PDAnnot> chain;
  for (int i = 0; i < kLength; ++i) {
    chain.push_back(PDModel::addNewAnnotation(page_, PDModel::kAtEnd, atom("Square"), &box));
    if (i == 0) continue;
    const MoxObj object = PDModel::annotationObject(chain[i]);
    Mox::putEntry(object, atom("RT"), Mox::newName(PDModel::objectStore(document_), false, atom("Group")));
    Mox::putEntry(object, atom("IRT"), PDModel::annotationObject(chain[i - 1]));
  }
  // Asks two questions about nearly 30,000 members. Walking back link by link would take some 450
  // million steps for each question.
  const auto leads = [&](int first, int from) {
    return std::all_of(chain.begin() + from, chain.end(), [&](PDAnnot member) {
      return CoreTool::firstOfGroup(page_, member) == chain[size_t(first)] &&
             CoreTool::threadRoot(page_, member) == chain[size_t(first)];
    });
  };
  EXPECT_TRUE(leads(0, 0));
  Mox::removeEntry(PDModel::annotationObject(chain[100]), atom("IRT"));
  EXPECT_TRUE(leads(100, 100));
  EXPECT_EQ(CoreTool::firstOfGroup(page_, chain[99]), chain[0]);
  // Now each member from 100 on has an /IRT, so none is first by lacking one. The one that stands
  // first on the page must be the answer.
  Mox::putEntry(PDModel::annotationObject(chain[100]), atom("IRT"), PDModel::annotationObject(chain.back()));
  EXPECT_TRUE(leads(100, 100)) << "in a circle";
  // The fixture's six comments precede the chain, so chain[200] starts out at 206 and its place is
  // looked up. Member 201 then answers something that is on no page and leads the rest.
  PDModel::removeAnnotation(page_, PDModel::annotationIndex(page_, chain[200]));
  EXPECT_TRUE(leads(201, 201));
}

TEST_F(CommentThreads, aGroupKeepsItsMasterFirstAndFindsANewOneWhenItLeaves) {
  const auto& c = comments_;
  EXPECT_EQ(groupOf(2), (List{2}));
  CoreTool::addToGroup(page_, c[3], c[5]);
  CoreTool::addToGroup(page_, c[3], c[1]);
  CoreTool::addToGroup(page_, c[1], c[4]);  // any member will do
  // The master leads although 1 stands before it on the page; the others follow in the order of
  // the page.
  EXPECT_EQ(groupOf(5), (List{3, 1, 4, 5}));
  EXPECT_FALSE(viewer::shielded([&] { CoreTool::addToGroup(page_, c[5], c[3]); }));

  PDAnnot master;
  const PDAnnot all[] = {c[5], c[1], c[4], c[3]};
  EXPECT_TRUE(CoreTool::masterOfList(page_, &master, all, 4));
  EXPECT_EQ(master, c[3]);
  // With a count of 3 the list ends before c[3], and a list without the master has none to report.
  EXPECT_FALSE(CoreTool::masterOfList(page_, &master, all, 3));

  CoreTool::leaveGroup(page_, c[3]);
  EXPECT_EQ(groupOf(3), (List{3}));
  EXPECT_EQ(groupOf(5), (List{1, 4, 5}));
  for (int member : {1, 4, 5}) CoreTool::leaveGroup(page_, c[member]);
  EXPECT_EQ(groupOf(5), (List{5}));
  EXPECT_FALSE(CoreTool::isInGroup(page_, c[1]));
}
