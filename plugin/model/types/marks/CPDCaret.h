// The mark of text that is to be inserted. Beside the caret stands a sign when that text is line ends (a paragraph
// sign) or blanks (a small bracket) only. The sign is the property "caretSymbol" (/Sy). It follows changes of the
// contents; a new caret has none, unless it is asked for.
#pragma once

#include "plugin/model/types/CPDDrawnAnnot.h"

class CPDCaret : public CPDDrawnAnnot {
 public:
  CPDCaret(PDDoc document, const HSFixedRect& rect) : CPDDrawnAnnot(document, rect, Caret_K) {}
  explicit CPDCaret(PDAnnot annot) : CPDDrawnAnnot(annot) {}

  void getParams(CPDParamsRequest& request) override;
  void setParams(CAgg& params) override;
  bool canCopy() override { return false; }  // elsewhere there is other text

  // P, S or None.
  HSAtom getSymbol() const { return getName(Sy_K, None_K); }
  void setSymbol(HSAtom symbol);
  static HSAtom deriveSymbolFromCharacter(char16_t character);
  static HSAtom deriveSymbolFromContents(const CEStr& contents);

 protected:
  MoxObj createAppearance() override;

 private:
  void draw(CLayout& layout, HSFixed width, HSFixed height, const PDColorValue& color) const;
};

void PDCaretInit();
void PDCaretTerm();
