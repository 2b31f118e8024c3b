// The usual look of a text box in the words of style sheets: its font, and what a paragraph has beyond it.
#pragma once

#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/richtext/fonts/CSSFontData.h"
#include "plugin/richtext/runs/RichTextFormat.h"

class CSSStyleData : public CSSFontData {
 public:
  using CSSFontData::CSSFontData;

  void setPropsFromRichTextState(const CRichTextState& state);
  void setProps(const PDColorValue& newColor, RichTextAlignment newAlignment, bool isUnderlined, bool isStruckThrough,
                HSFixed newSize);

  // What free text has as its default style (/DS). A negative size stands for the stored one.
  CHSText createCSSStyleDescriptor(HSFixed size) const;

  PDColorValue color = HFPDColorValueSet(kColorRGB);
  RichTextAlignment alignment = RichTextAlignment::kLeft;
  bool underline = false, strikethrough = false;
  HSFixed fontSize = 0;
};
