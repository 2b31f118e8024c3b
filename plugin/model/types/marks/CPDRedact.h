// Parts of a page that are to be removed. Until then they are outlined; while the pointer rests on the mark they look
// as they will afterwards: filled, with an overlay text such as "Confidential".
#pragma once

#include "plugin/model/types/marks/CPDTextMark.h"

class CPDRedact : public CPDTextMark {
 public:
  CPDRedact(PDDoc document, const HSFixedRect& rect) : CPDTextMark(document, rect, Redact_K) {}
  explicit CPDRedact(PDAnnot annot) : CPDTextMark(annot) {}

  void getParams(CPDParamsRequest& request) override;
  void setParams(CAgg& params) override;
  HSFixed hitTest(HSFixedPoint point) override;  // what is not marked stays: a miss is a miss
  MoxObj generateAppearance(bool force) override;

  PDColorValue getFillColor() const { return getColor(IC_K); }
  void setFillColor(const PDColorValue& color);

 protected:
  MoxObj createAppearance() override;  // the outlines

 private:
  struct Overlay;

  FixedQuadVector getRegions() const;  // the quads, else the rectangle
  MoxObj createRedactedLook(bool isFilled);
  void setOverlayCodes(CAgg& codes);
};

void PDRedactInit();
void PDRedactTerm();
