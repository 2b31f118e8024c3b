// The text of a free text and its default style.
#include <algorithm>

#include "host/api/CoreTool.h"
#include "host/api/HSExtra.h"
#include "host/api/HavrSupport.h"
#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/objects/CKeepPDDocFlags.h"
#include "plugin/appearance/objects/TextAppearance.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/model/ReadInPart.h"
#include "plugin/model/types/freetext/CPDFreeText.h"
#include "plugin/richtext/fonts/BuiltInFonts.h"
#include "plugin/richtext/fonts/CFontManager.h"
#include "plugin/richtext/fonts/FontStore.h"
#include "plugin/richtext/runs/CRichTextState.h"
#include "plugin/richtext/runs/CSSStyleData.h"

namespace {

constexpr char kLineSpacing[] = "linespacing";

MoxObj fontStoreOf(PDDoc document) { return FontGetDefaultStore(PDModel::objectStore(document)); }

// A font that the machine does not have gives way to one with the letters of the text.
MoxObj fontOf(MoxObj store, HSAtom baseName, const CEStr& text) {
  MoxObj font;
  // A failure here only leaves the font unset. The attempt by script below is not guarded, so its
  // failure reaches the caller.
  guarded([&] { font = FontGetOrNew(store, FontGetAbbrevName(baseName)); });
  if (font) return font;
  CSSFontData wanted(store);
  wanted.script = HSExtra::bestScript(CHSText(text.utf16()).get(), kScriptUnknown);
  return FontGetOrNew(store, CFontManager::GetFontForScript(wanted, true));
}

RichTextAlignment alignmentOf(int32_t quadding) {
  return quadding == 1   ? RichTextAlignment::kCenter
         : quadding == 2 ? RichTextAlignment::kRight
                         : RichTextAlignment::kLeft;
}

CEStr take(HSText text) { return CEStr(CHSText::adopt(text).get()); }

CEStr textOfMarkup(const CEStr& markup) {
  const HSCabinetOwner runs(HSExtra::newCabinet());
  CoreTool::parseMarkup(CHSText(markup.utf16()).get(), runs.get(), 0);
  CEStr text = "";
  for (int32_t i = 0; i < HSExtra::countEntries(runs.get()); i++)
    text += CEStr(HSExtra::textEntry(HSExtra::cabinetEntry(runs.get(), std::to_string(i).c_str()), "text"));
  return text;
}

CEStr descriptorOf(const CSSStyleData& style) { return CEStr(style.createCSSStyleDescriptor(-1).get()); }

// Whether the text has no other style than that.
bool isAllIn(const CAgg& style, CAgg runs) {
  // One run that equals the style once its text is gone passes. Two runs do not, even if both have
  // that style.
  if (runs.getType() == CAgg::kVoid || runs.toVector().size() != 1) return false;
  runs[0].remove("text");
  return runs[0] == style;
}

// Called before anything is written, so that a text known only in part does not replace the whole
// one.
void requireWhole(const CAgg& runs) {
  if (isReadInPart(runs)) raiseHostError(kErrorReadInPart);
}

// Whether the style is what a comment with that text answers for its "richDefaults".
bool isReadFrom(CAgg style, const CAgg* runs) {
  if (!runs || runs->getType() != CAgg::kVector) return false;
  CAgg first = (*runs)[0];
  if (first.getType() == CAgg::kVoid) return true;
  for (CAgg* record : {&style, &first})
    for (const char* key : {"text", "endParagraph"}) record->remove(key);
  return style == first;
}

}  // namespace

// --- The default style -----------------------------------------------------------------------------------------

HSFixed CPDFreeText::getLeading() const {
  TextAppearance_t appearance;
  DAFromString(getString(DA_K), appearance);
  return appearance.leading;
}

void CPDFreeText::setLeading(HSFixed leading) {
  constexpr HSFixed kSmallest = 4 * kFixedOne, kLargest = 144 * kFixedOne;
  TextAppearance_t appearance;
  DAFromString(getString(DA_K), appearance);
  // Zero means no leading of its own and is not clamped; 2 becomes 4 and 200 becomes 144. The
  // comparison below uses the clamped value, so asking for 200 again leaves DA and the appearance
  // alone.
  const HSFixed wanted = leading == 0 ? 0 : std::clamp(leading, kSmallest, kLargest);
  if (appearance.leading == wanted) return;
  appearance.leading = wanted;
  setString(DA_K, DAGetString(appearance, false));
  setAppearanceDirty();
}

// Reading may have to write: a missing DS is made first. An empty one is read as 12 pt sans-serif,
// and the leading, which is kept in DA, is added when it is not zero.
HSCabinetOwner CPDFreeText::getDefaultMarkupFont() {
  const CKeepPDDocFlags keepFlags(getDoc());
  if (!Mox::hasEntry(getDictionary(), DS_K)) setDefaultMarkupFont();
  const std::u16string written = getString(DS_K).utf16();
  HSCabinetOwner style(CoreTool::parseTextStyle(CHSText(written.empty() ? u"font:sans-serif 12pt" : written).get()));
  if (const HSFixed leading = getLeading())
    HSExtra::putDouble(style.get(), kLineSpacing, HavrSupport::fixedToDouble(leading));
  return style;
}

CAgg CPDFreeText::getDefaultStyle() { return HSCab2CAgg(getDefaultMarkupFont().get()); }

// Makes a default style for annotations that only say which font, size and colour their text has.
void CPDFreeText::setDefaultMarkupFont() {
  const MoxObj store = fontStoreOf(getDoc());
  CSSStyleData style(store);
  style.setPropsFromMoxObj(fontOf(store, getTextFont(), getString(Contents_K)));
  // Q decides wherever it is present; a mirrored interface moves the text to the right only for
  // comments without it.
  const bool startsRight = IsUIMirrored() && !Mox::hasEntry(getDictionary(), Q_K);
  style.setProps(getTextColors().fill, startsRight ? RichTextAlignment::kRight : alignmentOf(getAlignment()), false,
                 false, getTextSize());
  putText(DS_K, descriptorOf(style));
}

// The first run speaks for the whole text, even if later runs differ. Without text the answer is
// the default style.
CAgg CPDFreeText::getRichDefaults() {
  CAgg runs = getRichContents();
  if (runs.getType() == CAgg::kVoid || runs.toVector().empty()) return getDefaultStyle();
  CAgg style = runs[0];
  style.remove("text");
  return style;
}

// A size that is not above zero is not taken over, and a record that names no family gets the text
// font of the comment.
void CPDFreeText::setRichDefaults(const CAgg& record) {
  CRichTextState state(record);
  if (state.getFontSize() > 0) {
    setTextSize(state.getFontSize());
    state.setFontSize(getTextSize());  // which has its limits
  }
  putDefaultStyle(state, !record.has("fontFamily"));
}

void CPDFreeText::putDefaultStyle(const CRichTextState& state, bool withTextFont) {
  const MoxObj store = fontStoreOf(getDoc());
  CSSStyleData style(store);
  style.setPropsFromRichTextState(state);
  // Applied after the state, so that the text font has the last word.
  if (withTextFont) style.setPropsFromMoxObj(fontOf(store, getTextFont(), getString(Contents_K)));
  putText(DS_K, descriptorOf(style));
}

// Single properties change the default style; "richDefaults" is all of it. What is as before is left alone: undo writes
// back everything that it knows.
void CPDFreeText::setTextStyle(CAgg& params) {
  const auto changed = [&params](HSAtom key, const CAgg& present) {
    CAgg* const value = given(params, key);
    return value && *value != present ? value : nullptr;
  };
  CAgg* const font = changed(textFont_K, getTextFont());
  CAgg* const size = changed(textSize_K, HavrSupport::fixedToDouble(getTextSize()));
  CAgg* const spacing = changed(linespacing_K, HavrSupport::fixedToDouble(getLeading()));
  CAgg* const alignment = changed(alignment_K, getAlignment());
  CAgg* defaults = given(params, richDefaults_K);
  // The test for DS comes first because getRichDefaults makes a missing one. Without DS the given
  // defaults are written even if they equal what would be made.
  if (defaults && Mox::hasEntry(getDictionary(), DS_K) && *defaults == getRichDefaults()) defaults = nullptr;
  if (!font && !size && !spacing && !alignment && !defaults) return;

  // A text that is about to be replaced is not read. It stays void here, so the last step of this
  // method leaves it alone.
  const bool isReplaced = given(params, richContents_K) || given(params, contents_K);
  const CAgg text = isReplaced ? CAgg() : getRichContents();
  requireWhole(text);
  // getRichContents has made a missing DS if there was a text to read, so this is false only for a
  // replaced or absent text. The old style has to be taken before the setters below, as its
  // leading comes from DA.
  const bool hasStyle = Mox::hasEntry(getDictionary(), DS_K);  // else it is made when somebody needs it
  const CAgg oldStyle = hasStyle ? getDefaultStyle() : CAgg();

  if (font) setTextFont(font->toHSAtom());
  if (size) setTextSize(HavrSupport::doubleToFixed(size->todouble()));
  if (spacing) setLeading(HavrSupport::doubleToFixed(spacing->todouble()));
  if (alignment) setAlignment(alignment->toHSInt32());
  // Such defaults go to DS alone, since setRichDefaults would put the size of the first word over
  // the one just set.
  if (defaults && given(params, textSize_K) && isReadFrom(*defaults, given(params, richContents_K))) {
    // The record of another comment, whose first word shall give the copy neither its size nor its underline.
    CAgg style = *defaults;
    if (!textOfRuns(params[richContents_K]).isEmpty())
      for (const char* line : {"underline", "strikethrough"}) style.remove(line);
    putDefaultStyle(CRichTextState(style), false);
  } else if (defaults) {
    setRichDefaults(*defaults);
  } else if (hasStyle) {
    // Only what was given changes in the old style. The size is read back because setTextSize
    // keeps it within limits. Without DS nothing is written here: setDefaultMarkupFont will start
    // from the new properties.
    CRichTextState state(oldStyle);
    if (size) state.setFontSize(getTextSize());
    if (alignment) state.setAlignment(alignmentOf(getAlignment()));
    putDefaultStyle(state, font != nullptr);
  }
  // A text wholly in the old default style is written again without any style, so that it follows
  // the new one: if the default goes from 12 to 14 pt, so does the text. A text with styles of its
  // own keeps its runs.
  if (isAllIn(oldStyle, text)) setRichContents(CAgg::Vector{CAgg::Map{{"text", textOfRuns(text)}}});
}

// --- The text ----------------------------------------------------------------------------------------------------

CAgg CPDFreeText::getRichContents() {
  // Without either entry the answer is void, and no DS is made for a comment that has no text.
  if (!Mox::hasEntry(getDictionary(), Contents_K) && !Mox::hasEntry(getDictionary(), RC_K)) return {};
  const CKeepPDDocFlags keepFlags(getDoc());
  const CAgg style = getDefaultStyle();  // made when missing: the host fills up runs from it
  CAgg runs = CPDDrawnAnnot::getRichContents();
  if (runs.getType() == CAgg::kVoid) return runs;
  if (style.has(kLineSpacing))
    for (CAgg& run : runs.toVector())
      if (!run.has(kLineSpacing)) run[kLineSpacing] = style[kLineSpacing];

  // Other programs change the plain text alone. Those that read the styled one shall find the same there; but not of a
  // text that nobody has typed, which would take seconds at each look.
  constexpr int32_t kLongest = 200'000;
  // Null marks a text with styles of its own, whose markup is left as it is. The cheap tests below
  // stand before the parsing of the markup.
  const CEStr text = isAllIn(style, runs) ? textOfRuns(runs) : CEStr();
  if (!text.isNull() && text.charLen() <= kLongest && textOfMarkup(getString(RC_K)) != text)
    putText(RC_K, take(CoreTool::runsToMarkup(CAgg2HSCab(runs).get(), nullptr, 1)));
  return runs;
}

void CPDFreeText::setRichContents(const CAgg& runs) {
  // Asks the base class, since the method above could rewrite RC just before it is replaced.
  requireWhole(CPDDrawnAnnot::getRichContents());
  CEStr plain = "", markup = "";
  if (runs.getType() != CAgg::kVoid) {
    const HSCabinetOwner cabinet = CAgg2HSCab(runs);
    plain = take(CoreTool::runsToPlainText(cabinet.get()));
    // An empty text gets empty markup. The default style goes into the conversion, so DS has to be
    // up to date by now; setTextStyle therefore writes it before it calls this.
    if (!plain.isEmpty()) markup = take(CoreTool::runsToMarkup(cabinet.get(), getDefaultMarkupFont().get(), 1));
  }
  // Has to be compared before Contents is overwritten. Once set, the flag stays until
  // createAppearance has laid out the text, and showsItsText answers false meanwhile. A change of
  // style alone does not set it.
  hasNewText_ |= plain != getString(Contents_K);
  setString(Contents_K, plain);
  setString(RC_K, markup);
  setAppearanceDirty();
}

// Writes a text without telling observers, since that also happens when somebody only reads the comment.
void CPDFreeText::putText(HSAtom key, const CEStr& text) {
  if (getString(key) == text) return;
  const std::string bytes = text.pdfText();
  Mox::putEntry(getDictionary(), key,
                Mox::newString(PDModel::objectStore(getDoc()), false, bytes.data(), int32_t(bytes.size())));
}

// --- Metrics -----------------------------------------------------------------------------------------------------

ATSFontMetricsInfo CPDFreeText::getDefaultFontMetrics(PDDoc document, const CAgg& params) {
  if (!document) raiseHostError(kErrorBadState);
  ATSFontMetricsInfo metrics;
  // Without font or size, or without a family below, the metrics come back as constructed.
  // PDFreeTextCTTSetUpNewParams therefore tests the line height before it uses it.
  if (!params.has(textFont_K) || !params.has(textSize_K)) return metrics;
  const CKeepPDDocFlags keepFlags(document);
  const MoxObj store = fontStoreOf(document);
  CSSFontData font(store);
  font.setPropsFromMoxObj(fontOf(store, params[textFont_K].toHSAtom(), ""));
  if (font.families.empty()) return metrics;
  HavrTextServices::fontMetrics(CAgg(font.families.front().family).toCHSText().get(), font.wantsBold(),
                                font.wantsItalic(), HavrSupport::doubleToFixed(params[textSize_K].todouble()),
                                &metrics);
  return metrics;
}
