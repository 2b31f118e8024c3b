#include "host/api/Pathlet.h"
#include "host/core/Errors.h"
#include "plugin/collab/records/ReviewURLs.h"
#include "plugin/core/url/URLEncoding.h"
#include "plugin/sync/CResourceManager.h"
#include "tests/plugin/collab/records/ReviewFolder.h"
#include "tests/support/MailProgram.h"

namespace {

using namespace viewer;
using Info = CWorkflowInfo;

void follow(const std::string& link) { HavrViewUserInterface::runURLCommand(link.c_str()); }

class ReviewLinksTest : public WithPlugin {
 protected:
  const ReviewFolder folder;
};

TEST_F(ReviewLinksTest, aLinkOpensFirstAndThenAsksBeforeItRemoves) {
  const HVDoc view = folder.open("a.pdf");
  const std::string id = folder.begin(view)->getDocID();
  closeShown(view);
  for (const std::string& idle :
       {CreateOfflineOpenURLWithDocID(id), CreateReviewRemoveURLWithDocID("unknown"),
        std::string("havrela:Review?open=&&remove&=x&UIPolicy=0"), std::string("havrela:Review")})
    follow(idle);
  EXPECT_TRUE(shownDocuments().empty());
  EXPECT_TRUE(takeAlertLog().empty());

  answerNextAlert(2);
  follow(CreateReviewRemoveURLWithDocID(id) + "&open=" + id);
  EXPECT_EQ(shownDocuments().size(), 1u);
  EXPECT_EQ(takeAlertLog(), std::vector<std::string>{"Do you really want to remove the review titled \"a.pdf\"?"});
  EXPECT_TRUE(records().findInfoForDocID(id));
  answerNextAlert(1);
  follow(CreateReviewRemoveURLWithDocID(id));
  EXPECT_FALSE(records().findInfoForDocID(id));
}

TEST_F(ReviewLinksTest, noLinkRunsAnotherCommand) {
  folder.open("a.pdf");
  for (const char* link : {"havrela:DeleteAll", "havrela:Summarize?Print=1", "havrela:", "havrela:Nothing?a=b"})
    EXPECT_FALSE(shielded([&] { follow(link); })) << link;
}

TEST_F(ReviewLinksTest, aSharedReviewInvitesWithItsFileOrItsAddress) {
  const HVDoc view = folder.open("50% of %server_name%.pdf");
  Info* const review = folder.begin(view, Info::kSharedReview);
  review->setCommentSourceURL("https://ann:secret@dav.example.org/comments/");
  closeShown(view);
  const MailProgram mail;
  follow(CreateReviewInviteURLWithDocID(review->getDocID()));
  EXPECT_FALSE(mail.wasCalled());
  runIdleWork();
  const MailProgram::Call call = mail.call();
  const std::string link = PercentDecodeURL(call.arguments.back());
  EXPECT_TRUE(link.starts_with("mailto:?subject=Please Join this Shared Review: 50% of %server_name%.pdf&body="))
      << link;
  EXPECT_NE(link.find("document 50% of %server_name%.pdf. Comments for this review are stored on the server named "
                      "\"dav.example.org\""),
            link.npos)
      << link;
  EXPECT_EQ(link.find("_msg%"), link.npos);
  EXPECT_EQ(call.attachment, folder.pdf());
}

TEST_F(ReviewLinksTest, aFeedIsAddedAndRemovedOnlyWithConsent) {
  CResourceManager& resources = *CResourceManager::sm_instance;
  const std::string feed = "http://127.0.0.1:9/news.xml?a=1&b=2";
  const auto isSubscribed = [&] { return resources.isResourceKnown(feed, true) != kNoResource; };
  for (const char* bad : {"ftp%3A%2F%2Fhost%2Fa", "file:///etc/passwd", "news"}) {
    follow(std::string("havrela:Inbox?addFeed=") + bad);
    EXPECT_TRUE(takeAlertLog().at(0).starts_with("There was a problem with the subscription URL")) << bad;
  }
  for (const auto& [key, button, expected] :
       {std::tuple{"addFeed", 2, false}, {"addFeed", 1, true}, {"removeFeed", 2, true}, {"removeFeed", 1, false}}) {
    answerNextAlert(button);
    follow(std::string("havrela:Inbox?") + key + "=" + PercentEncodeRFC1738(feed));
    EXPECT_EQ(isSubscribed(), expected) << key << button;
  }
}

}  // namespace
