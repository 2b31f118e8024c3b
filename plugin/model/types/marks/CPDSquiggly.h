// A wavy line under text: something is wrong with it. The wave is a pattern that all such marks of a document share.
#pragma once

#include "plugin/model/types/marks/CPDTextMark.h"

class CPDSquiggly : public CPDTextLineMark {
 public:
  CPDSquiggly(PDDoc document, const HSFixedRect& rect) : CPDTextLineMark(document, rect, Squiggly_K) {}
  explicit CPDSquiggly(PDAnnot annot) : CPDTextLineMark(annot) {}

 protected:
  double getLineHeight() const override { return 1.0 / 56; }
  void drawLine(CLayout& layout, const HSFixedQuad& quad) override;

 private:
  MoxObj createWave(HSFixed length);
};

void PDSquigglyInit();
void PDSquigglyTerm();
