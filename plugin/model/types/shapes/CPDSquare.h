// A rectangle on the page, with a border that may be cloudy.
#pragma once

#include "plugin/model/types/shapes/CPDBoxShape.h"

class CPDSquare : public CPDBoxShape {
 public:
  CPDSquare(PDDoc document, const HSFixedRect& rect);
  explicit CPDSquare(PDAnnot annot);
};

void PDSquareInit();
void PDSquareTerm();

// What the tool needs while a drag goes from one corner to the other: the properties of the new annotation, and its
// picture meanwhile. Both raise when the rectangle lies outside the page.
void PDSquareSetUpNewParams(PDPage page, const CFPPoint& from, const CFPPoint& to, CAgg& params);
void PDSquareDoLayout(PDPage page, const CFPPoint& from, const CFPPoint& to, CLayout& layout);
