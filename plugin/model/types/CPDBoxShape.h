// What Square and Circle have in common: they fill their rectangle, and differ only in the outline.
#pragma once

#include "plugin/model/types/CPDDrawnAnnot.h"

class CPDBoxShape : public CPDFilledAnnot {
 public:
  using CPDFilledAnnot::CPDFilledAnnot;

  // Inside only where it is filled; else the border alone is hit, with all that reaches out of the rectangle.
  HSFixed hitTest(HSFixedPoint point) override;

 protected:
  // Adds the outline to a layout, so far inside the rectangle. Its clouds are counted for the whole of it.
  using AddOutline = void(CLayout& layout, const AppearanceParams& params, const CFPRect& rect, double inset);

  MoxObj createFormWith(AddOutline& addOutline);
  static void layOutWith(AddOutline& addOutline, CLayout& layout, const AppearanceParams& params, const CFPRect& rect);

  // Negative inside.
  virtual double distanceToOutline(const CFPRect& rect, const CFPPoint& point) const = 0;
};
