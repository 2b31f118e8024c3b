/*
 * Drives the annotation handlers as the host does: through menu commands, the print job, export
 * and import, and by direct calls. Most tests build a small document from annotation dictionaries,
 * let a handler act and compare the annotations that result. Data that a handler or an export
 * returns belongs to the caller, who has to hand it back or close it. Settings in the factory and
 * in globals outlast a test, so those that are changed are put back.
 */
#include <gtest/gtest.h>

#include "host/api/Mox.h"
#include "host/pdf/documents/PrintJob.h"
#include "host/view/input/SelectedComments.h"
#include "host/view/menus/Menus.h"
#include "plugin/core/miTime.h"
#include "plugin/model/CPDAllAnnotHandler.h"
#include "plugin/model/CPDAnnotFilter.h"
#include "tests/support/QueuedAnswers.h"
#include "tests/support/ShownComments.h"

namespace {

class CPDAllAnnotHandlerTest : public WithPlugin {};

// Exports all annotations of the first page. The list only points into the vector, so it is good
// for this call alone. The caller closes the returned document, and count may be null.
MoxDoc exportAll(const ShownComments& document, int32_t* count) {
  std::vector<PDAnnot> annots;
  const CSmartPDPage page(document, 0);
  for (int32_t i = 0; i < PDModel::countAnnotations(page); i++) annots.push_back(PDModel::annotationAt(page, i));
  const PDAnnotList list{int32_t(annots.size()), annots.data()};
  return PDModel::exportAnnotations(document, &list, nullptr, nullptr, nullptr, nullptr, count);
}

MoxObj exportedAnnots(MoxDoc fdf) {
  return Mox::entryValue(Mox::entryValue(Mox::documentCatalog(fdf), FDF_K), Annots_K);
}

int32_t importInto(const ShownComments& document, PDDoc source) {
  return PDModel::importAnnotationsFromDocument(document, source, nullptr, nullptr, nullptr, nullptr, nullptr);
}

}  // namespace

TEST_F(CPDAllAnnotHandlerTest, aCommentIsCutPastedAndTakenBackThroughTheMenu) {
  // Declared outside the block so that it outlives the source, which is closed before the first
  // paste.
  const ShownComments document{{}, {}};
  {
    const ShownComments source{
        {"/Subtype /Square /Subj (copied) /Rect [100 100 200 150] /NM (n) /T (Somebody) "
         "/CreationDate (D:20200101)",
         "/Subtype /Highlight /Subj (marked)", "/Subtype /Square /Subj (locked) /F 128"}};
    gCPDAnnotFactory->internPDDoc(source);
    viewer::selectComment(source.shown(), source.annotation(0, 1));
    // A highlight cannot be cut, and a comment with the locked flag, 128, cannot be deleted.
    EXPECT_FALSE(viewer::pressMenuItem("Cut"));
    viewer::selectComment(source.shown(), source.annotation(0, 2));
    EXPECT_FALSE(viewer::pressMenuItem("Delete"));
    viewer::selectComment(source.shown(), source.annotation(0, 0));
    EXPECT_TRUE(viewer::pressMenuItem("Cut"));
    EXPECT_EQ(source.subjects(0), "marked locked ");
    EXPECT_TRUE(viewer::pressMenuItem("Undo"));
    EXPECT_EQ(source.subjects(0), "copied marked locked ");
  }
  // The document that it comes from is closed. Under a filter, what is made now is shown.
  const HSTimeRec now = miTimeGetTime();
  gCPDAnnotFilter->filterAll(document, &now);
  EXPECT_TRUE(viewer::pressMenuItem("Paste"));
  // The original was created in 2020, yet its copy passes a filter that starts now.
  EXPECT_TRUE(gCPDAnnotFilter->should(CPDFilterCategory::kFilterView, document.comment(0, 0)));
  EXPECT_EQ(document.comment(0, 0)->getParam(author_K).toEStr().utf8(), "Somebody");
  gCPDAnnotFilter->clearRules(document);
  EXPECT_TRUE(viewer::pressMenuItem("Paste"));
  EXPECT_EQ(document.subjects(0), "copied copied ");
  // The copy keeps its size: 200 - 100 is 100 wide and 150 - 100 is 50 high.
  const HSFixedRect first = document.comment(0, 0)->getParam(rect_K).toFixedRect();
  EXPECT_EQ(first.right - first.left, 100 * kFixedOne);
  EXPECT_EQ(first.top - first.bottom, 50 * kFixedOne);
  // The second copy is at index 2, since the entry between the two is one that subjects does not
  // list. It gets a place and a name of its own, so it neither covers the first nor is taken for
  // it.
  EXPECT_NE(document.comment(0, 2)->getParam(rect_K).toFixedRect(), first);
  EXPECT_NE(document.comment(0, 2)->getParam(name_K), document.comment(0, 0)->getParam(name_K));
  EXPECT_TRUE(viewer::pressMenuItem("Undo"));
  EXPECT_EQ(document.subjects(0), "copied ");
  EXPECT_EQ(viewer::findMenuItem(viewer::menuBar(), CAgg("Undo").toHSAtom())->title, "&Undo Paste");
  EXPECT_TRUE(viewer::pressMenuItem("Undo"));
  EXPECT_EQ(document.subjects(0), "");
  // Two pastes were two steps. Nothing is left to undo after them, and the cut was undone in the
  // source.
  EXPECT_FALSE(viewer::pressMenuItem("Undo"));
  EXPECT_TRUE(viewer::pressMenuItem("Redo"));
  EXPECT_EQ(document.comment(0, 0)->getParam(rect_K).toFixedRect(), first);
}

TEST_F(CPDAllAnnotHandlerTest, pastingGoesToThePointAndNeedsPermission) {
  const ShownComments document{{"/Subtype /Circle /Rect [0 0 100 50]"}, {}};
  const CSmartPDPage from(document, 0), to(document, 1);
  PDAnnotHandler* const handler = PDModel::annotationHandler(Circle_K);
  void* const copied = handler->copy(handler, from, document.annotation(0, 0));
  const HSFixedPoint point{300 * kFixedOne, 400 * kFixedOne};
  handler->paste(handler, to, &point, copied);
  // The point becomes the centre. The circle is 100 by 50, so around 300, 400 it reaches from 250
  // to 350 across and from 375 to 425 upwards.
  EXPECT_EQ(document.comment(1, 0)->getParam(rect_K),
            CAgg(CFPRect{.bottom = 375, .left = 250, .right = 350, .top = 425}));
  PDModel::setPermissionFilter(document, [](PDDoc, int32_t, int32_t) { return kPermDenied; });
  // The copied data still exists and the point is the same, so only the permission can be the
  // reason for the refusal.
  EXPECT_FALSE(handler->canPaste(handler, to, &point, copied));
  EXPECT_FALSE(handler->canCopy(handler, from, document.annotation(0, 0)));
  // The handler made this data in copy, and only the handler knows how to free it.
  handler->destroyData(handler, copied);
}

TEST_F(CPDAllAnnotHandlerTest, notesPrintWhenWantedAndHiddenCommentsNever) {
  const ShownComments document{
      {"/Subtype /Square /F 4", "/Subtype /Text /F 4", "/Subtype /Square /F 6", "/Subtype /Sound /F 4"}};
  const auto willPrint = [&](int index) {
    // The handler belongs to the subtype, so it is looked up for each annotation anew.
    PDAnnotHandler* const handler =
        PDModel::annotationHandler(PDModel::annotationSubtype(document.annotation(0, index)));
    return handler->willPrint(handler, document.annotation(0, index));
  };
  document.comment(0, 2);
  EXPECT_TRUE(willPrint(0));
  EXPECT_FALSE(willPrint(1));
  EXPECT_FALSE(willPrint(3));
  // The setting works at once on a note that exists already.
  gCPDAnnotFactory->setStickyNotesPrint(true);
  EXPECT_TRUE(willPrint(1));
  gCPDAnnotFactory->setStickyNotesPrint(false);
}

TEST_F(CPDAllAnnotHandlerTest, whatShowsNowhereDoesNotPrintEither) {
  const std::string quads = "/Rect [0 0 99 20] /QuadPoints [0 20 99 20 0 0 99 0]";
  const ShownComments document{{"/Subtype /Highlight /F 4 " + quads, "/Subtype /Highlight /F 4 /C [1 1 0] " + quads,
                                "/Subtype /Square /F 4 /Rect [0 0 90 40]", "/Subtype /Link /F 4 /Rect [0 0 90 40]"}};
  viewer::PrintJob job(viewer::documentOf(document), document.shown(), 0, 0);
  std::vector<PDAnnot> printed;
  for (const viewer::PrintedAnnotation& each : job.annotationsOf(0)) printed.push_back(each.annotation);
  // The first highlight and the square have no colour and are left out. The link has none either,
  // but is printed.
  EXPECT_EQ(printed, (std::vector{document.annotation(0, 1), document.annotation(0, 3)}));
}

// A stamp may be a picture of some megabytes, and stand on every page.
TEST_F(CPDAllAnnotHandlerTest, stampsShareTheirAppearanceOnPaperAndInExports) {
  const ShownComments document{{"/Subtype /Stamp /Rect [0 0 90 40]", "/Subtype /Stamp /Rect [0 0 90 40]"}};
  const MoxObj face = document.comment(0, 0)->getFace(N_K);
  const MoxDoc store = Mox::documentOfObject(face);
  const MoxObj other = PDModel::annotationObject(document.annotation(0, 1));
  // Gives the second stamp the face of the first by way of a state: its N entry is a dictionary
  // whose Accepted entry is that very object, and AS selects it. The dictionaries are made in the
  // document that owns the face, so they can refer to it without a copy.
  const MoxObj states = Mox::newDictionary(store, false, 1), faces = Mox::newDictionary(store, false, 1);
  Mox::putEntry(states, Accepted_K, face);
  Mox::putEntry(faces, N_K, states);
  Mox::putEntry(other, AP_K, faces);
  Mox::putEntry(other, CAgg("AS").toHSAtom(), Mox::newName(store, false, Accepted_K));
  HSFixedRect rect;
  PDAnnotHandler* const handler = PDModel::annotationHandler(Stamp_K);
  // The comparison is by object, so an equal copy of the face would fail.
  for (int i : {0, 1}) EXPECT_EQ(handler->getPrintAppearance(handler, document.annotation(0, i), &rect, false), face);
  EXPECT_EQ(document.comment(0, 1)->getFace(N_K), face) << "as on the screen";

  const MoxDoc fdf = exportAll(document, nullptr);
  const auto exportedFaces = [&](int index) {
    return Mox::entryValue(Mox::entryValue(Mox::elementValue(exportedAnnots(fdf), index), AP_K), N_K);
  };
  // The first stamp's N is the picture itself and the second's is the dictionary of states. In the
  // export, too, its Accepted entry must be the same object as the first picture, so the picture
  // is written once.
  EXPECT_EQ(Mox::objectType(exportedFaces(0)), kMoxStream);
  EXPECT_EQ(Mox::entryValue(exportedFaces(1), Accepted_K), exportedFaces(0));
  Mox::closeObjectDocument(fdf);
}

TEST_F(CPDAllAnnotHandlerTest, exportKeepsNamesUnlessToldOtherwise) {
  const ShownComments document{{"/Subtype /Square /NM (a)", "/Subtype /Text /NM (b) /IRT A1"}};
  gCPDAnnotFactory->internPDDoc(document);
  for (bool preserve : {true, false}) {
    gbPreserveAnnotNames = preserve;
    int32_t count = 0;
    const MoxDoc fdf = exportAll(document, &count);
    // Put back before the assertion, because a failing ASSERT leaves the test at once and later
    // exports would lose their names.
    gbPreserveAnnotNames = true;
    ASSERT_EQ(count, 2);
    const MoxObj second = Mox::elementValue(exportedAnnots(fdf), 1);
    EXPECT_EQ(Mox::hasEntry(second, NM_K), preserve);
    // The reply's link goes together with the names.
    EXPECT_EQ(Mox::hasEntry(second, IRT_K), preserve);
    int32_t length = 0;
    const MoxObj file = Mox::entryValue(Mox::entryValue(Mox::documentCatalog(fdf), FDF_K), F_K);
    EXPECT_EQ(std::string(Mox::stringValue(file, &length)).find('/'), std::string::npos)
        << "the folders of one's disk concern nobody";
    Mox::closeObjectDocument(fdf);
  }
  // Exporting without names and links has changed only the export, not the document.
  EXPECT_EQ(document.comment(0, 1)->getInReplyTo(), document.comment(0, 0));
}

TEST_F(CPDAllAnnotHandlerTest, anOlderStateOfACommentIsNotImported) {
  const struct {
    const char *present, *incoming;
    bool comesIn;
  } cases[] = {{"/M (D:20240102)", "/M (D:20240101)", false},
               {"/M (D:20240102)", "/M (D:20240102)", true},
               {"/M (D:20240102)", "", true},
               {"/M (D:20240102)", "/M (yesterday)", true},
               {"", "/M (D:20240101)", true}};
  for (const auto& one : cases) {
    const ShownComments document{{std::string("/Subtype /Text /NM (a) /Subj (present) ") + one.present}};
    const ShownComments source{{std::string("/Subtype /Text /NM (a) /Subj (incoming) ") + one.incoming}};
    EXPECT_EQ(importInto(document, source), one.comesIn) << one.present << one.incoming;
    gCPDAnnotFactory->internPDDoc(document);
    // Both comments are named a, so the incoming one takes the place of the present one and does
    // not stand beside it.
    EXPECT_EQ(document.subjects(0), one.comesIn ? "incoming " : "present ");
  }
}

TEST_F(CPDAllAnnotHandlerTest, listsSayWhoWroteWhatAndWhen) {
  const ShownComments document{
      {"/Subtype /Text /T (Ann) /Contents (text) /M (D:20240102030405Z)", "/Subtype /Square /F 4"}};
  const auto info = [&](int index) {
    PDAnnotHandler* const handler =
        PDModel::annotationHandler(PDModel::annotationSubtype(document.annotation(0, index)));
    PDAnnotInfo* const info = handler->getInfo(handler, document.annotation(0, index), CSmartPDPage(document, 0));
    // The texts belong to info and are copied before deleteInfo frees it. Sixteen characters are
    // D: and the fourteen digits down to the second, which leaves the time zone out.
    const std::string text = std::string(info->author) + "," + info->contents + "," +
                             (info->date ? std::string(info->date).substr(0, 16) : "no date") + "," +
                             std::to_string(info->layer) + "," + std::to_string(info->flags);
    handler->deleteInfo(handler, info);
    return text;
  };
  EXPECT_EQ(info(0), "Ann,text,D:20240102030405,196608,65519");
  // Without author, contents and date the texts are empty, not null, while the date is null.
  EXPECT_EQ(info(1), ",,no date,32768,65535");
}
