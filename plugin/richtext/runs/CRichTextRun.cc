/*
 * Keeps a run's text, marks and place apart from its look, which lies in the record of
 * RichTextFormat. Setters write to the record and then refresh what is derived from it: the two
 * sizes, the measured font and the widths. Constructors first take the marks out of the record,
 * then read sizes and font. Changes of text also move or drop the line end noted by the layout.
 * Measures are kept for size 1 where possible and scaled when asked for.
 */
#include "plugin/richtext/runs/CRichTextRun.h"

#include <algorithm>
#include <cstdlib>

#include "host/api/HavrSupport.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/richtext/fonts/CSSFontData.h"
#include "plugin/richtext/fonts/FontStore.h"
#include "plugin/richtext/runs/CRichTextState.h"
#include "plugin/richtext/wrap/CStringTraverser.h"

namespace {

// Font metrics count in thousandths of the font size, so products with them are divided by this.
constexpr HSFixed kThousand = 1000 * kFixedOne;

// The ems are a sum of fixed-point widths at size 1, in 64 bits so that long text does not
// overflow. A sum of 1.5 ems at size 12 gives 18 points.
HSFixed scaled(int64_t ems, HSFixed size) {
  return HavrSupport::doubleToFixed(double(ems) / kFixedOne * HavrSupport::fixedToDouble(size));
}

}  // namespace

// --- Making one ---------------------------------------------------------------------------------------------------

CRichTextRun::CRichTextRun(const CAgg& record, int32_t start, MoxObj resources)
    : RichTextFormat(record), start_(start), resources_(resources) {
  takeMarks();
  updateSizes();
  loadFont();
}

// The origin, the line end and the widths are left unset, since they belonged to the other text
// and place.
CRichTextRun::CRichTextRun(const CRichTextRun& other, int32_t start, std::u16string_view text)
    : RichTextFormat(other),
      start_(start),
      text_(text),
      resources_(other.resources_),
      font_(other.font_),
      fontSize_(other.fontSize_),
      displayFontSize_(other.displayFontSize_),
      endsParagraph_(other.endsParagraph_),
      hasChanged_(other.hasChanged_) {}

CRichTextRun::CRichTextRun(const CRichTextState& state, const CEStr& text, MoxObj resources)
    : RichTextFormat(state), resources_(resources) {
  // Runs before the text is set, because a text in the state's record would otherwise replace the
  // one given here.
  takeMarks();
  text_ = text.utf16();
  hasChanged_ = true;
  updateSizes();
  loadFont();
}

// Text and marks change more often than the look does, which many runs share.
void CRichTextRun::takeMarks() {
  if (const CAgg* const text = find(sm_textKey)) text_ = text->toEStr().utf16();
  endsParagraph_ = isSet(sm_endParagraphKey);
  hasChanged_ = isSet(sm_changeMarker);
  // With the marks gone, the record holds the look alone, and runs that differ in text can share
  // it. getRecord puts them back.
  for (const CLazyAtom* key : {&sm_textKey, &sm_endParagraphKey, &sm_changeMarker}) remove(*key);
}

CAgg CRichTextRun::getRecord() const {
  CAgg result = record();
  result[sm_textKey] = getText();
  if (endsParagraph_) result[sm_endParagraphKey] = true;
  if (hasChanged_) result[sm_changeMarker] = true;
  return result;
}

// --- Its look -----------------------------------------------------------------------------------------------------

bool CRichTextRun::change(HSAtom key, bool isSet) {
  // Without a real change the run is not marked, and the answer tells callers that the sizes need
  // no update.
  if (this->isSet(key) == isSet) return false;
  put(key, isSet);
  setChangeMarker();
  return true;
}

void CRichTextRun::setUnderlined(bool underlined) { change(sm_underlineKey, underlined); }
void CRichTextRun::setStrikethrough(bool strikethrough) { change(sm_strikeThroughKey, strikethrough); }

void CRichTextRun::setSuperscript(bool superscript) {
  if (change(sm_superScriptKey, superscript)) updateSizes();
  // The two setters call each other, but with false, which goes no further, so this ends after one
  // step.
  if (superscript) setSubscript(false);
}

void CRichTextRun::setSubscript(bool subscript) {
  if (change(sm_subScriptKey, subscript)) updateSizes();
  if (subscript) setSuperscript(false);
}

void CRichTextRun::setFontSize(HSFixed size) {
  if (size == fontSize_) return;
  put(sm_textSizeKey, HavrSupport::fixedToDouble(size));
  setChangeMarker();
  updateSizes();
}

void CRichTextRun::setColor(const PDColorValue& color) {
  if (HFPDColorValueEqual(color, getColor())) return;
  putColor(color);
  setChangeMarker();
}

void CRichTextRun::setAlignment(RichTextAlignment alignment) {
  if (alignment == getAlignment()) return;
  putAlignment(alignment);
  setChangeMarker();
}

void CRichTextRun::setStyle(HSAtom style) {
  // Compared before the new value is put; afterwards the two would always be equal and the old
  // font would stay.
  if (style != getStyle()) dropFont();
  put(sm_fontStyleKey, style);
}

void CRichTextRun::setWeight(int32_t weight) {
  if (weight != getWeight()) {
    dropFont();
    setChangeMarker();
  }
  put(sm_fontWeightKey, weight);
}

void CRichTextRun::setFontFamily(const std::vector<HSAtom>& names) {
  // Drops the font even when the names are the same.
  dropFont();
  setChangeMarker();
  put(sm_fontFamilyKey, names);
}

void CRichTextRun::setStretch(HSAtom stretch) {
  if (stretch != getStretch()) {
    dropFont();
    setChangeMarker();
  }
  put(sm_fontStretchKey, stretch);
}

void CRichTextRun::dropFont() {
  // The imitated slant and weight made up for what the old font lacked; kept, they would distort
  // the next one.
  setSynthItalic(false);
  setSynthBold(false);
  setFont(0);
}

void CRichTextRun::setFont(HSAtom name, MoxObj resources) {
  // Resources and name both have to be in place before loadFont, which looks up the one in the
  // other.
  resources_ = resources;
  put(sm_textFontKey, name);
  loadFont();
}

bool CRichTextRun::setFontFromCSSData(const CSSFontData& data) {
  const std::vector<HSAtom> own = getFontFamily(), others = data.getFamilyNames();
  // Only the first family of each list is compared, and an empty list on either side means no
  // match.
  if (own.empty() || others.empty() || own.front() != others.front() || getWeight() != data.weight ||
      getStyle() != data.style || getStretch() != data.stretch)
    return false;
  setFont(data.getResourceName(), data.resources);
  return true;
}

void CRichTextRun::loadFont() {
  const HSAtom name = getFont();
  PDFont font;
  // A font that cannot be got from the resources leaves a null one instead of raising, and the
  // measures then rest on what MeasuredFont::of makes of that.
  if (name != 0 && name != kNoAtom) guarded([&] { font = PDModel::fontFromObject(FontGet(resources_, name)); });
  font_ = MeasuredFont::of(font);
  // Widths are at size 1, so a new font makes them stale while a new size does not.
  widths_.reset();
}

void CRichTextRun::setState(const CRichTextState& state) {
  const auto has = [&state](RichTextProperty property) { return state.isUniform(property); };
  if (has(RichTextProperty::kUnderline)) setUnderlined(state.isUnderlined());
  if (has(RichTextProperty::kStrikethrough)) setStrikethrough(state.isStrikethrough());
  if (has(RichTextProperty::kSuperscript)) setSuperscript(state.isSuperscript());
  if (has(RichTextProperty::kSubscript)) setSubscript(state.isSubscript());
  if (has(RichTextProperty::kFontSize)) setFontSize(state.getFontSize());
  // Comes before style, weight, stretch and family, whose setters can drop the font again. After a
  // uniform family the run has no font until one is chosen.
  if (has(RichTextProperty::kFont)) setFont(state.getFont());
  if (has(RichTextProperty::kAlignment)) setAlignment(state.getAlignment());
  if (has(RichTextProperty::kStyle)) setStyle(state.getStyle());
  if (has(RichTextProperty::kWeight)) setWeight(state.getWeight());
  if (has(RichTextProperty::kStretch)) setStretch(state.getStretch());
  if (has(RichTextProperty::kColor)) setColor(state.getColor());
  if (has(RichTextProperty::kFamily)) setFontFamily(state.getFontFamily());
  clearEndsLine();
}

// --- Its text -----------------------------------------------------------------------------------------------------

void CRichTextRun::replaceText(std::u16string_view text, int32_t from, int32_t to) {
  from = std::clamp(from, 0, getNChars());
  to = std::clamp(to, from, getNChars());
  text_.replace(std::size_t(from), std::size_t(to - from), text);
  widths_.reset();
  if (lineEnd_ && lineEnd_->index >= to)
    lineEnd_->index += int32_t(text.size()) - (to - from);  // it moves with the text behind it
  else if (lineEnd_ && lineEnd_->index > from)
    lineEnd_.reset();
  setChangeMarker();
}

// Split at 2, a run "abcdef" that starts at 10 keeps "ab", and the rest "cdef" starts at 12.
CRichTextRun CRichTextRun::split(int32_t at) {
  CRichTextRun rest = *this;
  rest.replaceText({}, 0, at);
  replaceText({}, at, getNChars());
  // Has to follow the shortening of this run, whose end index is where the rest begins.
  rest.setIndices(getEndIndex());
  // A line end exactly at the cut, or at the run's start, comes out as 0 in the rest and is
  // dropped; one further on stays with the rest, counted from its new start.
  if (rest.lineEnd_ && rest.lineEnd_->index == 0) rest.clearEndsLine();
  clearEndsLine();
  removeParagraphTag();
  return rest;
}

void CRichTextRun::merge(const CRichTextRun& other) {
  std::optional<LineEnd> lineEnd = other.lineEnd_;
  // Done before the text is appended, while getNChars still gives the old length: a line end at 3
  // in the other run, behind 4 characters here, becomes 7. This run's own line end is given up.
  if (lineEnd) lineEnd->index += getNChars();
  appendText(other.text_);
  lineEnd_ = lineEnd;
  endsParagraph_ = other.endsParagraph_;
}

// A run from 10 to 16 asked for 12 to 20 gives 12 to 16. The range has to overlap the run: substr
// throws when it begins behind the end.
CRichTextRun CRichTextRun::getPart(int32_t from, int32_t to) const {
  from = std::max(from, start_);
  to = std::min(to, getEndIndex());
  CRichTextRun part(*this, from, getUnits().substr(std::size_t(from - start_), std::size_t(to - from)));
  // The paragraph ends with the run's last character, so a part that stops earlier must not carry
  // the mark.
  if (to < getEndIndex()) part.removeParagraphTag();
  return part;
}

int32_t CRichTextRun::getIndexForChar(char16_t character) const {
  const std::size_t found = text_.find(character);
  return found == text_.npos ? -1 : int32_t(found) + 1;
}

std::optional<int32_t> CRichTextRun::getEndsLine(int32_t index) const {
  if (!lineEnd_ || lineEnd_->index != index - start_) return std::nullopt;
  return lineEnd_->line;
}

void CRichTextRun::updateLine(int32_t by) {
  if (lineEnd_) lineEnd_->line += by;
}

// --- Measures -----------------------------------------------------------------------------------------------------

void CRichTextRun::updateSizes() {
  // Asks the base class, which reads the record; this class's own getFontSize would answer the old
  // value.
  fontSize_ = RichTextFormat::getFontSize();
  displayFontSize_ = isSuperscript() || isSubscript() ? fontSize_ / 2 : fontSize_;
}

// At size 12 the display size is 6, so a superscript rises by 4.8 points and a subscript sinks by
// 1.5.
HSFixed CRichTextRun::getTextRise() const {
  if (isSuperscript()) return HFFixedMulDiv(displayFontSize_, 4, 5);
  return isSubscript() ? -displayFontSize_ / 4 : 0;
}

HSFixed CRichTextRun::getHeight() const {
  const PDFontMetrics& metrics = font_->metrics();
  // The subtraction is done in 64 bits, where two fixed-point values cannot overflow. The full
  // size is used, so a superscript counts as high as plain text: a box from -250 to 750 at size 12
  // gives 12 points.
  const HSFixed height = HFFixedSaturate(std::abs(int64_t{metrics.boxTop} - metrics.boxBottom));
  return HFFixedMulDiv(height, fontSize_, kThousand);
}

HSFixed CRichTextRun::getXHeight() const {
  const PDFontMetrics& metrics = font_->metrics();
  return HFFixedMulDiv(HFFixedSum(metrics.xHeight * kFixedOne, metrics.boxBottom), fontSize_, kThousand);
}

HSFixed CRichTextRun::getDisplayDescent() const {
  const PDFontMetrics& metrics = font_->metrics();
  // The descent is a whole number and needs converting, while the box is fixed-point already. A
  // font that gives 0 is measured by the bottom of its box.
  const HSFixed descent = metrics.descent ? metrics.descent * kFixedOne : metrics.boxBottom;
  return HFFixedMulDiv(descent, displayFontSize_, kThousand);
}

HSFixed CRichTextRun::getDescent() const { return HFFixedSum(getTextRise(), getDisplayDescent()); }

// The index counts from the run's first character and is not checked, so it has to lie within the
// text.
HSFixed CRichTextRun::getWidth(int32_t index) const {
  return HavrSupport::multiplyFixed(font_->width(text_[std::size_t(index)]), displayFontSize_);
}

// White space here is what no reader sees at the end of a line; a tab is not.
const CRichTextRun::Widths& CRichTextRun::widths() const {
  if (widths_) return *widths_;
  Widths& widths = widths_.emplace();
  bool isLeading = true;
  for (const char16_t unit : text_) {
    const HSFixed width = font_->width(unit);
    widths.all += width;
    const bool isWhite = unit == u' ' || IsHardBreak(CharClassFromUCS(unit, false));
    isLeading = isLeading && isWhite;
    if (isLeading) widths.leadingWhite += width;
    // Starts again from 0 at each visible character, so what remains is the white space at the
    // end. For white space alone, leading and trailing both equal the whole width.
    widths.trailingWhite = isWhite ? widths.trailingWhite + width : 0;
  }
  return widths;
}

HSFixed CRichTextRun::getRunWidth(bool trimTrailing) const {
  return scaled(widths().all - (trimTrailing ? widths().trailingWhite : 0), displayFontSize_);
}

int32_t CRichTextRun::getIndexFromOffset(HSFixed x) const {
  // The distance is brought to size 1, in which the traverser measures; getOffsetFromIndex goes
  // the other way and scales its result.
  return CStringTraverser(text_, font_).indexFromOffset(HavrSupport::divideFixed(x, displayFontSize_)).index;
}

HSFixed CRichTextRun::getOffsetFromIndex(int32_t index, bool includeTrailing) const {
  return scaled(CStringTraverser(text_, font_).offsetFromIndex(index, includeTrailing).offset, displayFontSize_);
}

// For white space alone, the trimmed box is turned inside out: a line from its left to its right side still covers it.
HSFixedRect CRichTextRun::getBBox(bool trimWhite) const {
  const HSFixed baseline = HFFixedSum(origin_.v, getTextRise());
  HSFixedRect box{.left = origin_.h,
                  .top = HFFixedSum(baseline, HFFixedMulDiv(font_->metrics().boxTop, displayFontSize_, kThousand)),
                  .right = HFFixedSum(origin_.h, getRunWidth(trimWhite)),
                  .bottom = HFFixedSum(baseline, getDisplayDescent())};
  // The right side was already reckoned from the untrimmed origin, so only the left moves here.
  // With origin 100, a full width of 40, 3 leading and 5 trailing, the box runs from 103 to 135.
  if (trimWhite) box.left = HFFixedSum(box.left, scaled(widths().leadingWhite, displayFontSize_));
  return box;
}

PDColorValue HSUns32ToColorValue(uint32_t packed) {
  // Just the one value with all bits set is replaced; others are passed on as they are, top byte
  // included.
  return HSInt32ToPDColorValue(packed == UINT32_MAX ? 0 : packed, kColorRGB);
}
