// A shared review from its start to its end, by two people who begin with empty home folders.
#include "tests/host/script/library/Reviewers.h"

namespace {

namespace fs = std::filesystem;

// Ann and Bob hand things to each other by notes: start() needs "place" and leaves the link and
// the attachment of the mail for Bob, and isInStore() needs "folder". The steps run in the order
// start, discuss, workApart, compare, publishWhileClosing, because they build on the comments that
// the earlier ones left. Comments sit 50 units apart, from 740 down to 540, so a later step finds
// one by its place.
class SharedReviewRoad : public Reviewers {
 protected:
  void publish() {
    click("Publish Comments");
    awaitUpload();
  }
  // The button going grey is the sign that nothing is left to publish. A step that went on earlier
  // could let the other person look before the comments have arrived.
  void awaitUpload() {
    EXPECT_TRUE(waitFor([&] { return !gtk_widget_is_sensitive(widget("Publish Comments")); }));
  }
  // read() answers the whole text around the announcement, and that text is the thing to click.
  // Waiting until it is gone keeps later steps from starting too early.
  void receive(const std::string& announcement) {
    click("Check for New Comments");
    const std::string offer = read(announcement);
    click(offer);
    EXPECT_TRUE(waitFor([&] { return !shows(offer); }));
  }
  void closeWelcome() {
    at("Connected", window("Shared Review"));
    click("OK");
  }

  void start(bool hasLogIn) {
    as("Ann", [&] {
      openPlan();
      startSharedReview(noted("place"));
      fill("dead", "2150-03-01");
      takePicture("shared-review-start");
      click("Next");
      if (hasLogIn) logIn();
      item("toet");
      takePicture("shared-review-invitation");
      post(send("bob@example.org"));
      closeWelcome();
      // The driver still means Plan.pdf; the review lives in a copy that was opened after it.
      turnToNewest();
      EXPECT_EQ(path, home() / "Plan_Review.pdf");
      EXPECT_EQ(contentsOfFile(home() / "Plan.pdf"), contentsOfFile(MARQEL_SAMPLES "/welcome.pdf"));
      EXPECT_TRUE(noted("link").starts_with("mailto:bob@example.org?subject=Please%20Join")) << noted("link");
      EXPECT_EQ(noted("attachment").find(DAVServer::kPassword), std::string::npos);
    });
    as("Bob", [&] {
      openAttachment();
      read(noted("place"));
      takePicture("shared-review-question");
      click("Join");
      giveIdentity("Bob Baker", "bob@example.org");
      if (hasLogIn) logIn();
      at("1 March 2150");
      at("Ann Archer (ann@example.org)");
      takePicture("shared-review-joined");
      closeWelcome();
    });
  }

  // Bob is told of two comments, Ann's notes; Ann of two, his reply and his note; Bob at last of
  // one, her reply. Their own comments do not count.
  void discuss() {
    as("Ann", [&] {
      addNote(40, 740, "Is the title right?");
      addNote(40, 690, "Never mind this.");
      publish();
    });
    as("Bob", [&] {
      receive("2 new comments have been added");
      replyTo(40, 740, "Yes, as agreed.");
      addNote(40, 640, "A figure is missing.");
      publish();
    });
    as("Ann", [&] {
      receive("2 new comments have been added");
      replyTo(40, 640, "I will add it.");
      publish();
    });
    as("Bob", [&] { receive("1 new comment has been added"); });
  }

  // goAway makes the store unreachable and comeBack restores it. What Bob writes in between has to
  // outlast the end of his program too, so it must be in his saved file.
  void workApart(const std::function<void()>& goAway, const std::function<void()>& comeBack) {
    offStage(goAway);
    as("Bob", [&] {
      choose({"Comments", "Work Offline"});
      at("Reconnect to Server");
      addNote(40, 590, "Written on the train.");
      doubleClick(at(40, 640).movedBy(6, 6));
      press("ctrl+End");
      typeAndClose(" Or two.");
      press("ctrl+s");
      EXPECT_FALSE(isModified());
    });
    quits("Bob");
    as("Ann", [&] {
      click(at(40, 690).movedBy(6, 6));
      press("Delete");
      // No awaitUpload() here, since the store is away; compare() waits for this upload once it is
      // back.
      click("Publish Comments");
    });
    offStage(comeBack);
    as("Bob", [&] {
      openFile(home() / "Mail/Plan_Review.pdf");
      click("Reconnect to Server");
      publish();
    });
  }

  // "Never mind this." is missing because Ann deleted it, and Bob's " Or two." shows twice, in his
  // own note and as the parent of her reply.
  void compare() {
    const Texts expected = {"Is the title right?", "Yes, as agreed. < Is the title right?",
                            "A figure is missing. Or two.", "I will add it. < A figure is missing. Or two.",
                            "Written on the train."};
    as("Ann", [&] {
      receive("(1 updated)");
      awaitUpload();
      EXPECT_EQ(savedComments(), expected);
    });
    as("Bob", [&] {
      // The deletion may have come when he opened the file.
      if (savedComments() != expected) receive("(1 deleted)");
      EXPECT_EQ(savedComments(), expected);
    });
  }

  // Looks at the files themselves, so it needs no open document. The text is searched as it
  // stands, and must have no character that XML would escape.
  bool isInStore(const std::string& text) {
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(noted("folder")))
      if (entry.path().extension() == ".xml" && contentsOfFile(entry.path()).find(text) != text.npos) return true;
    return false;
  }

  // With the window goes the button that awaitUpload() looks at, so the store has to tell when
  // Bob's comment has arrived. Ann's part relies on that wait.
  void publishWhileClosing() {
    as("Bob", [&] {
      addNote(40, 540, "One more thing.");
      closeFromFrame(documentWindow());
      read("before closing?");
      takePicture("shared-review-closing");
      click("Publish");
      EXPECT_TRUE(viewer::shownDocuments().empty());
      // The upload goes on without the document.
      EXPECT_TRUE(waitFor([&] { return isInStore("One more thing."); }));
    });
    as("Ann", [&] {
      gtk_window_resize(GTK_WINDOW(documentWindow()), gdk_screen_width(), gdk_screen_height());
      setZoom(0.8);
      choose({"Comments", "Show Comments List"});
      drag(at("Expand All").movedBy(300, -24), at("Expand All").movedBy(300, -150));
      receive("1 new comment has been added");
      takePicture("shared-review");
      EXPECT_TRUE(savedComments().contains("One more thing."));
    });
  }
};

}  // namespace

TEST_F(SharedReviewRoad, onWebDAVWithAPassword) {
  offStage([&] {
    note("place", server_.emplace().url("basic/"));
    note("folder", server_->file("basic"));
  });
  start(true);
  discuss();
  workApart([&] { server_->stop(); }, [&] { server_->start(); });
  compare();
  publishWhileClosing();
}

TEST_F(SharedReviewRoad, inAFolder) {
  const fs::path share = commonFolder() / "share", away = commonFolder() / "away";
  offStage([&] {
    fs::create_directory(share);
    note("place", share);
    note("folder", share);
  });
  start(false);
  discuss();
  // A renamed folder does here what a stopped server does in the other test: the noted path leads
  // nowhere until the folder is renamed back.
  workApart([&] { fs::rename(share, away); }, [&] { fs::rename(away, share); });
  compare();
  publishWhileClosing();
}

TEST_F(SharedReviewRoad, commentsFromBeforeItsStartStay) {
  as("Ann", [&] {
    openPlan();
    const std::string original = contentsOfFile(home() / "Plan.pdf");
    addNote(40, 740, "From the first draft.");
    startSharedReview(commonFolder().string() + "\n");
    post(send("bob@example.org"));
    closeWelcome();
    EXPECT_EQ(contentsOfFile(home() / "Plan.pdf"), original);  // nobody has asked for a save
    turnToNewest();
    addNote(40, 690, "From the review.");
    click("Publish Comments");
    awaitUpload();
    EXPECT_EQ(savedComments(), (Texts{"From the first draft.", "From the review."}));
  });
  as("Bob", [&] {
    openAttachment();
    click("Not Now");
    read("a shared review that you have not joined");
    takePicture("shared-review-not-joined");
    click("Join the Review...");
    click("Join");
    giveIdentity("Bob Baker", "bob@home.example");  // not where he was invited
    at("Ann Archer (ann@example.org)");
    at("Bob Baker (bob@home.example)", window("Shared Review"));
    at("no answer yet");  // from the other address
    takePicture("shared-review-other-address");
    closeWelcome();
    EXPECT_FALSE(shows("Join the Review..."));
    // savedComments() answers a set, in which a comment that came both with the attachment and
    // from the store would count once; the number of annotations shows such doubles.
    EXPECT_EQ(saved(0, "/Text").size(), 2u);
    EXPECT_EQ(savedComments(), (Texts{"From the first draft.", "From the review."}));
  });
}
