// Reviews and approvals that travel by mail, and the review of a document at a web address.
#include <pwd.h>

#include <cstring>
#include <fstream>

#include "host/net/documents/ReviewDocuments.h"
#include "host/script/ScriptRunner.h"
#include "plugin/core/text/CHSText.h"
#include "tests/host/script/library/Reviewers.h"
#include "tests/support/PrivateNetwork.h"
#include "tests/support/driver/ViewerLoop.h"

namespace {

// Plays the mail exchange with one person acting at a time. What is posted in one step is opened
// as an attachment in a later one, so the steps cannot change places.
class MailedReviewsRoad : public Reviewers {
 protected:
  // The identity is asked for only while it is unknown, so the helper also works for Ann's second
  // request. The address in "ccet" turns up again in the link of the final approval.
  void askForApproval() {
    choose({"Comments", "Ask for Approval..."});
    if (showsWindow("Identity Setup")) giveIdentity("Ann Archer", "ann@example.org");
    fill("ccet", "boss@example.org");
    post(send("bob@example.org"));
  }
  // The palette of stamps opens with the request, and wants to know whose they are.
  void openAndStamp(const std::string& name, int height) {
    openAttachment("First");
    giveIdentity(name, name + "@example.org");
    // The height keeps the stamps apart: 600 gives the rectangle 100, 600, 250, 650, and 500 the
    // one just below it, from 500 to 550.
    console("this.addAnnot({type: 'Stamp', page: 0, AP: 'SBApproved', rect: [100, " + std::to_string(height) +
            ", 250, " + std::to_string(height + 50) + "]})");
    settle();
  }
};

// Plays a review whose document and comments lie on a server. The same steps serve both tests;
// inside a private network each person also reaches the server under a different number.
class BrowserReviewRoad : public Reviewers {
 protected:
  void reviewOnlineAndOffline();

 private:
  // In the private network the server's name stands for another address where the other person is.
  void asAnn(const std::function<void()>& step) { asAt("127.0.0.1", "Ann", step); }
  void asBob(const std::function<void()>& step) { asAt("127.0.0.2", "Bob", step); }
  void asAt(const char* address, const char* person, const std::function<void()>& step) {
    as(person, [&] {
      // Opening the stream empties the file, so it holds one line, for the person whose turn it
      // is. Outside the private network it must not be touched, and the address then has no
      // effect.
      if (isInPrivateNetwork()) std::ofstream("/etc/hosts") << address << " review.test\n";
      step();
    });
  }
};

}  // namespace

// Follows comments from Ann to Bob and back twice, once inside a PDF and once as FDF, and checks
// that merging neither doubles nor revives anything.
TEST_F(MailedReviewsRoad, commentsComeBackAndAreMerged) {
  as("Ann", [&] {
    openPlan();
    addNote(40, 740, "Please check.");
    addNote(40, 590, "Is settled soon.");
    choose({"Comments", "Start a Review by Mail..."});
    giveIdentity("Ann Archer", "ann@example.org");
    item("toet");
    takePicture("mail-review-start");
    post(send("bob@example.org"));
    EXPECT_FALSE(shows("Send Comments"));
    // Deleted only after the copy was sent. Bob still receives two notes, and the merge below must
    // not bring this one back to Ann.
    console("this.getAnnots().filter(function (a) { return a.contents == 'Is settled soon.' })[0].destroy()");
  });
  as("Bob", [&] {
    openAttachment();
    EXPECT_EQ(console("this.getAnnots().length"), "2");
    addNote(40, 690, "A word is missing.");
    replyTo(40, 740, "Done.");
    takePicture("mail-review-received");
    click("Send Comments");
    post(send());
    EXPECT_TRUE(noted("link").starts_with("mailto:ann@example.org?"));
  });
  as("Ann", [&] {
    openAttachment();
    // Asked at the first return, when the attachment is open and the plan is not. The second
    // return below goes straight to the confirmation because the plan is already open.
    confirm("Would you like to open the tracked PDF", "Yes");
    confirm("successfully placed on Plan.pdf");
    // Waits until the attachment's window has gone, so that the newest document is the plan and
    // not the mailed copy.
    ASSERT_TRUE(waitFor([] { return viewer::shownDocuments().size() == 1; }));
    turnToNewest();
    EXPECT_EQ(path, home() / "Plan.pdf");
    EXPECT_EQ(savedComments(), (Texts{"Please check.", "Done. < Please check.", "A word is missing."}));
  });
  as("Bob", [&] {
    // With a limit of zero the document is too large to travel along, so the comments are sent
    // alone in an FDF file.
    console("Collab.maxPDFCommentsSize = 0");
    addNote(40, 640, "A comma, too.");
    click("Send Comments");
    post(send());
    EXPECT_EQ(noted("attachment name"), "Plan.fdf");
  });
  as("Ann", [&] {
    openAttachment();
    confirm("successfully placed on Plan.pdf");
    EXPECT_EQ(savedComments(),
              (Texts{"Please check.", "Done. < Please check.", "A word is missing.", "A comma, too."}));
    EXPECT_EQ(saved(0, "/Text").size(), 4u);  // those that had come before are not doubled
    // Adds up the number of comments per author in the review's own record. One from Ann and three
    // from Bob make 4, the same as in the file.
    EXPECT_EQ(console("var authors = Collab.getReviewInfo(this.Collab.docID).oAuthors;"
                      "Object.keys(authors).reduce(function (sum, name) { return sum + authors[name] }, 0)"),
              "4");
  });
}

// Starting a review saves the document, but only once the request is sent. Cancelling either kind
// leaves the change unsaved.
TEST_F(MailedReviewsRoad, whoeverCancelsHasSavedNothing) {
  as("Ann", [&] {
    openPlan();
    addNote(40, 740, "Please check.");
    press("ctrl+s");
    // Removing a comment after saving makes the document modified, which is the state the checks
    // watch.
    console("this.getAnnots()[0].destroy()");
    for (const char* item : {"Start a Review by Mail...", "Ask for Approval..."}) {
      choose({"Comments", item});
      // The first command asks who Ann is and the second no longer does.
      if (showsWindow("Identity Setup")) giveIdentity("Ann Archer", "ann@example.org");
      click("Cancel");
      EXPECT_TRUE(viewer::shownOf(document).isModified());
    }
    choose({"Comments", "Start a Review by Mail..."});
    send("bob@example.org");
    EXPECT_FALSE(viewer::shownOf(document).isModified());
  });
}

// Sends one request through two approvers and a second one to a rejection, with the stamps counted
// after each round.
TEST_F(MailedReviewsRoad, oneApprovalSucceedsAndOneIsRejected) {
  as("Ann", [&] {
    openPlan();
    askForApproval();
  });
  as("Bob", [&] {
    openAndStamp("bob", 600);
    takePicture("approval-received");
    EXPECT_FALSE(shows("Send Comments"));
    click("Approve");
    // Cancelling the mail leaves Bob's stamp in place, so he can approve again without stamping
    // twice.
    click("Cancel");
    EXPECT_EQ(console("this.getAnnots().length"), "1");
    click("Approve");
    post(send("cleo@example.org"));
  });
  as("Cleo", [&] {
    openAndStamp("cleo", 500);
    click("Final Approval");
    post(send());
    // The last approver's answer goes to the initiator, with the copy address that Ann gave at the
    // start.
    EXPECT_TRUE(noted("link").starts_with("mailto:ann@example.org?cc=boss@example.org&")) << noted("link");
    press("ctrl+z");  // takes back neither her stamp nor its lock
    // Throws unless exactly two stamps are read-only, so isDone alone carries the answer. Both
    // Bob's and Cleo's must be locked.
    constexpr const char* kBothAreLocked =
        "if (this.getAnnots().filter(function (a) { return a.type == 'Stamp' && a.readOnly }).length != 2) throw 0";
    EXPECT_TRUE(viewer::runTrustedScript(viewer::TrustedEvent::kConsole, model, kBothAreLocked, "test.js").isDone);
  });
  as("Ann", [&] {
    openAttachment("First");
    confirm("Congratulations");
    EXPECT_EQ(saved(0, "/Stamp").size(), 2u);
    closeFromFrame(documentWindow());
    // No confirmation is answered here: the news was already told when this attachment was opened
    // before.
    openAttachment("First");  // is told once
    // Begins the second round on the same plan, which still carries the two stamps of the first.
    askForApproval();
  });
  as("Bob", [&] {
    openAttachment("Second");
    click("Reject");
    post(send());
  });
  as("Ann", [&] {
    openAttachment("Second");
    confirm("has rejected your workflow");
    EXPECT_EQ(saved(0, "/Stamp").size(), 2u) << "those of the round before stay";
  });
}

// Ann uploads the plan, Bob comments online, takes a copy offline, comments there and goes back
// online, and Ann fetches the result. Each step reads what an earlier one left on the server or in
// the home folder.
void BrowserReviewRoad::reviewOnlineAndOffline() {
  const auto sendAndReceive = [&] {
    viewer::bringToFront(document);
    gtk_window_resize(GTK_WINDOW(documentWindow()), 1200, 850);
    click("Send and Receive Comments");
  };
  constexpr const char* kTexts = "this.getAnnots().map(function (a) { return a.contents }).sort().join(' ')";
  // Sending and receiving runs a nested loop in the viewer; when none is left, the exchange has
  // ended and the result can be read.
  const auto awaitServer = [&] { EXPECT_TRUE(waitFor([] { return !driver::viewerIsInNestedLoop(); })); };
  offStage([&] {
    std::string url = server_.emplace(isInPrivateNetwork() ? "Listen 127.0.0.2:${PORT}\n" : "").url();
    // The number gives way to the name, so that the hosts file written for each person decides
    // where the same address leads.
    if (isInPrivateNetwork()) url.replace(url.find("127.0.0.1"), std::strlen("127.0.0.1"), "review.test");
    // Later steps take the address from this note, since the string ends with this step.
    note("server", url);
    // Puts a file into the folder that Ann names as the store for comments in the next step.
    server_->put("comments/readme.txt", "");
  });
  asAnn([&] {
    openPlan();
    console("Collab.setStoreSettings('DAVFDF', '" + noted("server") + "comments/'); Collab.defaultStore = 'DAVFDF'");
    choose({"Comments", "Upload for Browser Review..."});
    giveIdentity("Ann Archer", "ann@example.org");
    window("Upload for Browser Review");
    type(noted("server"));
    takePicture("browser-review-upload");
    click("Upload");
    item("toet");
    takePicture("browser-review-invitation");
    post(send("bob@example.org"));
    // The invitation carries an FDF file and not the document, which Bob fetches from the server
    // himself.
    EXPECT_EQ(noted("attachment name"), "Plan.fdf");
    turnToNewest();
    EXPECT_EQ(console("Collab.getReviewInfo(this.Collab.docID).oReviewers['bob@example.org'].cStatus"), "Required");
  });
  asBob([&] {
    viewer::openEmptyWindow();
    openAttachment();
    takePicture("browser-review-fetch");
    confirm(noted("server") + "Plan.pdf", "Open");
    // The first question was about the document's address; this one is about the folder of
    // comments, and only after it is Bob part of the review.
    confirm(noted("server") + "comments/", "Join");
    turnToNewest();
    gtk_window_resize(GTK_WINDOW(documentWindow()), 1200, 850);
    read("Save and work offline");
    addNote(40, 740, "Written online.");
    takePicture("browser-review-online");
    // The answer has to be ready before the click, because the click is what opens the file
    // dialog.
    viewer::answerNextFileDialog({home() / "Offline.pdf"});
    click(read("Save and work offline"));
    confirm("Your changes have been uploaded");  // the copy takes the place of the document
    EXPECT_TRUE(waitFor([&] { return viewer::shownDocuments().size() == 1; }));
    turnToNewest();
    EXPECT_EQ(path, home() / "Offline.pdf");
  });
  // Bob starts afresh, so whatever the offline copy needs for going back online must be in its
  // file.
  quits("Bob");
  asBob([&] {
    openFile(home() / "Offline.pdf");
    takePicture("browser-review-offline");
    addNote(40, 690, "Written offline.");
    // Saved before going online, since the comments are imported from the offline copy.
    press("ctrl+s");
    choose({"Comments", "Go Back Online"});
    takePicture("browser-review-back");
    confirm("imported from the offline copy");
    turnToNewest();
    sendAndReceive();
    confirm("You are about to upload your comments", "Send");
    awaitServer();
  });
  asAnn([&] {
    sendAndReceive();
    awaitServer();
    // The texts are sorted by the script, so the order does not depend on which comment arrived
    // first: "offline" comes before "online".
    EXPECT_EQ(console(kTexts), "Written offline. Written online.");
  });
  quits("Ann");
  // Ann now uses the other address and a fresh viewer, so comments and the list of reviewers have
  // to be found through the document's address alone.
  asAt("127.0.0.2", "Ann", [&] {  // she goes on at home
    viewer::openEmptyWindow();
    run([&] { viewer::openForReview(noted("server") + "Plan.pdf"); });
    turnToNewest();
    EXPECT_EQ(console(kTexts), "Written offline. Written online.");
    EXPECT_EQ(console("Collab.getReviewInfo(this.Collab.docID).oReviewers['bob@example.org'].cStatus"), "Required");
  });
}

TEST_F(BrowserReviewRoad, commentsMadeOnlineAndOfflineReachTheInitiator) { reviewOnlineAndOffline(); }

TEST_F(BrowserReviewRoad, soTheyDoWhereTheServerHasAnotherAddressForEachPerson) {
  // The first start only arranges for the test to run inside a private network; there the same
  // condition lets it go on to the review.
  if (!isInPrivateNetwork()) return runInPrivateNetwork();
  if (getpwnam("nobody")->pw_uid == 0) GTEST_SKIP() << "the server refuses to run in a network that is not root's";
  reviewOnlineAndOffline();
}
