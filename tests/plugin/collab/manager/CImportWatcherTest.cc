// What somebody imports into a review at a web address reaches the others, as theirs: its store takes nobody else's.
#include "plugin/collab/instances/CSharedCollabObserver.h"
#include "plugin/model/CommentWords.h"
#include "plugin/review/exchange/CommentExchange.h"
#include "plugin/review/migration/Migration.h"
#include "tests/plugin/collab/stores/Notes.h"
#include "tests/support/BrowserReviewDriver.h"

namespace {

// Each test writes FDF text by hand, imports it or puts it into the folder of the store, and then
// compares all notes of the document as one string from texts().
class CImportWatcherTest : public BrowserReviewDriver {
 protected:
  // The notes go raw into the /Annots array. The default path is one file that each call
  // overwrites, so a second import sees only its own notes.
  static void write(const std::string& notes, const std::string& path = inHome("notes.fdf")) {
    viewer::writeWholeFile(
        path, "%FDF-1.2\n1 0 obj << /FDF << /Annots [" + notes + "] >> >> endobj\ntrailer << /Root 1 0 R >>\n%%EOF\n");
  }
  // A negative result counts as a failed import.
  void import(const std::string& notes) const {
    write(notes);
    EXPECT_GE(CollabImportFDFNotes(model, CHSPathName::fromPlatformPath(inHome("notes.fdf"))), 0);
  }
  // An empty name leaves /NM out, for a note that cannot be found by its name. The text lands
  // between parentheses unescaped, so unbalanced ones would break the string. `more` takes further
  // raw keys.
  static std::string note(const std::string& name, const std::string& text, const char* date, const char* more = "") {
    return "<< /Subtype /Text /Rect [9 9 29 29] /Page 0 /T (Bob) /M (D:" + std::string(date) + ") /Contents (" + text +
           ")" + (name.empty() ? "" : " /NM (" + name + ")") + more + " >> ";
  }
  // The folder of the first .fdf file found below "comments", or "" if there is none. A sync must
  // have written to the store before, as this does not create anything.
  static std::string folderOfStore() {
    for (const auto& entry : std::filesystem::recursive_directory_iterator(inHome("comments")))
      if (entry.path().extension() == ".fdf") return entry.path().parent_path();
    return "";
  }
  // "author: text" of all notes.
  std::string texts() const {
    // Notes without contents are left out.
    std::vector<std::string> all;
    for (const CPDAnnot* comment : comments())
      if (const std::string text = comment->getParam(contents_K).toEStr().utf8(); !text.empty())
        all.push_back(comment->getParam(author_K).toEStr().utf8() + ":" + text);
    return inOneLine(all);
  }
  // Asks for the name the manager uses, so that the expected strings hold under whatever name the
  // tests run.
  std::string mine() const { return gCHVCollabMgr->getUserName(document).utf8() + ":"; }
};

TEST_F(CImportWatcherTest, importedCommentsAreSentAndThoseOfTheStoreAreNot) {
  openOnline();
  import(note("a", "named", "2020") + note("", "unnamed", "2020"));
  import(note("", "unnamed", "2020"));
  // The unnamed note was imported twice but is there once. Both notes have changed from Bob to the
  // user.
  EXPECT_EQ(texts(), mine() + "named " + mine() + "unnamed");
  // As the author is replaced, the subject keeps who wrote the note, in brackets at its start.
  EXPECT_EQ(noteNamed(model, "a")->getParam(subject_K).toEStr().utf8().substr(0, 5), "[Bob]");
  // This has to come before closing: folderOfStore() needs a file that a sync has written.
  ASSERT_TRUE(gCHVCollabMgr->sync(document, true, false, false));
  viewer::closeShown(document);

  // Bob's own file comes by the store.
  const std::string folder = folderOfStore();
  // Plays Bob's own program: it replaces his whole file, so that "b" is his only note, and adds a
  // digest of the words as /FormerWords.
  const auto publishAsBob = [&](const std::string& text, const char* date) {
    const std::string marks = " /FormerWords (" + DigestOfWords(text) + ",)";
    write(note("b", text, date, marks.c_str()), folder + "/Bob.fdf");
  };
  publishAsBob("Bob's", "2020");
  openOnline();
  const std::string all = "Bob:Bob's " + mine() + "named " + mine() + "unnamed";
  // In contrast to the imported notes, one that comes by the store keeps its author.
  EXPECT_EQ(texts(), all);
  EXPECT_EQ(console(model, "this.collabStore.sync()"), "true");
  EXPECT_EQ(texts(), all);

  // An answer keeps newer words of his until they come from himself.
  import(note("b", "newer words", "2021"));
  // "b" is Bob's here, so words dated 2021 do not overwrite his of 2020 but become a separate note
  // of the user.
  EXPECT_EQ(texts(), "Bob:Bob's " + mine() + "named " + mine() + "newer words " + mine() + "unnamed");
  publishAsBob("newer words", "2021");
  // The first sync brings Bob's new words and drops the answer that had kept them. The second
  // shows that the answer does not return.
  for (int time = 0; time < 2; time++) {
    EXPECT_EQ(console(model, "this.collabStore.sync()"), "true");
    EXPECT_EQ(texts(), "Bob:newer words " + mine() + "named " + mine() + "unnamed");
  }
}

TEST_F(CImportWatcherTest, migratedCommentsAreTheReviewersToo) {
  openOnline();
  const ShownComments old{{"/Subtype /Square /Rect [50 50 90 90] /T (Bob) /NM (m) /Contents (migrated)"}};
  ASSERT_TRUE(Migration::migrate(old, model, false));
  // The note is still found by its old name "m"; just the author has changed.
  EXPECT_EQ(noteNamed(model, "m")->getParam(author_K), CAgg(gCHVCollabMgr->getUserName(document)));
}

TEST_F(CImportWatcherTest, aLaterVersionIsTakenOverOrAnswers) {
  CSharedCollabObserverTerm();  // which would open the copy in place of its original
  // The same notes must come out in the shared document and in an offline copy.
  for (const bool isOffline : {false, true}) {
    openOnline();
    if (isOffline) {
      saveOfflineCopy(inHome("copy.pdf"));
      viewer::closeShown(document);
      mean(viewer::openShown(inHome("copy.pdf")));
    }
    gCPDAnnotFactory->newAnnot(model, noteRecord("b", "Bob"), kNoTrace);  // as the store has it
    import(note("a", "first", "2020"));
    import(note("a", "second", "2099") + note("b", "newer", "2099") + note("b", "older", "2001"));
    // "a" belongs to the user, so 2099 replaces "first" by "second". "b" is Bob's and keeps its
    // "1": the words of 2099 become an answer, and those of 2001 are dropped as older.
    EXPECT_EQ(texts(), "Bob:1 " + mine() + "newer " + mine() + "second") << isOffline;
    viewer::closeShown(document);
  }
}

// It comes in again with the offline copy.
TEST_F(CImportWatcherTest, anUndoneImportHasDeletedNothing) {
  CSharedCollabObserverTerm();
  const std::string copy = inHome("copy.pdf"), marks = " /FormerWords (" + DigestOfWords("Bob's") + ",)";
  const std::string notes = note("a", "Bob's", "2020", marks.c_str());
  openOnline();
  // Saved before the import, so the copy does not contain the note yet.
  saveOfflineCopy(copy);
  import(notes);
  choose({"Edit", "Undo*"});
  EXPECT_EQ(texts(), "");
  // Were the undone note sent as a deletion here, the same note would be missing when it returns
  // with the copy below.
  ASSERT_TRUE(gCHVCollabMgr->sync(document, true, false, false));
  viewer::closeShown(document);

  mean(viewer::openShown(copy));
  import(notes);
  ASSERT_TRUE(viewer::saveShown(document));
  viewer::closeShown(document);
  mean(viewer::openForReview(address));
  click("OK");  // of the message that the comments have come
  EXPECT_EQ(texts(), mine() + "Bob's");
}

// Bob's file was not there yet when somebody has imported his comment, and written into it.
TEST_F(CImportWatcherTest, whatWasWrittenIntoAnImportIsSentAsANoteWhenItsAuthorsFileIsThere) {
  openOnline();
  import(note("a", "first", "2020"));
  // Changes the imported note itself, so that "a" holds words that are not in Bob's file later.
  noteNamed(model, "a")->setParam(contents_K, "added", kUserEdit);
  ASSERT_TRUE(gCHVCollabMgr->sync(document, true, false, false));
  viewer::closeShown(document);
  // Bob's file turns up with a note of the same name but other words.
  write(note("a", "second", "2020"), folderOfStore() + "/Bob.fdf");
  openOnline();
  // "a" is Bob's again with his own words, while "added" lives on in a note of the user.
  EXPECT_EQ(texts(), "Bob:second " + mine() + "added");
  EXPECT_EQ(comments().back()->getParam(subject_K).toEStr().utf8().substr(0, 5), "[Bob]");
  // The answer came about on opening and still has to be sent.
  EXPECT_TRUE(gCHVCollabMgr->isDirty(document));
}

// Bob has imported it from the offline copy, and may take that back.
TEST_F(CImportWatcherTest, anOwnCommentIsSentAlthoughSomebodyElseHasImportedIt) {
  CSharedCollabObserverTerm();
  openOnline();
  addOwnComment("");
  ASSERT_TRUE(gCHVCollabMgr->sync(document, true, false, false));  // makes the folder
  saveOfflineCopy(inHome("copy.pdf"));
  viewer::closeShown(document);
  mean(viewer::openShown(inHome("copy.pdf")));
  CPDAnnot* const comment = addOwnComment("new");
  comment->setParam(contents_K, "mine", kUserEdit);
  // Read while the document is open, since the comment goes away with it. The subject has the form
  // that an import gives a note: the author in brackets, then the old subject.
  const std::string name = comment->getParam(name_K).toEStr().utf8(),
                    subject = " /Subj ([" + gCHVCollabMgr->getUserName(document).utf8() + "] new)";
  ASSERT_TRUE(viewer::saveShown(document));
  viewer::closeShown(document);

  // Bob's file now has the user's comment under the same name, with a date of 2099 that is later
  // than that of the original.
  write(note(name, "mine", "2099", subject.c_str()), folderOfStore() + "/Bob.fdf");
  mean(viewer::openForReview(address));
  click("OK");  // of the message that the comments have come
  // One note, not two, and it is the user's in spite of the later date in Bob's file.
  EXPECT_EQ(texts(), mine() + "mine");
  ASSERT_TRUE(gCHVCollabMgr->sync(document, true, false, false));
  // Bob takes his import back. If the comment had been left to his file instead of being sent as
  // the user's, it would vanish with the next sync.
  std::filesystem::remove(folderOfStore() + "/Bob.fdf");
  EXPECT_EQ(console(model, "this.collabStore.sync()"), "true");
  EXPECT_EQ(texts(), mine() + "mine");
}

TEST_F(CImportWatcherTest, thePersonLearnsThatWordsHaveBecomeAnAnswer) {
  openOnline();
  gCPDAnnotFactory->newAnnot(model, noteRecord("b", "Bob"), kNoTrace);
  write(note("b", "newer", "2099"));
  // The same file is imported twice. First "newer" becomes an answer to Bob's note; the second
  // time nothing in it is new, and the message says so.
  for (const char* message : {"The comments of \"notes.fdf\" were imported. One new comment keeps words that gave way "
                              "to others.",
                              "The document has the comments of \"notes.fdf\" already."}) {
    // The answer must be waiting before the menu command opens the file dialog.
    viewer::answerNextFileDialog({inHome("notes.fdf")});
    choose({"Comments", "Import Comments..."});
    takePicture("answered");
    EXPECT_TRUE(shows(message));
  }
}

}  // namespace
