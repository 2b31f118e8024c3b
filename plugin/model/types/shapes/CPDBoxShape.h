// What Square and Circle have in common: they fill their rectangle, and differ only in the outline.
#pragma once

#include "plugin/core/geometry/CFPPoint.h"
#include "plugin/model/types/CPDDrawnAnnot.h"

struct BoxOutline {
  const CLazyAtom& subtype;
  // Adds the path to a layout, so far inside the rectangle. Its clouds are counted for the whole of it.
  void (*add)(CLayout& layout, const AppearanceParams& params, const CFPRect& rect, double inset);
  double (*distance)(const CFPRect& rect, const CFPPoint& point);  // negative inside
  bool isRound;
};

class CPDBoxShape : public CPDFilledAnnot {
 public:
  CPDBoxShape(PDDoc document, const HSFixedRect& rect, const BoxOutline& outline)
      : CPDFilledAnnot(document, rect, outline.subtype), outline_(outline) {}
  CPDBoxShape(PDAnnot annot, const BoxOutline& outline) : CPDFilledAnnot(annot), outline_(outline) {}

  // The inside is hit only when it is filled, else the border alone, with all that reaches out of the rectangle.
  HSFixed hitTest(HSFixedPoint point) override;
  void doInMovementLayout(CLayout& layout, double dx, double dy, double scale) override;

  static void layOutCreationGhost(CLayout& layout, const BoxOutline& outline, const CFPRect& rect);  // as it will be
  static void layOutManipulationGhost(CLayout& layout, const BoxOutline& outline, const CFPRect& rect);  // thin, blue

 protected:
  MoxObj createAppearance() override;

 private:
  const BoxOutline& outline_;
};
