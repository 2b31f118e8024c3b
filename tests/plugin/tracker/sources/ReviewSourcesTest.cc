// The tab of reviews, as it is made of records, offline copies and servers.
#include "plugin/collab/offline/CPDOfflineMgr.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/values/HSCabEntries.h"
#include "plugin/tracker/sources/ReviewFeeds.h"
#include "tests/plugin/tracker/sources/AddReview.h"
#include "tests/plugin/tracker/window/TrackerDriver.h"

namespace {

using namespace ReviewFeeds;
using enum CWorkflowInfo::WorkflowType;
using enum CWorkflowInfo::ReviewDirection;

constexpr const char *kSentRow = "Reviews I've Sent", *kJoinedRow = "Reviews I've Joined";

class ReviewSources : public TrackerDriver {
 protected:
  static CAgg elementsOf(const char* feed, int32_t item) { return resources().getContents(feed, item)[Extension_K]; }
};

TEST_F(ReviewSources, reviewsAreListedByDirectionAndFolderAndApprovalsNever) {
  addReview("approval.pdf", kApproval, kInitiated);
  addReview("unknown to the Synchronizer.pdf", kSharedReview, kInitiated);
  CWorkflowInfo& filed = addReview("filed.pdf", kEmailReview, kInitiated);
  const std::string joined = addReview("joined.pdf", kEmailReview, kReceived).getDocID();
  run([&] { ReviewPanelSelect(kEmailReview, joined.c_str()); });
  EXPECT_EQ(rows(), (Rows{kSentRow, "  filed.pdf", kJoinedRow, "  joined.pdf"}));
  EXPECT_EQ(selectedRow(), "joined.pdf");
  EXPECT_TRUE(waitFor([&] { return showsPart("Review by email, started by ann@example.invalid"); }));

  for (const char* folder : {"Spring", "Autumn"}) CWorkflowMgr::get().addWorkflowFolder(kSent, folder);
  filed.setFolder("Spring");
  addReview("loose.pdf", kEmailReview, kInitiated);
  EXPECT_TRUE(becomes({kSentRow, "  Autumn", "  Spring", "    filed.pdf", "  loose.pdf", kJoinedRow, "  joined.pdf"}));
  filed.setSourceDocumentPath(CHSPathName::fromPlatformPath("/plans/first.pdf"));
  filed.setPosition(1);
  EXPECT_TRUE(becomes({kSentRow, "  Autumn", "  Spring", "    /plans/first.pdf", "      filed.pdf", "  loose.pdf",
                       kJoinedRow, "  joined.pdf"}));
  EXPECT_EQ(selectedRow(), "joined.pdf");
  click(kSentRow);
  ASSERT_TRUE(waitFor([&] { return showsPart("loose.pdf") && showsPart("that I have initiated"); }));
  takePicture("tracker-list");
}

TEST_F(ReviewSources, oneFailingReviewMakesItsServerRedAndNoLoginShows) {
  const std::string good = put("good.xml", feedOf("Good", ""));
  addReview("good.pdf", kSharedReview, kInitiated, good);
  CWorkflowInfo& bad = addReview("bad.pdf", kSharedReview, kInitiated, server.url("bad.xml"));
  HSExtra::removeEntry(bad.getCab(), "localPathName");
  HSCabPutString(bad.getCab(), "remoteURL", "http://ann:s3cret@example.invalid/bad.pdf");
  for (const std::string& url : {good, server.url("bad.xml")})
    resources().setState(resources().isResourceKnown(url, true), CResource::kRequest);
  show(nullptr);
  click("Refresh");
  const auto statuses = [] {
    std::multiset<int32_t> all;
    for (CAgg elements = elementsOf(kServers, 0); const CAgg& record : elements[review("serverReviews")].toVector())
      all.insert(record[review("connectionStatus")].toHSInt32());
    return all;
  };
  ASSERT_TRUE(waitFor([&] { return statuses() == std::multiset{200, 404}; }));
  EXPECT_EQ(elementsOf(kServers, 0)[inbox("icon")], CAgg("local://A_RevTrackerServRed_Sm_N.png"));
  click("Reviews on 127.0.0.1");
  EXPECT_TRUE(waitFor([&] { return showsPart("There is no such folder"); }));
  takePicture("tracker-server");
  run([&] { ReviewPanelSelect(kSharedReview, bad.getDocID().c_str()); });
  EXPECT_TRUE(waitFor([&] { return showsPart("http://example.invalid/bad.pdf"); }));

  put("bad.xml", feedOf("Mended", ""));
  click("Refresh");
  EXPECT_TRUE(waitFor([] { return elementsOf(kServers, 0)[review("hasConnected")] == CAgg("CONNECTED"); }));
}

TEST_F(ReviewSources, aCommentFeedIsFetchedOnceAndAddsOnlyElementsOfReviews) {
  addReview("plan.pdf", kEmailReview, kReceived)
      .setCommentFeed(
          put("comments.xml", feedOf("Comments", "<r:augmentReview xmlns:r='" MARQEL_REVIEWS_NAMESPACE "'>"
                                                 "<r:phase>late</r:phase><inbox:feedUI>evil.js</inbox:feedUI>"
                                                 "<r:isOffline>havrela:Review?remove=1</r:isOffline>"
                                                 "</r:augmentReview>" +
                                                     itemOf("A note"))));
  show(nullptr);
  ASSERT_TRUE(becomes({kSentRow, kJoinedRow, "  plan.pdf", "    A note*"}));
  EXPECT_TRUE(waitFor([] { return elementsOf(kJoined, 0)[review("phase")] == CAgg("late"); }));
  EXPECT_FALSE(elementsOf(kJoined, 0).has(inbox("feedUI")));
  EXPECT_FALSE(elementsOf(kJoined, 0).has(review("isOffline")));  // the review's page makes a link of it

  click("A note");
  TrackerPanelShow(false);
  show(nullptr);
  ASSERT_TRUE(becomes({kSentRow, kJoinedRow, "  plan.pdf", "    A note"}));
  subscribe(put("later.xml", feedOf("Later", "")));
  ASSERT_TRUE(becomes({"Later"}));
  EXPECT_EQ(server.requests(), (Rows{"GET /comments.xml", "GET /later.xml"}));
}

// A review may name a driver that has no page of its own, and gets the built-in one.
TEST_F(ReviewSources, anInitiatorsNameBringsNoLinkOntoThePage) {
  const std::string name = "<a href='havrela:Review?remove=1'>Ann</a>";
  CWorkflowInfo& info = addReview("plan.pdf", kEmailReview, kReceived);
  info.setInitiator(name);
  info.setTrackerUI("urn://viewer/Reviews/Start");
  run([&] { ReviewPanelSelect(kEmailReview, info.getDocID().c_str()); });
  ASSERT_TRUE(waitFor([&] { return showsPart("Written by"); }));
  EXPECT_TRUE(showsPart("href='havrela:"));
}

TEST_F(ReviewSources, anOfflineCopyHasItsPageAndOneWithoutAnIDIsLeftOut) {
  const std::string home = getenv("HOME");
  for (const std::string name : {"whole", "broken"}) {
    const PDDoc online = openNewDocument(name + " online.pdf");
    PDModel::closeDocument(openNewDocument(name + ".pdf"));
    gCPDOfflineMgr->registerOfflineCopy(online, CHSPathName::fromPlatformPath(home + "/" + name + ".pdf"));
    const HSCabinet record = gCPDOfflineMgr->findOfflineInfo(online, true);
    ASSERT_TRUE(record);
    HSCabPutString(record, "remoteURL", "http://example.invalid/plan.pdf");
    if (name == "broken") HSExtra::removeEntry(record, "remoteID");
    if (name == "whole") CWorkflowMgr::get().addInfoForDoc(online, false);
    PDModel::closeDocument(online);
  }
  show(nullptr);
  ASSERT_EQ(rows(),
            (Rows{kSentRow, "  whole online.pdf", kJoinedRow, "Offline Documents", "  " + home + "/whole.pdf"}));
  click(home + "/whole.pdf");
  ASSERT_TRUE(waitFor([&] { return showsPart("http://example.invalid/plan.pdf"); }));
  takePicture("tracker-offline");
  click("Remove");
  click("OK");
  EXPECT_TRUE(becomes({kSentRow, "  whole online.pdf", kJoinedRow}));
}

}  // namespace
