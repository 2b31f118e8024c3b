#include "host/api/Pathlet.h"
#include "host/core/Errors.h"
#include "plugin/collab/offline/CPDOfflineMgr.h"
#include "plugin/collab/records/ReviewURLs.h"
#include "plugin/core/url/URLEncoding.h"
#include "plugin/core/values/HSCabEntries.h"
#include "plugin/sync/CResourceManager.h"
#include "plugin/tracker/sources/ReviewFeeds.h"
#include "tests/plugin/collab/records/ReviewFolder.h"
#include "tests/plugin/tracker/sources/AddReview.h"
#include "tests/plugin/tracker/window/TrackerDriver.h"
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
  EXPECT_EQ(takeAlertLog(),
            std::vector<std::string>{"Do you really want to remove the review titled \"a.pdf\"?\n\nOnly your "
                                     "list loses it. The document stays, and the review goes on for "
                                     "the others."});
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
  closeShown(view);
  for (const auto& [comments, place] :
       {std::pair{"https://ann:secret@dav.example.org/comments/", "\"dav.example.org\""},
        {"file:///srv/our%20plans/", "\"/srv/our plans/\""}}) {
    review->setCommentSourceURL(comments);
    const MailProgram mail;
    follow(CreateReviewInviteURLWithDocID(review->getDocID()));
    EXPECT_FALSE(mail.wasCalled());
    runIdleWork();
    const MailProgram::Call call = mail.call();
    const std::string link = PercentDecodeURL(call.arguments.back());
    EXPECT_TRUE(link.starts_with("mailto:?subject=Please Join this Shared Review: 50% of %server_name%.pdf&body="))
        << link;
    EXPECT_NE(
        link.find(std::string("document 50% of %server_name%.pdf. Comments for this review are stored in ") + place),
        link.npos)
        << link;
    EXPECT_EQ(link.find("_msg%"), link.npos);
    EXPECT_EQ(call.attachment, folder.pdf());
  }
}

TEST_F(ReviewLinksTest, allReviewersAreWrittenTo) {
  Info* const review = folder.begin(folder.open("a.pdf"));
  review->setInvitees("bo@example.org");
  review->setBCCed("cy@example.org");
  const MailProgram mail(R"(printf '%s\n' "$@" >arguments; touch file done)");
  follow("havrela:Review?emailAllReviewers=" + review->getDocID());
  EXPECT_EQ(PercentDecodeURL(mail.call().arguments.back()),
            "mailto:bo@example.org?bcc=cy@example.org&subject=REMINDER: Please review and comment on a.pdf");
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

class LinksInWindowTest : public TrackerDriver {
 protected:
  void go(const std::string& link) {
    run([=] { follow(link); });
  }
  static std::string inbox(const std::string& key, const std::string& url) {
    return "havrela:Inbox?" + key + "=" + PercentEncodeRFC1738(url);
  }
};

TEST_F(LinksInWindowTest, linksLeadToTheirDialogs) {
  for (const auto& [field, text] : {std::pair{kName, "Ann"}, {kEmail, "ann@example.org"}})
    HavrView::setIdentityText(field, CHSText(text).get());
  open({{}});
  for (const auto& [kind, title] : {std::pair{"EmailReview", "Start a Review by Mail"},
                                    {"SharedReview", "Start a Shared Review"},
                                    {"ApprovalWorkflow", "Ask for Approval"}}) {
    go(std::string("havrela:Review?initiate=") + kind);
    click(at("Cancel", window(title)));
    EXPECT_FALSE(showsWindow(title));
  }
  go("havrela:Review?initiate=OnlineReview");
  ASSERT_TRUE(waitFor([&] { return showsPart("Choose a place for the comments first."); }));
  click("OK");  // and the script follows the link to the preferences
  EXPECT_TRUE(item("olbl", window("Preferences")));
  click("Cancel");
}

TEST_F(LinksInWindowTest, aSubscriptionIsUpdatedAndSelected) {
  const std::string url = put("a.xml", feedOf("A", itemOf("one")));
  answerNextAlert(1);
  go(inbox("addFeed", url));
  ASSERT_TRUE(becomes({"A (1)*", "  one*"}));
  put("a.xml", feedOf("A", itemOf("one") + itemOf("two")));
  go(inbox("updateFeed", url));
  ASSERT_TRUE(becomes({"A (2)*", "  one*", "  two*"}));
  TrackerPanelShow(false);
  go(inbox("selectFeed", url + "#two"));
  EXPECT_EQ(selectedRow(), "two");

  go(inbox("convert", url));
  EXPECT_TRUE(waitFor([] { return shownDocuments().size() == 1; }));
  EXPECT_NE(resources().isResourceKnown(url, true), kNoResource);
}

TEST_F(LinksInWindowTest, aFeedThatNobodyHasSubscribedToIsFetchedOnlyForItsConversion) {
  const std::string url = put("a.xml", feedOf("A", itemOf("one"))), missing = server.url("gone.xml");
  go(inbox("convert", url));
  EXPECT_TRUE(waitFor([] { return shownDocuments().size() == 1; }));
  go(inbox("convert", missing));
  ASSERT_TRUE(waitFor([&] { return showsPart("There was a problem with the subscription URL"); }));
  click("OK");
  EXPECT_EQ(shownDocuments().size(), 1u);
  for (const std::string& feed : {url, missing}) EXPECT_EQ(resources().isResourceKnown(feed, true), kNoResource);
}

TEST_F(LinksInWindowTest, anOfflineCopyIsSelectedAndRemovedWithoutItsReview) {
  const std::string id = addReview("plan.pdf", Info::kEmailReview, Info::kInitiated).getDocID();
  const std::string copy = std::string(getenv("HOME")) + "/copy.pdf";
  PDModel::closeDocument(openNewDocument("copy.pdf"));
  const PDDoc online = openNewDocument("plan.pdf");
  gCPDOfflineMgr->registerOfflineCopy(online, CHSPathName::fromPlatformPath(copy));
  HSCabPutString(gCPDOfflineMgr->findOfflineInfo(id, true), "remoteURL", "http://example.invalid/plan.pdf");
  PDModel::closeDocument(online);

  go(ReviewFeeds::linkToItem(ReviewFeeds::kOffline, id));
  ASSERT_EQ(selectedRow(), copy);
  click("Remove");
  click("OK");
  EXPECT_TRUE(records().findInfoForDocID(id));
  EXPECT_FALSE(gCPDOfflineMgr->findOfflineInfo(id, true));
}

}  // namespace
