/*
 * Turns the look of a state into one line of style sheet text. The font properties go to the base
 * class and the rest into the fields here, whether or not the state says that they count.
 * createCSSStyleDescriptor then appends alignment, colour and decoration to the font descriptor of
 * the base class.
 */
#include "plugin/richtext/runs/CSSStyleData.h"

#include <cstdio>
#include <string>

#include "plugin/richtext/runs/CRichTextState.h"

void CSSStyleData::setPropsFromRichTextState(const CRichTextState& state) {
  CSSFontData::setPropsFromRichTextState(state);
  setProps(state.getColor(), state.getAlignment(), state.isUnderlined(), state.isStrikethrough(), state.getFontSize());
}

void CSSStyleData::setProps(const PDColorValue& newColor, RichTextAlignment newAlignment, bool isUnderlined,
                            bool isStruckThrough, HSFixed newSize) {
  color = newColor;
  alignment = newAlignment;
  underline = isUnderlined;
  strikethrough = isStruckThrough;
  fontSize = newSize;
}

CHSText CSSStyleData::createCSSStyleDescriptor(HSFixed size) const {
  // The conversion changes its argument, so it works on a copy; a colour that cannot be converted
  // is replaced by the default one.
  PDColorValue shown = color;
  if (!HFPDColorValueConvert(shown, kColorRGB)) shown = HFPDColorValueSet(kColorRGB);
  const HFColorBytes rgb = HFPDColorValueGetRGB(shown);
  // Room for "#", six digits and the closing zero: 255, 128 and 0 give "#FF8000".
  char code[8];
  std::snprintf(code, sizeof code, "#%02X%02X%02X", rgb.red, rgb.green, rgb.blue);

  const char* const side = alignment == RichTextAlignment::kRight    ? "right"
                           : alignment == RichTextAlignment::kCenter ? "center"
                                                                     : "left";
  std::string text = std::string("; text-align:") + side + "; color:" + code;
  if (underline || strikethrough) text += "; text-decoration:";
  if (underline) text += "underline";
  // The leading blank parts the two words when both apply.
  if (strikethrough) text += " line-through";
  return createCSSFontDescriptor(size < 0 ? fontSize : size) + CHSText(text + " ");
}
