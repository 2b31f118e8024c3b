// Moves one point of a line, a polygon or a callout. What becomes of the comment is up to its handler.
#pragma once

#include <vector>

#include "plugin/viewer/CHVPoint.h"

class CPDAnnot;

class AnnotVertexDragger {
 public:
  // Index 0 stands for the body of the comment. With Shift the end of a line turns round the first of the other points.
  AnnotVertexDragger(HVPageView pageView, const CFPPoint& vertex, CHVPoint press, CPDAnnot* annot, int32_t index,
                     std::vector<CFPPoint> otherPoints = {})
      : pageView_(pageView),
        vertex_(vertex),
        press_(press),
        annot_(annot),
        index_(index),
        otherPoints_(std::move(otherPoints)) {}

  void run();  // until the button is released

 private:
  HVPageView pageView_;
  CFPPoint vertex_;
  CHVPoint press_;
  CPDAnnot* annot_;
  int32_t index_;
  std::vector<CFPPoint> otherPoints_;
};
