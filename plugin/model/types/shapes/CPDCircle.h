// An ellipse on the page, with a border that may be cloudy.
#pragma once

#include "plugin/model/types/shapes/CPDBoxShape.h"

class CPDCircle : public CPDBoxShape {
 public:
  CPDCircle(PDDoc document, const HSFixedRect& rect);
  explicit CPDCircle(PDAnnot annot);
};

void PDCircleInit();
void PDCircleTerm();

// What the tool needs; the functions in CPDSquare.h do the same.
void PDCircleSetUpNewParams(PDPage page, const CFPPoint& from, const CFPPoint& to, CAgg& params);
void PDCircleDoLayout(PDPage page, const CFPPoint& from, const CFPPoint& to, CLayout& layout);
