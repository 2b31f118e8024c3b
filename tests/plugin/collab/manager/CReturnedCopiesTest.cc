// Reviews by e-mail and approvals, as their people see them: copies that come back, and the collision warning.
#include <filesystem>

#include "host/api/viewer/CommentFiles.h"
#include "host/api/viewer/Panels.h"
#include "host/core/IdleCalls.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/model/CHVActionHandler.h"
#include "plugin/model/CHVPrefMgr.h"
#include "tests/plugin/collab/stores/Notes.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/ShownComments.h"
#include "tests/support/WindowDriver.h"

namespace {

// The title by which the tests find the warning, and by which expectMerged() makes sure that a
// merge raises none.
constexpr const char* kCollision = "Email Review Comment Collision Warning";

// sendAndReturn() leaves two closed files, the tracked one with a review record and the copy with
// the reviewer's work. A test then opens the copy and answers what the plugin asks.
class CReturnedCopiesTest : public WindowDriver {
 protected:
  // The record and the files go last, after the base class has done its own cleaning up.
  void TearDown() override {
    WindowDriver::TearDown();
    CWorkflowMgr::get().removeInfo(review);
    std::filesystem::remove_all(folder);
  }

  // Null if the file is not open, which the tests use to see whether a document was opened or
  // closed.
  static HVDoc shownAt(const std::string& file) {
    return HavrView::documentOfFile(nullptr, CHSPathName::fromPlatformPath(file).get());
  }
  // The document stays with its own file, so a later plain save does not go to `file`.
  static void saveCopy(PDDoc document, const std::string& file) {
    CPDDoc(document).save(CHSPathName::fromPlatformPath(file), kSaveFull | kSaveCopy);
  }

  // The tracked document is closed afterwards. `work` is what the reviewer does to the copy.
  void sendAndReturn(CWorkflowInfo::WorkflowType type, const std::function<void(PDDoc copy)>& work) {
    std::filesystem::create_directories(folder);
    open({{}});
    saveCopy(model, tracked);
    HavrView::closeDocument(document, true);
    // Copied from the saved file, so both start out the same and differ just by what `work` does.
    std::filesystem::copy_file(tracked, copy, std::filesystem::copy_options::overwrite_existing);
    const HVDoc atReviewer = viewer::openShown(copy);
    work(HavrView::modelDocumentOf(atReviewer));
    CPDDoc(HavrView::modelDocumentOf(atReviewer)).save(kSaveFull);
    HavrView::closeDocument(atReviewer, true);

    const HVDoc atInitiator = viewer::openShown(tracked);
    // The record is made after the reviewer's copy is closed. When the copy was opened above,
    // there was thus no review yet for it to be merged into.
    review = CWorkflowMgr::get().addInfoForDoc(HavrView::modelDocumentOf(atInitiator), false);
    review->setWorkflowType(type);
    review->setDirection(CWorkflowInfo::kInitiated);
    HavrView::closeDocument(atInitiator, true);
    // Empties the log, so that a test finds in it just the alerts that come after this.
    viewer::takeAlertLog();
  }
  void sendForReview() {
    sendAndReturn(CWorkflowInfo::kEmailReview, [](PDDoc copy) { addNote(copy, "b", "Bob"); });
  }
  // The questions that this brings up are answered by the clicks that follow in the test.
  void openCopy() {
    run([&] { HavrView::openFile(nullptr, CHSPathName::fromPlatformPath(copy).get(), nullptr); });
  }
  // To be called while the message is still up. A failing ASSERT in here leaves this helper only,
  // and the test goes on.
  void expectMerged() {
    click("OK");  // of the message that the comments have come
    ASSERT_TRUE(shownAt(tracked));
    const PDDoc merged = HavrView::modelDocumentOf(shownAt(tracked));
    // The full list is compared, so a note that was merged twice would fail as well.
    EXPECT_EQ(notesOf(merged), "b:Bob:1");
    EXPECT_TRUE(CPDDoc(merged).getFlags() & kDocNeedsSave) << "else it would close without a question";
    EXPECT_FALSE(showsWindow(kCollision));
  }

  // The order matters: members are initialized as declared, and the two paths are built from
  // `folder`.
  const std::string folder = std::string(getenv("HOME")) + "/review", tracked = folder + "/plan.pdf",
                    copy = folder + "/plan from Bob.pdf";
  // Null until sendAndReturn() has made the record, and not to be used after removeInfo().
  CWorkflowInfo* review = nullptr;
};

TEST_F(CReturnedCopiesTest, aCopyIsMergedClosedOrKeptAsThePersonSays) {
  sendForReview();
  openCopy();
  window("Merge Comments?");
  takePicture("merge-question");
  click("Cancel");
  ASSERT_TRUE(waitFor([&] { return !shownAt(copy); }));

  openCopy();
  // The copy stays open by itself: its comments panel comes up, and the tracked document is not
  // opened.
  click("No, open this copy only");
  window("Merge Comments Later");
  click("OK");
  ASSERT_TRUE(waitFor([&] { return HavrViewUserInterface::panelIsShown(shownAt(copy), AnnotManager_K); }));
  EXPECT_FALSE(shownAt(tracked));
  // The merge that was put off. With false the copy remains open afterwards; with true it is
  // closed, as another test shows.
  gCHVCollabMgr->importNotesIntoReviewOnIdle(shownAt(copy), false);
  expectMerged();
  ASSERT_TRUE(shownAt(copy));
  HavrView::closeDocument(shownAt(copy), true);
  HavrView::closeDocument(shownAt(tracked), true);

  openCopy();
  click("Yes");
  expectMerged();
  EXPECT_FALSE(shownAt(copy));
  openCopy();  // once more: Bob's note takes the place of itself
  click("Yes");
  expectMerged();
  EXPECT_FALSE(shownAt(copy));
}

TEST_F(CReturnedCopiesTest, whatIsBeingTypedOutlivesAMerge) {
  const std::string first = folder + "/first.pdf", second = folder + "/second.pdf";
  // Makes two states of Bob's copy: `first` with his note as added, and the copy itself, saved
  // later by sendAndReturn(), with the contents "later".
  sendAndReturn(CWorkflowInfo::kEmailReview, [&](PDDoc atReviewer) {
    CPDAnnot* const note = addNote(atReviewer, "b", "Bob");
    saveCopy(atReviewer, first);
    note->setParam(contents_K, "later", kUserEdit);
  });
  std::filesystem::rename(copy, second);
  // The earlier state takes the name of the copy and is merged first. The later one gets that name
  // after it, like a second mail from Bob.
  std::filesystem::rename(first, copy);
  openCopy();
  click("Yes");
  expectMerged();
  std::filesystem::rename(second, copy);

  run([&] { HavrViewUserInterface::showPanel(shownAt(tracked), AnnotManager_K); });
  click("Bob");
  // Starts editing Bob's note in the panel. "typed" is not confirmed with a key, so the merge
  // arrives in the middle of the edit.
  press("F2");
  type("typed");
  openCopy();
  click("Yes");
  click("OK");
  // The test asks that both texts survive, not which note holds which.
  const std::string notes = notesOf(HavrView::modelDocumentOf(shownAt(tracked)));
  EXPECT_NE(notes.find("later"), std::string::npos) << notes;
  EXPECT_NE(notes.find("typed"), std::string::npos) << notes;
}

TEST_F(CReturnedCopiesTest, aCopyThatCannotBeMergedStaysOpen) {
  sendForReview();
  const HVDoc master = viewer::openShown(tracked);
  // Denies every permission on the tracked document, so that nothing can be added to it.
  PDModel::setPermissionFilter(HavrView::modelDocumentOf(master), [](PDDoc, int32_t, int32_t) { return kPermDenied; });
  // Without the question the merge starts at once. The preference is set back right after opening,
  // so that other tests meet the question again.
  gCHVPrefMgr->setPref("confirmEBRMerge", false);
  openCopy();
  gCHVPrefMgr->setPref("confirmEBRMerge", true);
  click("OK");
  EXPECT_NE(viewer::takeAlertLog().at(0).find("could not be merged"), std::string::npos);
  ASSERT_TRUE(shownAt(copy));

  gCHVCollabMgr->abortImport(shownAt(copy));
  // The copy is closed as asked, although no comment has reached the tracked document.
  gCHVCollabMgr->importNotesIntoReviewOnIdle(shownAt(copy), true);
  ASSERT_TRUE(waitFor([&] { return !shownAt(copy); }));
  EXPECT_EQ(notesOf(HavrView::modelDocumentOf(master)), "");
}

TEST_F(CReturnedCopiesTest, noCommentLandsOnAWrongPageOrOnNone) {
  sendAndReturn(CWorkflowInfo::kEmailReview, [](PDDoc copy) {  // of which the initiator has deleted a page since
    // Puts a page of 612 by 792 points in front, with coordinates in 16.16 fixed point, hence the
    // shifts. The copy now has one page more than the tracked file.
    PDModel::releasePage(CPDDoc(copy).createPage(0, {.left = 0, .top = 792 << 16, .right = 612 << 16, .bottom = 0}));
    addNote(copy, "b", "Bob");
  });
  openCopy();
  click("Yes");
  takePicture("merge-other-pages");
  click("OK");
  // The person is pointed to migration instead, and both documents stay open with the comments
  // where they were.
  EXPECT_NE(viewer::takeAlertLog().back().find("Migrate Comments"), std::string::npos);
  const HVDoc returned = shownAt(copy), master = shownAt(tracked);
  ASSERT_TRUE(returned && master);

  // Makes the record say that two pages were sent, which the tracked document no longer has. The
  // same comments then come as an FDF file, where the number of pages sent is what can give the
  // change away.
  review->setSentPageCount(2);
  const std::string file = folder + "/answer.fdf";
  viewer::answerNextFileDialog({file});
  run([&] { HavrView::exportComments(returned); });
  run([&] { guarded([&] { viewer::openShown(file); }); });
  takePicture("import-other-pages");
  EXPECT_TRUE(shows("This document has got or lost pages since it was sent for review."));
  click("Cancel");
  EXPECT_EQ(notesOf(HavrView::modelDocumentOf(master)), "");
}

TEST_F(CReturnedCopiesTest, anApprovalEndsWhenAllHaveApprovedOrOneHasRejected) {
  // The handlers outlive a single test, so the state model is added only if it is not there yet.
  if (!gCHVActionHandlers.contains(ApprovalStatus_K))
    gCHVCollabMgr->addAction("ApprovalStatus", "Approval", CAgg::HSAtomMap{{Approve_K, CAgg()}, {Reject_K, CAgg()}}, "",
                             true, false);
  // One case for each outcome. `alert` has the first eight characters of the expected message, or
  // is empty if none may come.
  const struct {
    std::vector<const char*> said;  // by one person each; null: nothing yet
    CWorkflowInfo::WorkflowState state;
    const char* alert;
  } cases[] = {{{}, CWorkflowInfo::kRunning, ""},
               {{"Approve", nullptr}, CWorkflowInfo::kRunning, ""},
               {{"Approve", "Approve"}, CWorkflowInfo::kCompleted, "Congratu"},
               {{"Approve", "Reject"}, CWorkflowInfo::kRejected, "The last"}};
  for (const auto& each : cases) {
    // `review` is still null in the first round; later this removes the record of the round
    // before.
    CWorkflowMgr::get().removeInfo(std::exchange(review, nullptr));
    sendAndReturn(CWorkflowInfo::kApproval, [&](PDDoc copy) {
      std::string person;
      // A state is a hidden note. With a parent it is a reply to it, without one it is the root of
      // a person's states.
      const auto addState = [&](const std::string& name, const char* state, const char* parent) {
        CAgg note = noteRecord(name, person.c_str());
        note.combine(CAgg::HSAtomMap{{stateModel_K, "ApprovalStatus"}, {state_K, state}, {hidden_K, true}}, false);
        if (parent) note[inReplyTo_K] = parent;
        gCPDAnnotFactory->newAnnot(copy, note, kNoTrace);
      };
      for (const char* state : each.said) {
        // The name grows by one letter with each person: "é", then "éé". This keeps the names
        // distinct and tries characters beyond ASCII.
        person += "é";
        addState(person, Core::atomText(CollabStatusRoot_K), nullptr);
        // A null state leaves the root without a reply. {"Approve", nullptr} thus gives the notes
        // "é", "é says" and "éé", and the approval keeps running because the second person has not
        // answered.
        if (state) addState(person + " says", state, person.c_str());
      }
    });
    // Queued only where an alert is due, so that no answer is left over for a later one.
    if (*each.alert) viewer::answerNextAlert(1);
    openCopy();
    const std::vector<std::string> alerts = viewer::takeAlertLog();
    EXPECT_EQ(alerts.empty() ? "" : alerts[0].substr(0, 8), each.alert);
    EXPECT_EQ(review->getWorkflowState(), each.state);
    HavrView::closeDocument(shownAt(copy), true);
    openCopy();
    EXPECT_TRUE(viewer::takeAlertLog().empty()) << "it is told once";
    HavrView::closeDocument(shownAt(copy), true);
  }
}

TEST_F(CReturnedCopiesTest, whoChangesAnotherPersonsCommentIsWarnedOnce) {
  sendForReview();
  const HVDoc shown = viewer::openShown(tracked);
  const PDDoc master = HavrView::modelDocumentOf(shown);
  // Makes "a" the user's own note and "b" somebody else's.
  gCHVCollabMgr->setUserName(shown, "Ann");
  const auto change = [&](const char* name, HSAtom key, CAgg value) {
    noteNamed(master, name)->setParam(key, std::move(value), kUserEdit);
  };
  // Each step works on the notes that the steps before it have left, so their order matters. The
  // flag says whether the warning must come.
  const std::pair<std::function<void()>, bool> cases[] = {
      {[&] { addNote(master, "a", "Ann"), addNote(master, "b", "Bob"); }, false},
      {[&] { change("a", contents_K, "mine"); }, false},
      {[&] {
         // Moving the popup does not count as changing Bob's comment.
         change("b", popupRect_K, CAgg::Vector{200.0, 200.0, 400.0, 300.0});
       },
       false},
      {[&] { change("b", contents_K, "not mine"); }, true},
      {[&] {
         // The same kind of edit as the one that warns above. The block created with true is what
         // marks it as not done by the person.
         const CPDUndoableBlock quiet(master, true);
         change("b", contents_K, "by the program");
       },
       false},
      {[&] {
         // Two changes to Bob's note in one block may bring up one warning, not two.
         const CPDUndoableBlock block(master);
         change("b", opacity_K, 0.5);
         noteNamed(master, "b")->destroy(true);
       },
       true},
  };
  for (const auto& [work, warns] : cases) {
    run(work);
    if (warns) {
      window(kCollision);
      takePicture("collision");
      click("OK");
    }
    // Lets postponed work run, so that a late or second warning would show up before the check.
    run(&viewer::runIdleWork);
    ASSERT_FALSE(showsWindow(kCollision)) << notesOf(master);
  }
}

}  // namespace
