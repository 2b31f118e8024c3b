/*
 * Puts a browser-based review through sending and receiving, by the button or by a direct sync,
 * and checks alerts, the texts shown, the dirty flag and the comment files. The fixture's document
 * is the state the steps of a test share: a change of one's own makes it dirty, and a send that
 * succeeds clears the flag. Several tests alter the files under the home folder's "comments"
 * behind the plugin's back, to play another reviewer, a backup or a place that cannot be reached.
 * Answers to alerts are queued before the click that raises them.
 */
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/stores/CReviewFolder.h"
#include "plugin/review/commands/CollabMenus.h"
#include "plugin/review/commands/ReviewCommands.h"
#include "tests/support/BrowserReviewDriver.h"

namespace {

using SendAndReceiveTest = BrowserReviewDriver;
constexpr const char* kButton = "Send and Receive Comments (O)";

TEST_F(SendAndReceiveTest, aRefusedUploadCanStillSilenceTheWarning) {
  openOnline();
  click(kButton);  // nothing to send, nothing to ask
  EXPECT_TRUE(viewer::takeAlertLog().empty());
  EXPECT_TRUE(shows("No new comments were added."));

  addOwnComment("mine")->setParam(subject_K, "changed", kUserEdit);
  settle();
  takePicture("browser-review");
  // Answer 2 refuses the upload, so the document stays dirty. The next click is still expected to
  // send without asking.
  viewer::answerNextAlert(2, true);
  click(kButton);
  EXPECT_EQ(viewer::takeAlertLog().size(), 1u);
  EXPECT_TRUE(gCHVCollabMgr->isDirty(document));

  const HVToolButton button = HavrView::toolbarButtonNamed(HavrView::toolbarNamed("Commenting"),
                                                           Core::atomFromText("Marqel:Tool:SynchronizeComments"));
  // Taken before the animation starts, so that the last check can tell that the sync put the
  // resting icon back.
  const HVIconBundle atRest = HavrView::buttonIcon(button);
  AnimateSyncButtonIcon(true);
  // Without waiting for a different picture, the final comparison would also pass if the icon had
  // never moved.
  EXPECT_TRUE(waitFor([&] { return HavrView::buttonIcon(button) != atRest; }));
  click(kButton);
  EXPECT_TRUE(waitFor([&] { return !gCHVCollabMgr->isDirty(document); }));
  EXPECT_TRUE(viewer::takeAlertLog().empty());
  EXPECT_TRUE(shows("Your comments were sent. No new comments were added."));
  EXPECT_EQ(HavrView::buttonIcon(button), atRest);
}

TEST_F(SendAndReceiveTest, anInvitationCallsTheDocumentByItsNameWithoutTheEscapesOfItsAddress) {
  openOnline();
  CWorkflowMgr::get().addInfoForDoc(model, true)->setWorkflowType(CWorkflowInfo::kBrowserReview);
  run([&] { ShowInvitationDialog(document); });
  EXPECT_TRUE(showsWindow("Start Browser-Based Review: Plan B.pdf"));
  takePicture("invitation-to-browser-review");
  press("Escape");
}

TEST_F(SendAndReceiveTest, commentsOfOthersAreCountedThoughTheirFileComesWhole) {
  openOnline();
  addOwnComment("mine");
  gCHVCollabMgr->setDirty(document, true);
  gCHVCollabMgr->sync(document, true, false, false);
  // The iterator is dereferenced unchecked, so "comments" must already hold an entry. The first
  // one is taken for the document's folder.
  const std::filesystem::path folder = *std::filesystem::directory_iterator(inHome("comments"));
  // Lives outside the lambda, so each version of Bo.fdf is dated two seconds after the one before,
  // even if both are written within the same second.
  auto date = std::filesystem::file_time_type::clock::now();
  const auto receive = [&](const std::string& notes, const char* news) {
    const std::filesystem::path file = folder / "Bo.fdf";
    viewer::writeWholeFile(
        file, "%FDF-1.2\n1 0 obj << /FDF << /Annots [" + notes + "] >> >> endobj\ntrailer << /Root 1 0 R >>\n%%EOF\n");
    std::filesystem::last_write_time(file, date += std::chrono::seconds(2));  // they count in whole seconds
    click(kButton);
    EXPECT_TRUE(waitFor([&] { return shows(news); })) << news;
  };
  const auto note = [](const std::string& name) {
    return "<< /Subtype /Text /Rect [9 9 29 29] /Page 0 /T (Bo) /NM (" + name + ") >>";
  };
  receive(note("a"), "1 new comment was added.");
  // The file now holds three notes, but "a" came with the first round: 3 - 1 = 2 are new.
  receive(note("a") + note("b") + note("c"), "2 new comments were added.");
}

TEST_F(SendAndReceiveTest, withoutAPlaceForCommentsTheBarSaysSoAndOffersToChooseOne) {
  gCHVCollabMgr->setDefaultAnnotStore(Core::atomFromText("None"));
  mean(viewer::openForReview(address));
  at("Choose a Place");
  takePicture("browser-review-without-place");
  // The store is set here and not in the dialog, so Escape has nothing to save. Closing the
  // preferences must be enough to connect the document.
  gCHVCollabMgr->setDefaultAnnotStore(Core::atomFromText("FSFDF"));
  click("Choose a Place");
  press("Escape");  // the preferences
  EXPECT_TRUE(waitFor([&] { return gCHVCollabMgr->isOpenForCollab(document) && !shows("Choose a Place"); }));
}

// A document at an address is not saved there: its comments are sent, or lost.
TEST_F(SendAndReceiveTest, aDocumentClosesOnceItsCommentsAreSent) {
  openOnline();
  const std::filesystem::path comments = inHome("comments"), away = inHome("away");
  std::filesystem::rename(comments, away);
  // A plain file now bears the folder's name, so nothing can be written below that path and the
  // sending fails.
  viewer::writeWholeFile(comments, "no folder");
  addOwnComment("mine")->setParam(subject_K, "changed", kUserEdit);
  closeFromFrame(documentWindow());
  click("OK");  // they cannot be sent
  takePicture("browser-review-close");
  click("No");
  EXPECT_TRUE(viewer::findShown(document));

  std::filesystem::remove(comments);
  std::filesystem::rename(away, comments);
  // Drops the alerts of the failed attempt, so that the empty log below speaks for the second
  // closing alone.
  viewer::takeAlertLog();
  closeFromFrame(documentWindow());
  EXPECT_TRUE(waitFor([&] { return !viewer::findShown(document); }));
  EXPECT_TRUE(viewer::takeAlertLog().empty());
  openOnline();
  EXPECT_EQ(subjects(), "old changed ");
}

// Somebody has tidied up, put back a backup, or another viewer of hers was quicker.
TEST_F(SendAndReceiveTest, whatOnesOwnFileHasLostIsSentAgain) {
  openOnline();
  const auto send = [&] {
    EXPECT_TRUE(gCHVCollabMgr->sync(document, true, false, false));
    EXPECT_FALSE(gCHVCollabMgr->isDirty(document));
  };
  addOwnComment("first");
  CPDAnnot* const second = addOwnComment("second");
  CPDAnnot* const third = addOwnComment("third");
  send();
  const std::filesystem::path folder = *std::filesystem::directory_iterator(inHome("comments"));
  // One's own comments lie in a file named after the encoded user name, which is the file the
  // steps below remove or set back.
  const std::filesystem::path file =
      folder / (CReviewFolder::encodeName(gCHVCollabMgr->getUserName(document)) + ".fdf");
  const std::string backup = viewer::readWholeFile(file);
  // The button brings in the files. The document must become dirty exactly when something of one's
  // own is missing from them or out of date.
  const auto receive = [&](bool isSomethingLost) {
    click(kButton);
    EXPECT_EQ(gCHVCollabMgr->isDirty(document), isSomethingLost);
  };
  const auto putBackup = [&] {
    viewer::writeWholeFile(file, backup);
    // A backup that is put back is older than the file it replaces, so the change must be noticed
    // although the time runs backwards.
    std::filesystem::last_write_time(file, std::filesystem::file_time_type::clock::now() - std::chrono::hours(1));
  };
  viewer::writeWholeFile(folder / "Bob.fdf",
                         "%FDF-1.2\n1 0 obj << /FDF << >> >> endobj\ntrailer << /Root 1 0 R >>\n%%EOF\n");
  // First only one's own file goes, then the whole folder with Bob's file in it. Each turn starts
  // clean and ends with a send that restores what was lost.
  for (const std::filesystem::path& gone : {file, folder}) {
    receive(false);
    std::filesystem::remove_all(gone);
    if (gone == folder) viewer::answerNextAlert(1);  // it cannot be reached
    receive(true);
    send();
  }
  // The backup still contains the third comment, so putting it back contradicts the deletion,
  // which has to be sent again.
  third->destroy(true);
  send();
  putBackup();
  receive(true);
  send();
  receive(false);
  second->setParam(subject_K, "changed", kUserEdit);
  send();
  putBackup();
  receive(true);
  closeFromFrame(documentWindow());
  EXPECT_TRUE(waitFor([&] { return !viewer::findShown(document); }));
  openOnline();
  // "old" belongs to the document itself. "second" comes back as "changed", and "third" stays
  // deleted, so the closing has sent both corrections over the backup.
  EXPECT_EQ(subjects(), "old first changed ");
}

}  // namespace
