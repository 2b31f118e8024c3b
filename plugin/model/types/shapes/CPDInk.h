// Strokes drawn by hand. Its rectangle always lies round them, so that a new rectangle moves and stretches the ink.
#pragma once

#include <vector>

#include "plugin/model/types/CPDDrawnAnnot.h"
#include "plugin/model/types/PointLists.h"

class CPDInk : public CPDDrawnAnnot {
 public:
  CPDInk(PDDoc document, const HSFixedRect& rect) : CPDDrawnAnnot(document, rect, Ink_K) {}
  explicit CPDInk(PDAnnot annot) : CPDDrawnAnnot(annot) {}

  // The property "gestures": a vector of strokes, each a vector of points.
  void getParams(CPDParamsRequest& request) override;
  void setParams(CAgg& params) override;

  bool setRect(CFPRect inner, const CFPRect* outer = nullptr) override;
  HSFixed hitTest(HSFixedPoint point) override;
  void doInMovementLayout(CLayout& layout, double dx, double dy, double scale) override;

  static void layOutManipulationGhost(CLayout& layout, std::span<const CFPPoint> points);

 protected:
  MoxObj createAppearance() override;
  HSFixedPoint getOwnHeelPoint() override;  // where the pen came down first

 private:
  std::vector<CFPPoints> getStrokes() const;
  void setStrokes(const std::vector<CFPPoints>& strokes);
};

void PDInkInit();
void PDInkTerm();
