// An open chain of straight lines through any number of points.
#pragma once

#include "plugin/model/CPDAnnot.h"
#include "plugin/model/types/lines/CPDLineBase.h"

class CPDPolyLine : public CPDLineBase {
 public:
  CPDPolyLine(PDDoc document, const HSFixedRect& rect) : CPDLineBase(document, rect, PolyLine_K) {}
  explicit CPDPolyLine(PDAnnot annot) : CPDLineBase(annot) {}

  void getParams(CPDParamsRequest& request) override;  // adds "vertices"
  void setParams(CAgg& params) override;
  bool setRect(CFPRect inner, const CFPRect* outer = nullptr) override;  // moves and stretches the chain
  HSFixed hitTest(HSFixedPoint point) override;
  void doInMovementLayout(CLayout& layout, double dx, double dy, double scale) override;

  // Draw a new chain as it will be, but for the ending under the pointer, and a dragged one thin and blue.
  static void layOutCreationGhost(CLayout& layout, const CFPPoints& points);
  static void layOutManipulationGhost(CLayout& layout, const CFPPoints& points, const LineEndings& endings);

 protected:
  MoxObj createAppearance() override;
  HSFixedPoint getOwnHeelPoint() override;  // the first point
};

void PDPolyLineInit();
void PDPolyLineTerm();

// What the tools need: the properties of a new polyline, and its picture meanwhile; dragging one point.
void PDPolyLineSetUpNewParams(CAgg& params, PDPage page, const CFPPoints& points);
void PDPolyLineDoLayOutCreationGhost(CLayout& layout, const CFPPoints& points);
void PDPolyLineDoVertexMove(CPDAnnot& annot, HVPageView pageView, const CFPPoint& from, const CFPPoint& to);
void PDPolyLineDoVertexMovementLayout(const CPDAnnot& annot, const CFPPoint& from, CLayout& layout, const CFPPoint& to);
