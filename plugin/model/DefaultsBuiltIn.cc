// What comments look like until the user changes it.
#include <string_view>

#include "host/api/HavrView.h"
#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/Defaults.h"
#include "plugin/richtext/fonts/BuiltInFonts.h"

namespace {

using Layer = CAgg::HSAtomMap;

constexpr PDColorValue rgb(HSFixed red, HSFixed green, HSFixed blue) {
  return HFPDColorValueSet(kColorRGB, red, green, blue);
}
constexpr PDColorValue kNone = HFPDColorValueSet(kColorNone);
constexpr PDColorValue kBlack = rgb(0, 0, 0);
constexpr PDColorValue kRed = rgb(kFixedOne, 0, 0);
constexpr PDColorValue kGreen = rgb(0, kFixedOne, 0);
constexpr PDColorValue kBlue = rgb(0, 0, kFixedOne);
constexpr PDColorValue kYellow = rgb(kFixedOne, kFixedOne, 0);
constexpr PDColorValue kWhite = rgb(kFixedOne, kFixedOne, kFixedOne);
// A quarter of red, a third of green and full blue.
constexpr PDColorValue kPaperClipBlue = rgb(kFixedOne / 4, kFixedOne / 3, kFixedOne);

// Languages whose letters are not in Helvetica. Their font serves the typewriter, too. None of them is there without a
// font of its script on this machine.
HSAtom textFontOfLanguage() {
  // The first row with the host's language wins, but only if its font can be had: "JPN" without
  // KaMi_K ends at Helv_K, like a language that is not listed.
  const struct {
    std::string_view language;
    HSAtom font;
  } fonts[] = {{"JPN", KaMi_K}, {"CHT", MSun_K}, {"CHS", STSo_K}, {"KOR", HySm_K}};
  const std::string_view language = HavrView::languageCode();
  for (const auto& one : fonts)
    if (one.language == language && FontGetType(one.font) != FontKind::kNone) return one.font;
  return Helv_K;
}

// The keys are texts here, unlike the atoms of the layers around it. DefaultsLoad brings stored
// rich defaults back to this form. The families stand in order of preference.
CAgg richText(std::initializer_list<HSAtom> families, const PDColorValue& color) {
  return CAgg::Map{{"alignment", "left"},   {"fontFamily", CAgg::Vector(families.begin(), families.end())},
                   {"fontStyle", "normal"}, {"fontWeight", "normal"},
                   {"textColor", color},    {"textSize", 12.0}};
}

// Used twice: as the layer for all comments, and to fill the gaps in the layer of each subtype. A
// value here therefore shows only where the subtype has set none: Redact keeps its text size of
// 10.0 against the 9.0 below.
Layer forAll(HSAtom textFont) {
  return {{arrowBegin_K, None_K},
          {arrowEnd_K, None_K},
          {borderEffectIntensity_K, 0},
          {borderEffectStyle_K, S_K},
          {doCaption_K, false},
          {fillColor_K, kNone},
          {leaderExtend_K, 0.0},
          {leaderLength_K, 0.0},
          {leaderOffset_K, 0.0},
          {opacity_K, 1.0},
          {strokeColor_K, kRed},
          {style_K, S_K},
          {textColor_K, kBlack},
          {textFont_K, textFont},
          {textSize_K, 9.0},
          {type_K, Square_K},
          {width_K, 1},
          {noteIcon_K, "Comment"},
          {attachIcon_K, "Paperclip"},
          {soundIcon_K, "Speaker"},
          {AP_K, "SBApproved"}};
}

void addLines(CAgg& layers) {
  // The same values as in forAll. They are what the two intents below depart from.
  layers[Line_K] = Layer{{leaderLength_K, 0.0}, {leaderExtend_K, 0.0},  {leaderOffset_K, 0.0},
                         {doCaption_K, false},  {arrowBegin_K, None_K}, {arrowEnd_K, None_K}};
  // Closed arrow heads have an inside, which the fill color paints; hence red here, while forAll
  // has none.
  layers[CPDAnnotFactory::getIntentType(Line_K, LineDimension_K)] =
      Layer{{leaderLength_K, 10.0},      {leaderExtend_K, 5.0},      {leaderOffset_K, 5.0},
            {doCaption_K, true},         {captionStyle_K, Inline_K}, {arrowBegin_K, ClosedArrow_K},
            {arrowEnd_K, ClosedArrow_K}, {fillColor_K, kRed},        {textColor_K, kRed}};
  layers[CPDAnnotFactory::getIntentType(Line_K, LineArrow_K)] =
      Layer{{leaderLength_K, 0.0}, {leaderExtend_K, 0.0},       {leaderOffset_K, 0.0},
            {doCaption_K, false},  {arrowBegin_K, OpenArrow_K}, {arrowEnd_K, None_K}};
}

void addShapesAndMarkups(CAgg& layers) {
  layers[Caret_K] = Layer{{strokeColor_K, kBlue}};
  layers[Highlight_K] = Layer{{strokeColor_K, kYellow}};
  layers[Underline_K] = Layer{{strokeColor_K, kGreen}};
  layers[StrikeOut_K] = Layer{{strokeColor_K, kRed}};
  // Blue like the caret, so that a replacement, struck text with a caret, has one color. A plain
  // strikeout stays red.
  layers[CPDAnnotFactory::getIntentType(StrikeOut_K, StrikeOutTextEdit_K)] = Layer{{strokeColor_K, kBlue}};
  layers[FileAttachment_K] = Layer{{strokeColor_K, kPaperClipBlue}};
  layers[Sound_K] = Layer{{strokeColor_K, kPaperClipBlue}};
  layers[Text_K] = Layer{{strokeColor_K, kYellow}};
  layers[Ink_K] = Layer{{style_K, S_K}};
  layers[Polygon_K] = Layer{{borderEffectStyle_K, S_K}, {borderEffectIntensity_K, 0}};
  // Replaces the plain border of Polygon above by the cloudy effect, C_K, with intensity 2.
  layers[CPDAnnotFactory::getIntentType(Polygon_K, PolygonCloud_K)] =
      Layer{{borderEffectStyle_K, C_K}, {borderEffectIntensity_K, 2}};
}

// Each has its own font and alignment. Without them it would get those of another kind, which contradict its look
// (richDefaults); and programs that know no styles follow them.
void addTexts(CAgg& layers, HSAtom textFont) {
  layers[Redact_K] =
      Layer{{fillColor_K, kBlack}, {textColor_K, kRed}, {textSize_K, 10.0}, {textFont_K, textFont}, {alignment_K, 0}};

  const CAgg boxText = richText({Helvetica_K, CAgg("sans-serif").toHSAtom()}, kRed);
  // Names no font: that of forAll is filled in later, as this is a subtype. The alignment must
  // stand here, since forAll has none.
  layers[FreeText_K] = Layer{{fillColor_K, kWhite}, {strokeColor_K, kRed}, {textColor_K, kRed},
                             {textSize_K, 12.0},    {alignment_K, 0},      {richDefaults_K, boxText}};
  // The layer of an intent is not filled up from forAll, so what has to be certain, such as the
  // font, is written out.
  layers[CPDAnnotFactory::getIntentType(FreeText_K, FreeTextCallout_K)] =
      Layer{{fillColor_K, kWhite},    {lineEnding_K, OpenArrow_K}, {textColor_K, kRed},
            {textSize_K, 12.0},       {textFont_K, textFont},      {alignment_K, 0},
            {richDefaults_K, boxText}};
  // Undoes the look of a text box: no fill instead of white, no stroke instead of red, and a
  // border width of 0.
  Layer typewriter{{borderEffectStyle_K, S_K},
                   {borderEffectIntensity_K, 0},
                   {fillColor_K, kNone},
                   {linespacing_K, 16.25},
                   {richDefaults_K, richText({Courier_K, monospace_K}, kBlack)},
                   {strokeColor_K, kNone},
                   {style_K, S_K},
                   {textColor_K, kBlack},
                   {textSize_K, 12.0},
                   {alignment_K, 0},
                   {width_K, 0}};
  // Courier replaces Helvetica only. With a font for the language, say HySm_K for "KOR", nothing
  // is set, and the font in the layer of FreeText, which is that same one, holds.
  if (textFont == Helv_K) typewriter[textFont_K] = Cour_K;
  layers[CPDAnnotFactory::getIntentType(FreeText_K, FreeTextTypewriter_K)] = std::move(typewriter);
}

}  // namespace

// The subtypes come from gCPDAnnotFactory, so their factories must be registered before this is
// called: a subtype that is missing there is not filled up.
CAgg DefaultsGetBuiltIn() {
  const HSAtom textFont = textFontOfLanguage();
  CAgg layers = CAgg::HSAtomMap();
  addLines(layers);
  addShapesAndMarkups(layers);
  addTexts(layers, textFont);
  Layer all = forAll(textFont);
  // insert leaves keys that are present alone, so the special layers must be made first: Highlight
  // keeps its yellow stroke although forAll has red. A subtype without a layer, such as Square,
  // gets one here that is all defaults.
  for (HSAtom subtype : gCPDAnnotFactory->getAnnotTypeVector())
    layers[subtype].toHSAtomMap().insert(all.begin(), all.end());
  // Moved away last, as the loop above still reads it.
  layers[Annot_K] = std::move(all);
  return layers;
}
