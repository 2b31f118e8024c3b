// A line under text.
#pragma once

#include "plugin/model/types/marks/CPDTextMark.h"

class CPDUnderline : public CPDTextLineMark {
 public:
  CPDUnderline(PDDoc document, const HSFixedRect& rect) : CPDTextLineMark(document, rect, Underline_K) {}
  explicit CPDUnderline(PDAnnot annot) : CPDTextLineMark(annot) {}

 protected:
  // In text 14 points high the line runs 2 points above the lower edge, measured along the sides
  // of the quad.
  double getLineHeight() const override { return 1.0 / 7; }
};

void PDUnderlineInit();
void PDUnderlineTerm();
