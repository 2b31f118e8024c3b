// A line through text: it is to go.
#pragma once

#include "plugin/model/types/marks/CPDTextMark.h"

class CPDStrikeOut : public CPDTextLineMark {
 public:
  CPDStrikeOut(PDDoc document, const HSFixedRect& rect) : CPDTextLineMark(document, rect, StrikeOut_K) {}
  explicit CPDStrikeOut(PDAnnot annot) : CPDTextLineMark(annot) {}

 protected:
  double getLineHeight() const override { return 3.0 / 7; }
};

void PDStrikeOutInit();
void PDStrikeOutTerm();
