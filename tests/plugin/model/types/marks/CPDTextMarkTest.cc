/*
 * Checks highlights, underlines, strikeouts and squiggles, which take their place from QuadPoints
 * rather than from Rect. Most tests build a dictionary string, draw the annotation and compare
 * Rect, pixels or the distance that hitTest answers. Others cover overlapping highlights and the
 * replacement of old highlight appearances, which depends on a setting of the shared
 * gCPDAnnotFactory that has to be put back afterwards.
 */
#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/model/types/marks/CPDTextMark.h"
#include "tests/support/DrawnComments.h"

namespace {

class CPDTextMarkTest : public WithPlugin {};

constexpr uint32_t kWhite = 0xFFFFFF, kRed = 0xFF0000;
// The corners come as upper left, upper right, lower left, lower right. The quad is 56 high, which
// makes a seventh of it 8.
const std::string kQuad = " /QuadPoints [100 156 380 156 100 100 380 100]", kInRed = " /C [1 0 0]";

const CAgg::HSAtomMap highlight(double left, double right, const PDColorValue& color) {
  return {{type_K, Highlight_K},
          {page_K, 0},
          {strokeColor_K, color},
          {quads_K, CAgg::Vector{CFPRect{300, left, right, 320}.toFixedQuad()}}};
}

}  // namespace

TEST_F(CPDTextMarkTest, eachKindMarksItsPartOfTheLineAndTheRectangleFollows) {
  const struct {
    const char *subtype, *rect;
    // The underline lies one seventh up, 56 / 7 = 8, and the strikeout three sevenths, 24. With 0
    // no colour is checked at the line.
    double markedAt;  // above the lower edge
  } cases[] = {
      {"/StrikeOut", "83.3 96.5 396.7 159.5", 24},
      {"/Underline", "83.3 96.5 396.7 159.5", 8},
      {"/Squiggly", "86.3 99.5 393.7 156.5", 0},
      {"/Highlight", "85.05 98.25 394.9 157.8", 40},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.subtype);
    // Rect and RD begin with values that have nothing to do with the quad, so the expected results
    // can only come from the points. The parentheses make a std::string first, since two character
    // pointers cannot be added.
    const ShownComments document{{"/Rect [1 2 3 4] /RD [1 1 1 1] /Subtype " + (one.subtype + kInRed + kQuad)}};
    CPDAnnot* const annot = document.comment(0, 0);
    annot->generateAppearance(true);
    EXPECT_EQ(numbersOf(annot, Rect_K), one.rect);
    EXPECT_EQ(numbersOf(annot, RD_K), "");
    if (one.markedAt > 0) {
      EXPECT_EQ(colorAt(document, 0, 135, 100 + one.markedAt), kRed);
    }
    EXPECT_EQ(colorAt(document, 0, 135, 165), kWhite);
  }
}

TEST_F(CPDTextMarkTest, cornersOfOtherProgramsAndBrokenListsAreUnderstood) {
  // The lists with a line hold the same quad in different orders or with an unusable second one.
  // Its underline is always at 100 + 56 / 7 = 108.
  const struct {
    const char* quads;
    double line;  // of the underline; 0: there is none
  } cases[] = {
      {"[100 100 380 100 380 156 100 156]", 108},                  // in a circle
      {"[100 156 380 156 380 100 100 100]", 108},                  // the other way round
      {"[100 100 380 100 100 156 380 156]", 108},                  // the lower line first
      {"[100 156 380 156 100 100 380 100 100 50 170 50 1]", 108},  // the second is not whole
      {"[100 156 380 156 100 100 380 100 /x 2 3 4 5 6 7 8]", 108},
      {"[100 100 170 100 100 100 170 100]", 0},  // flat
      {"[]", 0},
      {"/None", 0},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.quads);
    const ShownComments document{
        {"/Subtype /Underline /Rect [100 100 170 114]" + kInRed + " /QuadPoints " + one.quads}};
    CPDAnnot* const annot = document.comment(0, 0);
    annot->generateAppearance(true);
    // Without a usable quad, Rect has to stay exactly as the file gave it.
    if (one.line == 0) {
      EXPECT_EQ(numbersOf(annot, Rect_K), "100 100 170 114");
    } else {
      EXPECT_EQ(colorAt(document, 0, 135, one.line), kRed);
    }
  }
}

TEST_F(CPDTextMarkTest, highlightsLetThroughWhatIsBelow) {
  const ShownComments document{{}};
  gCPDAnnotFactory->newAnnot(document, highlight(100, 200, HFPDColorValueFromRGB(255, 255, 0)), kUserEdit);
  gCPDAnnotFactory->newAnnot(document, highlight(150, 250, HFPDColorValueFromRGB(0, 255, 255)), kUserEdit);
  EXPECT_EQ(colorAt(document, 0, 120, 310), 0xFFFF00u);
  // The highlights overlap from 150 to 200. Yellow FFFF00 multiplied by cyan 00FFFF leaves 00FF00;
  // an opaque one would show its own colour there.
  EXPECT_EQ(colorAt(document, 0, 175, 310), 0x00FF00u);
  EXPECT_EQ(colorAt(document, 0, 230, 310), 0x00FFFFu);
}

TEST_F(CPDTextMarkTest, oldHighlightsAreDrawnAnewWithoutAChangeOfTheDocument) {
  const std::string old = "/AP << /N A2 >> /Subtype /Highlight /Rect [100 100 170 114]";
  // A new face needs permission, a colour, quads and an old face without ExtGState. Even an empty
  // ExtGState dictionary keeps the old face, while missing Resources count as having none.
  const struct {
    const char* resources;
    std::string entries;
    bool isAllowed, isDrawnAnew;
  } cases[] = {
      {"<< >>", kInRed + kQuad, true, true},
      {"<< /ExtGState << >> >>", kInRed + kQuad, true, false},
      {"", kInRed + kQuad, true, true},
      {"<< >>", kQuad, true, false},  // without a colour nothing could take its place
      {"<< >>", kInRed, true, false},
      {"<< >>", kInRed + kQuad, false, false},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.resources + one.entries);
    const ShownComments document{{old + one.entries, "/Subtype /Popup"}};
    const PDAnnot annotation = document.annotation(0, 0);
    const MoxDoc store = PDModel::objectStore(document);
    CLayout face;
    face.rect(0.0, 0.0, 10.0, 10.0);
    face.fill();
    const MoxObj form = face.createStream(store);
    // An empty string removes Resources, "<< >>" leaves them as createStream made them, and
    // anything else adds an empty ExtGState.
    if (std::string(one.resources).empty())
      Mox::removeEntry(Mox::streamDictionary(form), Resources_K);
    else if (std::string(one.resources) != "<< >>")
      Mox::putEntry(Mox::entryValue(Mox::streamDictionary(form), Resources_K), ExtGState_K,
                    Mox::newDictionary(store, false, 0));
    Mox::putEntry(Mox::entryValue(PDModel::annotationObject(annotation), AP_K), N_K, form);
    // Storing the form changed the document. The flag is cleared so that isModified tells only
    // about what follows.
    PDModel::clearDocumentFlags(document, kDocNeedsSave);

    gCPDAnnotFactory->setTransparencyOK(one.isAllowed);
    CPDAnnot* const annot = document.comment(0, 0);
    EXPECT_EQ(annot->getFace(N_K) != form, one.isDrawnAnew);
    EXPECT_FALSE(document.isModified());
    // The factory is shared, so a case that forbids transparency would otherwise change the next
    // ones.
    gCPDAnnotFactory->setTransparencyOK(true);
  }
}

TEST_F(CPDTextMarkTest, hitsAreMeasuredToWhatIsDrawn) {
  // The underline is at 108, so a point at 113 is 5 away. At 383 the quad's edge is 3 away but the
  // highlight's drawn end only 2. Redactions have no such nearness: one point outside gives 32768,
  // the same as an underline without quads.
  const struct {
    std::string entries;
    CFPPoint point;
    double distance;
  } cases[] = {
      {"/StrikeOut" + kQuad, {120, 124}, 0}, {"/Underline" + kQuad, {120, 113}, 5},
      {"/Highlight" + kQuad, {120, 107}, 0}, {"/Highlight" + kQuad, {383, 107}, 2},
      {"/Redact" + kQuad, {120, 107}, 0},    {"/Redact" + kQuad, {381, 107}, 32768},
      {"/Underline", {0, 0}, 32768},
  };
  for (const auto& one : cases) {
    SCOPED_TRACE(one.entries);
    const ShownComments document{{"/Subtype " + one.entries}};
    EXPECT_NEAR(HavrSupport::fixedToDouble(document.comment(0, 0)->hitTest(one.point.toFixedPoint())), one.distance,
                0.01);
  }
}
