/*
 * Checks the looks that new comments start with, by subtype and intent, and how much of them is
 * stored. The tests change defaults in the global gCPDAnnotFactory and then look at new comments,
 * at the stored cabinet, or at the defaults once they are loaded again. Because the factory
 * outlives each test, the fixture copies the defaults before it and puts them back afterwards.
 */
#include <gtest/gtest.h>

#include "host/api/HavrView.h"
#include "host/api/HavrViewUserInterface.h"
#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/core/values/HSCab.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/Defaults.h"
#include "tests/support/ShownComments.h"

namespace {

constexpr PDColorValue kRed{kColorRGB, {kFixedOne, 0, 0, 0}};
constexpr PDColorValue kBlue{kColorRGB, {0, 0, kFixedOne, 0}};
constexpr PDColorValue kYellow{kColorRGB, {kFixedOne, kFixedOne, 0, 0}};

class DefaultsTest : public WithPlugin {
 protected:
  ~DefaultsTest() override { gCPDAnnotFactory->setAllDefaults(before_, false); }

  static void set(HSAtom subtype, HSAtom intent, HSAtom key, CAgg value) {
    gCPDAnnotFactory->setDefaults(subtype, intent, CAgg::HSAtomMap{{key, std::move(value)}});
  }
  static CAgg stored() {
    return HSCabToCAggWithAtomMap(HSCabinetOwner(HavrView::cabinetPreference("Marqel", "Marqel")).get());
  }
  // Answers what the next start finds.
  static PDColorValue colorAfterRestart(HSAtom subtype, HSAtom intent) {
    // Replaces the defaults in memory by what DefaultsLoad() gives, so a color that was not stored
    // is lost here.
    gCPDAnnotFactory->setAllDefaults(DefaultsLoad(), false);
    return gCPDAnnotFactory->getDefaults(subtype, intent)[strokeColor_K].toPDColorValueRec();
  }

 private:
  CAgg before_ = gCPDAnnotFactory->getAllDefaults();
};

}  // namespace

TEST_F(DefaultsTest, eachKindStartsWithItsOwnLooks) {
  const CAgg dimension = gCPDAnnotFactory->getDefaults(Line_K, LineDimension_K);
  EXPECT_EQ(dimension[leaderLength_K], CAgg(10.0));
  EXPECT_EQ(dimension[arrowEnd_K], CAgg(ClosedArrow_K));
  EXPECT_EQ(dimension[textFont_K], CAgg(Helv_K));
  EXPECT_EQ(dimension[width_K], CAgg(1));
  EXPECT_EQ(dimension[author_K].toEStr().isEmpty(), false);
  EXPECT_EQ(gCPDAnnotFactory->getDefaults(FreeText_K, FreeTextTypewriter_K)[textFont_K], CAgg(Cour_K));
  EXPECT_EQ(gCPDAnnotFactory->getDefaults(Polygon_K, PolygonCloud_K)[borderEffectStyle_K], CAgg(C_K));
}

TEST_F(DefaultsTest, whatIsGivenForATextHoldsOverItsUsualLook) {
  const ShownComments document{{}};
  const CAgg::HSAtomMap box{{type_K, FreeText_K}, {page_K, 0}, {contents_K, "Text"}};
  CAgg large = box, own = box;
  large[textSize_K] = 18;
  large[textFont_K] = "Courier";
  // The size is given just inside richDefaults_K and must still arrive in textSize_K.
  own[richDefaults_K] = CAgg::Map{{"textSize", 20.0}};
  const CPDAnnot* const annot = gCPDAnnotFactory->newAnnot(document, large, kNoTrace);
  EXPECT_EQ(annot->getParam(textSize_K), CAgg(18.0));
  const CAgg run = annot->getParam(richContents_K)[0];
  EXPECT_EQ(run["textSize"], CAgg(18.0));
  EXPECT_EQ(run["fontFamily"][0].toEStr(), "Courier");
  EXPECT_EQ(gCPDAnnotFactory->newAnnot(document, own, kNoTrace)->getParam(textSize_K), CAgg(20.0));
}

TEST_F(DefaultsTest, aTextHasNeitherTheAlignmentNorTheFontOfAnotherTool) {
  const ShownComments document{{}};
  const auto expectAlignments = [&](int32_t box, int32_t callout, int32_t typewriter, int32_t redaction) {
    for (const auto& [intent, alignment] :
         {std::pair(HSAtom(FreeText_K), box), {FreeTextCallout_K, callout}, {FreeTextTypewriter_K, typewriter}}) {
      // Names no alignment, so the one found in the new comment comes from the defaults.
      const CAgg::HSAtomMap params{{type_K, FreeText_K}, {intent_K, intent}, {page_K, 0}, {contents_K, "Text"}};
      const CPDAnnot* const made = gCPDAnnotFactory->newAnnot(document, params, kNoTrace);
      EXPECT_EQ(made->getParam(alignment_K), CAgg(alignment)) << Core::atomText(intent);
    }
    EXPECT_EQ(gCPDAnnotFactory->getDefaults(Redact_K)[alignment_K], CAgg(redaction));
  };
  set(Redact_K, kNoAtom, alignment_K, 2);
  // The alignment of redactions must not reach the free texts, though both hold text.
  expectAlignments(0, 0, 0, 2);
  set(FreeText_K, kNoAtom, alignment_K, 1);
  // A default set without an intent reaches the plain text box but neither callouts nor typewriter
  // texts.
  expectAlignments(1, 0, 0, 2);

  set(FreeText_K, kNoAtom, textFont_K, TiRo_K);
  const CAgg::HSAtomMap callout{{type_K, FreeText_K}, {intent_K, FreeTextCallout_K}, {page_K, 0}, {contents_K, "Text"}};
  const CPDAnnot* const made = gCPDAnnotFactory->newAnnot(document, callout, kNoTrace);
  EXPECT_EQ(made->getParamAsText(textFont_K).utf8(), "Helvetica") << "which its richDefaults name, too";
}

TEST_F(DefaultsTest, onlyWhatTheUserChangedIsStored) {
  set(Square_K, kNoAtom, strokeColor_K, kBlue);
  set(FreeText_K, kNoAtom, richDefaults_K, CAgg::Map{{"textSize", 20.0}});
  CAgg changes = stored();
  EXPECT_TRUE(changes[Square_K].has(strokeColor_K));
  EXPECT_TRUE(HFPDColorValueEqual(colorAfterRestart(Square_K, kNoAtom), kBlue));
  const CAgg text = gCPDAnnotFactory->getDefaults(FreeText_K)[richDefaults_K];
  EXPECT_EQ(text["textSize"], CAgg(20.0));
  // Just the size was set. The alignment comes from the usual look, with which the stored map is
  // merged on loading.
  EXPECT_EQ(text["alignment"], CAgg("left"));

  set(Square_K, kNoAtom, strokeColor_K, kRed);  // as it was
  // Red is the usual color of a square, so nothing differs any more and the whole entry for the
  // subtype goes.
  EXPECT_FALSE(stored().has(Square_K));
}

TEST_F(DefaultsTest, anIntentKeepsItsColorWhenItsSubtypeHasAnother) {
  set(Highlight_K, kNoAtom, strokeColor_K, kRed);
  set(Highlight_K, HighlightNote_K, strokeColor_K, kYellow);
  EXPECT_TRUE(HFPDColorValueEqual(colorAfterRestart(Highlight_K, HighlightNote_K), kYellow));
  EXPECT_TRUE(HFPDColorValueEqual(colorAfterRestart(Highlight_K, kNoAtom), kRed));
}

TEST_F(DefaultsTest, aToolKeepsTheLookThatItSharesWithItsSister) {
  set(Line_K, kNoAtom, strokeColor_K, kBlue);
  set(Line_K, LineArrow_K, strokeColor_K, kBlue);
  // The arrow's color equals that of its subtype and still has to be stored for itself. Otherwise
  // the arrow would turn yellow with the line in the next step.
  EXPECT_TRUE(HFPDColorValueEqual(colorAfterRestart(Line_K, LineArrow_K), kBlue));
  set(Line_K, kNoAtom, strokeColor_K, kYellow);
  EXPECT_TRUE(HFPDColorValueEqual(colorAfterRestart(Line_K, LineArrow_K), kBlue));
}
