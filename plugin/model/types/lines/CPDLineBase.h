// What Line and PolyLine have in common: endings such as arrow heads, /LE, as the properties "arrowBegin" and
// "arrowEnd". The interior colour is that of the endings.
#pragma once

#include "plugin/model/types/CPDDrawnAnnot.h"
#include "plugin/model/types/PointLists.h"

class CPDLineBase : public CPDFilledAnnot {
 public:
  using CPDFilledAnnot::CPDFilledAnnot;

  void getParams(CPDParamsRequest& request) override;
  void setParams(CAgg& params) override;

  LineEndings getArrowStyle() const;
  void setArrowStyle(const LineEndings& endings);
  AppearanceParams getAppearanceParams();  // with the endings
  static LineEndings endingsOf(const CAgg& params) {
    return {params[arrowBegin_K].toHSAtom(), params[arrowEnd_K].toHSAtom()};
  }

  // Draws a line with its endings. It stops one width short at an arrow head, and the head stands there. Answers the
  // points that it has drawn.
  static CFPPoints layOutLine(CLayout& layout, CFPPoints points, const LineEndings& endings);
  // A chain and its endings go right to its points.
  static void layOutChain(CLayout& layout, const CFPPoints& points, const LineEndings& endings);
  // Only the endings. Flipped arrows point at one another, but for those that do so anyway.
  static void layOutEndings(CLayout& layout, std::span<const CFPPoint> points, const LineEndings& endings,
                            bool flip = false);
  static bool stopsShort(HSAtom ending);
};
