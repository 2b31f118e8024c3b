// Two people with an "FSAnnotStore" on one folder, on this machine and on a WebDAV server.
#include <chrono>
#include <filesystem>
#include <regex>
#include <thread>

#include "host/script/DocumentObjects.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/records/CommentDates.h"
#include "plugin/collab/stores/CReviewFolder.h"
#include "plugin/model/CHVActionHandler.h"
#include "plugin/model/CHVPrefMgr.h"
#include "plugin/model/PrepNewAnnotParams.h"
#include "plugin/review/exchange/CommentExchange.h"
#include "plugin/script/ScriptHandles.h"
#include "synchronizer/shared/files/FileDescriptor.h"
#include "tests/plugin/collab/stores/Notes.h"
#include "tests/support/DAVServer.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/ShownComments.h"

namespace {

namespace fs = std::filesystem;

// Writes the FDF by hand, with the comments directly in the Annots array, so that tests can also
// put in what a store would not write: forged authors, stray values, a cut-off end.
std::string fdfOf(const std::string& comments) {
  return "%FDF-1.2\n1 0 obj << /FDF << /Annots [" + comments + "] >> >> endobj\ntrailer << /Root 1 0 R >>\n%%EOF\n";
}

// The contents are "9" and the date lies in 2099, later than what the tests write, so such a note
// wins by its date. It has no marks of the kind that the store adds.
std::string fdfNote(const std::string& name, const std::string& author, int page = 0) {
  return "<< /Subtype /Text /Rect [0 0 20 20] /M (D:20990101) /Contents (9) /Page " + std::to_string(page) + " /NM (" +
         name + ") /T (" + author + ") >>";
}

// Runs each test on a disk folder and on a server. People act through the script object, while the
// test reads, dates and damages the same files directly under `folder`, which is a local path in
// both cases.
class FolderStoreTest : public WithPlugin, public testing::WithParamInterface<bool> {
 protected:
  // One viewer: a document of its own, with its store in this.store. Two Persons of the same name
  // are one reviewer in two viewers, who share one file in the folder.
  struct Person : ShownComments {
    Person(const FolderStoreTest& test, const std::string& name, const Page& comments = {})
        : ShownComments({comments, {}}) {
      EXPECT_EQ(console(*this, "this.store = new FSAnnotStore({doc: this, cUser: '" + name + "', " + test.location +
                                   "}); typeof this.store"),
                "object");
    }
    // The answer, and the beginning of each alert.
    std::string run(const std::string& call) const {
      // The result looks like "false, Your comments canno". As the alerts are taken out here, a
      // later call does not see them again, and an unexpected one spoils a comparison with "true".
      std::string outcome = console(*this, "this.store." + call);
      for (const std::string& alert : viewer::takeAlertLog()) outcome += ", " + alert.substr(0, 19);
      return outcome;
    }
  };

  void SetUp() override {
    viewer::takeAlertLog();
    // The preference manager is shared by the tests, so TearDown has to switch this back.
    gCHVPrefMgr->setPref("alwaysUseIdent", true);
    if (GetParam()) {
      server.emplace();
      folder = server->file("our review");
      // The folder's name has a space, which the address must carry as %20.
      std::string url = server->url("our%20review");
      location = "cFS: 'CHTTP', cDIPath: '" + url + "'";
    } else {
      // This gives just a path. The folder itself appears with the first sync that sends.
      folder = viewer::temporaryPlatformPath("");
      location = "cDIPath: '" + folder.string() + "'";
    }
  }
  void TearDown() override {
    gCHVPrefMgr->setPref("alwaysUseIdent", false);
    fs::remove_all(folder);
  }

  // Dates count in whole seconds, and a test is faster than that.
  void makeLater(const char* name) {
    // The first call dates a file 1000 seconds back, the next 999, and so on. Each date is thus at
    // least a second later than the one before, and still in the past for the first thousand
    // calls.
    fs::last_write_time(folder / name, fs::file_time_type::clock::now() - std::chrono::seconds(secondsAgo--));
  }
  // Replaces a file behind the store's back, as another program would, with a date that shows the
  // change.
  void put(const char* name, const std::string& bytes) {
    viewer::writeWholeFile(folder / name, bytes);
    fs::permissions(folder / name, fs::perms::all);
    makeLater(name);
  }
  // Without bUpdateDoc the files of others are left out, but the person's own file is still
  // merged: what another viewer of hers has written there comes into this document. The new date
  // makes the sent file count as changed for the rest.
  void send(const Person& person, const char* file) {
    EXPECT_EQ(person.run("sync({bUpdateDoc: false})"), "true");
    makeLater(file);
  }
  // Ann changes her note "a" there, each version a second later.
  void write(const Person& person, int version) {
    // Version 3 is dated one second after version 2, whichever viewer writes first, so the version
    // decides which words are the later ones.
    const CAgg date(miTimeGetTime(1700000000 + version));
    noteNamed(person, "a")
        ->setParams(CAgg::HSAtomMap{{contents_K, std::to_string(version)}, {modDate_K, date}}, kUserEdit);
    send(person, "Ann.fdf");
  }
  // On disk a plain file takes the folder's place, so the path exists but cannot be used as a
  // folder. It has to be removed before the folder can move back, and can be written only after
  // the folder has moved away.
  void setAway(bool isAway) {
    if (server) return isAway ? server->stop() : server->start();
    if (!isAway) fs::remove(folder);
    isAway ? fs::rename(folder, folder.string() + ".away") : fs::rename(folder.string() + ".away", folder);
    if (isAway) viewer::writeWholeFile(folder, "no folder");
  }

  // Empty when the test runs on disk.
  std::optional<DAVServer> server;
  fs::path folder;
  // Part of the script text that makes a store, so SetUp has to fill it before the first Person is
  // made.
  std::string location;
  int secondsAgo = 1000;
};

INSTANTIATE_TEST_SUITE_P(On, FolderStoreTest, testing::Bool(),
                         [](const auto& info) { return info.param ? "server" : "disk"; });

TEST_P(FolderStoreTest, twoPeopleGetEachOthersComments) {
  const Person ann(*this, "Ann"), zoe(*this, "Zoë");
  EXPECT_EQ(ann.run("init()"), "true");  // before there is a folder
  addNote(ann, "a", "Ann");
  addNote(ann, "b", "Ann");
  EXPECT_EQ(ann.run("sync()"), "true");
  makeLater("Ann.fdf");
  // Whoever sends first writes this file; the end of the test checks that later syncs have left it
  // unchanged.
  const std::string info = viewer::readWholeFile(folder / "folderinfo.txt");
  EXPECT_TRUE(info.starts_with("file:") && info.ends_with(".pdf")) << info;

  EXPECT_EQ(zoe.run("init()"), "true");
  EXPECT_FALSE(zoe.history().canUndo()) << "what has come is not hers to take away";
  CAgg reply = noteRecord("z", "Zoë");
  reply[inReplyTo_K] = "a";
  // An undoable step of Zoë's own. The syncs below must neither add a step to her history nor take
  // this one away.
  gCPDAnnotFactory->newAnnot(zoe, reply, kUndoable);
  // The ë, U+00EB, becomes _00EB in the file's name.
  send(zoe, "Zo_00EB.fdf");
  EXPECT_EQ(ann.run("sync()"), "true");
  EXPECT_EQ(notesOf(ann), "a:Ann:1 b:Ann:1 z:Zoë:1");
  EXPECT_EQ(noteNamed(ann, "z")->getInReplyTo(), noteNamed(ann, "a"));

  noteNamed(ann, "a")->setParam(contents_K, "2", kUserEdit);
  noteNamed(ann, "b")->destroy(true);
  gCPDAnnotFilter->filterAll(ann, nullptr);  // what she hides is sent all the same
  send(ann, "Ann.fdf");
  const std::string lastStep = zoe.history().undoTitle();
  EXPECT_EQ(zoe.run("sync()"), "true");
  EXPECT_EQ(notesOf(zoe), "a:Ann:2 z:Zoë:1");
  EXPECT_EQ(zoe.history().undoTitle(), lastStep);
  EXPECT_EQ(noteNamed(zoe, "z")->getInReplyTo(), noteNamed(zoe, "a")) << "her reply outlives the refresh";
  // The same annotation object after a sync shows that an unchanged file does not have its
  // comments removed and made anew.
  const PDAnnot unchanged = noteNamed(zoe, "a")->getAnnot();
  EXPECT_EQ(zoe.run("sync()"), "true");
  EXPECT_EQ(noteNamed(zoe, "a")->getAnnot(), unchanged);

  const Person later(*this, "Zoë"), withoutOwn(*this, "Zoë");
  later.run("init()");
  withoutOwn.run("init({bIgnoreUserAnnots: true})");
  EXPECT_EQ(notesOf(later), "a:Ann:2 z:Zoë:1");
  EXPECT_EQ(noteNamed(later, "z")->getInReplyTo(), noteNamed(later, "a"));
  EXPECT_EQ(notesOf(withoutOwn), "a:Ann:2");

  // Ann's own notes are left out of this load, so z arrives before the comment that it answers.
  // That one then comes from her copy, and the next sync has to join the two without a changed
  // file to prompt it.
  const Person backOnline(*this, "Ann");
  backOnline.run("init({bIgnoreUserAnnots: true})");
  const CPDAnnot* const fromCopy = addNote(backOnline, "a", "Ann");
  backOnline.run("sync({bUpdateStore: false})");
  EXPECT_EQ(noteNamed(backOnline, "z")->getInReplyTo(), fromCopy) << "although no file has changed";

  noteNamed(ann, "a")->setParam(contents_K, "3", kUserEdit);
  send(ann, "Ann.fdf");
  // A file counts as changed when its date differs. A test for a later date alone would miss this
  // one.
  fs::last_write_time(folder / "Ann.fdf", fs::file_time_type::clock::now() - std::chrono::hours(3));
  zoe.run("sync()");
  EXPECT_EQ(notesOf(zoe), "a:Ann:3 z:Zoë:1") << "although the date is older";

  // Where the folder can be read, a missing file means that its writer has no comments any more.
  fs::remove(folder / "Ann.fdf");
  EXPECT_EQ(zoe.run("sync()"), "true");
  EXPECT_EQ(notesOf(zoe), "z:Zoë:1");
  EXPECT_EQ(viewer::readWholeFile(folder / "folderinfo.txt"), info);
}

TEST_P(FolderStoreTest, twoViewersOfOnePersonKeepEachOthersComments) {
  const Person here(*this, "Ann"), there(*this, "Ann");
  EXPECT_EQ(authorOfNewAnnots(here.shown()).utf8(), "Ann") << "or nothing that she writes would be sent";
  addNote(here, "a", "Ann");
  addNote(here, "b", "Ann");
  send(here, "Ann.fdf");
  there.run("init()");
  addNote(there, "c", "Ann");
  // "b" changes in this viewer while the other one still has "1" and does not know about "c".
  noteNamed(there, "b")->setParams(CAgg::HSAtomMap{{contents_K, "2"}, {modDate_K, miTimeGetTime()}}, kNoTrace);
  send(there, "Ann.fdf");

  // This viewer has not seen the other's file yet. Its send has to keep its own deletion of "a",
  // although the file still lists it, and take over "c" and the newer "b".
  noteNamed(here, "a")->destroy(true);
  addNote(here, "d", "Ann");
  send(here, "Ann.fdf");
  EXPECT_EQ(notesOf(here), "b:Ann:2 c:Ann:1 d:Ann:1");
  there.run("sync({bUpdateStore: false})");
  EXPECT_TRUE(noteNamed(there, "d"));
  const Person later(*this, "Ann");
  later.run("init()");
  EXPECT_EQ(notesOf(later), notesOf(here));

  // Both are deleted in the other viewer. "d" is unchanged here and goes; "b" gets a later date
  // below and outlives the deletion.
  for (const char* name : {"b", "d"}) noteNamed(there, name)->destroy(true);
  send(there, "Ann.fdf");
  // Both edits may fall into the same second, so the date is worked out from the one before.
  const CAgg afterwards = CAgg(DateAfter(noteNamed(here, "b")->getParam(modDate_K).toHSTimeRec()));
  noteNamed(here, "b")->setParams(CAgg::HSAtomMap{{contents_K, "3"}, {modDate_K, afterwards}}, kNoTrace);
  send(here, "Ann.fdf");
  EXPECT_EQ(notesOf(here), "b:Ann:3 c:Ann:1") << "what she has changed here since stays";

  // An earlier version writes, which lists no deletions and no marks.
  const std::string changed = fdfNote("b", "Ann") + fdfNote("c", "Ann") + fdfNote("e", "Ann");
  // The 9 wins in the comments, and what they said here moves into notes beside them. The part
  // after the hyphen goes with the words: "3" has the same one in other tests, under another
  // comment or author, so viewers that keep the same words do not make two notes.
  const char* const all = "b-svMy_tEX:Ann:3 b:Ann:9 c-ErsQ4Aau:Ann:1 c:Ann:9 e:Ann:9";
  if (GetParam()) {
    // This writes between the look at the file and the new one.
    struct WritesNow : CPDAnnotFilterHook {
      Answer should(CPDFilterCategory, CPDAnnot*) override {
        // Cleared before it is called, so the file is replaced once, at the first question that
        // the send puts to the filter.
        if (write) std::exchange(write, nullptr)();
        return kNoOpinion;
      }
      std::function<void()> write;
    } quicker;
    quicker.write = [&] { put("Ann.fdf", fdfOf(changed)); };
    // The hook is a local object, so it must be removed before this block ends.
    gCPDAnnotFilter->addHook(&quicker);
    send(here, "Ann.fdf");
    gCPDAnnotFilter->removeHook(&quicker);
    EXPECT_EQ(notesOf(here), all);
    return;
  }
  // The lock is taken in the capture, on this thread and before the other one starts, so the send
  // surely finds the folder locked. It has to wait until the file is written and the thread lets
  // go, and then read the new content. The text after the end of the FDF must not hinder that.
  std::thread writesNow([&, lock = FileDescriptor::lockFolder(folder)] {
    std::this_thread::sleep_for(std::chrono::milliseconds(200));
    put("Ann.fdf", fdfOf(changed) + "half a file");
  });
  send(here, "Ann.fdf");
  writesNow.join();
  EXPECT_EQ(notesOf(here), all);
}

// Her file never has them.
TEST_P(FolderStoreTest, onesCommentsInTheDocumentItselfStay) {
  // Both viewers open a document that already contains this comment. Its absence from Ann's file
  // must not be read as a deletion.
  const ShownComments::Page own{"/Subtype /Text /Rect [50 50 90 90] /T (Ann) /NM (own) /Contents (1)"};
  const Person here(*this, "Ann", own), there(*this, "Ann", own);
  addNote(here, "a", "Ann");
  send(here, "Ann.fdf");
  there.run("init()");
  addNote(there, "b", "Ann");
  send(there, "Ann.fdf");
  EXPECT_EQ(here.run("sync()"), "true");
  EXPECT_EQ(notesOf(here), "a:Ann:1 b:Ann:1 own:Ann:1");
}

// Ann has written into a comment in two viewers at the same time, and a third one has met both. Files may list a note
// before the comment that it belongs to.
TEST_P(FolderStoreTest, aNoteReachesTheViewerThatHasItsWordsInTheComment) {
  const Person here(*this, "Ann"), there(*this, "Ann"), third(*this, "Ann");
  addNote(here, "a", "Ann");
  send(here, "Ann.fdf");
  there.run("init()");
  write(here, 2);
  third.run("init()");
  // This viewer does not know of "2". Its send finds that in the file; "3" is later and takes the
  // comment, and "2" moves into a note.
  write(there, 3);
  third.run("sync()");
  makeLater("Ann.fdf");
  const std::string both = notesOf(third);
  // The note's name begins with "a-", and the hyphen sorts before the colon, so the note is listed
  // first.
  EXPECT_TRUE(both.starts_with("a-") && both.ends_with(":Ann:2 a:Ann:3")) << both;

  const std::string file = viewer::readWholeFile(folder / "Ann.fdf");
  // Swaps the first two references in the list with the next two. The check below matters: without
  // a match, regex_replace would return the file as it is and the test would prove nothing.
  const std::regex list(R"((3 0 R\s+4 0 R\s+)(5 0 R\s+6 0 R\s+))");
  ASSERT_TRUE(std::regex_search(file, list));
  put("Ann.fdf", std::regex_replace(file, list, "$2$1"));
  // The first viewer still has "2" in the comment itself and must end up with the note. The second
  // round shows that the result then stays.
  for (const bool again : {false, true}) {
    EXPECT_EQ(here.run("sync()"), "true") << again;
    makeLater("Ann.fdf");
    EXPECT_EQ(notesOf(here), both) << again;
  }
}

// Ann has deleted the comment, but not the note below it. Another viewer of hers has the note's words in the comment.
TEST_P(FolderStoreTest, aNoteStaysWhereItsCommentIsDeleted) {
  const Person here(*this, "Ann"), there(*this, "Ann"), third(*this, "Ann");
  addNote(here, "a", "Ann");
  send(here, "Ann.fdf");
  there.run("init()");
  write(here, 2);
  third.run("init()");
  write(there, 3);
  // Brings in "3" and the note with "2", so that the comment can be deleted apart from its note.
  here.run("sync({bUpdateStore: false})");
  noteNamed(here, "a")->destroy(true);
  send(here, "Ann.fdf");
  const std::string note = notesOf(here);
  EXPECT_TRUE(note.starts_with("a-") && note.ends_with(":Ann:2")) << note;
  // Here "2" is still in the comment. The deletion takes the comment, but the words have to
  // survive in the note.
  EXPECT_EQ(third.run("sync()"), "true");
  EXPECT_EQ(notesOf(third), note);
}

// Ann's copy has "2" in the comment, and what she has online "3", with "2" in a note. An earlier version has written
// the file, without marks, so the copy wins.
TEST_P(FolderStoreTest, noWordsAreLostBetweenACommentAndItsNote) {
  const Person here(*this, "Ann"), there(*this, "Ann"), copy(*this, "Ann"), open(*this, "Ann"), later(*this, "Ann");
  addNote(here, "a", "Ann");
  send(here, "Ann.fdf");
  there.run("init()");
  noteNamed(here, "a")->setParam(contents_K, "2", kUserEdit);
  send(here, "Ann.fdf");
  copy.run("init()");
  // The date follows the one of "2", so "3" takes the comment and "2" goes into the note.
  const CAgg afterwards = CAgg(DateAfter(noteNamed(here, "a")->getParam(modDate_K).toHSTimeRec()));
  noteNamed(there, "a")->setParams(CAgg::HSAtomMap{{contents_K, "3"}, {modDate_K, afterwards}}, kUserEdit);
  send(there, "Ann.fdf");
  send(here, "Ann.fdf");
  open.run("init()");
  const std::string both = notesOf(open);
  EXPECT_TRUE(both.ends_with(":Ann:2 a:Ann:3")) << both;

  // The new key is as long as the old one, so all positions in the file stay valid while the marks
  // are no longer found.
  put("Ann.fdf",
      std::regex_replace(viewer::readWholeFile(folder / "Ann.fdf"), std::regex("FormerWords"), "OtherWords_"));
  later.run("init()");
  // Without marks nothing tells that "2" had been replaced, so the copy's "2" takes the comment
  // and "3" moves into a note.
  PDModel::importAnnotationsFromDocument(later, copy, nullptr, nullptr, nullptr, nullptr, nullptr);
  EXPECT_TRUE(notesOf(later).ends_with(":Ann:3 a:Ann:2")) << notesOf(later);
  send(later, "Ann.fdf");
  // This viewer still has the marks. When it merges, the words must return to their places, with
  // neither lost nor doubled.
  send(open, "Ann.fdf");
  EXPECT_EQ(notesOf(open), both);
}

// Ann has deleted the note with "2", and written "2" into the comment again. An earlier version has written the file.
TEST_P(FolderStoreTest, aDeletedNoteTakesNoCommentAlong) {
  const Person here(*this, "Ann"), there(*this, "Ann"), later(*this, "Ann");
  addNote(here, "a", "Ann");
  send(here, "Ann.fdf");
  there.run("init()");
  write(here, 2);
  write(there, 3);
  // The text up to the first colon is the name of the note, which is listed before its comment.
  noteNamed(there, notesOf(there).substr(0, notesOf(there).find(':')).c_str())->destroy(true);
  noteNamed(there, "a")->setParam(contents_K, "2", kUserEdit);
  send(there, "Ann.fdf");
  put("Ann.fdf",
      std::regex_replace(viewer::readWholeFile(folder / "Ann.fdf"), std::regex("FormerWords"), "OtherWords_"));
  later.run("init()");
  // The words equal those of the deleted note, but they now belong to the comment, so the deletion
  // must not reach it.
  EXPECT_EQ(notesOf(later), "a:Ann:2");
}

// Ann has deleted the comment with "3" elsewhere, and replaced the "2" that a note below it kept.
TEST_P(FolderStoreTest, wordsThatANoteHasHadDoNotComeBackAsAComment) {
  const Person here(*this, "Ann"), there(*this, "Ann"), copy(*this, "Ann"), later(*this, "Ann");
  addNote(here, "a", "Ann");
  send(here, "Ann.fdf");
  for (const Person* person : {&there, &copy}) person->run("init()");
  const CAgg second = CAgg::HSAtomMap{{contents_K, "2"}, {modDate_K, miTimeGetTime(1700000002)}};
  // Both viewers get the same words with the same date, so the copy has exactly what the note will
  // keep below.
  for (const Person* person : {&here, &copy}) noteNamed(*person, "a")->setParams(second, kUserEdit);
  write(there, 3);
  send(here, "Ann.fdf");
  const std::string both = notesOf(here), note = both.substr(0, both.find(':'));
  ASSERT_TRUE(both.ends_with(":Ann:2 a:Ann:3")) << both;
  noteNamed(there, "a")->destroy(true);
  send(there, "Ann.fdf");
  // From here on "2" is nowhere current: the note says "4", and the comment is deleted.
  noteNamed(here, note.c_str())->setParam(contents_K, "4", kUserEdit);
  send(here, "Ann.fdf");
  later.run("init()");
  CollabExportNotes(copy);  // its comments get their marks
  PDModel::importAnnotationsFromDocument(later, copy, nullptr, nullptr, nullptr, nullptr, nullptr);
  // The copy offers "a" with "2" again. As a note has had these words and they were replaced
  // there, they must not return.
  EXPECT_EQ(notesOf(later), note + ":Ann:4");
}

TEST_P(FolderStoreTest, aReplyKeepsItsThreadWhereItsCommentIsMissing) {
  const Person here(*this, "Ann"), there(*this, "Ann"), bob(*this, "Bob"), later(*this, "Bob");
  addNote(bob, "b", "Bob");
  send(bob, "Bob.fdf");
  here.run("init()");
  CAgg reply = noteRecord("a", "Ann");
  reply[inReplyTo_K] = "b";
  gCPDAnnotFactory->newAnnot(here, reply, kUndoable);
  send(here, "Ann.fdf");
  // This viewer has not loaded anything, and its send does not read Bob's file. It gets the reply
  // without the comment and writes it back, and must not lose the name "b" on the way.
  addNote(there, "c", "Ann");
  send(there, "Ann.fdf");
  EXPECT_EQ(notesOf(there), "a:Ann:1 c:Ann:1");
  later.run("init()");
  ASSERT_TRUE(noteNamed(later, "b"));
  EXPECT_EQ(noteNamed(later, "a")->getInReplyTo(), noteNamed(later, "b"));
}

// A file that has changed replaces all comments of its writer.
TEST_P(FolderStoreTest, statesStayUntilTheirCommentIsDeleted) {
  const Person ann(*this, "Ann"), bea(*this, "Bea"), carl(*this, "Carl");
  const std::vector everybody{&ann, &bea, &carl};
  // It takes two passes: whoever syncs first cannot see what the others send after that. Between
  // them the files get dates that show the change.
  const auto exchange = [&] {
    for (const Person* person : everybody) EXPECT_EQ(person->run("sync()"), "true");
    for (const char* name : {"Ann.fdf", "Bea.fdf", "Carl.fdf"}) makeLater(name);
    for (const Person* person : everybody) EXPECT_EQ(person->run("sync({bUpdateStore: false})"), "true");
  };
  // The handler of the state's model makes the state, so one person can have one in Review and
  // another in Marked on the same comment.
  const auto set = [](const Person& person, const char* note, HSAtom model, HSAtom state) {
    gCHVActionHandlers.at(model).setState(noteNamed(person, note), state);
  };
  const auto statesOf = [](const Person& person, const char* note) {
    std::vector<std::string> states;
    for (const CPDAnnot* state : CHVActionHandler::getStates(noteNamed(person, note)))
      states.push_back(state->getParam(author_K).toEStr().utf8() + ":" + state->getParam(state_K).toEStr().utf8());
    return inOneLine(states);
  };

  addNote(ann, "a", "Ann");
  exchange();
  CAgg reply = noteRecord("c", "Carl");
  reply[inReplyTo_K] = "a";
  gCPDAnnotFactory->newAnnot(carl, reply, kUndoable);
  set(bea, "a", Review_K, Accepted_K);
  exchange();
  set(ann, "a", Review_K, Completed_K);
  set(bea, "c", Review_K, Rejected_K);
  set(bea, "a", Marked_K, Marked_K);
  exchange();

  // In each round Ann's and Carl's files change and their comments are replaced, while Bea's is
  // not touched. Her states hang on those comments and must be there again afterwards.
  for (const char* name : {"b", "b2"}) {
    addNote(ann, name, "Ann");
    noteNamed(carl, "c")->setParam(contents_K, name, kUserEdit);
    exchange();
    for (const Person* person : everybody) {
      EXPECT_EQ(statesOf(*person, "a"), "Ann:Completed Bea:Accepted Bea:Marked");
      EXPECT_EQ(statesOf(*person, "c"), "Bea:Rejected");
    }
  }

  for (CPDAnnot* state : CHVActionHandler::getStates(noteNamed(bea, "a")))
    if (state->getParam(author_K).toEStr() == CEStr("Bea")) state->destroy(true);
  exchange();
  const Person later(*this, "Carl");
  later.run("init()");
  for (const Person* person : {&ann, &bea, &carl, &later}) EXPECT_EQ(statesOf(*person, "a"), "Ann:Completed");

  noteNamed(ann, "a")->destroy(true);
  // The first exchange brings the deletion to the others, the second spreads what they send after
  // it.
  exchange();
  exchange();
  for (const Person* person : everybody) {
    EXPECT_EQ(statesOf(*person, "c"), "Bea:Rejected");
    EXPECT_EQ(gCPDAnnotFactory->getAnnotVector(*person).size(), 4u) << "b, b2, c and what Bea says of that";
  }
}

TEST_P(FolderStoreTest, aNoteGoesWhenItsWordsHaveBeenReplacedElsewhere) {
  const Person here(*this, "Ann"), there(*this, "Ann");
  // Unlike the fixture's function of this name, which it hides, this one takes any text and does
  // not send.
  const auto write = [](const Person& person, const char* text, int date) {
    const CAgg change = CAgg::HSAtomMap{{contents_K, text}, {modDate_K, miTimeGetTime(1700000000 + date)}};
    noteNamed(person, "a")->setParams(change, kUserEdit);
  };
  addNote(here, "a", "Ann");
  send(here, "Ann.fdf");
  there.run("init()");
  write(here, "2", 2);
  send(here, "Ann.fdf");
  // Dated nine seconds after the start, so it stays the latest and remains in the comment
  // throughout.
  write(there, "last", 9);
  there.run("sync({bUpdateStore: false})");
  EXPECT_TRUE(notesOf(there).ends_with(":Ann:2 a:Ann:last")) << notesOf(there);
  write(here, "3", 3);
  send(here, "Ann.fdf");
  there.run("sync({bUpdateStore: false})");
  // The note with "2" is gone, since the other viewer has replaced these words with "3", which now
  // have a note of their own.
  EXPECT_EQ(notesOf(there), "a-svMy_tEX:Ann:3 a:Ann:last");
}

// Somebody has imported Bob's comment, and become its author, before Bob has changed it. Files are read in any order.
TEST_P(FolderStoreTest, allSeeACommentThatTwoFilesHaveAsItsFirstAuthorHasIt) {
  // "Ann.fdf" sorts before "Bob.fdf" and "Cy.fdf" after it, so the importer's file comes on either
  // side of his.
  for (const std::string importer : {"Ann", "Cy"})
    for (const bool writes : {false, true}) {
      const std::string file = importer + ".fdf";
      const Person bob(*this, "Bob"), other(*this, importer), reader(*this, "Di");
      addNote(bob, "a", "Bob");
      CAgg import = noteRecord("a", importer.c_str());
      import[subject_K] = "[Bob] Sticky Note";
      gCPDAnnotFactory->newAnnot(other, import, kUndoable);
      send(other, file.c_str());
      if (writes) noteNamed(other, "a")->setParam(contents_K, "3", kUserEdit);
      send(other, file.c_str());
      // The reader meets the importer's version first and has to give it up when Bob's file
      // appears.
      reader.run("init()");
      CollabExportNotes(bob);
      noteNamed(bob, "a")->setParam(contents_K, "2", kUserEdit);
      send(bob, "Bob.fdf");
      reader.run("sync({bUpdateStore: false})");
      EXPECT_EQ(notesOf(reader), "a:Bob:2");

      // The importer's viewer now learns of Bob's file. If it had written "3", it moves that into
      // a note of its own, which the others see after the next send.
      other.run("sync({bUpdateStore: false})");
      send(other, file.c_str());
      const Person later(*this, "Di");
      later.run("init()");
      for (const Person* person : {&bob, &other, &reader, &later}) {
        person->run("sync({bUpdateStore: false})");
        EXPECT_EQ(notesOf(*person), (writes ? "a-svMy_tEX:" + importer + ":3 " : "") + "a:Bob:2") << importer;
      }
      // The next round needs an empty folder, or the reader would meet Bob's file too early.
      for (const char* name : {"Bob.fdf", file.c_str()}) fs::remove(folder / name);
    }
}

TEST_P(FolderStoreTest, aFolderThatIsAwayCostsNoComment) {
  const Person ann(*this, "Ann"), annAgain(*this, "Ann"), bob(*this, "Bob");
  addNote(ann, "a", "Ann");
  send(ann, "Ann.fdf");
  bob.run("init()");
  addNote(bob, "b", "Bob");

  setAway(true);
  // A failed send and a failed read raise different alerts.
  EXPECT_EQ(bob.run("sync()"), "false, Your comments canno");
  EXPECT_EQ(bob.run("sync({bUpdateStore: false})"), "false, The location of you");
  // A folder out of reach must not look like one whose files have been deleted.
  EXPECT_EQ(notesOf(bob), "a:Ann:1 b:Bob:1");
  EXPECT_EQ(annAgain.run("init()"), "false, The location of you");
  addNote(annAgain, "c", "Ann");

  setAway(false);
  // Her viewer could not read her file before. This send has to merge with it, or it would
  // overwrite "a" with "c" alone.
  send(annAgain, "Ann.fdf");
  EXPECT_EQ(bob.run("sync()"), "true");
  EXPECT_EQ(notesOf(bob), "a:Ann:1 b:Bob:1 c:Ann:1");
}

TEST_P(FolderStoreTest, brokenAndForgedFilesOfOthersCostNoComment) {
  const Person ann(*this, "Ann");
  addNote(ann, "mine", "Ann");
  send(ann, "Ann.fdf");
  put("Bob.FDF", fdfOf(fdfNote("b", "Bob")));
  put("Cy.fdf", "");
  put("Di.fdfx", fdfOf(fdfNote("d", "Di")));
  // Eve's file has a note in Ann's name, one with the name of Ann's note, one on a page that the
  // document lacks, and values that are no comments. Just "e" may arrive. Capitals in Bob's ending
  // do not matter, but Di's is a different one.
  put("Eve.fdf", fdfOf(fdfNote("mine", "Ann") + fdfNote("mine", "Eve") + fdfNote("far", "Eve", 5) + "7 (text)" +
                       fdfNote("e", "Eve")));
  EXPECT_EQ(ann.run("init(true)"), "true");
  EXPECT_EQ(notesOf(ann), "b:Bob:9 e:Eve:9 mine:Ann:1");

  // 60 bytes end inside the first note, so nothing can be read. Bob keeps the comment that he had,
  // while Eve's "e" goes, because her new file is whole and lacks it.
  put("Bob.FDF", fdfOf(fdfNote("b", "Bob") + fdfNote("b2", "Bob")).substr(0, 60));
  put("Eve.fdf", fdfOf(fdfNote("b", "Eve")));
  EXPECT_EQ(ann.run("sync()"), "true");
  EXPECT_EQ(notesOf(ann), "b:Bob:9 mine:Ann:1");

  // A file that failed is read again, whatever its date.
  const auto date = fs::last_write_time(folder / "Cy.fdf");
  put("Cy.fdf", fdfOf(fdfNote("c", "Cy")));
  // put gives the file a later date, so the old one has to be set back after it.
  fs::last_write_time(folder / "Cy.fdf", date);
  EXPECT_EQ(ann.run("sync()"), "true");
  EXPECT_EQ(notesOf(ann), "b:Bob:9 c:Cy:9 mine:Ann:1");
}

TEST_P(FolderStoreTest, anOwnFileThatWasCutOffIsReadAsFarAsItGoesAndKept) {
  const Person ann(*this, "Ann");
  for (const char* name : {"a", "b", "c"}) addNote(ann, name, "Ann");
  send(ann, "Ann.fdf");
  const std::string whole = viewer::readWholeFile(folder / "Ann.fdf");
  // Cuts 40 bytes after the end of the object with "(b)": "a" and "b" are whole, "c" is not.
  const std::string half = whole.substr(0, whole.find("endobj", whole.find("(b)")) + 40);
  put("Ann.fdf", half);

  const Person later(*this, "Ann");
  EXPECT_EQ(later.run("init()"), "true");
  EXPECT_EQ(notesOf(later), "a:Ann:1 b:Ann:1");
  addNote(later, "d", "Ann");
  const fs::path kept = folder / "Ann.fdf.damaged";
  // A folder that is not empty blocks the name under which the damaged file is to be kept. The
  // send must then fail and leave the file untouched.
  fs::create_directories(kept / "in the way");
  EXPECT_EQ(later.run("sync({bUpdateDoc: false})").substr(0, 5), "false");
  EXPECT_TRUE(viewer::readWholeFile(folder / "Ann.fdf") == half);
  fs::remove_all(kept);
  // With the way free, the damaged bytes are kept first and then the file is written from what
  // could be read, plus "d".
  send(later, "Ann.fdf");
  EXPECT_TRUE(viewer::readWholeFile(kept) == half);
  const Person again(*this, "Ann");
  again.run("init()");
  EXPECT_EQ(notesOf(again), "a:Ann:1 b:Ann:1 d:Ann:1");
}

TEST_P(FolderStoreTest, whatASendHasCutOffIsReadFromTheCopyThatWasMadeBefore) {
  if (!server) return;  // a disk has the old file or the new one
  const Person ann(*this, "Ann"), bob(*this, "Bob");
  for (const char* name : {"a", "b", "c"}) addNote(ann, name, "Ann");
  send(ann, "Ann.fdf");
  bob.run("init()");
  const fs::path before = folder / "Ann.fdf.before";
  // Blocks the name of the copy that a send makes before it overwrites the file.
  fs::create_directories(before / "in the way");
  addNote(ann, "d", "Ann");
  const std::string whole = viewer::readWholeFile(folder / "Ann.fdf");
  EXPECT_EQ(ann.run("sync({bUpdateDoc: false})").substr(0, 5), "false");
  EXPECT_TRUE(viewer::readWholeFile(folder / "Ann.fdf") == whole) << "nothing is sent without a copy";
  fs::remove_all(before);

  // Sets up what a send leaves when it breaks off after the copy: a whole copy beside a file that
  // is cut off or empty.
  put("Ann.fdf.before", whole);
  for (const std::string& half : {whole.substr(0, whole.find("(b)")), std::string()}) {
    put("Ann.fdf", half);
    EXPECT_EQ(bob.run("sync({bUpdateStore: false})"), "true");
    // The owner and somebody else start afresh, while Bob already had the comments. All three must
    // read the copy, or "b" and "c" would look deleted.
    const Person later(*this, "Ann"), stranger(*this, "Cy");
    later.run("init()");
    stranger.run("init()");
    for (const Person* person : {&bob, &later, &stranger}) EXPECT_EQ(notesOf(*person), "a:Ann:1 b:Ann:1 c:Ann:1");
  }
  send(ann, "Ann.fdf");
  // A send that succeeds removes the copy.
  EXPECT_FALSE(fs::exists(before));
  bob.run("sync({bUpdateStore: false})");
  EXPECT_EQ(notesOf(bob), "a:Ann:1 b:Ann:1 c:Ann:1 d:Ann:1");
  send(ann, "Ann.fdf");
  const std::vector<std::string> requests = server->requests();
  auto place = requests.begin();
  // Each search starts where the last one ended, so the requests must come in this order: copy,
  // file, removal of the copy. If one is missing, place stays at the end.
  for (const char* request : {"PUT /our%20review/Ann.fdf.before 201", "PUT /our%20review/Ann.fdf 204",
                              "DELETE /our%20review/Ann.fdf.before 204"})
    place = std::find(place, requests.end(), request);
  EXPECT_NE(place, requests.end());
}

using FolderStoreScriptTest = WithPlugin;

TEST_F(FolderStoreScriptTest, onlyATrustedScriptMakesAStore) {
  const ShownComments document{{}, {}};
  const std::string folder = viewer::temporaryPlatformPath("");
  // Turns an exception into its error code, so that the result is either 'made' or a text like
  // 'error 5'.
  const auto making = [&](const std::string& user, const char* more = "") {
    return "try { kept = new FSAnnotStore({doc: this, cUser: '" + user + "', cDIPath: '" + folder + "'" + more +
           "}); 'made'; } catch (e) { 'error ' + e.errorCode; }";
  };
  {
    const viewer::ScriptEngine::Scope scope;
    // The same script as below, but run through the guest side of the document, where making a
    // store must fail.
    QSObject self = viewer::documentObject(document, viewer::DocumentSide::guest);
    const viewer::GuestEvent event(self->context, Core::atomFromText("Doc"), Core::atomFromText("Open"));
    QSValueRec result{self->context, {}};
    ASSERT_TRUE(viewer::runText(self->context, making("Ann"), "test", self, &result));
    EXPECT_EQ(viewer::textOf(result), "error 11");
  }
  EXPECT_EQ(console(document, making("Ann", ", cFS: 'NoSuch'")), "error 1");
  EXPECT_EQ(console(document, making("")), "error 5");
  // None of the refused calls may have made the folder.
  EXPECT_FALSE(fs::exists(folder));
  {
    // This document goes away at the end of the block, while `orphan` lives on in the script of
    // the other one. Using it later must give an error, not reach for the lost document.
    const ShownComments closed{{}, {}};
    const viewer::ScriptEngine::Scope scope;
    setScriptProperty(QSHFT::documentObject(document), "other", ScriptValue(QSHFT::documentObject(closed)));
    EXPECT_EQ(console(document, "orphan = new FSAnnotStore(this.other, 'Ann', '" + folder + "'); 'made'"), "made");
  }
  EXPECT_EQ(console(document, "try { orphan.sync(); } catch (e) { 'error ' + e.errorCode; }"), "error 13");
}

TEST_F(FolderStoreScriptTest, namesOfReviewersBecomeNamesOfFiles) {
  // Letters and digits of ASCII stay; the rest becomes an underscore and four hex digits. The
  // underscore itself turns into _005F, so "a_1" gives a_005F1, and decoding must stop after four
  // digits to keep the 1.
  for (const auto& [name, key] :
       {std::pair{"Zoë", "Zo_00EB"}, {"日本", "_65E5_672C"}, {"../a_1", "_002E_002E_002Fa_005F1"}}) {
    EXPECT_EQ(CReviewFolder::encodeName(name), key);
    EXPECT_EQ(CReviewFolder::decodeName(key).utf8(), name);
  }
  // Fewer than four characters follow the underscore, so the text stays as it is.
  EXPECT_EQ(CReviewFolder::decodeName("ab_1").utf8(), "ab_1");
  // In "zz4a" the letters z add nothing and 4a is J; "_004" is one character short and stays.
  EXPECT_EQ(CReviewFolder::decodeName("_zz4a_004").utf8(), "J_004");
}

}  // namespace
