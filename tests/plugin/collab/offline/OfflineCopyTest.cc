/*
 * Takes a document under review in the browser offline and back, and checks which comments survive
 * when the online document, the saved copy and the place of the comments have changed apart. The
 * tests work on the current document and model, which mean() switches, so the order of openOnline,
 * saveOfflineCopy, closeShown and mean decides which side an edit goes to. Sync sends comments to
 * the place, and openForReview or getAnnotsFromOfflineCopy fetches what the copy has. Alerts and
 * file dialogs are answered ahead of the step that raises them. Results are read mostly as
 * subjects, the last comment's contents, or the number of comments.
 */
#include "host/api/HavrSupport.h"
#include "host/api/Pathlet.h"
#include "plugin/collab/instances/CSharedCollabObserver.h"
#include "plugin/collab/offline/ShowDiscussTDMDialog.h"
#include "plugin/collab/records/CWorkflowMgr.h"
#include "plugin/collab/records/DocumentID.h"
#include "plugin/core/CPDDoc.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/miTime.h"
#include "tests/plugin/collab/stores/Notes.h"
#include "tests/support/BrowserReviewDriver.h"

namespace {

namespace fs = std::filesystem;
using viewer::answerNextAlert;
using viewer::answerNextFileDialog;
using viewer::takeAlertLog;

// With the observer gone, the copy and the online document can be open side by side, so a test can
// edit one and then go back to the other.
class OfflineCopyTest : public BrowserReviewDriver {
 protected:
  void SetUp() override {
    BrowserReviewDriver::SetUp();
    CSharedCollabObserverTerm();  // which would open each copy in place of its original
  }

  // Looks the record up afresh on each call, by the ID that belongs to the address, so a test sees
  // its present state. An empty result means that there is no record.
  HSCabinet record() const { return gCPDOfflineMgr->findOfflineInfo(CollabGetDocIDFromURL(address), true); }

  // The online document has "mine"; the saved copy has "new" in its place.
  void workOffline() {
    // A failed ASSERT in here leaves this helper but not the test that called it, which then goes
    // on with whatever document is current.
    openOnline();
    addOwnComment("mine");
    saveOfflineCopy(copy);
    // The online document stays open while the copy is edited. It has to be remembered, since
    // mean() makes the copy the current document.
    const HVDoc online = document;
    mean(viewer::openShown(copy));
    comments().back()->destroy(true);
    addOwnComment("new");
    ASSERT_TRUE(viewer::saveShown(document));
    viewer::closeShown(document);
    mean(online);
  }

  void openCopyOfSentComment() {
    // The comment is sent before the copy is made, so the place and the copy start from the same
    // words, "first". On return the online document is closed and the copy is current.
    openOnline();
    addOwnComment("mine")->setParam(contents_K, "first", kUserEdit);
    ASSERT_TRUE(gCHVCollabMgr->sync(document, true, false, false));
    saveOfflineCopy(copy);
    viewer::closeShown(document);
    mean(viewer::openShown(copy));
  }

  // Into the last comment.
  void write(const char* words, int yearsLater) {
    // Dates lie whole years ahead, so which words are later does not depend on the order of the
    // calls: after write("other", 2) on one side, write("mine", 1) on the other still counts as
    // the earlier change.
    HSTimeRec date = miTimeGetTime();
    date.year += yearsLater;
    comments().back()->setParams(CAgg::HSAtomMap{{contents_K, words}, {modDate_K, date}}, kUserEdit);
  }

  // Imports directly into the current model, past the offline manager, so neither a record nor its
  // observers decide about it.
  void importFile(const std::string& path) const {
    CPDDoc file;
    file.open(CHSPathName::fromPlatformPath(path), false);
    PDModel::importAnnotationsFromDocument(model, file, nullptr, nullptr, nullptr, nullptr, nullptr);
    file.close();
  }

  // Initialised when the fixture is constructed, which is before SetUp runs, so inHome has to work
  // by then.
  const std::string copy = inHome("offline.pdf");
};

// As the observer stays in force, going offline ends with the online document closed and the copy
// active.
class OfflineCopyInPlaceTest : public BrowserReviewDriver {};  // the copy opens in place of its original

TEST_F(OfflineCopyTest, commentsMadeOfflineComeBackWithTheReviewer) {
  const char* const offer = "Choose a Place";
  // Without a default store the review has no place yet and the offer shows. It goes once a store
  // is set and begin has run, in that order.
  gCHVCollabMgr->setDefaultAnnotStore(Core::atomFromText("None"));
  mean(viewer::openForReview(address));
  at(offer);
  gCHVCollabMgr->setDefaultAnnotStore(Core::atomFromText("FSFDF"));
  gCHVCollabMgr->begin(document);
  EXPECT_TRUE(waitFor([&] { return !shows(offer); }));
  addOwnComment("mine");
  const DocIdentity before = DocIdentity::of(model);
  EXPECT_EQ(DefaultSaveNameFromURL(document).utf8(), "Plan B.pdf");
  answerNextFileDialog({copy});
  click("Save and work offline (Y)");
  ASSERT_TRUE(record());
  EXPECT_EQ(gCPDOfflineMgr->remoteURLOf(record()), address);
  // Saving a copy must not touch the identity of the online document. The copy, opened below, has
  // a permanent ID of its own.
  EXPECT_EQ(DocIdentity::of(model).permanentID, std::string(300, '\xAA'));
  EXPECT_EQ(DocIdentity::of(model).instanceID, before.instanceID);
  EXPECT_TRUE(takeAlertLog().empty());
  // With false, a copy that nobody has changed is left alone. With true it is read all the same,
  // as the test of the replies does.
  EXPECT_FALSE(gCPDOfflineMgr->getAnnotsFromOfflineCopy(model, false)) << "nobody has changed the copy";
  viewer::closeShown(document);

  mean(gCPDOfflineMgr->openLocalCopy(record(), false));
  ASSERT_TRUE(gCPDOfflineMgr->isOfflineCopy(model));
  EXPECT_NE(DocIdentity::of(model).permanentID, before.permanentID);
  comments().back()->destroy(true);
  addOwnComment("new");
  takePicture("offline-copy");
  // Going back online closes this document, so its handle is kept to wait for that. Asking for the
  // active document earlier could still give the copy.
  const HVDoc offline = document;
  click("Review & Comment");
  choose({"Go Back Online"});
  at("OK");  // of the message that the comments have come
  EXPECT_FALSE(shows(offer));
  click("OK");
  ASSERT_TRUE(waitFor([&] { return HavrView::documentIsDead(offline); }));
  mean(HavrView::activeDocument());
  ASSERT_TRUE(waitFor([&] { return gCHVCollabMgr->isOpenForCollab(document); }));
  EXPECT_TRUE(HavrView::isInBrowser(document));
  // "old" comes with the test document. "mine" was deleted in the copy and "new" written there,
  // and both changes have arrived. They are not sent yet, so the document is dirty.
  EXPECT_EQ(subjects(), "old new ");
  EXPECT_TRUE(gCHVCollabMgr->isDirty(document));
  takePicture("back-online");
}

TEST_F(OfflineCopyTest, aRefusalAndAFailureCostNoComment) {
  workOffline();
  using Import = HavrSupport::FunctionOf<PDModel::importAnnotationsFromDocument>;
  // A lambda without captures converts to the function pointer type, and auto... takes whatever
  // parameters the import has.
  Import* const failing = [](auto...) -> int32_t { raiseHostError(kErrorNoMemory); };
  HavrSupport::replace<PDModel::importAnnotationsFromDocument>(gPDModelHFT, failing, nullptr);
  EXPECT_FALSE(gCPDOfflineMgr->getAnnotsFromOfflineCopy(model, false));
  // Withdrawn at once, since the later calls in this test need the real import.
  HavrSupport::withdraw<PDModel::importAnnotationsFromDocument>(gPDModelHFT, failing);
  // The copy lacks "mine", so a half-finished import might have deleted it here. After the failure
  // neither the deletion nor "new" may show.
  EXPECT_EQ(subjects(), "old mine ");

  // Refuses the import but counts the endings. didImportOfflineNotes comes even after a refusal,
  // so a count of 1 shows that the copy was offered once while this observer was registered.
  struct Refuser final : CPDOfflineMgrObserver {
    bool willImportOfflineNotes(PDDoc, int32_t) override { return false; }
    void didImportOfflineNotes(PDDoc, int32_t) override { endings++; }
    int endings = 0;
  } refuser;
  gCPDOfflineMgr->addObserver(&refuser);
  EXPECT_FALSE(gCPDOfflineMgr->getAnnotsFromOfflineCopy(model, false));
  // The observer lives on the stack of this test, so it has to be removed before it goes out of
  // scope. The next two calls also have to run without its refusal.
  gCPDOfflineMgr->removeObserver(&refuser);
  EXPECT_EQ(refuser.endings, 1) << "a copy that failed is offered again";
  EXPECT_EQ(subjects(), "old mine ");
  EXPECT_FALSE(gCPDOfflineMgr->getAnnotsFromOfflineCopy(model, false)) << "one that was refused is not";

  // True fetches the comments even from a copy that was refused before. The deletion of "mine" and
  // the arrival of "new" form a single undo step.
  EXPECT_TRUE(gCPDOfflineMgr->getAnnotsFromOfflineCopy(model, true));
  EXPECT_EQ(subjects(), "old new ");
  choose({"Edit", "Undo*"});
  EXPECT_EQ(subjects(), "old mine ");
}

// "a" to "d" were there when the copy was made.
TEST_F(OfflineCopyTest, whatWasDoneElsewhereMeanwhileStays) {
  // Finds the comment with this subject, or adds one if there is none, so the same call serves for
  // making the first four, looking them up and adding new ones.
  const auto named = [this](const std::string& subject) {
    for (CPDAnnot* comment : comments())
      if (comment->getParam(subject_K).toEStr().utf8() == subject) return comment;
    return addOwnComment(subject.c_str());
  };
  // Gives the comment a new subject too, so that subjects() shows which side's words have won.
  // Afterwards named() no longer finds it under the old subject.
  const auto change = [&](const char* subject, const char* text) {
    HSTimeRec later = miTimeGetTime();
    later.year++;
    named(subject)->setParams(CAgg::HSAtomMap{{subject_K, text}, {contents_K, text}, {modDate_K, later}}, kNoTrace);
  };
  openOnline();
  for (const char* subject : {"a", "b", "c", "d"}) named(subject);
  // Sent before the copy is made, so that both sides can tell a comment that was deleted from one
  // that was not there yet.
  ASSERT_TRUE(gCHVCollabMgr->sync(document, true, false, false));
  saveOfflineCopy(copy);
  viewer::closeShown(document);

  openOnline();  // on another computer
  named("a")->destroy(true);
  named("b")->destroy(true);
  change("c", "c elsewhere");
  named("new elsewhere");
  ASSERT_TRUE(gCHVCollabMgr->sync(document, true, false, false));
  viewer::closeShown(document);

  mean(viewer::openShown(copy));
  change("b", "b offline");
  named("d")->destroy(true);
  named("new offline");
  ASSERT_TRUE(viewer::saveShown(document));
  viewer::closeShown(document);

  mean(viewer::openForReview(address));
  click("OK");  // of the message that the comments have come
  // "a" was deleted elsewhere and "d" in the copy, so both are gone. "b" was deleted elsewhere but
  // got new words in the copy, and these come back. "c" keeps its change, and the new comments of
  // both sides are there.
  EXPECT_EQ(subjects(), "old c elsewhere new elsewhere b offline new offline ");
}

// The place is away while the copy's comments come, so nobody can tell yet what was deleted.
TEST_F(OfflineCopyTest, whatWasDeletedOnOneSideStaysDeletedAlthoughThePlaceWasAway) {
  // Returns right after the deletion, so the loop does not go on over a list that still has the
  // deleted comment in it.
  const auto remove = [this](const std::string& subject) {
    for (CPDAnnot* comment : comments())
      if (comment->getParam(subject_K).toEStr().utf8() == subject) return comment->destroy(true);
  };
  openOnline();
  // The subjects tell where each one is deleted later: "online" in the online document, "offline"
  // in the copy, and "stays" on neither side.
  for (const char* subject : {"online", "offline", "stays"}) addOwnComment(subject);
  ASSERT_TRUE(gCHVCollabMgr->sync(document, true, false, false));
  saveOfflineCopy(copy);
  remove("online");
  ASSERT_TRUE(gCHVCollabMgr->sync(document, true, false, false));
  viewer::closeShown(document);
  mean(viewer::openShown(copy));
  remove("offline");
  ASSERT_TRUE(viewer::saveShown(document));
  viewer::closeShown(document);

  const auto folder = inHome("comments"), away = inHome("away");
  // A plain file under the folder's name makes the place unreachable, and no folder can be created
  // there in the meantime.
  fs::rename(folder, away), viewer::writeWholeFile(folder, "");
  answerNextAlert(1), answerNextAlert(1);  // it cannot be reached, and the copy's comments have come
  openOnline();
  // "online" is back for now, since the copy still has it and the place that knows of its deletion
  // is away. "offline" is missing, as it was deleted in the copy.
  EXPECT_EQ(subjects(), "old online stays ");
  // The file has to go first, because a folder cannot be renamed onto a file.
  fs::remove(folder), fs::rename(away, folder);
  ASSERT_TRUE(gCHVCollabMgr->sync(document, true, true, false));
  EXPECT_EQ(subjects(), "old stays ");
}

TEST_F(OfflineCopyTest, anOlderFileBringsNothingBackThatWasDeletedBeforeTheCopyWasMade) {
  openOnline();
  addOwnComment("mine");
  ASSERT_TRUE(gCHVCollabMgr->sync(document, true, false, false));
  saveOfflineCopy(inHome("older.pdf"));
  // The deletion is not sent before the next copy is saved, so that copy itself has to bring the
  // knowledge of it.
  comments().back()->destroy(true);
  saveOfflineCopy(copy);
  viewer::closeShown(document);

  mean(viewer::openShown(copy));
  importFile(inHome("older.pdf"));
  EXPECT_EQ(subjects(), "old ");
}

// The copy has got other words for the comment, and keeps "mine" in a note.
TEST_F(OfflineCopyTest, wordsThatANoteKeepsInACopyStayAndComeOnce) {
  const struct {
    std::vector<const char*> past;  // online, meanwhile
    bool isDeleted;                 // the comment, in the copy
  } cases[] = {{{"mine"}, true}, {{"other", "mine"}, true}, {{"other", "mine"}, false}};
  // "other" is dated two years ahead in elsewhere.pdf, the words online three and "mine" in the
  // copy one. So the import into the copy puts "other" into the comment and moves "mine" to a
  // note, although "mine" was written last.
  for (const auto& [past, isDeleted] : cases) {
    SCOPED_TRACE(std::string(past.front()) + (isDeleted ? ", deleted" : ""));
    // The rounds share one address, so the loop below first deletes what the former round has
    // left, down to "old".
    openOnline();
    while (comments().size() > 1) comments().back()->destroy(true);
    addOwnComment("")->setParam(contents_K, "first", kUserEdit);
    ASSERT_TRUE(gCHVCollabMgr->sync(document, true, false, false));
    const std::string elsewhere = inHome("elsewhere.pdf");
    saveOfflineCopy(elsewhere);
    const HVDoc online = document;
    mean(viewer::openShown(elsewhere));
    write("other", 2);
    ASSERT_TRUE(viewer::saveShown(document));
    viewer::closeShown(document);
    mean(online);
    saveOfflineCopy(copy);
    for (const char* words : past) {
      write(words, 3);
      ASSERT_TRUE(gCHVCollabMgr->sync(document, true, false, false));
    }
    viewer::closeShown(document);

    mean(viewer::openShown(copy));
    write("mine", 1);
    importFile(elsewhere);
    // These are "old", the comment with "other" and the note with "mine". Index 1 below is
    // therefore the comment itself.
    ASSERT_EQ(comments().size(), 3u);
    if (isDeleted) comments()[1]->destroy(true);
    ASSERT_TRUE(viewer::saveShown(document));
    viewer::closeShown(document);

    mean(viewer::openForReview(address));
    click("OK");  // of the message that the comments have come
    if (isDeleted) {
      // Undoing and redoing the import has to end in the same state as the import alone.
      choose({"Edit", "Undo*"});
      choose({"Edit", "Redo*"});
    }
    // The first pass checks what came from the copy, the second what is there after sending and
    // reopening. A second note with "mine" would make the count 3.
    for (const char* time : {"first", "second"}) {
      SCOPED_TRACE(time);
      ASSERT_EQ(comments().size(), 2u);
      EXPECT_EQ(comments().back()->getParam(contents_K).toEStr().utf8(), "mine");
      ASSERT_TRUE(gCHVCollabMgr->sync(document, true, false, false));
      viewer::closeShown(document);
      openOnline();
      EXPECT_FALSE(gCHVCollabMgr->isDirty(document)) << "the copy has nothing new";
    }
    viewer::closeShown(document);
  }
}

// Ann imports a file with later words here, and deletes the comment on another computer, where she has seen those.
TEST_F(OfflineCopyTest, aDeletionFromElsewhereMeansNoWordsThatWereReplacedHere) {
  const std::string file = inHome("file.pdf"), folder = inHome("comments"), before = inHome("before"),
                    after = inHome("after");
  openOnline();
  addOwnComment("")->setParam(contents_K, "first", kUserEdit);
  ASSERT_TRUE(gCHVCollabMgr->sync(document, true, false, false));
  // Keeps the place as it was when just "first" had been sent. The steps up to the renaming play
  // the other computer, and this one then starts again from here.
  fs::copy(folder, before, fs::copy_options::recursive);
  write("imported", 2);
  ASSERT_TRUE(gCHVCollabMgr->sync(document, true, false, false));
  answerNextAlert(1);  // that is no offline copy
  CollabPublish(model, CHSPathName::fromPlatformPath(file));
  comments().back()->destroy(true);
  ASSERT_TRUE(gCHVCollabMgr->sync(document, true, false, false));
  viewer::closeShown(document);
  // The place with "imported" and the deletion is put aside, so this computer does not know of
  // either yet.
  fs::rename(folder, after), fs::rename(before, folder);

  openOnline();
  ASSERT_EQ(comments().size(), 2u);
  write("mine", 1);
  importFile(file);
  // "imported" is the later by a year and takes the comment, so "mine" moves to a note: "old", the
  // comment and the note.
  ASSERT_EQ(comments().size(), 3u);
  // Now the deletion becomes visible. It takes the comment with "imported", which was seen before
  // deleting, but "mine" had not been seen there and stays.
  fs::remove_all(folder), fs::rename(after, folder);
  ASSERT_TRUE(gCHVCollabMgr->sync(document, true, true, false));
  ASSERT_EQ(comments().size(), 2u);
  EXPECT_EQ(comments().back()->getParam(contents_K).toEStr().utf8(), "mine");
}

TEST_F(OfflineCopyTest, whatIsSavedWhileItIsTypedReplacesTheFormerWords) {
  openCopyOfSentComment();
  doubleClick(at(150, 600));
  type("More");
  // The text is still being typed when it is saved, so saving has to take it into the comment
  // first. A count of 2 below shows that no note was made for "first".
  press("ctrl+s");
  viewer::closeShown(document);

  mean(viewer::openForReview(address));
  click("OK");  // of the message that the comments have come
  ASSERT_EQ(comments().size(), 2u);
  EXPECT_EQ(comments().back()->getParam(contents_K).toEStr().utf8(), "firstMore");
}

// The viewer may crash before it has sent them.
TEST_F(OfflineCopyTest, wordsFromACopyComeAgainUntilTheyAreSent) {
  openCopyOfSentComment();
  comments().back()->setParam(contents_K, "last", kUserEdit);
  ASSERT_TRUE(viewer::saveShown(document));
  viewer::closeShown(document);

  for (const char* time : {"new", "not sent"}) {
    SCOPED_TRACE(time);
    mean(viewer::openForReview(address));
    click("OK");  // of the message that the comments have come
    EXPECT_EQ(comments().back()->getParam(contents_K).toEStr().utf8(), "last");
    // Clearing the flag makes closing send nothing, as after a crash. The second pass must then
    // fetch the words from the copy again.
    gCHVCollabMgr->setDirty(document, false);
    viewer::closeShown(document);
  }
}

// Meanwhile other words have come from another computer, which stay in the comment.
TEST_F(OfflineCopyTest, wordsFromACopyThatANoteKeepsComeOnlyOnce) {
  openOnline();
  addOwnComment("mine")->setParam(contents_K, "first", kUserEdit);
  ASSERT_TRUE(gCHVCollabMgr->sync(document, true, false, false));
  saveOfflineCopy(copy);
  write("elsewhere", 2);
  ASSERT_TRUE(gCHVCollabMgr->sync(document, true, false, false));
  viewer::closeShown(document);
  mean(viewer::openShown(copy));
  write("offline", 1);
  ASSERT_TRUE(viewer::saveShown(document));
  viewer::closeShown(document);

  mean(viewer::openForReview(address));
  click("OK");  // of the message that the comments have come
  // "old", the comment with "elsewhere", which is the later by a year, and a note with "offline".
  // Once the note is sent, the copy has nothing more to give.
  ASSERT_EQ(comments().size(), 3u);
  ASSERT_TRUE(gCHVCollabMgr->sync(document, true, false, false));
  viewer::closeShown(document);
  openOnline();
  EXPECT_FALSE(gCHVCollabMgr->isDirty(document));
}

// The words have been replaced and brought back in the copy, and an older file has the others.
TEST_F(OfflineCopyTest, wordsThatWereBroughtBackInACopyStay) {
  const std::string older = inHome("older.pdf");
  openCopyOfSentComment();
  write("second", 1);
  ASSERT_TRUE(viewer::saveShown(document));
  // older.pdf is taken while the copy has "second". Undo then makes "first" the newer decision, so
  // importing the file must not bring "second" back, although that is dated a year ahead.
  fs::copy_file(copy, older);
  choose({"Edit", "Undo*"});
  ASSERT_TRUE(viewer::saveShown(document));
  viewer::closeShown(document);

  mean(viewer::openForReview(address));
  click("OK");  // of the message that the comments have come
  importFile(older);
  EXPECT_EQ(comments().back()->getParam(contents_K).toEStr().utf8(), "first");
}

TEST_F(OfflineCopyTest, theRepliesOfOthersStayWithTheCommentsThatComeBack) {
  const auto addReply = [&](const char* name) {
    return gCPDAnnotFactory->newAnnot(
        model, CAgg::HSAtomMap{{type_K, Text_K}, {page_K, 0}, {name_K, name}, {author_K, "Bob"}}, kNoTrace);
  };
  openOnline();
  const CEStr mine = addOwnComment("mine")->getParam(name_K).toEStr();
  CPDAnnot* const early = addReply("early");
  early->setParam(inReplyTo_K, mine, kNoTrace);
  saveOfflineCopy(copy);
  early->setParam(inReplyTo_K, "", kNoTrace);  // as after a first load that leaves out the own comments
  CPDAnnot* const late = addReply("late");
  late->setParam(inReplyTo_K, mine, kNoTrace);

  ASSERT_TRUE(gCPDOfflineMgr->getAnnotsFromOfflineCopy(model, true));
  // Looked up by name after the import, so the replies are compared with the comment that is there
  // now and not with a pointer from before.
  const CPDAnnot* const answered = noteNamed(model, mine.utf8().c_str());
  ASSERT_TRUE(answered);
  EXPECT_EQ(early->getReferencedAnnot(), answered);
  EXPECT_EQ(late->getReferencedAnnot(), answered);
}

TEST_F(OfflineCopyTest, theRecordFollowsItsCopyAndGoesWithItsReview) {
  workOffline();
  CWorkflowInfo* const review = CWorkflowMgr::get().addInfoForDoc(model, true);
  review->setWorkflowType(CWorkflowInfo::kBrowserReview);
  const auto place = [&] { return gCPDOfflineMgr->localPathOf(record()).platformPath(); };

  const HVDoc opened = viewer::openShown(copy);
  // Publishing to another file leaves the record with the copy, whereas saving under a new name,
  // below, moves the record along.
  CollabPublish(HavrView::modelDocumentOf(opened), CHSPathName::fromPlatformPath(inHome("a copy.pdf")));
  EXPECT_EQ(place(), copy);
  answerNextFileDialog({inHome("moved.pdf")});
  ASSERT_TRUE(viewer::saveShownAs(opened));
  EXPECT_EQ(place(), inHome("moved.pdf"));
  viewer::closeShown(opened);

  fs::rename(inHome("moved.pdf"), inHome("found.pdf"));
  // The file was renamed outside the viewer. With false this just fails. With true the user is
  // asked, and asked again after choosing a file that is not a PDF.
  EXPECT_FALSE(gCPDOfflineMgr->openLocalCopy(record(), false));
  viewer::writeWholeFile(inHome("broken.pdf"), "no PDF");
  for (const char* name : {"broken.pdf", "found.pdf"}) answerNextAlert(1), answerNextFileDialog({inHome(name)});
  EXPECT_TRUE(gCPDOfflineMgr->openLocalCopy(record(), true));
  // The chosen path has to outlast this call, so it must be kept somewhere other than in the
  // record at hand.
  CPDOfflineMgr::restoreAllOfflineInfo();
  EXPECT_EQ(place(), inHome("found.pdf"));

  CWorkflowMgr::get().removeInfo(review);
  CPDOfflineMgr::restoreAllOfflineInfo();
  EXPECT_FALSE(record());
}

TEST_F(OfflineCopyTest, withTheServerAwayTheCopyStaysOpenAndSaved) {
  openOnline();
  saveOfflineCopy(copy);
  viewer::closeShown(document);
  mean(viewer::openShown(copy));
  addOwnComment("new");
  server.stop();
  answerNextAlert(1);
  EXPECT_FALSE(ShowDiscussTDMDialog(document));
  EXPECT_FALSE(gCPDOfflineMgr->getOfflineWarningState(model) & kOfflineWentBackOnline);
  // Lets pending work finish first, so that a late second alert would be counted as well.
  settle();
  EXPECT_EQ(takeAlertLog().size(), 1u);
  ASSERT_TRUE(HavrView::documentIsLive(document));
  // The test never saves "new" itself, so this shows that trying to go online has saved the copy
  // although the server was away.
  EXPECT_FALSE(isModified());
}

// Closing the online document sends its comments, or would warn that "Save and Work Offline" keeps them.
TEST_F(OfflineCopyInPlaceTest, whoGoesOfflineWithoutAServerIsNotAdvisedToDoSo) {
  for (const bool isAway : {false, true}) {
    openOnline();
    addOwnComment("mine");
    const auto folder = inHome("comments"), away = inHome("away");
    if (isAway) std::filesystem::rename(folder, away), viewer::writeWholeFile(folder, "");
    // Drops alerts from the preparation, so that the check below sees those of going offline
    // alone.
    takeAlertLog();
    answerNextFileDialog({inHome("copy.pdf")});
    click("Save and work offline (Y)");
    ASSERT_TRUE(waitFor([&] { return HavrView::documentIsDead(document); }));
    EXPECT_EQ(takeAlertLog(), std::vector<std::string>());
    mean(HavrView::activeDocument());
    EXPECT_TRUE(gCPDOfflineMgr->isOfflineCopy(model));
    if (isAway) {
      fs::remove(folder);
      fs::rename(away, folder);
      click("Review & Comment");
      choose({"Go Back Online"});
      click("OK");  // of the message that the comments have come
      mean(HavrView::activeDocument());
      ASSERT_TRUE(waitFor([&] { return gCHVCollabMgr->isOpenForCollab(document); }));
      // The first round has sent one "mine". The one of this round could not be sent while the
      // place was away and comes back with the copy.
      EXPECT_EQ(subjects(), "old mine mine ");
    }
    viewer::closeShown(document);
  }
}

TEST_F(OfflineCopyTest, saveWritesALocalCopyAndWarnsUntilTheBoxIsTicked) {
  openOnline();
  const std::string onServer = server.get("Plan B.pdf");
  for (const size_t warnings : {1u, 0u}) {
    addOwnComment("mine");
    // The second argument ticks the box, so the next round expects no warning.
    if (warnings) answerNextAlert(1, true);
    answerNextFileDialog({copy});
    press("ctrl+s");
    EXPECT_EQ(takeAlertLog().size(), warnings);
    // Removing the file shows that it was written, and lets the next round prove the same afresh.
    EXPECT_TRUE(fs::remove(copy));
  }
  EXPECT_TRUE(HavrView::isInBrowser(document));
  EXPECT_FALSE(record());
  // Saving straight into the document from the server has to fail, and the file on the server must
  // keep its bytes.
  EXPECT_FALSE(guarded([&] { HavrView::saveDocumentIncrementally(document); }));
  EXPECT_EQ(server.get("Plan B.pdf"), onServer);
}

TEST_F(OfflineCopyTest, linksAndFilesOfCommentsOpenForReviewButOpenAddressDoesNot) {
  gCHVCollabMgr->setDefaultAnnotStore(Core::atomFromText("None"));
  // This FDF has no comments, just the address of its document, which the viewer then opens for
  // review.
  viewer::writeWholeFile(inHome("notes.fdf"), "%FDF-1.2\n1 0 obj\n<< /FDF << /F (" + address +
                                                  ") >> >>\nendobj\ntrailer\n<< /Root 1 0 R >>\n%%EOF\n");
  const PTTargetWindow window;
  // Pairs a way of opening with whether it leads to a review in the browser. The button is
  // expected exactly where there is none.
  const std::pair<std::function<void()>, bool> ways[] = {
      {[&] { viewer::openShown(address); }, false},
      {[&] { Pathlet::openUrlInBrowser((address + "#page=1").c_str(), &window); }, true},
      {[&] { answerNextAlert(1), answerNextAlert(1), viewer::openShown(inHome("notes.fdf")); }, true}};
  for (const auto& [way, isForReview] : ways) {
    way();
    mean(HavrView::activeDocument());
    ASSERT_TRUE(document);
    EXPECT_EQ(HavrView::isInBrowser(document), isForReview);
    EXPECT_EQ(shows("Review & Comment"), !isForReview) << "there is no review to comment in";
    viewer::closeShown(document);
  }
}

}  // namespace
