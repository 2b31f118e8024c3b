// An ellipse on the page, with a border that may be cloudy.
#pragma once

#include "plugin/model/types/CPDBoxShape.h"

class CPDCircle : public CPDBoxShape {
 public:
  CPDCircle(PDDoc document, const HSFixedRect& rect) : CPDBoxShape(document, rect, Circle_K) {}
  explicit CPDCircle(PDAnnot annot) : CPDBoxShape(annot) {}

  void doInMovementLayout(CLayout& layout, double dx, double dy, double scale) override;

  static void layOutCreationGhost(CLayout& layout, const CFPRect& rect);      // as it will be
  static void layOutManipulationGhost(CLayout& layout, const CFPRect& rect);  // a thin blue line

 protected:
  MoxObj createAppearance() override;
  double distanceToOutline(const CFPRect& rect, const CFPPoint& point) const override;
};

void PDCircleInit();
void PDCircleTerm();

// For the tool, from the corner where a drag began to where it is now: what a new annotation needs, and its picture
// meanwhile. Both raise when the rectangle lies outside the page.
void PDCircleSetUpNewParams(PDPage page, const CFPPoint& from, const CFPPoint& to, CAgg& params);
void PDCircleDoLayout(PDPage page, const CFPPoint& from, const CFPPoint& to, CLayout& layout);
