// Turns a comment round its centre: by a degree for each point that the pointer moves up or to the left.
#pragma once

#include "plugin/viewer/CHVPoint.h"

class CPDAnnot;

class AnnotRotater {
 public:
  AnnotRotater(HVPageView pageView, CHVPoint press, CPDAnnot* annot)
      : pageView_(pageView), press_(press), annot_(annot) {}

  bool run();  // until the button is released; true when it was turned

 private:
  HVPageView pageView_;
  CHVPoint press_;
  CPDAnnot* annot_;
};
