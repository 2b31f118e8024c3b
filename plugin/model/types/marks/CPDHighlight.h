// Text marked as with a felt pen: the colour darkens the page and leaves the text readable. Where the user does not
// allow transparency it is an outline.
#pragma once

#include "plugin/model/types/marks/CPDTextMark.h"

class CPDHighlight : public CPDTextMark {
 public:
  CPDHighlight(PDDoc document, const HSFixedRect& rect) : CPDTextMark(document, rect, Highlight_K) {}
  explicit CPDHighlight(PDAnnot annot);

  HSFixed hitTest(HSFixedPoint point) override;
  // Highlights that would hide the text are drawn anew. That is no change of the document.
  void maybeUpgradeOldNote() override;

 protected:
  MoxObj createAppearance() override;

 private:
  bool hidesText() const;
};

void PDHighlightInit();
void PDHighlightTerm();
