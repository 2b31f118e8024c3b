/*
 * Checks how the properties of one or several comments are read, judged and written: the mode and
 * tabs for a selection, the values that comments share, the undo steps that changes make, the
 * rights to edit, and the line styles. All tests but the last lay out a page from dictionary
 * entries in a ShownComments and fetch its comments by page and index. Results are then read from
 * the comments themselves, from the subject that wraps them, or from the undo history.
 */
#include <cmath>

#include "plugin/ui/properties/values/CPropsSubject.h"
#include "plugin/ui/properties/values/MarqelPropsUIUtil.h"
#include "tests/support/ShownComments.h"

namespace {

using namespace MarqelPropsUIUtil;
using MarqelPropsUIUtilTest = WithPlugin;

std::vector<CPDAnnot*> allOf(const ShownComments& document) {
  return gCPDAnnotFactory->getAnnotVectorForPage(document, 0);
}

// Cuts the six letters of "PPanel" off each name and puts a space after it, so PPanelGeneral
// becomes "General ". The expected strings therefore end in a space, and no panels give an empty
// string.
std::string namesOf(const std::vector<HSAtom>& panels) {
  std::string names;
  for (const HSAtom panel : panels) names += CAgg(panel).toEStr().utf8().substr(std::size("PPanel") - 1) + " ";
  return names;
}

// Throws on an unknown label, so a mistyped name in a test fails by itself instead of testing some
// other style.
const CLineStyle& styleNamed(const char* label) {
  for (const CLineStyle* style : getStrokeStyles(kNoBorderStyle | kPlainStyles | kCloudyStyles))
    if (style->getLabel() == label) return *style;
  throw std::invalid_argument(label);
}

}  // namespace

// Audit is there for one comment alone. Comments of different kinds fall back to what they have in
// common: two markups share AppearMarkup, while a typewriter text has no appearance tab and so
// leaves a square beside it only General.
TEST_F(MarqelPropsUIUtilTest, aSelectionHasItsRowAndItsTabs) {
  const std::string typed = "/FreeText /IT /FreeTextTypewriter";
  const struct {
    std::vector<std::string> subtypes;
    PropbarMode mode;
    const char* panels;
  } cases[] = {
      {{}, kPropbarGeneric, ""},
      {{"/Text"}, kPropbarNote, "AppearText General Audit "},
      {{"/Text", "/Text"}, kPropbarNote, "AppearText General "},
      {{"/Text", "/Square"}, kPropbarGenericOpacity, "AppearGeneric General "},
      {{"/Underline", "/Squiggly"}, kPropbarGenericOpacity, "AppearMarkup General "},
      {{"/Line /IT /LineDimension"}, kPropbarLineDimension, "AppearLineDimension General Audit "},
      {{"/FreeText /IT /FreeTextCallout"}, kPropbarFreeTextCallout, "AppearFreeTextCallout General Audit "},
      {{typed}, kPropbarGeneric, "General Audit "},
      {{"/Square", typed}, kPropbarGeneric, "General "},
  };
  // Taken by copy, because the cases are const and the loop puts the rectangle before each
  // subtype. Further keys such as /IT simply follow the subtype in the string.
  for (auto [page, mode, panels] : cases) {
    for (std::string& subtype : page) subtype = "/Rect [0 0 20 20] /Subtype " + subtype;
    const ShownComments document{page};
    gCPDAnnotFactory->internPDDoc(document);
    const PropsUIConfig config = propsUIConfigFromCPDAnnotVector(allOf(document));
    EXPECT_EQ(config.mode, mode) << panels;
    EXPECT_EQ(namesOf(config.panels), panels);
  }
}

// The authors agree although one is a plain string and the other the UTF-16 form of "Ann". The
// colours differ, a square has no note icon, and the opacity is equal but was not asked for, so
// the author alone comes back.
TEST_F(MarqelPropsUIUtilTest, onlyWhatIsNamedAndAgreedOnIsRead) {
  const ShownComments document{{"/Subtype /Square /Rect [0 0 20 20] /C [1 0 0] /T (Ann) /CA 0.5",
                                "/Subtype /Square /Rect [0 0 20 20] /C [0 0 1] /T <FEFF0041006E006E> /CA 0.5"}};
  const CAgg common =
      getParams({document.comment(0, 0), document.comment(0, 1)}, {strokeColor_K, author_K, noteIcon_K});
  EXPECT_EQ(common, CAgg(CAgg::HSAtomMap{{author_K, "Ann"}}));
}

// An arrow key that is held on the slider makes such changes.
TEST_F(MarqelPropsUIUtilTest, manyChangesOfOnePropertyInARowAreOneStepBack) {
  const std::string square = "/Subtype /Square /Rect [0 0 20 20] /CA 0.9 /C [1 0 0]";
  const ShownComments document{{square, square, square}};
  const std::vector both{document.comment(0, 0), document.comment(0, 1)};
  // Opacities in whole tenths, so that 0.6 reads as 6 and small errors of the stored number do not
  // matter.
  const auto opacities = [&] {
    std::vector<double> all;
    for (int i = 0; i < 3; ++i) all.push_back(std::round(document.comment(0, i)->getParam(opacity_K).todouble() * 10));
    return all;
  };
  using Tenths = std::vector<double>;
  // The third value is the one that the comments began with. Passing through it must not end the
  // step.
  for (const double opacity : {0.8, 0.7, 0.9, 0.6})
    setParams(document.shown(), both, CAgg::HSAtomMap{{opacity_K, opacity}});
  for (const double width : {2, 3}) setParams(document.shown(), both, CAgg::HSAtomMap{{width_K, width}});
  // The same property as in the first row of changes, but for another comment, hence a third step.
  for (const double opacity : {0.5, 0.4})
    setParams(document.shown(), {document.comment(0, 2)}, CAgg::HSAtomMap{{opacity_K, opacity}});
  EXPECT_EQ(opacities(), (Tenths{6, 6, 4}));

  document.history().undo();
  EXPECT_EQ(opacities(), (Tenths{6, 6, 9}));
  // Takes back both widths at once, 3 and 2, down to the 1 that a square without an entry has.
  document.history().undo();
  EXPECT_EQ(both[1]->getParam(width_K).todouble(), 1);
  EXPECT_EQ(opacities(), (Tenths{6, 6, 9}));
  document.history().undo();
  EXPECT_EQ(opacities(), (Tenths{9, 9, 9}));
  EXPECT_FALSE(document.history().canUndo());
  document.history().redo();
  EXPECT_EQ(opacities(), (Tenths{6, 6, 9}));

  // Same property and same comments as the step just redone. Were it joined to that step, the undo
  // would lead to 9, 9, 9.
  setParams(document.shown(), both, CAgg::HSAtomMap{{opacity_K, 0.3}});
  document.history().undo();
  EXPECT_EQ(opacities(), (Tenths{6, 6, 9})) << "what comes after a step back is a step of its own";
}

TEST_F(MarqelPropsUIUtilTest, aCommentThatAnObserverDeletesMeanwhileIsLeftOut) {
  const ShownComments document{{"/Subtype /Square /Rect [0 0 20 20]", "/Subtype /Square /Rect [0 0 20 20]",
                                "/Subtype /Square /Rect [0 0 20 20]"}};
  const std::vector annots{document.comment(0, 0), document.comment(0, 1), document.comment(0, 2)};
  // Deletes another comment while a change is being announced. The pointer is cleared before the
  // deletion, so a later notice cannot destroy the same comment twice.
  struct Deleter : CPDAnnotObserver {
    CPDAnnot* victim = nullptr;
    void paramsDidChange(CPDAnnot*, const CAgg&) override {
      if (victim) std::exchange(victim, nullptr)->destroy(true);
    }
  } deleter;
  deleter.victim = annots[1];
  annots[0]->addObserver(&deleter);
  const CPropsSubject subject(document.shown(), annots);
  subject.setParams(CAgg::HSAtomMap{{subject_K, "New"}}, kNoAtom, kNoAtom);
  // The observer lives on this function's stack and must be gone from the comment before it ends.
  annots[0]->removeObserver(&deleter);
  EXPECT_EQ(document.subjects(0), "New New ");
  // The subject has dropped the deleted comment from its own list. From here on annots[1] points
  // at nothing and may not be used.
  EXPECT_EQ(subject.getAnnots(), (std::vector{annots[0], annots[2]}));
  EXPECT_EQ(document.history().undoTitle(), "&Undo Multiple Changes");
}

// Flag 128 is Locked and 64 is ReadOnly. A locked comment can still be unlocked but not edited, a
// read-only one allows neither, and without the document's permission for annotations even a plain
// comment allows nothing.
TEST_F(MarqelPropsUIUtilTest, theLockNeedsThePermissionButNoUnlockedComment) {
  const ShownComments document{{"/Subtype /Square /Rect [0 0 20 20]", "/Subtype /Square /Rect [0 0 20 20] /F 128",
                                "/Subtype /Square /Rect [0 0 20 20] /F 64"}};
  const auto rightsOf = [&](int index) {
    const auto [edit, author, lock] =
        getPropEditPrivileges(kPropbarSquare, document.shown(), {document.comment(0, index)});
    return std::string(edit ? "edit " : "") + (author ? "author " : "") + (lock ? "lock" : "");
  };
  EXPECT_EQ(rightsOf(0), "edit author lock");
  EXPECT_EQ(rightsOf(1), "lock");
  EXPECT_EQ(rightsOf(2), "");
  PDModel::setPermissionFilter(
      document, [](PDDoc, int32_t object, int32_t) { return object == kPermAnnotations ? kPermDenied : kPermGranted; });
  EXPECT_EQ(rightsOf(0), "");
  PDModel::setPermissionFilter(document, nullptr);
}

// The same box goes through all styles, so each one must also overwrite what the style before it
// left behind. The width is handed to store() along with the rest, since a style may depend on it.
TEST_F(MarqelPropsUIUtilTest, eachStrokeStyleIsRecognisedInTheCommentThatGotIt) {
  const ShownComments document{{"/Subtype /FreeText /Rect [0 0 200 100] /DA (0 g /Helv 12 Tf)"}};
  CPDAnnot* const box = document.comment(0, 0);
  for (const CLineStyle* style : getStrokeStyles(kNoBorderStyle | kPlainStyles | kCloudyStyles)) {
    CAgg params = box->getParams({width_K});
    style->store(params);
    box->setParams(params, kNoTrace);
    EXPECT_EQ(CLineStyle::fromParams(box->getParams(), true), *style) << style->getLabel().utf8();
  }
}

// With widths 0 and 3 there is no single width to decide by. The borderless comment must get width
// 1, or the new style would not be seen, and the other keeps its 3.
TEST_F(MarqelPropsUIUtilTest, aVisibleStyleIsSeenOnEachOfSeveralComments) {
  for (const char* style : {"Solid", "Dashed 4"}) {
    const ShownComments document{
        {"/Subtype /Square /Rect [0 0 20 20] /BS << /W 0 >>", "/Subtype /Square /Rect [0 0 20 20] /BS << /W 3 >>"}};
    const std::vector annots{document.comment(0, 0), document.comment(0, 1)};
    const CPropsSubject subject(document.shown(), annots);
    CAgg params = subject.getParams({width_K}, kNoAtom, kNoAtom);
    styleNamed(style).store(params);
    subject.setParams(params, kNoAtom, kNoAtom);
    EXPECT_EQ(annots[0]->getParam(width_K), CAgg(1.0)) << style;
    EXPECT_EQ(annots[1]->getParam(width_K), CAgg(3.0)) << style;
  }
}

TEST_F(MarqelPropsUIUtilTest, aStyleChangesTheWidthOnlyToShowOrHideTheBorder) {
  const struct {
    const char* style;
    CAgg before, after;
  } cases[] = {{"Dashed 4", 0.0, 1.0}, {"Dashed 4", 0.5, 0.5}, {"Solid", {}, {}}, {"No Border", {}, 0.0}};
  for (const auto& [style, before, after] : cases) {
    CAgg params;
    if (before != CAgg()) params[width_K] = before;
    styleNamed(style).store(params);
    EXPECT_EQ(std::as_const(params)[width_K], after) << style;
  }
}
