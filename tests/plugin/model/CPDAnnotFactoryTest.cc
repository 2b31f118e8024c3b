/*
 * Drives the global gCPDAnnotFactory from both sides: through the host's own calls, as a user or
 * another plug-in would, and through CPDAnnot's setters. Each test builds a ShownComments document
 * from annotation dictionaries, acts on it, and then reads the subjects, the undo history and the
 * observers to see what came of it. In the dictionaries A1, A2 and so on stand for the annotations
 * by their order, counted from one, while comment() and annotation() count pages and annotations
 * from zero. The factory and its defaults are shared by the tests, so whatever a test registers or
 * sets there has to be taken back.
 */
#include <gtest/gtest.h>

#include "host/api/HavrTextServices.h"
#include "host/api/Mox.h"
#include "host/pdf/Notifications.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotID.h"
#include "plugin/model/CPDAnnotMgr.h"
#include "tests/support/ShownComments.h"

namespace {

class CPDAnnotFactoryTest : public WithPlugin {};

// Writes down the steps and new comments that it hears of.
class Log : public CPDAnnotFactoryObserver {
 public:
  // Registration lasts exactly as long as the object, so a Log that is made late in a test misses
  // the setup before it.
  Log() { gCPDAnnotFactory->addObserver(this); }
  ~Log() override { gCPDAnnotFactory->removeObserver(this); }

  void didAddAnnot(CPDAnnot* annot) override { text_ += "new "; }
  void didPerformUndoable(UndoType type, CPDAnnot* annot, const CAgg* params, const CAgg* previous) override {
    // Indexed by the value of UndoType, so the order of these words has to follow that enum.
    constexpr const char* kTypes[] = {"changed ", "deleted ", "created "};
    text_ += kTypes[type];
  }
  void beginUndoableBlock(PDDoc document) override { text_ += "( "; }
  void endUndoableBlock(PDDoc document, const CHSText& undoTitle, const CHSText&, bool leavesNoRecord) override {
    // A block shows as "( ... title) ", with a minus after the bracket if it leaves no record. The
    // title is part of the text, so an unexpected block also fails the comparison.
    text_ += undoTitle.utf8() + (leavesNoRecord ? ")- " : ") ");
  }
  // Hands out the text and empties it, so each expectation covers just what happened since the one
  // before.
  std::string take() { return std::exchange(text_, ""); }

 private:
  std::string text_;
};

// Goes past the factory on purpose: only host calls are used, so the plug-in learns of the comment
// from the host's notification. The subject is written before the annotation joins the page and is
// therefore there already when the news goes out.
PDAnnot addByHost(PDDoc document, const char* subject) {
  const CSmartPDPage page(document, 0);
  constexpr HSFixedRect kRect{0, kFixedOne, kFixedOne, 0};
  const PDAnnot annotation = PDModel::newAnnotation(page, Text_K, &kRect);
  EStrMoxDictPut(PDModel::annotationObject(annotation), Subj_K, CEStr(subject).get());
  PDModel::addAnnotation(page, PDModel::kAtEnd, annotation);
  return annotation;
}

void removeByHost(PDDoc document, PDAnnot annotation) {
  const CSmartPDPage page(document, 0);
  // The index is looked up at the moment of removal, because earlier additions and removals on the
  // page shift it.
  PDModel::removeAnnotation(page, PDModel::annotationIndex(page, annotation));
}

}  // namespace

TEST_F(CPDAnnotFactoryTest, aDocumentWithNothingButALinkHasAnnotations) {
  // The link is on the second page and the first one is empty, so the answer can't come from the
  // first page alone.
  const ShownComments linked{{}, {"/Subtype /Link /Rect [0 0 9 9]"}}, empty{{}};
  EXPECT_TRUE(gCPDAnnotFactory->hasAnnots(linked));
  EXPECT_FALSE(gCPDAnnotFactory->hasAnnots(empty));
}

TEST_F(CPDAnnotFactoryTest, newNamesBeginWithTheDocumentsPrefix) {
  const ShownComments document{{}};
  // Each call adds a fresh annotation without a name, has the factory name it and reads the name
  // back from the annotation.
  const auto nameOfNew = [&] {
    const PDAnnot added = addByHost(document, "new");
    gCPDAnnotFactory->setUniqueName(0, added);
    return CPDAnnotMgr::getName(added).utf8();
  };
  gCPDAnnotFactory->setDocNamePrefix(document, "draft-");
  EXPECT_TRUE(nameOfNew().starts_with("draft-"));
  // The prefix belongs to the document and stays until it is set again. Without one the new name
  // must still not be empty.
  gCPDAnnotFactory->setDocNamePrefix(document, CEStr());
  const std::string plain = nameOfNew();
  EXPECT_FALSE(plain.empty() || plain.starts_with("draft-"));
}

TEST_F(CPDAnnotFactoryTest, whatTheHostDoesToCommentsCanBeUndone) {
  // A1 and A2 refer to each other as comment and pop-up, and so the factory answers with the
  // comment when it is asked about the pop-up.
  const ShownComments document{
      {"/Subtype /Text /Subj (old) /Contents (before) /Popup A2", "/Subtype /Popup /Parent A1 /Rect [0 0 180 120]"}};
  CPDAnnot* const old = document.comment(0, 0);
  const PDAnnot popup = document.annotation(0, 1);
  EXPECT_EQ(gCPDAnnotFactory->fromPDAnnot(0, popup), old);
  Log log;

  // Opening a pop-up and touching the modification date are not edits of their own. If they were
  // recorded, the user would have to undo steps that he never took.
  PDModel::setPopupOpen(popup, true);
  PDModel::notifyAnnotationWillChange(old->getAnnot(), M_K);
  PDModel::notifyAnnotationDidChange(old->getAnnot(), M_K, 0);
  EXPECT_EQ(log.take(), "");
  CAgg run;
  run[0]["text"] = "after";
  HavrTextServices::setAnnotationRichContents(old->getAnnot(), CAgg2HSCab(run).get());
  EXPECT_EQ(log.take(), "changed ");
  // Removing just the pop-up is silent too, while adding or removing a comment is a step. A
  // comment that the host adds is heard as "created " without a "new ".
  removeByHost(document, popup);
  EXPECT_EQ(log.take(), "");
  addByHost(document, "new");
  EXPECT_EQ(log.take(), "created ");
  removeByHost(document, old->getAnnot());
  EXPECT_EQ(log.take(), "deleted ");
  EXPECT_EQ(document.subjects(0), "new ");

  // The three steps go back in reverse: the deletion of the old comment, the creation of the new
  // one, then the change of the text. That nothing is left to undo afterwards shows that the
  // pop-up and the date left no hidden steps.
  for (int i = 0; i < 3; i++) EXPECT_TRUE(document.history().undo());
  EXPECT_FALSE(document.history().canUndo());
  EXPECT_EQ(document.subjects(0), "old ");
  // The comment is fetched again and not reached through old, since it has been deleted and
  // restored in the meantime.
  const std::vector<CPDAnnot*> left = gCPDAnnotFactory->getAnnotVectorForPage(document, 0);
  ASSERT_EQ(left.size(), 1u);
  EXPECT_EQ(left[0]->getParam(contents_K), CAgg("before"));
}

TEST_F(CPDAnnotFactoryTest, anImportIsOneStepAndBringsBackWhatItReplaced) {
  // Both documents have a comment named x. The one in the source is a year younger and takes the
  // place of the old one, and y is simply added, which makes the 2 that the import returns.
  const ShownComments document{{"/Subtype /Text /NM (x) /Subj (old) /M (D:20250101)"}};
  const ShownComments source{
      {"/Subtype /Text /NM (x) /Subj (new) /M (D:20260101)", "/Subtype /Text /NM (y) /Subj (more)"}};
  gCPDAnnotFactory->internPDDoc(document);
  EXPECT_EQ(PDModel::importAnnotationsFromDocument(document, source, nullptr, nullptr, nullptr, nullptr, nullptr), 2);
  EXPECT_EQ(document.subjects(0), "new more ");
  EXPECT_EQ(document.history().undoTitle(), "&Undo Import");
  // One undo has to take away both comments and also restore the replaced one. If the import left
  // a step for each comment, "old " would not be back after a single call.
  EXPECT_TRUE(document.history().undo());
  EXPECT_EQ(document.subjects(0), "old ");
  EXPECT_TRUE(document.history().redo());
  EXPECT_EQ(document.subjects(0), "new more ");
  EXPECT_FALSE(document.history().canRedo());
}

TEST_F(CPDAnnotFactoryTest, anImportTakesTheLaterTextOfPeopleInTwoZones) {
  const std::string comment = "/Subtype /Text /NM (x) /Subj ";
  // In universal time Boston's 08:00-05'00' is 13:00 and Berlin's 12:00+01'00' is 11:00. Boston is
  // later although its clock shows less, so comparing the digits alone would pick the wrong text.
  const ShownComments boston{{comment + "(Boston) /M (D:20260101080000-05'00')"}};
  const ShownComments berlin{{comment + "(Berlin) /M (D:20260101120000+01'00')"}};
  const ShownComments copy{{comment + "(Berlin) /M (D:20260101120000+01'00')"}};
  // Both directions are tried: boston has to keep its own text against an older one, and copy has
  // to give up its text for a newer one. berlin serves only as a source, which is why its twin is
  // the target.
  for (const ShownComments* document : {&boston, &copy}) {
    gCPDAnnotFactory->internPDDoc(*document);
    PDModel::importAnnotationsFromDocument(*document, document == &boston ? berlin : boston, nullptr, nullptr, nullptr,
                                           nullptr, nullptr);
    EXPECT_EQ(document->subjects(0), "Boston ");
  }
}

TEST_F(CPDAnnotFactoryTest, aChangeWithinAChangeAndAFailedOneLeaveTheObserversListening) {
  // Declared before the document and never taken off the comment, so it has to outlive it. open
  // goes up and down with the pairs of calls and is zero whenever each announced change has been
  // closed.
  struct Counter : CPDAnnotObserver {
    void paramsWillChange(CPDAnnot*, const CAgg&) override { open++; }
    void paramsDidChange(CPDAnnot*, const CAgg&) override { open--, heard++; }
    int open = 0, heard = 0;
  } counter;
  const ShownComments document{{"/Subtype /Text"}};
  CPDAnnot* const annot = document.comment(0, 0);
  annot->addObserver(&counter);
  Log log;
  // The change of F_K lies inside that of Contents_K, and the outer one ends with an error. The
  // failed change must be closed like a good one, or observers would wait for an end that never
  // comes.
  PDModel::notifyAnnotationWillChange(annot->getAnnot(), Contents_K);
  PDModel::notifyAnnotationWillChange(annot->getAnnot(), F_K);
  PDModel::notifyAnnotationDidChange(annot->getAnnot(), F_K, 0);
  PDModel::notifyAnnotationDidChange(annot->getAnnot(), Contents_K, kErrorGeneric);
  EXPECT_EQ(counter.open, 0);
  const int before = counter.heard;
  annot->setParam(subject_K, "x", kNoTrace);
  // One more change is heard exactly once, so no leftover nesting swallows or doubles it. The
  // number before is not fixed by the test.
  EXPECT_EQ(counter.heard, before + 1);
  EXPECT_EQ(log.take(), "");
}

TEST_F(CPDAnnotFactoryTest, pagesAndDocumentsTakeTheirCommentsAlong) {
  struct Deaths : CPDAnnotObserver {
    // Listens to the comments of all documents, so nothing needs to be attached to each of them.
    Deaths() { gCPDAnnotFactory->addOmniObserver(this); }
    ~Deaths() override { gCPDAnnotFactory->removeOmniObserver(this); }
    // The comment can still be read at this point, and the subject recorded is the one it has when
    // it dies.
    void willDie(CPDAnnot* annot) override { subjects += annot->getParam(subject_K).toEStr().utf8() + " "; }
    std::string subjects;
  } deaths;
  CPDAnnotID identity;
  PDDoc closed;
  {
    const ShownComments document{
        {"/Subtype /Text /Subj (a)"}, {"/Subtype /Text /Subj (b)"}, {"/Subtype /Text /Subj (c)"}};
    // Gives every comment a handle, also "a", which the test never touches. That is why "a" is
    // among the deaths when the document closes.
    gCPDAnnotFactory->internPDDoc(document);
    document.comment(1, 0)->setParam(subject_K, "B", kUserEdit);
    document.comment(2, 0)->setParam(subject_K, "C", kUserEdit);
    identity = CPDAnnotID(document.comment(2, 0));
    PDModel::deletePages(document, 1, 1, nullptr, nullptr);
    EXPECT_EQ(deaths.subjects, "B ");
    // The comment is on another page now, and goes to none by an undo.
    EXPECT_TRUE(document.history().undo());
    // The third page has become the second, so index 1 now means the comment c. The undo found it
    // there, and the identity taken before the move still leads to it.
    EXPECT_EQ(document.subjects(1), "c ");
    EXPECT_TRUE(identity.getCPDAnnot());
    // This step belongs to the comment that went with its page. The undo has nothing to change but
    // still counts as done, so the history doesn't get stuck on it.
    EXPECT_TRUE(document.history().undo());
    closed = document;
  }
  EXPECT_EQ(deaths.subjects, "B a c ");
  EXPECT_FALSE(gCPDAnnotFactory->hasInfoForPDDoc(closed));
  // Once the document is closed, the identity equals an empty one and can't lead to a comment that
  // is gone.
  EXPECT_EQ(identity, CPDAnnotID());
}

TEST_F(CPDAnnotFactoryTest, handlesAndStepsOutliveEveryWayOfSaving) {
  for (uint32_t flags : {0u, uint32_t(kSaveFull), uint32_t(kSaveLinearized), uint32_t(kSaveCollectGarbage)}) {
    SCOPED_TRACE(flags);
    const ShownComments document{{"/Subtype /Text /Subj (old) /ExData << /Subtype /Test /Value (kept) >>"}};
    CPDAnnot* annot = document.comment(0, 0);
    annot->setParam(subject_K, "new", kUserEdit);
    // Taken before the entry is cleared, so that the same data can be put back in a step of its
    // own.
    const CAgg data = annot->getParam(exdata_K);
    annot->setParam(exdata_K, CAgg::HSAtomMap(), kUserEdit);
    annot->setParam(exdata_K, data, kUserEdit);
    // Takes back only the second writing of the data. During the save the dictionary hangs on no
    // comment, and the comment itself is deleted as well; only the steps can bring them back. A
    // save that collects garbage or renumbers objects would break them if they relied on plain
    // object references.
    EXPECT_TRUE(document.history().undo());
    EXPECT_EQ(annot->getParam(exdata_K), CAgg());
    annot->destroy(true);
    PDSaveParameters parameters;
    parameters.flags = flags;
    PDModel::saveDocumentWithParameters(document, &parameters);

    while (document.history().undo()) {
    }
    EXPECT_EQ(document.subjects(0), "old ");
    const ShownComments saved(&document);
    // The two entries are /Subtype and /Value: the dictionary has come back whole and not as an
    // empty shell.
    EXPECT_EQ(Mox::entryCount(saved.comment(0, 0)->getParam(exdata_K).toMoxObj()), 2);
  }
}

TEST_F(CPDAnnotFactoryTest, defaultsGoWhereTheyAreMeantFor) {
  CAgg chosen;
  chosen[strokeColor_K] = PDColorValue{kColorGray, {kFixedOne / 2}};
  chosen[author_K] = "Ann";
  chosen[contents_K] = "never again";
  chosen[capOffsetV_K] = 20;  // where somebody has dragged that text
  // Between push and pop a colour that is set for an arrow turns up under Annot_K. After the pop
  // the same call keeps it with the arrow, and a plain line doesn't get it.
  gCPDAnnotFactory->pushDefaults();
  gCPDAnnotFactory->setDefaults(Line_K, LineArrow_K, chosen);
  EXPECT_TRUE(gCPDAnnotFactory->getAllDefaults()[Annot_K].hasSameValue(strokeColor_K, chosen[strokeColor_K]));
  gCPDAnnotFactory->popDefaults();

  const CAgg before = gCPDAnnotFactory->getAllDefaults();
  gCPDAnnotFactory->setDefaults(Line_K, LineArrow_K, chosen);
  const CAgg arrow = gCPDAnnotFactory->getDefaults(Line_K, LineArrow_K), line = gCPDAnnotFactory->getDefaults(Line_K);
  EXPECT_TRUE(arrow.hasSameValue(strokeColor_K, chosen[strokeColor_K]));
  EXPECT_FALSE(line.hasSameValue(strokeColor_K, chosen[strokeColor_K]));
  // The author is shared: set with an arrow, it holds for a plain line too. The text and the place
  // of a caption belong to one comment and never become defaults.
  EXPECT_TRUE(line.hasSameValue(author_K, "Ann"));
  EXPECT_FALSE(arrow.has(contents_K) || arrow.has(capOffsetV_K));

  const ShownComments document{{}};
  CAgg params;
  params[type_K] = Line_K;
  params[intent_K] = LineArrow_K;
  params[page_K] = 0;
  // A value that is given wins over the default "Ann", and the colour, which isn't given, is
  // filled in from the arrow's defaults.
  params[author_K] = "Bob";
  CPDAnnot* const annot = gCPDAnnotFactory->newAnnot(document, params, kNoTrace);
  EXPECT_EQ(annot->getParam(author_K), CAgg("Bob"));
  EXPECT_EQ(annot->getParam(strokeColor_K).toPDColorValueRec().space, kColorGray);
  // The defaults belong to the shared factory, so they are put back for the tests that follow.
  gCPDAnnotFactory->setAllDefaults(before, false);
}
