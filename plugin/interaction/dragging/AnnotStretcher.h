// Resizes a comment by one of the eight handles of its rectangle.
#pragma once

#include "host/api/viewer/SelectionVisuals.h"
#include "plugin/core/geometry/CFPRect.h"
#include "plugin/viewer/CHVPoint.h"

class CPDAnnot;

class AnnotStretcher {
 public:
  // Shift keeps the proportions too.
  AnnotStretcher(HVPageView pageView, bool maintainAspect, CHVPoint press, HVDragHandleType handle, CPDAnnot* annot);

  void run();  // until the button is released

 private:
  CFPRect stretchedTo(const CFPPoint& pointer) const;
  CFPRect scaledTo(const CFPPoint& pointer) const;
  CFPRect unturned(const CFPRect& rect) const;
  void constrainAspectRatio(CFPRect& rect) const;

  HVPageView pageView_;
  bool maintainAspect_;
  CHVPoint press_;
  HVDragHandleType handle_;
  CPDAnnot* annot_;
  CFPPoint grip_;  // where it was pressed
  CFPRect start_;
  int32_t slant_;  // degrees; 0 for a comment that stands or lies
  CFPRect cropBox_;
};
