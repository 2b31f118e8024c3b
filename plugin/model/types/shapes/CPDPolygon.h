// An area with any number of corners. Its border can be cloudy: then it is the "cloud" that people draw round things.
#pragma once

#include "plugin/model/CPDAnnot.h"
#include "plugin/model/types/CPDDrawnAnnot.h"
#include "plugin/model/types/PointLists.h"

class CPDPolygon : public CPDFilledAnnot {
 public:
  CPDPolygon(PDDoc document, const HSFixedRect& rect) : CPDFilledAnnot(document, rect, Polygon_K) {}
  explicit CPDPolygon(PDAnnot annot) : CPDFilledAnnot(annot) {}

  void getParams(
      CPDParamsRequest& request) override;  // adds "vertices", with or without the first one again at the end
  void setParams(CAgg& params) override;
  bool setRect(CFPRect inner, const CFPRect* outer = nullptr) override;  // moves and stretches the outline
  HSFixed hitTest(HSFixedPoint point) override;                          // inside only where it is filled
  void doInMovementLayout(CLayout& layout, double dx, double dy, double scale) override;

  // Draw only the sides between these points: as they will be in a new annotation of that intent, and thin and blue.
  static void layOutCreationGhost(CLayout& layout, HSAtom intent, const CFPPoints& points);
  static void layOutManipulationGhost(CLayout& layout, const CFPPoints& points);

 protected:
  MoxObj createAppearance() override;
  HSFixedPoint getOwnHeelPoint() override;  // the first corner
};

void PDPolygonInit();
void PDPolygonTerm();

// What the tools need: the properties of a new polygon, and its picture meanwhile; dragging one corner.
void PDPolygonSetUpNewParams(HSAtom intent, CAgg& params, PDPage page, const CFPPoints& points);
void PDPolygonDoLayOutCreationGhost(CLayout& layout, HSAtom intent, const CFPPoints& points);
void PDPolygonDoVertexMove(CPDAnnot& annot, HVPageView pageView, const CFPPoint& from, const CFPPoint& to);
void PDPolygonDoVertexMovementLayout(const CPDAnnot& annot, const CFPPoint& from, CLayout& layout, const CFPPoint& to);
