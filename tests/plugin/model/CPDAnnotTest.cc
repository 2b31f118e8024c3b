/*
 * Drives comments through gCPDAnnotFactory and the CPDAnnot objects that it hands out, on small
 * documents whose annotations are written as PDF dictionary text. A typical test gets a comment by
 * page and index, changes or destroys it, steps through document.history(), and compares subjects,
 * page order or raw entries. kUserEdit and kUndoable can leave a step in that history, kNoTrace
 * leaves none. A PDAnnot still names its annotation after a deletion is undone, whereas a CPDAnnot
 * pointer ends with its comment and has to be fetched again. Other tests let observers delete or
 * fail in the middle of a notification.
 */
#include <gtest/gtest.h>

#include <set>

#include "host/api/Mox.h"
#include "host/api/viewer/LongDrawings.h"
#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/model/CHVUndoMgr.h"
#include "plugin/model/CPDAnnot.h"
#include "plugin/model/CPDAnnotID.h"
#include "plugin/model/CPDAnnotMgr.h"
#include "tests/support/ShownComments.h"

namespace {

class CPDAnnotTest : public WithPlugin {};

// Components are fixed point, so full blue is kFixedOne in the third place; RGB leaves the fourth
// at zero.
constexpr PDColorValue kBlue{kColorRGB, {0, 0, kFixedOne, 0}};

// Returns a plain CAgg, so that callers can overwrite type_K or add keys before newAnnot() gets
// it. Pages count from 0.
CAgg newSquare(int32_t page, const char* subject = "new") {
  CAgg params;
  params[type_K] = Square_K;
  params[page_K] = page;
  params[rect_K] = CFPRect{.bottom = 100, .left = 100, .right = 300, .top = 200};
  params[subject_K] = subject;
  return params;
}

// Writes down what it is told.
class Log : public CPDAnnotObserver {
 public:
  void willDie(CPDAnnot* annot) override { text += "will die "; }
  void didDie(CPDAnnot* annot) override { text += "died "; }
  void paramsWillChange(CPDAnnot* annot, const CAgg& change) override { text += "will "; }
  void paramsDidChange(CPDAnnot* annot, const CAgg& change) override {
    // The set sorts the keys as text, which makes the log independent of the map's order: a change
    // of subject and author reads "author subject ".
    std::set<std::string> keys;
    for (const auto& [key, value] : *change.getIf<CAgg::kHSAtomMap>()) keys.insert(CAgg(key).toEStr().utf8());
    for (const std::string& key : keys) text += key + " ";
  }
  // Empties the log as it answers, so the next check sees just what was heard since this one.
  std::string take() { return std::exchange(text, ""); }

  std::string text;
};

}  // namespace

TEST_F(CPDAnnotTest, aCommentIsMadeChangedTakenBackAndSaved) {
  const ShownComments document{{}, {}};
  CPDAnnot* annot = gCPDAnnotFactory->newAnnot(document, newSquare(1), kUserEdit);
  ASSERT_TRUE(annot);
  // Kept because the second undo below ends the CPDAnnot; after the redo this handle leads to the
  // new one.
  const PDAnnot annotation = annot->getAnnot();
  EXPECT_TRUE(annot->wasAdded());
  const CAgg color = annot->getParam(strokeColor_K);
  annot->setParam(strokeColor_K, kBlue, kUserEdit);
  annot->setParam(popupOpen_K, true, kUserEdit);  // is no step

  // The first undo takes back the color, the second the creation itself, and then no step is left.
  EXPECT_TRUE(document.history().undo());
  EXPECT_EQ(annot->getParam(strokeColor_K), color);
  EXPECT_TRUE(document.history().undo());
  EXPECT_FALSE(document.history().canUndo());
  EXPECT_EQ(document.subjects(1), "");
  EXPECT_EQ(gCPDAnnotFactory->getAddedAnnotCount(document), 0);

  EXPECT_EQ(document.history().redoTitle(), "&Redo Create Rectangle");
  EXPECT_TRUE(document.history().redo());
  EXPECT_TRUE(document.history().redo());
  annot = gCPDAnnotFactory->fromPDAnnot(1, annotation);
  ASSERT_TRUE(annot);
  EXPECT_TRUE(annot->wasAdded());

  // In the copy made from the document the comment belongs to the file, so wasAdded() turns false.
  const ShownComments saved(&document);
  annot = saved.comment(1, 0);
  ASSERT_TRUE(annot);
  EXPECT_FALSE(annot->wasAdded());
  const CAgg params = annot->getParams();
  EXPECT_EQ(params[subject_K], CAgg("new"));
  EXPECT_EQ(params[page_K], CAgg(1));
  EXPECT_TRUE(HFPDColorValueEqual(params[strokeColor_K].toPDColorValueRec(), kBlue));
  EXPECT_EQ(params[rect_K], CAgg(CFPRect{.bottom = 100, .left = 100, .right = 300, .top = 200}));
  // newSquare() gives neither print_K nor creationDate_K; newAnnot() has to supply both.
  EXPECT_TRUE(params[print_K].toHSBool());
  EXPECT_NE(params[creationDate_K].toHSTimeRec().year, -1);
}

TEST_F(CPDAnnotTest, propertiesThatStandAloneChangeNoOther) {
  const ShownComments document{{}};
  const std::pair<HSAtom, CAgg> changes[] = {{author_K, "Somebody"},
                                             {subject_K, "Other"},
                                             {strokeColor_K, kBlue},
                                             {opacity_K, 0.25},
                                             {hidden_K, true},
                                             {lockContents_K, true},
                                             {modDate_K, HSTimeRec{2026, 3, 14, 15, 9, 26, 0, 5, 2}}};
  for (HSAtom subtype : gCPDAnnotFactory->getAnnotTypeVector()) {
    CAgg params = newSquare(0);
    params[type_K] = subtype;
    params[contents_K] = "Text";
    CPDAnnot* const annot = gCPDAnnotFactory->newAnnot(document, params, kNoTrace);
    if (!annot) continue;      // needs more than that, such as a file
    annot->invalAppearance();  // an unknown stamp finds its size when it is drawn once more
    for (const auto& [key, value] : changes) {
      // standAlone() promises that a change of this key touches no other parameter. Keys for which
      // it makes no such promise are skipped, the others are held to it.
      if (!annot->standAlone({{key, value}})) continue;
      SCOPED_TRACE(CAgg(subtype).toEStr().utf8() + " " + CAgg(key).toEStr().utf8());
      // Taken anew for each key, since the changes pile up on the same comment.
      const CAgg before = annot->getParams();
      annot->setParam(key, value, kNoTrace);
      const CAgg now = annot->getParams();
      for (const auto& [other, old] : *before.getIf<CAgg::kHSAtomMap>()) {
        const bool isSame = other == key || old.getType() == CAgg::kMoxObj || now.hasSameValue(other, old);
        EXPECT_TRUE(isSame) << CAgg(other).toEStr().utf8();
      }
    }
  }
}

TEST_F(CPDAnnotTest, undoBringsBackWhatAnotherProgramDrew) {
  // The eighth in 200.125 is exact in binary, so the rectangle can be compared for equality, yet
  // an undo that rounded to whole points would show.
  const ShownComments document{{"/Subtype /Square /C [0 0 1] /BS << /W 9 >> /Rect [100 100 200.125 200]"}};
  CPDAnnot* const annot = document.comment(0, 0);
  const MoxObj dictionary = PDModel::annotationObject(annot->getAnnot());
  const MoxDoc objects = Mox::documentOfObject(dictionary);
  // The faces go straight into the dictionary, past the CPDAnnot, as if the file had come with
  // them.
  const MoxObj faces = Mox::newDictionary(objects, false, 2);
  for (const HSAtom key : {HSAtom(N_K), HSAtom(D_K)}) Mox::putEntry(faces, key, Mox::newDictionary(objects, true, 0));
  Mox::putEntry(dictionary, AP_K, faces);
  const MoxObj normal = Mox::entryValue(faces, N_K), down = Mox::entryValue(faces, D_K);

  annot->setParam(strokeColor_K, PDColorValue{kColorRGB, {kFixedOne, 0, 0, 0}}, kUserEdit);
  annot->setParam(rect_K, CFPRect{.bottom = 90, .left = 90, .right = 210, .top = 210}, kUserEdit);
  // The round ends with a redo of both changes, so the second one checks that undo also works on
  // what a redo has drawn.
  for (int round = 0; round < 2; round++) {
    // Proves that the changes did replace the drawing; otherwise the checks after the undo would
    // hold even if nothing had been restored.
    ASSERT_NE(Mox::entryValue(Mox::entryValue(dictionary, AP_K), N_K), normal);
    while (document.history().undo()) continue;
    const MoxObj now = Mox::entryValue(dictionary, AP_K);
    EXPECT_EQ(Mox::entryValue(now, N_K), normal);
    EXPECT_EQ(Mox::entryValue(now, D_K), down);
    EXPECT_EQ(annot->getParam(rect_K), CAgg(CFPRect{.bottom = 100, .left = 100, .right = 200.125, .top = 200}));
    // The file had no RD, so undo must remove one that the redrawing added.
    EXPECT_FALSE(Mox::hasEntry(dictionary, RD_K));
    while (document.history().redo()) continue;
  }
}

TEST_F(CPDAnnotTest, theLockOfACommentIsNoneOfItsPopup) {
  // A1 and A2 name annotations of the page by place, counted from 1, whereas comment(0, 0) counts
  // from 0. The popup's flags, 28 = 4 + 8 + 16, differ from the comment's 4, so flags copied from
  // one to the other would be noticed.
  const ShownComments document{
      {"/Subtype /Square /F 4 /Rect [0 0 99 99] /Popup A2", "/Subtype /Popup /F 28 /Parent A1 /Rect [200 0 300 99]"}};
  CPDAnnot* const annot = document.comment(0, 0);
  const PDAnnot annotation = annot->getAnnot(), popup = annot->getPresentPopup();
  // Set through PDModel and not through setParam(), and still a step that undo() finds.
  PDModel::setAnnotationFlags(annotation, kAnnotPrint | kAnnotLocked);
  for (int round = 0; round < 2; round++) {
    EXPECT_TRUE(document.history().undo());
    EXPECT_EQ(PDModel::annotationFlags(annotation), uint32_t{kAnnotPrint});
    EXPECT_EQ(PDModel::annotationFlags(popup), 28u);
    EXPECT_TRUE(document.history().redo());
    EXPECT_EQ(PDModel::annotationFlags(annotation), uint32_t{kAnnotPrint | kAnnotLocked});
    EXPECT_EQ(PDModel::annotationFlags(popup), 28u);
  }
}

TEST_F(CPDAnnotTest, lookingAtTheFileOfAStrangerLeavesItAsItIs) {
  // Each entry is odd in its own way: two comments share a name, one /P names the other page and
  // another an object that is not there, and the sound has no rectangle. The last string describes
  // the page itself, which is why six strings make five annotations.
  const ShownComments document{
      {"/Subtype /Text /NM (twin) /Subj (first) /P P2 /Rect [0 0 20 20]",
       "/Subtype /Text /NM (twin) /Subj (second) /Rect [0 0 20 20]", "/Subtype /Popup /Rect [0 0 9 9]",
       "/Subtype /Sound", "/Subtype /SPI_Square /Subj (third) /P 99 0 R /C [1 0 0]", "page /Rotate 90"},
      {}};
  gCPDAnnotFactory->internPDDoc(document);
  for (CPDAnnot* annot : gCPDAnnotFactory->getAnnotVector(document)) {
    // The page is the one whose list holds the annotation, whatever its /P says.
    EXPECT_EQ(annot->getPage(), 0);
    EXPECT_EQ(annot->getParams()[rotate_K], CAgg(0));
    // Comments without /NM are given a name as well, but it must not be written to the file, as
    // the last check shows.
    EXPECT_FALSE(annot->getParam(name_K).toEStr().isEmpty());
  }
  EXPECT_EQ(document.subjects(0), "first second third ");
  EXPECT_EQ(PDModel::countAnnotations(CSmartPDPage(document, 0)), 5);
  EXPECT_EQ(document.comment(0, 3), nullptr);
  EXPECT_EQ(document.comment(0, 4)->getSubtype(), Square_K);
  // Stands last so that a write by one of the reads above would be noticed.
  EXPECT_FALSE(document.isModified());
}

TEST_F(CPDAnnotTest, ofTwoCommentsWithOneNameTheRightOneIsChangedAndComesBack) {
  const ShownComments document{
      {"/Subtype /Text /NM (twin) /Subj (first)", "/Subtype /Text /NM (twin) /Subj (second) /Private (data)"}};
  document.comment(0, 0);
  CPDAnnot* const second = document.comment(0, 1);
  const PDAnnot annotation = second->getAnnot();
  // The name alone would lead to the first twin, so the identity has to hold more than that.
  const CPDAnnotID identity(second);
  EXPECT_EQ(identity.getCPDAnnot(), second);
  second->setParam(subject_K, "changed", kUserEdit);
  second->destroy(true);
  EXPECT_EQ(document.subjects(0), "first ");

  EXPECT_TRUE(document.history().undo());
  EXPECT_EQ(document.subjects(0), "first changed ");
  EXPECT_TRUE(document.history().undo());
  EXPECT_EQ(document.subjects(0), "first second ");
  // /Private matches no parameter. It survives only if undo restores the whole dictionary instead
  // of building a comment from its parameters.
  EXPECT_TRUE(Mox::hasEntry(PDModel::annotationObject(annotation), CAgg("Private").toHSAtom()));
  EXPECT_TRUE(document.history().redo());
  EXPECT_TRUE(document.history().redo());
  EXPECT_EQ(document.subjects(0), "first ");
}

TEST_F(CPDAnnotTest, repliesSurviveTheirParentsChangesAndCirclesEnd) {
  // Left and right answer each other, and self answers itself. getTopLevelReplyParent() must come
  // to an end in such circles and still give a comment.
  const ShownComments document{{"/Subtype /Text /NM (parent)", "/Subtype /Text /NM (reply) /IRT A1",
                                "/Subtype /Text /NM (left) /IRT A4", "/Subtype /Text /NM (right) /IRT A3",
                                "/Subtype /Text /NM (self) /IRT A5"}};
  gCPDAnnotFactory->internPDDoc(document);
  CPDAnnot *parent = document.comment(0, 0), *const reply = document.comment(0, 1);
  for (int i : {2, 3, 4}) EXPECT_TRUE(document.comment(0, i)->getTopLevelReplyParent());

  // Reply already answers parent, so this would close a circle, and the next line would make
  // parent answer itself. Both are refused and parent stays without a parent.
  parent->setParam(inReplyTo_K, "reply", kUserEdit);
  parent->setParam(inReplyTo_K, "parent", kUserEdit);
  EXPECT_EQ(parent->getInReplyTo(), nullptr);

  struct Hearing : CPDAnnotObserver {
    void paramsDidChange(CPDAnnot*, const CAgg& change) override { heard += change.has(refType_K); }
    int heard = 0;
  } hearing;
  parent->addObserver(&hearing);
  CAgg answer = newSquare(0);
  answer[inReplyTo_K] = "reply";
  // The new comment answers reply and so is two levels below parent. Its creation and deletion
  // together must reach parent's observers as exactly one change of refType_K.
  gCPDAnnotFactory->newAnnot(document, answer, kNoTrace)->destroy(false);
  EXPECT_EQ(hearing.heard, 1) << "of an answer to its answer";
  // hearing is destroyed before document, so it must not stay registered.
  parent->removeObserver(&hearing);

  // A change of kind keeps the CPDAnnot object, so the pointer and the replies to it remain valid.
  parent->setParam(type_K, Square_K, kUserEdit);
  EXPECT_EQ(parent->getSubtype(), Square_K);
  EXPECT_EQ(reply->getInReplyTo(), parent);
  EXPECT_TRUE(document.history().undo());
  EXPECT_EQ(parent->getSubtype(), Text_K);
  EXPECT_EQ(reply->getInReplyTo(), parent);

  gCPDAnnotFactory->destroy({parent, reply}, true);
  EXPECT_EQ(document.history().undoTitle(), "&Undo Multiple Deletes");
  EXPECT_TRUE(document.history().undo());
  // The deletion ended both CPDAnnot objects, so the restored comments are looked up by name.
  const PDAnnot parentNow = CPDAnnotMgr::fromName(document, 0, "parent"),
                replyNow = CPDAnnotMgr::fromName(document, 0, "reply");
  parent = gCPDAnnotFactory->fromPDAnnot(0, parentNow);
  ASSERT_TRUE(parent);
  EXPECT_EQ(gCPDAnnotFactory->fromPDAnnot(0, replyNow)->getInReplyTo(), parent);
}

// A review brings back what was deleted here but is still published.
TEST_F(CPDAnnotTest, undoingADeletionMakesNoSecondCommentWhenItCameBackByItself) {
  // One page for each case: edited and then deleted, a name that the file holds twice, and deleted
  // without an edit.
  const ShownComments document{{"/Subtype /Text /NM (x) /Subj (old)"},
                               {"/Subtype /Text /NM (y) /Subj (one)", "/Subtype /Text /NM (y) /Subj (other)"},
                               {"/Subtype /Text /NM (x) /Subj (old)"}};
  gCPDAnnotFactory->internPDDoc(document);
  document.comment(0, 0)->setParam(subject_K, "edited", kUndoable);
  document.comment(0, 0)->destroy(true);
  CAgg received = newSquare(0, "received");
  received[name_K] = "x";
  gCPDAnnotFactory->newAnnot(document, received, kNoTrace);
  EXPECT_TRUE(document.history().undo());
  EXPECT_EQ(document.subjects(0), "received ");
  // This step was recorded for the deleted comment. It now finds the received one by name and sets
  // its subject back to "old".
  EXPECT_TRUE(document.history().undo());
  EXPECT_EQ(document.subjects(0), "old ") << "earlier steps are about the comment that came";
  EXPECT_TRUE(document.history().redo() && document.history().redo());
  EXPECT_EQ(document.subjects(0), "") << "and so is a second deletion";

  // The remaining twin was there before the deletion, so it is no return of the deleted comment
  // and must not stop the undo.
  document.comment(1, 1)->destroy(true);
  EXPECT_TRUE(document.history().undo());
  EXPECT_EQ(document.subjects(1), "one other ") << "the file itself held one name twice";

  document.comment(2, 0)->destroy(true);
  received[page_K] = 2;
  gCPDAnnotFactory->newAnnot(document, received, kNoTrace);
  document.history().undo();
  EXPECT_EQ(document.subjects(2), "received ") << "of one that was only deleted";
}

// The other one has come from a review, whose store then lets no step touch it any more.
TEST_F(CPDAnnotTest, aCommentThatAnUndoHasBroughtBackKeepsItsStepsWhenAnotherHasItsName) {
  const ShownComments document{{"/Subtype /Text /NM (x) /Subj (old)", "/Subtype /Text /NM (x) /Subj (received)"}};
  gCPDAnnotFactory->internPDDoc(document);
  document.comment(0, 0)->destroy(true);
  EXPECT_TRUE(document.history().undo());
  // Drops the steps of the second twin. The edit of the first one below must still be recorded
  // under its own identity, though the name is the same.
  HVUndoForgets(*document.comment(0, 1));
  document.comment(0, 0)->setParam(subject_K, "edited", kUndoable);
  EXPECT_TRUE(document.history().undo());
  EXPECT_EQ(document.subjects(0), "old received ");
}

TEST_F(CPDAnnotTest, aFileThatBecameANoteIsThereAgainAfterAnUndo) {
  const ShownComments document{{"/Subtype /FileAttachment /FS << /Type /Filespec /F (a.txt) >>"}};
  CPDAnnot* const annot = document.comment(0, 0);
  annot->setParam(type_K, Text_K, kUserEdit);
  EXPECT_TRUE(document.history().undo());
  ASSERT_EQ(annot->getSubtype(), FileAttachment_K);
  // The two entries are /Type and /F of the file specification.
  EXPECT_EQ(Mox::entryCount(annot->getParam(FSMoxObj_K).toMoxObj()), 2);
}

TEST_F(CPDAnnotTest, aCommentThatCannotBecomeAnotherKindStaysWhatItIs) {
  struct Failing : CPDAnnotImplFactory {
    std::unique_ptr<CPDAnnotImpl> newAnnot(HSAtom, PDDoc, CAgg&) override { raiseHostError(kErrorBadState); }
    std::unique_ptr<CPDAnnotImpl> fromPDAnnot(HSAtom, PDAnnot) override { return nullptr; }
  };
  const ShownComments document{{"/Subtype /Square /Subj (a) /NM (x) /C [1 0 0] /Rect [0 0 50 50]"}};
  CPDAnnot* const annot = document.comment(0, 0);
  const CAgg before = annot->getParams();
  // The factory is shared by the whole program, so the failing entry is removed again right after
  // its use.
  gCPDAnnotFactory->addImplFactory(Sound_K, std::make_unique<Failing>());
  annot->setSubtype(Sound_K);
  gCPDAnnotFactory->removeImplFactory(Sound_K);
  EXPECT_EQ(document.subjects(0), "a ");
  EXPECT_EQ(annot->getParams(), before);
}

TEST_F(CPDAnnotTest, changesAreHeldBackUntilTheyAreReleased) {
  // Declared before document and therefore destroyed after it, so the comments never hold a dead
  // observer.
  Log log;
  const ShownComments document{{"/Subtype /Text /Subj (old) /T (Ann)"}};
  CPDAnnot* const annot = document.comment(0, 0);
  annot->addObserver(&log);
  CAgg held;
  held[delay_K] = true;
  held[subject_K] = "held";
  annot->setParams(held, kUserEdit);
  // Carries no delay_K, yet is held back too: once holding has begun, it lasts until delay_K is
  // set to false.
  annot->setParam(author_K, "Bob", kUserEdit);
  EXPECT_EQ(annot->getParam(subject_K), CAgg("held"));
  EXPECT_EQ(annot->getParams({delay_K, author_K})[author_K], CAgg("Bob"));
  EXPECT_EQ(log.take(), "");
  EXPECT_FALSE(document.isModified());

  CAgg released;
  released[delay_K] = false;
  released[author_K] = "Eve";
  // The held subject and the new author go out as one change. Eve was given with the release and
  // wins over Bob, who was held.
  annot->setParams(released, kUndoable);
  EXPECT_EQ(log.take(), "will author subject ");
  EXPECT_EQ(annot->getParam(subject_K), CAgg("held"));
  EXPECT_EQ(annot->getParam(author_K), CAgg("Eve"));

  annot->setParams(held, kUserEdit);
  annot->destroy(true);
  EXPECT_EQ(document.subjects(0), "");
}

TEST_F(CPDAnnotTest, anObserverMayDeleteTheCommentThatItHearsOf) {
  const ShownComments document{{"/Subtype /Text /Subj (victim)", "/Subtype /Text"}};
  CPDAnnot* const annot = document.comment(0, 0);
  struct Killer : CPDAnnotObserver {
    void paramsDidChange(CPDAnnot* annot, const CAgg& change) override {
      // Takes itself out of the list while that list is being walked, then ends the comment under
      // the caller's feet. The log, registered later, must still hear of the death, and nothing
      // after it.
      annot->removeObserver(this);
      annot->destroy(true);
    }
  } killer;
  Log log;
  annot->addObserver(&killer);
  annot->addObserver(&log);
  annot->setParam(subject_K, "new", kUserEdit);
  EXPECT_TRUE(log.text.ends_with("died ")) << log.text;
  // The second comment is still there but has no subject, so it adds nothing to the text.
  EXPECT_EQ(document.subjects(0), "");
  EXPECT_TRUE(document.history().undo());
  EXPECT_EQ(document.subjects(0), "new ");

  struct EarlyKiller : CPDAnnotObserver {
    // Strikes before the new values are applied, so the setter has to notice that its comment is
    // gone.
    void paramsWillChange(CPDAnnot* annot, const CAgg& change) override { annot->destroy(false); }
  } earlyKiller;
  CPDAnnot* const second = document.comment(0, 1);
  second->addObserver(&earlyKiller);
  second->setSubtype(Square_K);
  EXPECT_EQ(document.subjects(0), "new ");
}

TEST_F(CPDAnnotTest, observersMayDeleteCommentsWhileOthersAreMadeAndDeleted) {
  struct Killer : CPDAnnotFactoryObserver, CPDAnnotObserver {
    Killer() {
      gCPDAnnotFactory->addObserver(this);
      gCPDAnnotFactory->addOmniObserver(this);
    }
    ~Killer() override {
      gCPDAnnotFactory->removeObserver(this);
      gCPDAnnotFactory->removeOmniObserver(this);
    }
    void didAddAnnot(CPDAnnot* annot) override { annot->destroy(false); }
    void willDie(CPDAnnot* annot) override {
      // While willDie() runs, the comment can still be found by its handle.
      EXPECT_EQ(gCPDAnnotFactory->fromPDAnnot(0, annot->getAnnot()), annot);
      // next is cleared before the call, because destroying the other comment enters willDie()
      // again. Without this the nested call would try to destroy the same comment once more.
      if (CPDAnnot* const other = std::exchange(next, nullptr)) other->destroy(true);
      annot->destroy(true);
    }
    CPDAnnot* next = nullptr;
  } killer;
  const ShownComments document{{"/Subtype /Text /Subj (a)", "/Subtype /Text /Subj (b)", "/Subtype /Text /Subj (c)"}};
  EXPECT_EQ(gCPDAnnotFactory->newAnnot(document, newSquare(0), kNoTrace), nullptr);
  gCPDAnnotFactory->internPDDoc(document);
  killer.next = document.comment(0, 1);
  // The second comment dies inside the willDie() of the first, so the list holds one that is gone
  // by the time its turn comes.
  gCPDAnnotFactory->destroy({document.comment(0, 0), document.comment(0, 1)}, true);
  // c is left, so reading the file's comments does not count as adding them; didAddAnnot() would
  // have destroyed it.
  EXPECT_EQ(document.subjects(0), "c ");
}

TEST_F(CPDAnnotTest, failuresLeaveTheObserversListeningAndNothingOnThePage) {
  Log log;
  struct Failing : CPDAnnotObserver {
    void paramsWillChange(CPDAnnot* annot, const CAgg& change) override { raiseHostError(kErrorBadState); }
  } failing;
  const ShownComments document{{"/Subtype /Text"}};
  CPDAnnot* const annot = document.comment(0, 0);
  annot->addObserver(&log);
  annot->addObserver(&failing);
  // The log reads "will subject " only if the change went through despite the error. The second
  // round, with another value, shows that the first failure has not left the comment stuck.
  for (int i = 0; i < 2; i++) {
    annot->setParam(subject_K, i ? "a" : "b", kNoTrace);
    EXPECT_EQ(log.take(), "will subject ");
  }
  EXPECT_FALSE(annot->inSetParams());

  const int32_t count = PDModel::countAnnotations(CSmartPDPage(document, 0));
  CAgg params = newSquare(0);
  params[type_K] = FreeText_K;
  params[callout_K] = CAgg::Vector{1, 2, 3, 4, 5};  // no line has two and a half points
  EXPECT_EQ(gCPDAnnotFactory->newAnnot(document, params, kUserEdit), nullptr);
  EXPECT_EQ(PDModel::countAnnotations(CSmartPDPage(document, 0)), count);
}

TEST_F(CPDAnnotTest, whatComesBackLiesWhereItLay) {
  const ShownComments document{
      {"/Subtype /Square /Subj (a) /Popup A2", "/Subtype /Popup /Parent A1", "/Subtype /Underline /Subj (b)",
       "/Subtype /Circle /Subj (c)", "/Subtype /Circle /Subj (d) /Popup A6", "/Subtype /Popup /Parent A5",
       "/Subtype /Ink /Subj (e)"},
      {"/Subtype /Square /Subj (f)"}};
  gCPDAnnotFactory->internPDDoc(document);
  // Takes in the popups as well, and compares handles, so the same annotations must return and not
  // mere copies.
  const auto order = [&] {
    std::vector<PDAnnot> all;
    for (int i = 0; i < 7; i++) all.push_back(document.annotation(0, i));
    return all;
  };
  const std::vector<PDAnnot> before = order();

  // Given out of page order on purpose: each comment has to find its place whatever the order of
  // the list.
  gCPDAnnotFactory->destroy({document.comment(0, 4), document.comment(0, 0), document.comment(0, 3)}, true);
  EXPECT_EQ(document.subjects(0), "b e ");
  EXPECT_TRUE(document.history().undo());
  EXPECT_EQ(order(), before);
  EXPECT_TRUE(document.history().redo());
  EXPECT_EQ(document.subjects(0), "b e ");
  EXPECT_TRUE(document.history().undo());
  EXPECT_EQ(order(), before);

  document.comment(0, 3)->setParam(page_K, 1, kUserEdit);
  EXPECT_EQ(document.subjects(0) + document.subjects(1), "a b d e f c ");
  // Makes a popup above the moved comment. After undo and redo the comment must be back at index
  // 1, below that popup, and not at the end of the page.
  document.comment(1, 0)->getPopup();  // lies above it
  EXPECT_TRUE(document.history().undo());
  EXPECT_EQ(order(), before);
  EXPECT_TRUE(document.history().redo());
  EXPECT_EQ(document.annotation(1, 1), before[3]);
}

TEST_F(CPDAnnotTest, anotherKindOfMarkKeepsItsPlaceAndTakesItsOwnIntent) {
  // An intent that equals the old subtype follows the change to Squiggly; /Own says something else
  // and stays.
  const ShownComments document{{"/Subtype /Underline /Subj (a) /IT /Underline",
                                "/Subtype /Underline /Subj (b) /IT /Own", "/Subtype /Square /Subj (c)"}};
  gCPDAnnotFactory->internPDDoc(document);
  for (int i = 0; i < 2; i++) document.comment(0, i)->setParam(type_K, Squiggly_K, kUserEdit);
  EXPECT_EQ(document.subjects(0), "a b c ");
  EXPECT_EQ(document.comment(0, 0)->getIntent(), Squiggly_K);
  EXPECT_EQ(CAgg(document.comment(0, 1)->getIntent()), CAgg(CAgg("Own").toHSAtom()));
  EXPECT_TRUE(document.history().undo());
  EXPECT_TRUE(document.history().undo());
  EXPECT_EQ(document.subjects(0), "a b c ");
  EXPECT_EQ(document.comment(0, 0)->getIntent(), Underline_K);
}

TEST_F(CPDAnnotTest, equalCommentsWithoutNamesAreNumbered) {
  constexpr int kEqual = 20;
  const ShownComments document{ShownComments::Page(kEqual, "/Subtype /Text /Rect [9 9 29 29] /Contents (equal)")};
  const std::string first = document.comment(0, 0)->getParam(name_K).toEStr().utf8();
  // The first comment has the bare name, so numbers start with the second: index 1 ends in -2,
  // index 19 in -20.
  for (int i = 1; i < kEqual; ++i)
    EXPECT_EQ(document.comment(0, i)->getParam(name_K).toEStr().utf8(), first + "-" + std::to_string(i + 1));
}

TEST_F(CPDAnnotTest, whatHasTooManyPointsIsOnlyDrawnWhenAPersonChangesIt) {
  // Two numbers make a point, so one is a list of 50,000 points. They run from 100 to 196, inside
  // the rectangle.
  const auto listOf = [](int count) {
    std::string list = "[";
    for (int i = 0; i < count; ++i) list += std::to_string(100 + i % 97) + " ";
    return list + "]";
  };
  const std::string start = "/Rect [100 100 200 200] /C [1 0 0] /Subtype ", one = listOf(100'000);
  // The first ink has 3 * 50,000 = 150,000 points and the polygon 200,002 / 2 = 100,001, both too
  // many. The other inks have 50,000 and 10, and are drawn.
  const ShownComments document{{start + "/Ink /InkList [" + one + one + one + "]",
                                start + "/Polygon /Vertices " + listOf(200'002), start + "/Ink /InkList [" + one + "]",
                                start + "/Ink /InkList [" + listOf(20) + "]"}};
  EXPECT_FALSE(document.comment(0, 0)->getFace(N_K));
  EXPECT_FALSE(document.comment(0, 1)->getFace(N_K));
  EXPECT_TRUE(document.comment(0, 2)->getFace(N_K));
  EXPECT_TRUE(document.comment(0, 3)->getFace(N_K));
  document.comment(0, 0)->setParam(strokeColor_K, kBlue, kUserEdit);
  EXPECT_TRUE(document.comment(0, 0)->getFace(N_K));

  CAgg params = newSquare(0);
  params[type_K] = Ink_K;
  params[gestures_K] = CAgg::Vector{CAgg::Vector(100'001, HSFixedPoint{kFixedOne, kFixedOne})};
  EXPECT_FALSE(gCPDAnnotFactory->newAnnot(document, params, kNoTrace)->getFace(N_K));  // as from a review
  EXPECT_TRUE(gCPDAnnotFactory->newAnnot(document, params, kUserEdit)->getFace(N_K));
}

TEST_F(CPDAnnotTest, oneListOfPointsCannotBeDrawnForAnyNumberOfComments) {
  // The list is the last object of the file and is named by its number, 4 + 100 = 104, so 103
  // objects have to come before it.
  constexpr int kComments = 100, kList = 4 + kComments, kSmall = kComments - 1;
  ShownComments::Page page(kComments, "/Subtype /Polygon /Rect [1 1 9 9] /Vertices " + std::to_string(kList) + " 0 R");
  page[kSmall] = "/Subtype /Polygon /Rect [1 1 9 9] /Vertices [1 1 9 9 1 9]";
  PdfText text = ShownComments::textOf({page});
  std::string list = "[";
  // 50,000 points are few enough for one comment, as the test before shows. Here 99 comments share
  // the list, and it is their sum of 4,950,000 that has to be limited.
  for (int i = 0; i < 100'000; ++i) list += "5 ";
  text.add(list + "]");
  const std::string file = viewer::temporaryPlatformPath("pdf");
  viewer::writeWholeFile(file, text.file(1));
  const ShownComments document(file);
  const auto count = [&] {
    int drawn = 0;
    for (int i = 0; i < kSmall; ++i) drawn += PDModel::hasRoomForDrawing(document.annotation(0, i));
    return drawn;
  };
  const int drawn = count();
  EXPECT_GT(drawn, 10);
  EXPECT_LT(drawn, 50);
  // Asking again neither uses up more room nor frees some.
  EXPECT_EQ(count(), drawn);
  // A small drawing still fits after the large ones have been turned down.
  EXPECT_TRUE(PDModel::hasRoomForDrawing(document.annotation(0, kSmall)));
}
