/*
 * Checks how caret annotations choose their sign, keep their box and blend with the page below.
 * The tests put carets on page 0, from a dictionary string or through gCPDAnnotFactory, and change
 * them with setParam. They then compare the parameters, the dictionary entries and the pixels read
 * by colorAt.
 */
#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/model/types/marks/CPDCaret.h"
#include "tests/support/DrawnComments.h"

namespace {

class CPDCaretTest : public WithPlugin {};

std::string symbolOf(CPDAnnot* annot) { return annot->getParam(caretSymbol_K).toEStr().utf8(); }

}  // namespace

TEST_F(CPDCaretTest, theSignFollowsTheContents) {
  const ShownComments document{{"/Subtype /Caret /Rect [100 100 108 112] /C [1 0 0]"}};
  CPDAnnot* const annot = document.comment(0, 0);
  const MoxObj dictionary = PDModel::annotationObject(annot->getAnnot());
  // Only line breaks give P and only spaces give S; a mixture, other text or nothing gives None.
  // The cases share one annotation, so "ab" after three spaces also shows that an old Sy entry is
  // taken out.
  const struct {
    const char *contents, *symbol;
  } cases[] = {{"\r\n", "P"}, {"   ", "S"}, {"ab", "None"}, {"\r", "P"}, {" \n", "None"}, {" ", "S"}, {"", "None"}};
  for (const auto& one : cases) {
    SCOPED_TRACE(one.symbol);
    annot->setParam(contents_K, one.contents, kUserEdit);
    EXPECT_EQ(symbolOf(annot), one.symbol);
    EXPECT_EQ(Mox::hasEntry(dictionary, Sy_K), std::string(one.symbol) != "None");
  }

  CAgg both;
  both[caretSymbol_K] = CAgg("P").toHSAtom();
  both[contents_K] = "ab";
  annot->setParams(both, kUserEdit);
  EXPECT_EQ(symbolOf(annot), "P") << "the sign that is asked for wins";
  // A change that leaves the contents alone must not derive the sign anew, or "ab" would turn it
  // into None.
  annot->setParam(opacity_K, 0.5, kUserEdit);
  EXPECT_EQ(symbolOf(annot), "P");
}

TEST_F(CPDCaretTest, theCaretStaysInItsPlaceAndTheSignStandsBehindIt) {
  const struct {
    const char *entries, *rect;
    CFPPoint inCaret;
  } cases[] = {
      {"", "98.8 98.8 109.2 113.2", {104, 101}},
      {"/Sy /S ", "98.73 98.67 117.3 113.3", {104, 101}},
      {"/Sy /S /Rotate 90", "99.16 99.16 108.9 124.9", {107, 106}},  // it reads upwards
      {"/Sy /S /Rotate 180", "90.67 98.73 109.3 113.3", {104, 111}},
      {"/Sy /S /Rotate 270", "99.11 87.11 108.8 112.8", {101, 106}},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.entries);
    const ShownComments document{{std::string("/Subtype /Caret /Rect [100 100 108 112] /C [1 0 0] ") + one.entries}};
    CPDAnnot* const annot = document.comment(0, 0);
    // Each setParam draws again. Growing Rect from its own last value would show in the second
    // pass, which also restores full opacity for the colour check.
    for (int i = 0; i < 2; ++i) {
      annot->setParam(opacity_K, i ? 1.0 : 0.5, kUserEdit);
      EXPECT_EQ(numbersOf(annot, Rect_K), one.rect);
      EXPECT_EQ(annot->getParam(rect_K).toFixedRect(), box(100, 100, 108, 112));
    }
    EXPECT_EQ(colorAt(document, 0, one.inCaret.h, one.inCaret.v), 0xFF0000u);
  }
}

TEST_F(CPDCaretTest, theCaretStandsOutFromWhatLiesBelow) {
  const ShownComments document{{"/Subtype /Square /Rect [100 100 200 200] /IC [0 0 1]"}};
  document.comment(0, 0)->generateAppearance(true);
  for (double left : {150, 250})
    gCPDAnnotFactory->newAnnot(document,
                               CAgg::HSAtomMap{{type_K, Caret_K},
                                               {page_K, 0},
                                               {strokeColor_K, HFPDColorValueFromRGB(255, 0, 0)},
                                               {rect_K, CFPRect{100, left, left + 20, 130}}},
                               kUserEdit);
  // The numbers fit a difference with the complement of red, 00FFFF: blue 0000FF gives 00FF00,
  // white gives FF0000.
  EXPECT_EQ(colorAt(document, 0, 160, 105), 0x00FF00u);
  EXPECT_EQ(colorAt(document, 0, 260, 105), 0xFF0000u) << "on bare paper it has its own colour";

  document.comment(0, 1)->setParam(opacity_K, 0.5, kUserEdit);
  // Half of the blue 0000FF and half of the green 00FF00.
  EXPECT_EQ(colorAt(document, 0, 160, 105), 0x00807Fu);
  EXPECT_EQ(colorAt(document, 0, 152, 128), 0x0000FFu) << "beside the ink nothing pales";
}
