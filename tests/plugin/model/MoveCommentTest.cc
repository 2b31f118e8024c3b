// Comments of other programs, whose look nobody here could draw again, and comments on turned pages.
#include "plugin/model/CopiedComment.h"
#include "plugin/model/MoveComment.h"
#include "tests/support/DrawnComments.h"
#include "tests/support/QueuedAnswers.h"

namespace {

class MoveCommentTest : public WithPlugin {};

// The first page has a black bar and then the comment; the second is empty.
struct ForeignComment : ShownComments {
  // The default look is a yellow field of 100 by 50, the size of most of the rectangles used
  // below. In a rectangle of another shape it is stretched.
  struct Form {
    const char* entries = "/BBox [0 0 100 50]";
    const char* contents = "1 1 0 rg 0 0 100 50 re f";
  };

  ForeignComment(const std::string& entries, Form form, const char* firstPage = "page", const char* second = "page")
      : ShownComments(fileWith(entries, form, firstPage, second)) {}

  // Index 1, because the black bar comes first in the page's list and therefore lies under the
  // comment.
  CPDAnnot* get() const { return comment(0, 1); }

 private:
  static std::string fileWith(const std::string& entries, Form form, const char* firstPage, const char* second) {
    // The appearance is named by its object number, 7, which has to be that of the stream added
    // next. Another page or annotation in this list would shift the numbers and leave the comment
    // with the wrong look.
    PdfText text =
        textOf({{firstPage, "/Subtype /Square /F 4 /Rect [0 0 1 1]", "/F 4 /AP << /N 7 0 R >> " + entries}, {second}});
    text.addStream("/Subtype /Form " + std::string(form.entries), form.contents);
    const std::string path = viewer::temporaryPlatformPath("pdf");
    viewer::writeWholeFile(path, text.file(1));
    return path;
  }
};

// All that says where a comment lies.
std::string placeOf(CPDAnnot* annot) {
  // The six keys give their numbers with a bar after each, so a missing key still leaves its bar:
  // "130 80 230 130||||||" is a comment with nothing but a rectangle. Ink adds the horizontal
  // position of the first point of each stroke, in whole units.
  std::string all;
  for (HSAtom key : {HSAtom(Rect_K), HSAtom(RD_K), HSAtom(L_K), HSAtom(Vertices_K), HSAtom(QuadPoints_K), HSAtom(CL_K)})
    all += numbersOf(annot, key) + "|";
  CAgg strokes = annot->getParam(gestures_K);
  if (strokes.getType() == CAgg::kVoid) return all;
  for (CAgg& stroke : strokes.toVector()) all += std::to_string(stroke[0].toFixedPoint().h / kFixedOne) + " ";
  return all;
}

}  // namespace

TEST_F(MoveCommentTest, theLookGoesWhereTheCommentGoes) {
  // The move from (10, 20) to (40, 0) adds 30 across and takes 20 off upwards, so the corner (100,
  // 100) comes to (130, 80). Points in L, Vertices, CL and the ink list shift by the same amount.
  // RD stays, as it holds distances from the rectangle's sides and no places.
  const struct {
    const char *entries, *moved;
  } cases[] = {
      {"/Subtype /Ink /IT /InkHighlight /InkList [[110 110 190 140]] /Rect [100 100 200 150]",
       "130 80 230 130||||||140 "},
      {"/Subtype /FreeText /RD [5 5 5 5] /Contents (a) /DA (/Helv 9 Tf) /Rect [100 100 200 150]",
       "130 80 230 130|5 5 5 5|||||"},
      {"/Subtype /FreeText /IT /FreeTextCallout /RD [40 0 0 0] /CL [101 101 120 130 140 130] /Contents (a) /DA (/Helv "
       "9 Tf) /Rect [100 100 200 150]",
       "130 80 230 130|40 0 0 0||||131 81 150 110 170 110|"},
      {"/Subtype /Stamp /Name /Own /Rect [100 100 200 300]", "130 80 230 280||||||"},
      {"/Subtype /Text /Rect [100 100 118 118]", "130 80 148 98||||||"},
      {"/Subtype /Square /RD [3 3 3 3] /Rect [100 100 200 150]", "130 80 230 130|3 3 3 3|||||"},
      {"/Subtype /Line /L [110 110 190 140] /Rect [100 100 200 150]", "130 80 230 130||140 90 220 120||||"},
      {"/Subtype /Polygon /Vertices [110 110 190 110 150 140] /Rect [100 100 200 150]",
       "130 80 230 130|||140 90 220 90 180 120|||"},
  };
  for (const auto& [entries, moved] : cases) {
    SCOPED_TRACE(entries);
    const ForeignComment document(entries, {});
    CPDAnnot* const annot = document.get();
    // Kept to show at the end that the very same appearance object is still in use after move,
    // undo, redo and an edit without effect. A look drawn anew would be another object, and the
    // foreign drawing would be lost.
    const MoxObj look = annot->getFace(N_K);
    const std::string before = placeOf(annot);
    MoveComment(*annot, 0, {10, 20}, {40, 0});
    EXPECT_EQ(placeOf(annot), moved);
    document.history().undo();
    EXPECT_EQ(placeOf(annot), before);
    document.history().redo();
    EXPECT_EQ(placeOf(annot), moved);
    annot->setParam(rect_K, annot->getParam(rect_K), kUserEdit);  // as from a script that changes nothing
    EXPECT_EQ(placeOf(annot), moved);
    EXPECT_EQ(annot->getFace(N_K), look);
  }
}

TEST_F(MoveCommentTest, whatIsDrawnAnewKeepsWhatItsLookTells) {
  // The blend mode is found nowhere but in the form's resources, so a redrawn comment can keep it
  // only if it is read from there before the old form is replaced.
  const ForeignComment::Form multiplied{"/BBox [0 0 100 50] /Resources << /ExtGState << /G << /BM /Multiply >> >> >>",
                                        "/G gs 1 1 0 rg 0 0 100 50 re f"};
  for (const char* entries :
       {"/Subtype /Ink /BS << /W 40 >> /InkList [[120 120 180 120]]", "/Subtype /Square /IC [1 1 0]"}) {
    const ForeignComment document(std::string(entries) + " /C [1 1 0] /Rect [100 100 200 150]", multiplied);
    CPDAnnot* const bar = document.comment(0, 0);
    const PDColorValue black = HFPDColorValueSet(kColorRGB), red = HFPDColorValueSet(kColorRGB, kFixedOne);
    // Puts the black bar under the middle of the comment, around x = 150, and leaves x = 130 on
    // white paper.
    bar->setParams(CAgg::HSAtomMap{{rect_K, box(140, 90, 160, 160)}, {fillColor_K, black}}, kUserEdit);
    // The new colours force a new drawing. Red multiplied with white gives red at x = 130, and red
    // multiplied with black stays black at x = 150. Had the blend mode been lost, the comment
    // would cover the bar and both places would be red.
    document.get()->setParams(CAgg::HSAtomMap{{strokeColor_K, red}, {fillColor_K, red}}, kUserEdit);
    EXPECT_EQ(colorAt(document, 0, 130, 120), 0xFF0000u) << entries;
    EXPECT_EQ(colorAt(document, 0, 150, 120), 0x000000u) << entries;
  }

  // Upright on a page that lies on its side, and nothing but the form says so.
  const std::string text = "/Subtype /FreeText /Contents (a) /DA (/Helv 9 Tf) /Rect [100 100 150 200]";
  // The same quarter turn told in two ways: by the form's Matrix, and by a cm operator within its
  // contents. Either must be read as a rotation of 90, since the annotation has no entry for it.
  for (const ForeignComment::Form& form :
       {ForeignComment::Form{"/BBox [0 0 100 50] /Matrix [0 1 -1 0 50 0]", "BT /F 9 Tf 2 2 Td (a) Tj ET"},
        ForeignComment::Form{"/BBox [0 0 50 100]", "q 0 1 -1 0 50 0 cm BT /F 9 Tf (a) Tj ET Q"}}) {
    const ForeignComment document(text, form, "page /Rotate 90");
    EXPECT_EQ(document.get()->getParam(rotate_K), CAgg(90));
    // A new line width has the text drawn anew, which must not make it forget the angle that came
    // from the old form.
    document.get()->setParam(width_K, 3.0, kUserEdit);
    EXPECT_EQ(document.get()->getParam(rotate_K), CAgg(90));
    // An angle set by the user wins over the one found in the form, also when it is 0.
    document.get()->setParam(rotate_K, 0, kUserEdit);
    EXPECT_EQ(document.get()->getParam(rotate_K), CAgg(0));
  }

  // The form is 100 by 50 and the rectangle 100 by 200, so the look is stretched to four times its
  // height. A redraw for the opacity must keep that rectangle and not fall back to the form's
  // proportions.
  const ForeignComment stretched("/Subtype /Stamp /Name /Own /Rect [100 100 200 300]", {});
  stretched.get()->setParam(opacity_K, 0.5, kUserEdit);
  EXPECT_EQ(numbersOf(stretched.get(), Rect_K), "100 100 200 300");
  stretched.get()->setParam(rect_K, CFPRect{100, 100, 300, 500}, kUserEdit);
  EXPECT_EQ(numbersOf(stretched.get(), Rect_K), "100 100 300 500");
  stretched.history().undo();
  EXPECT_EQ(numbersOf(stretched.get(), Rect_K), "100 100 200 300");
}

TEST_F(MoveCommentTest, aTextWithoutAFontHereKeepsItsLookUntilSomebodyWritesAnother) {
  // No font has a letter of that number.
  const ForeignComment document("/Subtype /FreeText /Contents <FEFFDBFCDD23> /Rect [100 100 200 150]", {});
  CPDAnnot* const annot = document.get();
  const MoxObj look = annot->getFace(N_K);
  // Empties the log, so that what is read later comes from the edits below.
  viewer::takeAlertLog();
  // Width and rectangle would usually call for a new drawing. Here the letter could not be drawn
  // again, so the old look stays and nobody is told.
  annot->setParams(CAgg::HSAtomMap{{width_K, 3.0}, {rect_K, CFPRect{100, 100, 300, 250}}}, kUserEdit);
  EXPECT_EQ(annot->getFace(N_K), look);
  EXPECT_TRUE(viewer::takeAlertLog().empty());

  // Now the text itself differs and the old look would show the wrong words, so it is replaced and
  // one alert names the letter that has no font.
  annot->setParam(contents_K, "new \U0010F123", kUserEdit);
  EXPECT_NE(annot->getFace(N_K), look);
  const std::vector<std::string> told = viewer::takeAlertLog();
  ASSERT_EQ(told.size(), 1u);
  EXPECT_TRUE(told[0].ends_with(": \U0010F123")) << told[0];
  annot->setParam(contents_K, "newer \U0010F123", kUserEdit);
  EXPECT_TRUE(viewer::takeAlertLog().empty()) << "once is enough";
}

TEST_F(MoveCommentTest, onAPageThatIsTurnedOtherwiseItLooksAsBefore) {
  // The turn takes a point (100 + x, 100 + y) to (300 - y, 400 + x), so the vertex (190, 110)
  // comes to (290, 490). The RD distances change sides with it: what was at the top is now at the
  // left, and 1 2 3 4 becomes 2 3 4 1.
  const struct {
    const char* entries;
    int angle;
    const char* moved;
  } cases[] = {
      // A quarter turn about (100, 100), which comes to lie at (300, 400).
      {"/Subtype /Stamp /Name /Own /Rect [100 100 200 150]", 0, "250 400 300 500||||||"},
      {"/Subtype /Stamp /Name /Own /Rotate 30 /Rect [100 100 200 150]", 30, "250 400 300 500||||||"},
      {"/Subtype /FreeText /RD [1 2 3 4] /Contents (a) /DA (/Helv 9 Tf) /Rect [100 100 200 150]", 0,
       "250 400 300 500|2 3 4 1|||||"},
      {"/Subtype /PolyLine /Vertices [110 110 190 110] /Rect [100 100 200 150]", 0,
       "250 400 300 500|||290 410 290 490|||"},
      {"/Subtype /Text /F 28 /Rect [100 80 120 100]", 0, "300 380 320 400||||||"},  // hangs from its corner
  };
  for (const auto& [entries, angle, moved] : cases) {
    SCOPED_TRACE(entries);
    const ForeignComment document(entries, {}, "page /Rotate 270", "page");
    CPDAnnot* const annot = document.get();
    const std::string before = placeOf(annot);
    // The first page is turned by 270 and the second is not. The comment has to make up for the
    // difference, which adds 90 to its angle.
    MoveComment(*annot, 1, {100, 100}, {300, 400});
    EXPECT_EQ(annot->getPage(), 1);
    EXPECT_EQ(placeOf(annot), moved);
    EXPECT_EQ(annot->getParam(rotate_K), CAgg(angle + 90));
    // Page, place and angle must come back in one step.
    document.history().undo();
    EXPECT_EQ(annot->getPage(), 0);
    EXPECT_EQ(placeOf(annot), before);
    EXPECT_EQ(annot->getParam(rotate_K), CAgg(angle));

    // No target point is given here, so beside the angle it matters that the rectangle ends up
    // within the page.
    annot->setParam(page_K, 1, kNoTrace);  // as scripts do
    EXPECT_EQ(annot->getParam(rotate_K), CAgg(angle + 90));
    EXPECT_TRUE((CFPRect{0, 0, 612, 792}.contains(annot->getParam(rect_K).toCFPRect())));
    annot->setParam(page_K, 0, kNoTrace);

    const PDDoc model = document;
    // Pasting has to turn the copy as moving does, which makes the old height the new width. The
    // note icon is left out of that check because its rectangle is not turned, though its angle
    // still changes.
    const CPDAnnot* const copy = CopiedComment(*annot).pasteOnto(CSmartPDPage(model, 1), {300, 400});
    const CFPRect original = annot->getParam(rect_K).toCFPRect(), pasted = copy->getParam(rect_K).toCFPRect();
    const bool hasOurIcon = annot->getSubtype() == Text_K;
    EXPECT_TRUE(hasOurIcon || std::abs(pasted.width() - original.height()) < 0.01);
    EXPECT_EQ(copy->getParam(rotate_K), CAgg(angle + 90));
    document.history().undo();
    EXPECT_EQ(PDModel::countAnnotations(CSmartPDPage(model, 1)), 0);
  }
}
