// Who wins when an answer comes into the document of a review by mail, and what is remembered of it.
#include <map>
#include <random>
#include <set>

#include "host/view/menus/Menus.h"
#include "plugin/collab/CHVCollabMgr.h"
#include "plugin/collab/records/FollowedDocument.h"
#include "plugin/model/CommentWords.h"
#include "plugin/review/exchange/CommentExchange.h"
#include "synchronizer/shared/LostTexts.h"
#include "tests/plugin/collab/records/ReviewFolder.h"
#include "tests/plugin/collab/stores/Notes.h"

namespace {

constexpr int64_t kBegin = 1767355200;  // a day in 2026
// Tests give dates as seconds after kBegin, so 20 against 30 shows at a glance which change is
// later. secondOf turns such a date back.
HSTimeRec dateOf(int second) { return miTimeGetTime(kBegin + second); }
int secondOf(const HSTimeRec& date) { return int(miTimeSeconds(date) - kBegin); }

// Returns the entries of a PDF text annotation without the enclosing brackets, so that tests can
// append more, such as /FormerWords. The words go in unescaped, so a backslash or an unbalanced
// parenthesis would spoil the string.
std::string note(const std::string& name, const std::string& author, const std::string& words, int second) {
  const std::string date = miTimeRecToString(dateOf(second), HSTimeForm::pdfDateWithZone);
  return "/Subtype /Text /F 4 /Rect [10 10 30 30] /NM (" + name + ") /T (" + author + ") /Contents (" + words +
         ") /M (" + date + ")";
}

// Hal has begun the review.
class AnswerImportTest : public WithPlugin {
 protected:
  // Hal's name is set before the review begins. Then the words in the document are noted as sent,
  // which lets a merge tell later changes from what the reviewers were given.
  HVDoc openSent(const ShownComments::Page& comments) {
    const HVDoc view = folder.open("plan.pdf", folder.pdf("(P) (1)", comments));
    gCHVCollabMgr->setUserName(view, "Hal");
    NoteSentComments(*folder.begin(view), modelOf(view));
    return view;
  }
  // Writes the comments into answer.pdf, imports them from there and closes it. The file stays on
  // disk until the next call replaces it, and one test below uses it as a backup.
  void merge(HVDoc view, const ShownComments::Page& comments) const {
    const HVDoc answer = folder.open("answer.pdf", folder.pdf("(Q) (1)", comments));
    CollabImportNotes(modelOf(view), modelOf(answer));
    viewer::closeShown(answer);
  }
  // "Ida:text": author and text, the comments first and then the answers. "Ida:text?" when the subject says that nobody
  // knows who has written it.
  static std::string textsOf(HVDoc view) {
    gCPDAnnotFactory->internPDDoc(modelOf(view));
    std::vector<std::string> texts;
    for (const CPDAnnot* each : gCPDAnnotFactory->getAnnotVector(modelOf(view))) {
      const CAgg params = each->getParams({author_K, contents_K, subject_K});
      texts.push_back((each->getReferencedAnnot() ? "re " : "") + params[author_K].toEStr().utf8() + ":" +
                      params[contents_K].toEStr().utf8() + (IsSubjectOfStranger(params) ? "?" : ""));
    }
    return inOneLine(texts);
  }

  const ReviewFolder folder;
};

TEST_F(AnswerImportTest, noWordsAreLostAndNobodysPassForAnothers) {
  // Hal's document starts with "sent" at second 10 and is then set to here and changedHere. The
  // answer brings there and changedThere. In "the later words stay", "mended" at 30 keeps the
  // comment against "newer" at 20, which goes into a note, since neither text knows of the other.
  const struct {
    const char *what, *author, *here;
    int changedHere;
    const char* there;
    int changedThere;
    const char* result;
  } cases[] = {
      {"Hal has only moved the icon", "Ida", "sent", 30, "newer", 20, "Ida:newer re Hal:sent?"},
      {"Ida has only moved the icon", "Ida", "mended", 20, "sent", 30, "Ida:mended"},
      {"the later words stay", "Ida", "mended", 30, "newer", 20, "Ida:mended re Hal:newer?"},
      {"likewise", "Ida", "mended", 20, "newer", 30, "Ida:newer re Hal:mended"},
      {"who shortens a text means it", "Ida", "mended", 20, "mend", 30, "Ida:mend re Hal:mended"},
      {"Hal speaks for himself", "Hal", "sent", 10, "sent too", 20, "Hal:sent re Hal:sent too?"},
      {"both have changed it", "Hal", "mended", 20, "sent too", 30, "Hal:mended re Hal:sent too?"},
      {"it came back as it was", "Hal", "mended", 20, "sent", 10, "Hal:mended"},
  };
  for (const auto& each : cases) {
    SCOPED_TRACE(each.what);
    const HVDoc view = openSent({note("n", each.author, "sent", 10)});
    const HSTimeRec changed = dateOf(each.changedHere);
    // Leaves no undo step. Undoing everything below therefore ends at this state, which is the one
    // that before holds.
    noteNamed(modelOf(view), "n")->setParams(CAgg::HSAtomMap{{contents_K, each.here}, {modDate_K, changed}}, kNoTrace);
    const std::string before = textsOf(view);
    // Merging the same answer twice must change nothing more, above all not add a second note with
    // the same words.
    for (const char* time : {"first", "second"}) {
      merge(view, {note("n", each.author, each.there, each.changedThere)});
      EXPECT_EQ(textsOf(view), each.result) << time;
    }
    // Undoes until the menu item can no longer be pressed, however many steps the two merges have
    // made.
    while (viewer::pressMenuItem("Undo")) {
    }
    EXPECT_EQ(textsOf(view), before);
    // The next round opens plan.pdf again and has to begin a review of its own.
    records().removeInfo(records().findInfoForDoc(modelOf(view)));
    viewer::closeShown(view);
  }
}

TEST_F(AnswerImportTest, aReviewersOwnNoteGrowsWithEachAnswer) {
  const HVDoc view = openSent({});
  History history;
  // The list grows with each answer: first "one", then "one" and "two", then all three. An answer
  // thus tells which words its author has replaced, so no notes are needed for them.
  const auto answer = [&](const std::string& words, int second) {
    history.grow(digestOfWords(words));
    return ShownComments::Page{note("n", "Ida", words, second) + " /FormerWords (" + history.list() + ",)"};
  };
  const ShownComments::Page first = answer("one", 20);
  merge(view, first);
  merge(view, answer("two", 30));
  // This makes the date here far later than the answer's second 40. "three" still comes in,
  // because its list has "two", the words that are here.
  noteNamed(modelOf(view), "n")->setParam(modDate_K, miTimeGetTime(), kNoTrace);  // as dragging it does
  merge(view, answer("three", 40));
  EXPECT_EQ(textsOf(view), "Ida:three");
  // "one" is among the former words by now, so it neither returns to the comment nor gets a note.
  merge(view, first);
  EXPECT_EQ(textsOf(view), "Ida:three") << "an answer that had been merged before";
}

TEST_F(AnswerImportTest, answersWithoutMarksTakeNoWordsAway) {
  // Without /FormerWords a merge cannot know whether "three" was written over "one" or beside it,
  // so it keeps the replaced words in a note.
  const HVDoc view = openSent({});
  const auto textsAfter = [&](const char* words, int second) {
    merge(view, {note("n", "Ida", words, second)});
    return textsOf(view);
  };
  EXPECT_EQ(textsAfter("one", 20), "Ida:one");
  EXPECT_EQ(textsAfter("three", 40), "Ida:three re Hal:one?");
  // "two" is dated 30, before the 40 of "three", so it goes into a note and the comment stays.
  EXPECT_EQ(textsAfter("two", 30), "Ida:three re Hal:one? re Hal:two?") << "an earlier answer is merged later";
  // The date 50 is the latest so far, but the words are old ones that a note already has. A later
  // date alone does not bring them back.
  EXPECT_EQ(textsAfter("one", 50), "Ida:three re Hal:one? re Hal:two?") << "somebody has coloured it in an old copy";
  NoteSentComments(*records().findInfoForDoc(modelOf(view)), modelOf(view));
  // "three" is replaced at last and gets a note as well, although it had been noted as sent. The
  // answers are not listed in the order in which they came.
  EXPECT_EQ(textsAfter("four", 60), "Ida:four re Hal:one? re Hal:three? re Hal:two?");
}

TEST_F(AnswerImportTest, whatTheInitiatorHasReplacedStaysAway) {
  const HVDoc view = openSent({note("n", "Ida", "sent", 10)});
  merge(view, {note("n", "Ida", "newer", 20)});
  // As an edit by the user this counts as replacing "newer" deliberately, so merging the same
  // answer again neither restores it nor puts it into a note. "sent" keeps the note that it got
  // from the first merge.
  noteNamed(modelOf(view), "n")->setParam(contents_K, "mended", kUserEdit);
  merge(view, {note("n", "Ida", "newer", 20)});
  EXPECT_EQ(textsOf(view), "Ida:mended re Hal:sent?");
}

TEST_F(AnswerImportTest, aReviewersCopyHasTheInitiatorsWordsAfterAFurtherInvitation) {
  const HVDoc hals = openSent({note("n", "Hal", "sent", 10)});
  const auto saveCopy = [&](HVDoc view, const char* name) {
    CPDDoc(modelOf(view)).save(folder.pathName(name), kSaveFull | kSaveCopy);
  };
  // Both files are the same at this point. Ida writes into the first, and the second plays the
  // further invitation.
  for (const char* name : {"first.pdf", "further.pdf"}) saveCopy(hals, name);
  viewer::closeShown(hals);
  const HVDoc view = viewer::openShown(folder.path("first.pdf"));
  folder.begin(view, CWorkflowInfo::kEmailReview, CWorkflowInfo::kReceived);
  gCHVCollabMgr->setUserName(view, "Ida");
  noteNamed(modelOf(view), "n")->setParam(contents_K, "not Hal's", kUserEdit);
  for (const char* time : {"first", "after an undo of what others have seen"}) {
    const HVDoc further = viewer::openShown(folder.path("further.pdf"));
    CollabImportNotes(modelOf(view), modelOf(further));
    viewer::closeShown(further);
    // The comment is Hal's, so his words return to it although hers were written later. Hers move
    // to a note under her name, without a question mark, as it is known that she wrote them.
    EXPECT_EQ(textsOf(view), "Hal:sent re Ida:not Hal's") << time;
    // Saving the answer counts as showing the merged state to others. The undo that follows must
    // not keep the second merge from giving the same result.
    saveCopy(view, "answer.pdf");
    EXPECT_TRUE(viewer::pressMenuItem("Undo"));
  }
}

// Also after others have seen what had come in, and after another undo.
TEST_F(AnswerImportTest, whatAnUndoneMergeHasBroughtComesInOnceMore) {
  HVDoc view = openSent({note("n", "Ida", "sent", 10)});
  const std::string sent = digestOfWords("sent"), newer = digestOfWords("newer"), newest = digestOfWords("newest");
  // The marks list the former words from oldest to newest, ending with those of the comment
  // itself. The second answer thus builds upon the first.
  const ShownComments::Page first{note("n", "Ida", "newer", 20) + " /FormerWords (" + sent + "," + newer + ",)",
                                  note("new", "Ida", "one more", 20)},
      second{note("n", "Ida", "newest", 30) + " /FormerWords (" + sent + "," + newer + "," + newest + ",)"};
  // Saves a copy for others and notes the words as sent, so that the undo that follows takes back
  // something already seen.
  const auto invite = [&] {
    CPDDoc(modelOf(view)).save(folder.pathName("invitation.pdf"), kSaveFull | kSaveCopy);
    NoteSentComments(*records().findInfoForDoc(modelOf(view)), modelOf(view));
  };
  for (const char* time : {"first", "second"}) {
    SCOPED_TRACE(time);
    merge(view, first);
    EXPECT_EQ(textsOf(view), "Ida:newer Ida:one more");
    invite();
    merge(view, second);
    EXPECT_EQ(textsOf(view), "Ida:newest Ida:one more");
    invite();
    // Takes back just the second merge, so "newer" is here again and the same answer has to bring
    // "newest" once more.
    EXPECT_TRUE(viewer::pressMenuItem("Undo"));
    merge(view, second);
    EXPECT_EQ(textsOf(view), "Ida:newest Ida:one more");
    // One step for the repeated second merge and one for the first. Afterwards the marks must be
    // down to "sent" as well, or the next round would take "newer" for words that had been
    // replaced.
    for (int step = 0; step < 2; ++step) EXPECT_TRUE(viewer::pressMenuItem("Undo"));
    EXPECT_EQ(textsOf(view), "Ida:sent");
    EXPECT_EQ(MarksOf(noteNamed(modelOf(view), "n")->getAnnot()).list(), sent);
  }
  // Saved after the undo, so the reopened document must not remember the comment "new" as deleted.
  CPDDoc(modelOf(view)).save(kSaveFull);
  viewer::closeShown(view);
  view = viewer::openShown(folder.path("plan.pdf"));
  merge(view, first);
  EXPECT_EQ(textsOf(view), "Ida:newer Ida:one more");
}

TEST_F(AnswerImportTest, whatRedoDeletesStaysAway) {
  const HVDoc view = openSent({note("n", "Ida", "sent", 10)});
  const ShownComments::Page answer{note("n", "Ida", "newer", 20) + " /FormerWords (" + digestOfWords("sent") + "," +
                                   digestOfWords("newer") + ",)"};
  merge(view, answer);
  noteNamed(modelOf(view), "n")->destroy(true);
  EXPECT_TRUE(viewer::pressMenuItem("Undo"));
  EXPECT_EQ(textsOf(view), "Ida:newer");
  // Undo has taken the deletion back, and Redo makes it a deletion again, unlike an undone merge.
  // The answer may therefore bring nothing.
  EXPECT_TRUE(viewer::pressMenuItem("Redo"));
  merge(view, answer);
  EXPECT_EQ(textsOf(view), "");
}

// Hal's next invitation has the words in his comment, so the note goes. Undo brings it back, and takes it away.
TEST_F(AnswerImportTest, aNoteThatAnUndoTakesAwayWasNotDeleted) {
  const HVDoc view = folder.open("plan.pdf", folder.pdf("(P) (1)", {note("n", "Hal", "sent", 10)}));
  folder.begin(view, CWorkflowInfo::kEmailReview, CWorkflowInfo::kReceived);
  gCHVCollabMgr->setUserName(view, "Ida");
  const ShownComments::Page withoutMarks{note("n", "Hal", "changed", 20)};
  const std::string marks = digestOfWords("sent") + "," + digestOfWords("changed");
  merge(view, withoutMarks);
  // Nothing shows that Hal has written "changed" himself, so it does not replace his words but
  // goes into a note with a question mark.
  EXPECT_EQ(textsOf(view), "Hal:sent re Ida:changed?");
  // The marks now tell that "changed" came after "sent", so it takes the comment and the note is
  // no longer needed.
  merge(view, {withoutMarks.front() + " /FormerWords (" + marks + ",)"});
  EXPECT_EQ(textsOf(view), "Hal:changed");
  for (int step = 0; step < 2; ++step) EXPECT_TRUE(viewer::pressMenuItem("Undo"));
  EXPECT_EQ(textsOf(view), "Hal:sent");
  // The second undo took the note away as part of undoing the first merge. Nobody deleted it, so
  // the same answer makes it again.
  merge(view, withoutMarks);
  EXPECT_EQ(textsOf(view), "Hal:sent re Ida:changed?");
}

// Both have made the same note, and Dan's program has written into each.
TEST_F(AnswerImportTest, aNoteThatNamesAWriterIsNotTheirs) {
  const HVDoc view = openSent({note("n", "Hal", "sent", 10)});
  // The name comes from "by Bob" and not from the words given, so both answers have a note of the
  // same name but with different words. Neither may overwrite the other.
  const auto noteBy = [](const std::string& author, const std::string& words) {
    return ShownComments::Page{note(nameForLostText("n", digestOfWords("by Bob")), author, words, 20) +
                               " /Subj ([Bob] From a returned file)"};
  };
  merge(view, noteBy("Ida", "first"));
  // The author is the one named in the subject, and still the words count as those of an unknown
  // writer and get a note of their own.
  merge(view, noteBy("Bob", "second"));
  EXPECT_EQ(textsOf(view), "Hal:sent Ida:first? re Hal:second?");
}

// The mark of Dan's words stays behind, but the note that had them is gone.
TEST_F(AnswerImportTest, anUndoneNoteIsMadeOnceMore) {
  const HVDoc view = openSent({note("n", "Hal", "sent", 10)});
  const std::string sent = digestOfWords("sent"), dans = digestOfWords("by Dan");
  // The answer brings "by Dan" in a note beside the comment, along with a mark of these words.
  // Undo removes the note.
  merge(view, {note("n", "Hal", "sent", 10) + " /FormerWords (~" + dans + ".1," + dans + "," + sent + ",)",
               note(nameForLostText("n", dans), "Ida", "by Dan", 20)});
  EXPECT_TRUE(viewer::pressMenuItem("Undo"));
  EXPECT_EQ(textsOf(view), "Hal:sent");
  // Now the words come in the comment itself. The remaining mark must not make the merge believe
  // that some note still has them.
  merge(view, {note("n", "Hal", "by Dan", 20)});
  EXPECT_EQ(textsOf(view), "Hal:sent re Hal:by Dan?");
}

// Cy's program has written into the note that had them.
TEST_F(AnswerImportTest, wordsWhoseNoteHasOthersByNowGetAnother) {
  // The note has the name that belongs to the kept words but says "by Cy". With Hal's comment "by
  // Dan" has to go into a note, with Ida's it takes the comment and "sent" has to. Either way the
  // name is taken, and a further note is made, once.
  const struct {
    const char *author, *kept, *result;
  } cases[] = {{"Hal", "by Dan", "Hal:by Cy Hal:sent re Hal:by Dan?"},
               {"Ida", "sent", "Hal:by Cy Ida:by Dan re Hal:sent?"}};
  for (const auto& [author, kept, result] : cases) {
    const HVDoc view =
        openSent({note("n", author, "sent", 10), note(nameForLostText("n", digestOfWords(kept)), "Hal", "by Cy", 10)});
    for (const char* time : {"first", "second"}) {
      merge(view, {note("n", author, "by Dan", 20)});
      EXPECT_EQ(textsOf(view), result) << time;
    }
    while (viewer::pressMenuItem("Undo")) {
    }
    // Undo removes just what the merges have brought. The note with "by Cy" was there before and
    // stays.
    EXPECT_EQ(textsOf(view), "Hal:by Cy " + std::string(author) + ":sent");
    records().removeInfo(records().findInfoForDoc(modelOf(view)));
    viewer::closeShown(view);
  }
}

// The words have come back on one computer, and have given way on two.
TEST_F(AnswerImportTest, oneNoteKeepsWordsThatHaveGivenWayTwice) {
  const HVDoc view = openSent({});
  const std::string kept = digestOfWords("kept"), hers = digestOfWords("hers"), changed = digestOfWords("changed");
  const std::string marks = " /FormerWords (";
  // "kept" arrives first in a note and then, with the second answer, as the words of the comment.
  // "hers" keeps the comment, and a single note has "kept" in the end.
  merge(view, {note("n", "Ida", "hers", 20) + marks + hers + ",)",
               note(nameForLostText("n", kept), "Ida", "kept", 10) + marks + kept + ",)"});
  merge(view, {note("n", "Ida", "kept", 10) + marks + kept + ".2," + changed + "," + kept + ",)"});
  EXPECT_EQ(textsOf(view), "Ida:hers re Hal:kept?");
}

// On her second computer, which lacks her note, the initiator's copy has it with another program's words.
TEST_F(AnswerImportTest, aReviewersWordsComeBackAfterAnotherProgramsInHerOwnNote) {
  const HVDoc view = folder.open("plan.pdf", folder.pdf("(P) (1)", {}));
  folder.begin(view, CWorkflowInfo::kEmailReview, CWorkflowInfo::kReceived);
  gCHVCollabMgr->setUserName(view, "Ida");
  const std::string hers = digestOfWords("hers"), dans = digestOfWords("by Dan");
  merge(view, {note("n", "Ida", "by Dan", 20) + " /FormerWords (?" + dans + ".1," + hers + "," + dans + ",)"});
  // "hers" is older by ten seconds, yet it takes the comment, since the note is Ida's own and "by
  // Dan" was not written by her. The other words move to a note.
  merge(view, {note("n", "Ida", "hers", 10) + " /FormerWords (" + hers + ",)"});
  EXPECT_EQ(textsOf(view), "Ida:hers re Ida:by Dan?");
}

// Dan's program has written over what she had on one computer. What she had on the other takes the place of that.
TEST_F(AnswerImportTest, wordsThatOnlyAnotherProgramHasReplacedStillComeIn) {
  const HVDoc view = openSent({note("n", "Ida", "sent", 10)});
  // Two lists that share "sent" and then part, one for each of her computers. Neither has the
  // digest of "by Dan", which is how those words can be told from hers.
  const std::string sent = " /FormerWords (" + digestOfWords("sent") + ",",
                    desk = sent + digestOfWords("at her desk") + ",)", home = sent + digestOfWords("at home") + ",)";
  merge(view, {note("n", "Ida", "by Dan", 40) + home});
  EXPECT_EQ(textsOf(view), "Ida:by Dan");
  // Second 30 is before 40, but "by Dan" is in no list, so her own words take its place and it
  // goes into a note.
  merge(view, {note("n", "Ida", "at her desk", 30) + desk});
  EXPECT_EQ(textsOf(view), "Ida:at her desk re Hal:by Dan?");
  // "at home" is hers too but older than "at her desk", so this time the date decides and it gets
  // a note.
  merge(view, {note("n", "Ida", "at home", 20) + home});
  EXPECT_EQ(textsOf(view), "Ida:at her desk re Hal:at home? re Hal:by Dan?");
}

// He is told that he should not, and sends it.
TEST_F(AnswerImportTest, whatAReviewerWritesIntoANoteByAnotherDoesNotTakeItsPlace) {
  const ShownComments::Page sent{note("n", "Ida", "hers", 10)};
  // Ends one person's review before the next begins, as all of them work in the same process and
  // folder.
  const auto leave = [](HVDoc view) {
    records().removeInfo(records().findInfoForDoc(modelOf(view)));
    viewer::closeShown(view);
  };
  const auto saveCopy = [&](HVDoc view, const char* name) {
    CPDDoc(modelOf(view)).save(folder.pathName(name), kSaveFull | kSaveCopy);
  };
  HVDoc view = openSent(sent);
  saveCopy(view, "bobs.pdf");
  leave(view);

  HVDoc bobs = viewer::openShown(folder.path("bobs.pdf"));
  folder.begin(bobs, CWorkflowInfo::kEmailReview, CWorkflowInfo::kReceived);
  gCHVCollabMgr->setUserName(bobs, "Bob");
  // Goes to and fro between two texts and saves an answer after each. In the end a single note
  // with the last words may reach Hal, and none for the steps between.
  for (const char* words : {"by Bob, later", "by Bob", "by Bob, later"}) {
    noteNamed(modelOf(bobs), "n")->setParam(contents_K, words, kUserEdit);
    saveCopy(bobs, "answer.pdf");
  }
  ASSERT_TRUE(viewer::saveShown(bobs));
  viewer::closeShown(bobs);
  bobs = viewer::openShown(folder.path("bobs.pdf"));
  // Changes the look and not the words, in a document that was reopened. The words must still be
  // known as Bob's and not as Ida's.
  noteNamed(modelOf(bobs), "n")->setParam(opacity_K, 0.5, kUserEdit);
  saveCopy(bobs, "answer.pdf");
  leave(bobs);

  view = openSent(sent);
  const HVDoc answer = viewer::openShown(folder.path("answer.pdf"));
  CollabImportNotes(modelOf(view), modelOf(answer));
  // "hers" stays although Bob's change is later, because the note is Ida's. His words go into a
  // note instead.
  EXPECT_EQ(textsOf(view), "Ida:hers re Hal:by Bob, later?");
}

// Bob has written over what Dan's program had put there. Another copy has that in a note.
TEST_F(AnswerImportTest, whatAReviewerWritesIntoANoteByAnotherReplacesNoWords) {
  const HVDoc view = folder.open("plan.pdf", folder.pdf("(P) (1)", {}));
  folder.begin(view, CWorkflowInfo::kEmailReview, CWorkflowInfo::kReceived);
  gCHVCollabMgr->setUserName(view, "Bob");
  const std::string dans = digestOfWords("by Dan"), marks = " /FormerWords (" + digestOfWords("sent") + ",";
  // The list ends with "sent" and lacks "by Dan", so the words in the comment are not among those
  // that Ida is known to have written.
  merge(view, {note("n", "Ida", "by Dan", 20) + marks + ")"});
  noteNamed(modelOf(view), "n")->setParam(contents_K, "by Bob", kUserEdit);
  // Ida's words take her comment back, and what Bob wrote there moves to a note under his name.
  merge(view, {note("n", "Ida", "hers", 30) + marks + digestOfWords("hers") + ",)"});
  merge(view, {note(nameForLostText("n", dans), "Ida", "by Dan", 20) + " /FormerWords (" + dans + ",)"});
  // "by Dan" still comes in with its note. Bob's writing over it does not count as replacing it,
  // since the comment was not his.
  EXPECT_EQ(textsOf(view), "Ida:by Dan Ida:hers re Bob:by Bob");
}

// Her words have gone on to Dan, whose program leaves her name, and perhaps the marks.
TEST_F(AnswerImportTest, aNoteKeepsWhatAnotherProgramHasWrittenOver) {
  const std::string marks = " /FormerWords (" + digestOfWords("hers") + ",)";
  const ShownComments::Page hers{note("n", "Ida", "hers", 10) + marks};
  // Once the marks are lost, and once they are left as they were. In both cases they do not tell
  // that "by Dan" replaced "hers", so the note has to keep "hers".
  for (const std::string& left : {std::string(), marks}) {
    const HVDoc view = openSent({});
    merge(view, hers);
    NoteSentComments(*records().findInfoForDoc(modelOf(view)), modelOf(view));
    // Merging her original answer again afterwards must neither bring "hers" back into the comment
    // nor add a second note.
    for (const ShownComments::Page& answer : {ShownComments::Page{note("n", "Ida", "by Dan", 20) + left}, hers}) {
      merge(view, answer);
      EXPECT_EQ(textsOf(view), "Ida:by Dan re Hal:hers?");
    }
    records().removeInfo(records().findInfoForDoc(modelOf(view)));
    viewer::closeShown(view);
  }
}

TEST_F(AnswerImportTest, theInitiatorsWordsTakeThePlaceOfWhatAnotherProgramHasWritten) {
  const HVDoc view = folder.open("plan.pdf", folder.pdf("(P) (1)", {}));
  folder.begin(view, CWorkflowInfo::kEmailReview, CWorkflowInfo::kReceived);
  gCHVCollabMgr->setUserName(view, "Ida");
  const std::string marks = " /FormerWords (" + digestOfWords("sent") + ",)";
  // The marks have "sent" but not the words that the comment shows, so these were not put there by
  // Hal's own viewer.
  merge(view, {note("n", "Hal", "changed on the way", 20) + marks});
  EXPECT_EQ(textsOf(view), "Hal:changed on the way");
  for (const char* time : {"first", "second"}) {
    // Hal's words are ten seconds older and win all the same. Ida's document keeps the others in a
    // note, and the second merge adds nothing.
    merge(view, {note("n", "Hal", "sent", 10) + marks});
    EXPECT_EQ(textsOf(view), "Hal:sent re Ida:changed on the way?") << time;
  }
}

// Any order of changes, answers and further invitations. A text may only go for one that was written by somebody who
// had it before their eyes.
TEST_F(AnswerImportTest, noTextIsLostWhateverTheOrder) {
  // A reviewer's copy is kept as plain data and becomes a PDF just for merging. The map sorts by
  // name, so a seed picks the same comments in each run.
  struct Comment {
    std::string author, words;
    int changed;
  };
  using Copy = std::map<std::string, Comment>;
  const auto pageOf = [](const Copy& copy) {
    ShownComments::Page page;
    for (const auto& [name, comment] : copy) page.push_back(note(name, comment.author, comment.words, comment.changed));
    return page;
  };
  // Sixteen fixed seeds. The standard lays down what mt19937 yields, so a seed that fails gives
  // the same sequence of draws again.
  for (unsigned seed = 151; seed <= 166; ++seed) {
    SCOPED_TRACE(seed);
    std::mt19937 random(seed);
    const auto oneOf = [&](std::size_t count) { return random() % count; };
    // A step moves the clock by at most 2, so 25 steps end at 100,050 or before. The numbers keep
    // six digits, and so all new words have the same length.
    int clock = 100'000;
    const Copy sent{{"h", {"Hal", "hal0", clock}}, {"i", {"Ida", "ida0", clock}}, {"b", {"Bob", "bob0", clock}}};
    const HVDoc view = openSent(pageOf(sent));
    const PDDoc document = modelOf(view);
    std::map<std::string, Copy> copies{{"Ida", sent}, {"Bob", sent}};
    std::vector<Copy> mailed;
    // Leads from each new text to the one that its writer had before them, or to an empty string
    // for a new comment.
    std::map<std::string, std::string> grownFrom;
    std::set<std::string> arrived;  // in Hal's document
    // The words that Hal's own comment is expected to have. Reviewers change it in their copies
    // too, but just what Hal does in his document may alter this.
    std::string ofHal = "hal0", steps;
    const auto newWords = [&](const std::string& before) {
      const std::string words = "w" + std::to_string(++clock);  // of one length: none has another in it
      return grownFrom[words] = before, words;
    };
    for (int step = 0; step < 25; ++step) {
      const std::string who = oneOf(2) ? "Ida" : "Bob";
      Copy& copy = copies[who];
      const auto at = std::next(copy.begin(), long(oneOf(copy.size())));
      switch (oneOf(7)) {
        case 0:
          // The list in braces is evaluated from left to right, so the date is the clock after
          // newWords has moved it on.
          copy["new" + std::to_string(clock)] = {who, newWords(""), clock};
          break;
        case 1:
          // Any comment in the copy may be hit, also one by somebody else. New words need a later
          // date too, hence the fallthrough.
          at->second.words = newWords(at->second.words);
          [[fallthrough]];
        case 2:  // or only moves the icon
          at->second.changed = ++clock;
          break;
        case 3:
          // Mails the copy by value, so later edits do not reach it. Answers stay in the list and
          // can be merged late, repeatedly or out of order.
          mailed.push_back(copy);
          steps += " " + who + " mails;";
          break;
        case 4: {  // Hal changes or moves any of them
          std::vector<CPDAnnot*> all = gCPDAnnotFactory->getAnnotVector(document);
          // Sorted by name, so that the draw depends on the seed and not on the order in which the
          // model lists them.
          std::ranges::sort(all, {}, [](CPDAnnot* one) { return one->getParam(name_K).toEStr().utf8(); });
          CPDAnnot& comment = *all[oneOf(all.size())];
          const std::string before = comment.getParam(contents_K).toEStr().utf8();
          const std::string words = oneOf(2) ? newWords(before) : before;
          // Hal's own comment is recognised by its words, and the expectation moves on with them.
          if (before == ofHal) ofHal = words;
          arrived.insert(words);
          comment.setParams(CAgg::HSAtomMap{{contents_K, words}, {modDate_K, dateOf(++clock)}}, kNoTrace);
          steps += " Hal has " + words + " for " + before + ";";
          break;
        }
        case 5:
          if (mailed.empty()) break;
          {
            const Copy& answer = mailed[oneOf(mailed.size())];
            merge(view, pageOf(answer));
            // From here on these words have to be traceable, even if the answer was an old one and
            // the merge changed nothing.
            for (const auto& [name, comment] : answer) arrived.insert(comment.words);
            steps += " merged;";
          }
          break;
        case 6:  // a further invitation: that person goes on with the new copy
          // Goes on in one case out of three, so that copies have time to grow apart.
          if (oneOf(3)) break;
          NoteSentComments(*records().findInfoForDoc(document), document);
          // What this person had not mailed is dropped with the old copy. That is no loss here,
          // since just words in arrived are checked.
          copy.clear();
          for (const CPDAnnot* each : gCPDAnnotFactory->getAnnotVector(document)) {
            const CAgg params = each->getParams({name_K, author_K, contents_K, modDate_K});
            copy[params[name_K].toEStr().utf8()] = {params[author_K].toEStr().utf8(),
                                                    params[contents_K].toEStr().utf8(),
                                                    secondOf(params[modDate_K].toHSTimeRec())};
          }
          steps += " " + who + " is invited again;";
      }
      // Collects the texts shown and, for each, those it grew from. If "w100002" was written over
      // "w100001" and that over "ida0", showing the first accounts for all three. A text that is
      // in no such chain was lost.
      std::set<std::string> kept;
      for (const CPDAnnot* each : gCPDAnnotFactory->getAnnotVector(document))
        for (std::string words = each->getParam(contents_K).toEStr().utf8(); !words.empty();) {
          kept.insert(words);
          const auto before = grownFrom.find(words);
          words = before == grownFrom.end() ? "" : before->second;
        }
      for (const std::string& words : arrived) ASSERT_TRUE(kept.contains(words)) << words << " is lost:" << steps;
      ASSERT_EQ(noteNamed(document, "h")->getParam(contents_K).toEStr().utf8(), ofHal) << steps;
    }
    records().removeInfo(records().findInfoForDoc(document));
    viewer::closeShown(view);
  }
}

TEST_F(AnswerImportTest, whatWasDeletedAfterAnAnswerStaysAwayOnceTheDocumentIsSaved) {
  const ShownComments::Page answer{note("a", "Ida", "one", 20), note("b", "Ida", "two", 20)};
  const auto destroy = [](HVDoc view, const char* name) { noteNamed(modelOf(view), name)->destroy(true); };
  HVDoc view = openSent({});
  CPDDoc(modelOf(view)).save(kSaveFull);
  merge(view, answer);
  EXPECT_TRUE(viewer::pressMenuItem("Undo"));
  // Saved after Undo, so the file must not remember the two comments as deleted.
  CPDDoc(modelOf(view)).save(kSaveFull);
  merge(view, answer);
  EXPECT_EQ(textsOf(view), "Ida:one Ida:two") << "Undo had taken them back, nobody had deleted them";
  destroy(view, "a");
  // Closing without saving drops the deletion of "a". The file on disk is the one saved after Undo
  // and has neither comment, so the next merge brings both.
  viewer::closeShown(view);

  view = viewer::openShown(folder.path("plan.pdf"));
  merge(view, answer);
  EXPECT_EQ(textsOf(view), "Ida:one Ida:two") << "it was closed without saving";
  destroy(view, "a");
  CPDDoc(modelOf(view)).save(kSaveFull);
  viewer::closeShown(view);

  view = viewer::openShown(folder.path("plan.pdf"));
  merge(view, answer);
  EXPECT_EQ(textsOf(view), "Ida:two");
  // The deletion that was saved holds for the words "one". Other words, dated later, bring the
  // comment back.
  merge(view, {note("a", "Ida", "one, changed", 30)});
  EXPECT_EQ(textsOf(view), "Ida:one, changed Ida:two");
}

TEST_F(AnswerImportTest, whoAsksForAnImportGetsBackTheirOwnComments) {
  const ShownComments::Page all{note("a", "Hal", "own", 10), note("b", "Ida", "by Ida", 10)};
  const HVDoc view = openSent(all);
  for (const char* name : {"a", "b"}) noteNamed(modelOf(view), name)->destroy(true);
  merge(view, all);
  EXPECT_EQ(textsOf(view), "") << "a merge";
  CPDDoc backup;
  // answer.pdf is left from the merge above and still has both comments, so it can serve as a
  // backup.
  backup.open(folder.pathName("answer.pdf"), false);
  // Unlike a merge, an import that the user asks for brings back what they deleted themselves, as
  // long as it is their own. The comment by Ida stays away.
  PDModel::importAnnotationsFromDocument(modelOf(view), backup, nullptr, nullptr, nullptr, nullptr, nullptr);
  backup.close();
  EXPECT_EQ(textsOf(view), "Hal:own");
}

// What another program leaves out does not matter: the initiator's document has given names to all.
TEST_F(AnswerImportTest, whatWasDeletedComesBackOnlyWithNewWords) {
  // The name goes into rest, so a comment can also be made without one. The common date makes sure
  // that dates do not tell these comments apart.
  const auto noteWith = [](const std::string& text, const std::string& rest,
                           const std::string& date = "D:20260102120000Z") {
    return "/Subtype /Text /F 4 /Rect [10 10 30 30] /T (Ida) /Contents (" + text + ") /M (" + date + ") " + rest;
  };
  const ShownComments::Page kept{"/Subtype /Text /F 4 /Rect [10 10 30 30] /T (Ida) /NM (1) /Contents (undated)",
                                 noteWith("kept", "/NM (a)"), noteWith("unnamed", "")};
  // "yesterday" is no PDF date, so this comment has to be recognised without a usable one.
  ShownComments::Page sent{noteWith("gone undated", "/NM (0)", "yesterday"), noteWith("gone", "/NM (b)"),
                           noteWith("changed", "/NM (c)"), noteWith("coloured", "/NM (d)"),
                           noteWith("gone unnamed", "")};
  sent.insert(sent.end(), kept.begin(), kept.end());
  const HVDoc view = openSent(sent);
  // Dereferences the result without a check, so the text must be in the document.
  const auto noteWithText = [](PDDoc document, const char* text) {
    gCPDAnnotFactory->internPDDoc(document);
    const std::vector<CPDAnnot*> all = gCPDAnnotFactory->getAnnotVector(document);
    return *std::ranges::find_if(all, [&](CPDAnnot* each) { return each->getParam(contents_K).toEStr() == text; });
  };
  // Giving names to the unnamed comments must not make the document ask to be saved.
  EXPECT_FALSE(PDModel::documentFlags(modelOf(view)) & kDocNeedsSave);
  // Saved before the deletions, so the copy has everything that is about to be deleted.
  CPDDoc(modelOf(view)).save(folder.pathName("copy.pdf"), kSaveFull | kSaveCopy);
  for (const char* text : {"gone undated", "gone", "changed", "coloured", "gone unnamed"})
    noteWithText(modelOf(view), text)->destroy(true);

  const HVDoc copy = viewer::openShown(folder.path("copy.pdf"));
  gCHVCollabMgr->setUserName(copy, "Ida");
  noteWithText(modelOf(copy), "changed")->setParam(contents_K, "later", kUserEdit);
  noteWithText(modelOf(copy), "coloured")->setParam(strokeColor_K, CAgg::Vector{1.0, 0.0, 0.0}, kUserEdit);
  addNote(modelOf(copy), "new", "Bob");
  CollabImportNotes(modelOf(view), modelOf(copy));
  // "changed" returns as "later" because it has new words. "coloured" has just a new colour and
  // stays away, like the three that nobody touched. The new comment by Bob comes in as usual.
  EXPECT_EQ(textsOf(view), "Bob:1 Ida:kept Ida:later Ida:undated Ida:unnamed");
}

}  // namespace
