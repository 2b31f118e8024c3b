// What Line and PolyLine have in common: endings such as arrow heads, /LE, as the properties "arrowBegin" and
// "arrowEnd". The interior colour is that of the endings.
#pragma once

#include "plugin/model/types/CPDDrawnAnnot.h"
#include "plugin/model/types/PointLists.h"

struct LineEndings {
  HSAtom begin = None_K, end = None_K;
  friend bool operator==(const LineEndings&, const LineEndings&) = default;
};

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

  // Draws a chain of points with its endings. It stops short of an arrow head, which would have a blunt point
  // otherwise.
  static void layOutChain(CLayout& layout, const CFPPoints& points, HSAtom begin, HSAtom end);
  // Only the endings. Flipped arrows point at one another, but for those that do so anyway.
  static void layOutEndings(CLayout& layout, std::span<const CFPPoint> points, HSAtom begin, HSAtom end,
                            bool flip = false);
  static bool stopsShort(HSAtom ending);
  // The part of the line that is drawn when it stops short of its heads.
  static CFPPoints withoutHeads(const CLayout& layout, CFPPoints points, HSAtom begin, HSAtom end);
};
