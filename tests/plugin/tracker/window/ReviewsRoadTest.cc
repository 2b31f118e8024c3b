// The tab of reviews, as two people in a shared review use it.
#include "tests/host/script/library/Reviewers.h"
#include "tests/plugin/tracker/window/TrackerDriver.h"

namespace {

// Takes the people and their documents from Reviewers and the reading of the tree from
// WithTracker, so that one test can act as either person and compare the rows. The single test is
// a chain: each block of as() or offStage() needs what the blocks before it have left on the
// server and in both trackers.
class ReviewsRoad : public WithTracker<Reviewers> {
 protected:
  void openTracker() { choose({"Comments", "Review Tracker..."}); }

  bool hasRedIcon(const std::string& row) {
    // The icon stands to the left of the text, so the box reaches 140 pixels left of the row's
    // middle and 10 up and down. One pixel of exactly this red is enough.
    const Spot middle = at(row);
    return std::ranges::count(pixels(middle.movedBy(-140, -10), middle.movedBy(0, 10)), 0xE01B24u) > 0;
  }
};

TEST_F(ReviewsRoad, aJoinedReviewIsFollowedOpenedAndRemoved) {
  const std::string sent = "Reviews I've Sent", joined = "Reviews I've Joined", plan = "  Plan_Review.pdf",
                    servers = "Review Servers", server = "Reviews on 127.0.0.1";
  offStage([&] { note("place", server_.emplace().url()); });
  as("Ann", [&] {
    openPlan();
    startSharedReview(noted("place"));
    click("Next");
    post(send("bob@example.org; cy@example.org"));
    confirm("Connected");
    turnToNewest();
  });
  as("Bob", [&] {
    openAttachment();
    click("Join");
    giveIdentity("Bob Baker", "bob@example.org");
    confirm("Connected");
    press("ctrl+s");
    // The copy has to be on the disk before it is closed, since the tracker opens it again from
    // there further down.
    ASSERT_TRUE(waitFor([&] { return !isModified(); }));
    openTracker();
    EXPECT_TRUE(becomes({sent, joined, plan, servers, "  " + server}));
    run([&] { HavrView::closeDocument(document, true); });
  });
  as("Ann", [&] {
    addNote(40, 740, "Is the title right?");
    addNote(40, 690, "A figure is missing.");
    click("Publish Comments");
    read("published to the server");
  });
  as("Bob", [&] {
    click("Refresh");
    ASSERT_TRUE(becomes({sent, joined, plan + "*", servers, "  " + server, "Updated Reviews", plan}));
    // The name of the plan is now in two rows, so it can't be looked up. The row below the heading
    // is found by the height of one row, which is the distance between the first two.
    click(at("Updated Reviews").movedBy(0, at(joined).y - at(sent).y));
    read("2 comments, 2 new");
    read("started by Ann Archer");
    takePicture("tracker-reviews");
    {
      // The file "done" is made last, so once it exists the arguments are complete.
      const MailProgram mail(R"(printf '%s\n' "$@" >arguments; touch file done)");
      click("Write to All");
      EXPECT_NE(mail.call().arguments.back().find("cy@example.org"), std::string::npos);
    }
    // Shows that the red icon further down comes from the stopped server and was not there before.
    EXPECT_FALSE(hasRedIcon(server));
  });
  offStage([&] { server_->stop(); });
  as("Bob", [&] {
    click("Refresh");
    EXPECT_TRUE(waitFor([&] { return hasRedIcon(server); }));
    read("The server cannot be reached");
    takePicture("tracker-unreached");
  });
  offStage([&] { server_->start(); });
  as("Bob", [&] {
    doubleClick(at("Plan_Review.pdf", window("Review Tracker")));
    ASSERT_TRUE(waitFor([] { return !viewer::shownDocuments().empty(); }));
    turnToNewest();
    EXPECT_EQ(path, home() / "Mail/Plan_Review.pdf");
    run([&] { HavrView::closeDocument(document, true); });
    openTracker();
    settle();  // the list is made anew when a document closes
    rightClick(at("Plan_Review.pdf", window("Review Tracker")));
    choose({"Remove"});
    confirm("Do you really want to remove the review titled \"Plan_Review.pdf\"?");
    EXPECT_TRUE(becomes({sent, joined}));
  });
  // What Bob's program had in memory is gone after this, so the two rows below show that the
  // removal was stored.
  quits("Bob");
  as("Bob", [&] {
    openPlan();
    openTracker();
    EXPECT_EQ(rows(), (Rows{sent, joined}));
  });
  as("Ann", [&] {
    openTracker();
    // Ann has sent the review, so it stands under the other heading, and Bob's removal has not
    // touched her list.
    EXPECT_TRUE(becomes({sent, plan, joined, servers, "  " + server}));
  });
}

}  // namespace
