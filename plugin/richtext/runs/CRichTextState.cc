/*
 * Gathers the look that runs share and changes it property by property. The first run goes through
 * set, which copies its look and makes all properties count; further runs go through update, which
 * keeps the values and only takes out what differs. The setters write the value into the record
 * that the base class holds and make the property count again. Those that bear on the choice of a
 * font also set the font name to 0.
 */
#include "plugin/richtext/runs/CRichTextState.h"

#include "host/api/HavrSupport.h"
#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/richtext/runs/CRichTextRun.h"

void CRichTextState::set(const CRichTextRun& run) {
  static_cast<RichTextFormat&>(*this) = run;
  uniform_.set();
}

void CRichTextState::update(const CRichTextRun& run) {
  // Only ever clears: with sizes 12, 14 and 12 the second run takes the size out, and the third
  // does not bring it back, though the value held is still 12.
  const auto keep = [this](RichTextProperty property, bool isSame) {
    if (!isSame) setUniform(property, false);
  };
  const std::vector<HSAtom> family = getFontFamily(), runFamily = run.getFontFamily();
  keep(RichTextProperty::kUnderline, isUnderlined() == run.isUnderlined());
  keep(RichTextProperty::kStrikethrough, isStrikethrough() == run.isStrikethrough());
  keep(RichTextProperty::kSuperscript, isSuperscript() == run.isSuperscript());
  keep(RichTextProperty::kSubscript, isSubscript() == run.isSubscript());
  keep(RichTextProperty::kFontSize, getFontSize() == run.getFontSize());
  keep(RichTextProperty::kFont, getFont() == run.getFont());
  // Only the first names are compared, and a side without names agrees with anything.
  keep(RichTextProperty::kFamily, family.empty() || runFamily.empty() || family.front() == runFamily.front());
  keep(RichTextProperty::kAlignment, getAlignment() == run.getAlignment());
  keep(RichTextProperty::kColor, HFPDColorValueEqual(getColor(), run.getColor()));
  keep(RichTextProperty::kStyle, getStyle() == run.getStyle());
  keep(RichTextProperty::kWeight, getWeight() == run.getWeight());
  keep(RichTextProperty::kStretch, getStretch() == run.getStretch());
}

void CRichTextState::apply(RichTextProperty property, HSAtom key, CAgg value) {
  setUniform(property);
  put(key, std::move(value));
}

void CRichTextState::setSuperscript(bool superscript) {
  // The two setters call each other only to switch off, so this ends after one step. Both
  // properties count afterwards.
  if (superscript) setSubscript(false);
  apply(RichTextProperty::kSuperscript, sm_superScriptKey, superscript);
}

void CRichTextState::setSubscript(bool subscript) {
  if (subscript) setSuperscript(false);
  apply(RichTextProperty::kSubscript, sm_subScriptKey, subscript);
}

void CRichTextState::setFontSize(HSFixed size) {
  apply(RichTextProperty::kFontSize, sm_textSizeKey, HavrSupport::fixedToDouble(size));
}

void CRichTextState::setColor(const PDColorValue& color) {
  setUniform(RichTextProperty::kColor);
  putColor(color);
}

void CRichTextState::setAlignment(RichTextAlignment alignment) {
  setUniform(RichTextProperty::kAlignment);
  // A missing alignment reads as left, so setting left then adds no entry; the property counts all
  // the same.
  if (alignment != getAlignment()) putAlignment(alignment);
}

void CRichTextState::setStyle(HSAtom style) {
  // Compared before apply, which overwrites the old style. Setting the same style again keeps the
  // font.
  if (style != getStyle()) setFont(0);
  apply(RichTextProperty::kStyle, sm_fontStyleKey, style);
}

void CRichTextState::setWeight(int32_t weight) {
  // A missing weight reads as 400: setting 400 then keeps the font, setting 700 drops it.
  if (weight != getWeight()) setFont(0);
  apply(RichTextProperty::kWeight, sm_fontWeightKey, weight);
}

void CRichTextState::setStretch(HSAtom stretch) {
  if (stretch != getStretch()) setFont(0);
  apply(RichTextProperty::kStretch, sm_fontStretchKey, stretch);
}

void CRichTextState::setFontFamily(const std::vector<HSAtom>& names) {
  apply(RichTextProperty::kFamily, sm_fontFamilyKey, names);
  setFont(0);
}
