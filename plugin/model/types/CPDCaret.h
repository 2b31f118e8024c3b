// The mark of text that is to be inserted. Beside the caret stands a sign when the text is line ends (a paragraph sign)
// or blanks (a small bracket) only. The sign follows the contents, unless the property "caretSymbol" names one.
#pragma once

#include <optional>

#include "plugin/model/types/CPDDrawnAnnot.h"

class CPDCaret : public CPDDrawnAnnot {
 public:
  CPDCaret(PDDoc document, const HSFixedRect& rect);
  explicit CPDCaret(PDAnnot annot);

  void getParams(CPDParamsRequest& request) override;
  void setParams(CAgg& params) override;
  bool canCopy() override { return false; }  // elsewhere there is other text
  MoxObj generateAppearance(bool force) override;

  // P, S or None.
  HSAtom getSymbol() const;
  void setSymbol(HSAtom symbol);
  HSAtom deriveSymbolFromContents();
  static HSAtom deriveSymbolFromCharacter(char16_t character);

 protected:
  MoxObj createAppearance() override;

 private:
  void draw(CLayout& layout, HSFixed width, HSFixed height, const PDColorValue& color) const;

  // Drawn next, whatever the contents are. A new caret has that of its file: none at first, even with contents.
  std::optional<HSAtom> pendingSymbol_;
};

void PDCaretInit();
void PDCaretTerm();
