/*
 * Follows the properties of a CPDAnnot to the entries of its annotation dictionary and back, and
 * then its pop-up and its geometry. Writing goes through setParam(), reading through getParam(),
 * and the dictionary, the count of annotations and the document's modified state show what really
 * happened. Rectangles are in fixed-point page units, in the order left, top, right, bottom. Where
 * a test switches side notes, it puts back the state that it found.
 */
#include <gtest/gtest.h>

#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "plugin/model/CPDAnnotImpl.h"
#include "tests/support/ShownComments.h"

namespace {

class CPDAnnotImplTest : public WithPlugin {};

HSFixed fixed(double value) { return HavrSupport::doubleToFixed(value); }

}  // namespace

TEST_F(CPDAnnotImplTest, propertiesAreWrittenAsEntriesAndUsualOnesLeaveNone) {
  const ShownComments document{{"/Subtype /Square /NM (a) /Rect [0 0 50 50]", "/Subtype /Square /NM (b)"}};
  CPDAnnot* const annot = document.comment(0, 0);
  const MoxObj dictionary = PDModel::annotationObject(annot->getAnnot());
  // Each row names a property, a value for it, the dictionary entry that must then exist, and the
  // usual value at which the entry must vanish. A reply is set by name: "b" is the /NM of the
  // second square.
  const struct {
    HSAtom property;
    CAgg value;
    HSAtom entry;
    CAgg usual;
  } cases[] = {
      {opacity_K, 0.5, CA_K, 1.0},
      {rotate_K, 90 + 0x10000, Rotate_K, 0},
      {intent_K, HSAtom(Draw_K), IT_K, HSAtom(Square_K)},
      {refType_K, HSAtom(Group_K), RT_K, HSAtom(R_K)},
      {width_K, 2.0, BS_K, 1.0},
      {borderEffectStyle_K, HSAtom(C_K), BE_K, HSAtom(S_K)},
      {subject_K, "Ж", Subj_K, ""},
      {author_K, "Ann", T_K, ""},
      {strokeColor_K, PDColorValue{kColorRGB, {0, 0x5555, kFixedOne}}, C_K, PDColorValue{}},
      {modDate_K, HSTimeRec{2026, 3, 14, 15, 9, 26, 0, 6, 2}, M_K, HSTimeRec{-1, -1, -1, -1, -1, -1, -1, -1, -1}},
      {inReplyTo_K, "b", IRT_K, ""},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(CAgg(one.property).toEStr().utf8());
    annot->setParam(one.property, one.value, kNoTrace);
    EXPECT_TRUE(Mox::hasEntry(dictionary, one.entry));
    const CAgg read = annot->getParam(one.property);
    // The first write has marked the document as changed, so the mark is cleared before the
    // second. What is written then is the value as it was read, which must come out equal to the
    // entry; otherwise merely applying a dialog would modify the document.
    PDModel::clearDocumentFlags(document, kDocNeedsSave);
    annot->setParam(one.property, read, kNoTrace);
    EXPECT_FALSE(document.isModified()) << "the same value was written again";
    annot->setParam(one.property, one.usual, kNoTrace);
    EXPECT_FALSE(Mox::hasEntry(dictionary, one.entry));
  }
}

TEST_F(CPDAnnotImplTest, bordersOfAllKindsAreRead) {
  const ShownComments document{{"/Subtype /Square /Border [0 0 3 [1 2]]", "/Subtype /Square /BS << /S /D >>",
                                "/Subtype /Square /BS << /S /D /D [] /W 4 >>", "/Subtype /Square /BS /None /Border 7",
                                "/Subtype /Square /BS << /S /D /D [1 2 3 4 5 6 7 8 9 10 11 12] >>",
                                "/Subtype /Square /BS << /S /D /D [0 0] /W -2 >>"}};
  // A dashed style without an array gets one dash, whereas an empty or all-zero array makes the
  // border solid. Of twelve dashes ten are kept, a negative width becomes 0, and entries of the
  // wrong type fall back to a solid line of width 1.
  const struct {
    HSAtom style;
    double width;
    size_t dashes;
  } cases[] = {{Dashed_K, 3, 1}, {Dashed_K, 1, 1},  {Solid_K, 4, 0},
               {Solid_K, 1, 0},  {Dashed_K, 1, 10}, {Solid_K, 0, 0}};
  for (int i = 0; i < 6; i++) {
    SCOPED_TRACE(i);
    CAgg params = document.comment(0, i)->getParams({style_K, width_K, dash_K});
    EXPECT_EQ(params[style_K], CAgg(cases[i].style));
    EXPECT_EQ(params[width_K], CAgg(cases[i].width));
    EXPECT_EQ(params[dash_K].toVector().size(), cases[i].dashes);
  }
}

TEST_F(CPDAnnotImplTest, aBorderThatBecomesDashedHasDashes) {
  const ShownComments document{{"/Subtype /Square /BS << /W 4 >>"}};
  CPDAnnot* const annot = document.comment(0, 0);
  annot->setParam(style_K, Dashed_K, kNoTrace);
  EXPECT_EQ(annot->getParam(style_K), CAgg(Dashed_K));
  // The border had no dashes, so a default of 3 is supplied. Dashes that were chosen stay when the
  // width is changed afterwards, although both live in the same /BS entry.
  EXPECT_EQ(annot->getParam(dash_K), CAgg(CAgg::Vector{3.0}));
  annot->setParam(dash_K, CAgg::Vector{6.0, 2.0}, kNoTrace);
  annot->setParam(width_K, 1.0, kNoTrace);
  EXPECT_EQ(annot->getParam(dash_K), CAgg(CAgg::Vector{6.0, 2.0}));
}

TEST_F(CPDAnnotImplTest, aPopupIsMadeByWritingAndNotByReading) {
  const ShownComments document{{"/Subtype /Square /Rect [100 500 300 600]"}};
  CPDAnnot* const annot = document.comment(0, 0);
  const bool sideNotes = gCPDAnnotFactory->getSideNotesOn();
  gCPDAnnotFactory->setSideNotesOn(false);
  // Hung on the upper right corner of the comment, at 300 and 600: 180 wide makes the right edge
  // 480, and 120 high makes the bottom 480.
  constexpr HSFixedRect kHung{300 * kFixedOne, 600 * kFixedOne, 480 * kFixedOne, 480 * kFixedOne};
  EXPECT_EQ(annot->getParams()[popupRect_K], CAgg(kHung));
  // The rectangle above was only worked out. Reading must not add a pop-up to the page, or just
  // looking at a document would change it.
  EXPECT_EQ(PDModel::countAnnotations(CSmartPDPage(document, 0)), 1);

  annot->setParam(popupOpen_K, true, kNoTrace);
  EXPECT_EQ(PDModel::countAnnotations(CSmartPDPage(document, 0)), 2);
  EXPECT_FALSE(document.isModified());
  const PDAnnot popup = annot->getPopup();
  EXPECT_TRUE(PDModel::isPopupOpen(popup));
  EXPECT_EQ(PDModel::annotationFlags(popup), uint32_t(kAnnotNoZoom | kAnnotNoRotate));

  annot->setParam(rect_K, CFPRect{.bottom = 0, .left = 0, .right = 10, .top = 20}, kNoTrace);
  gCPDAnnotFactory->setSideNotesOn(true);
  // With side notes on, the pop-up moves to the margin at 612 and takes its top from the comment's
  // new rectangle. Its height of 120 stays.
  annot->heelPopup();
  gCPDAnnotFactory->setSideNotesOn(sideNotes);
  HSFixedRect rect;
  PDModel::annotationRect(popup, &rect);
  EXPECT_EQ(rect.left, 612 * kFixedOne);
  EXPECT_EQ(rect.top, 20 * kFixedOne);
  EXPECT_EQ(rect.top - rect.bottom, 120 * kFixedOne);

  annot->destroy(false);
  // The pop-up goes together with its comment.
  EXPECT_EQ(PDModel::countAnnotations(CSmartPDPage(document, 0)), 0);
}

TEST_F(CPDAnnotImplTest, aSideNoteHangsInTheMarginThatIsShown) {
  const std::string square = "/Subtype /Square /Rect [100 500 300 600]", box = "/CropBox [50 60 500 700]";
  const ShownComments document{{square, "page " + box},
                               {square, "page /Rotate 90 " + box},
                               {square, "page /Rotate 180 " + box},
                               {square, "page /Rotate 270 " + box}};
  // In whole units, unlike the heel that is tested. Starting from the corner 300, 600 only one
  // coordinate moves, to the side of the crop box that is on the right as the page is shown: 500
  // when upright, 700 when turned by 90, 50 by 180 and 60 by 270.
  constexpr HSFixedPoint kHeels[] = {{500, 600}, {300, 700}, {50, 600}, {300, 60}};
  const bool sideNotes = gCPDAnnotFactory->getSideNotesOn();
  gCPDAnnotFactory->setSideNotesOn(true);
  for (int page = 0; page < 4; page++) {
    const HSFixedPoint heel = document.comment(page, 0)->getPopupHeelPoint(false);
    EXPECT_EQ(heel.h / kFixedOne, kHeels[page].h) << page;
    EXPECT_EQ(heel.v / kFixedOne, kHeels[page].v) << page;
  }
  gCPDAnnotFactory->setSideNotesOn(sideNotes);
}

TEST_F(CPDAnnotImplTest, aCommentTakesOnlyItsOwnPopupAlong) {
  // The first comment names another comment as its pop-up, and the last one names a pop-up whose
  // /Parent is b. Neither owns what it points to, so deleting them must leave both alone.
  const ShownComments document{{"/Subtype /Square /Subj (a) /Popup A2", "/Subtype /Square /Subj (b) /Popup A3",
                                "/Subtype /Popup /Parent A2", "/Subtype /Square /Subj (c) /Popup A3"}};
  gCPDAnnotFactory->internPDDoc(document);
  const PDAnnot popup = document.annotation(0, 2);
  // The higher index goes first, as removing the first annotation would shift the others.
  for (int i : {3, 0}) document.comment(0, i)->destroy(true);
  EXPECT_EQ(document.subjects(0), "b ");
  EXPECT_EQ(PDModel::annotationPageNumber(popup), 0);
}

TEST_F(CPDAnnotImplTest, aTurnedCommentHasTheRectangleThatItWasTurnedFrom) {
  const ShownComments document{{"/Subtype /Square /Rotate 90 /Rect [98 98 302 202] /RD [2 2 2 2]"}};
  CPDAnnot* const annot = document.comment(0, 0);
  // Without the 2 units of /RD on each side the box runs from 100 to 300 and from 100 to 200, with
  // its centre at 200, 150. Turned back by 90 degrees about that centre it is 100 wide and 200
  // high: 150 to 250 across and 50 to 250 up.
  const CPDRectRotatePair pair = annot->getRectRotatePair();
  EXPECT_EQ(pair.rotation, 90);
  EXPECT_EQ(pair.rect, (HSFixedRect{fixed(150), fixed(250), fixed(250), fixed(50)}));
  annot->setRectRotatePair(pair);
  // Writing the pair turns the rectangle again and gives the box without the margin of /RD.
  EXPECT_EQ(annot->getParam(rect_K).toFixedRect(), (HSFixedRect{fixed(100), fixed(200), fixed(300), fixed(100)}));

  EXPECT_EQ(annot->hitTest({fixed(100), fixed(200)}), 0);
  // The given rectangle begins at 98, and 98 - 90 is 8.
  EXPECT_EQ(annot->hitTest({fixed(90), fixed(150)}), fixed(8));  // from the border

  CLayout ghost;
  annot->doInRotateLayout(ghost, 90, nullptr);
  // The path starts at a corner of the rectangle before turning, 250 and 50, so the turning is
  // left to the layout and isn't worked into the points.
  EXPECT_NE(ghost.getDesc().find("250 50 m"), std::string::npos) << ghost.getDesc();
}
