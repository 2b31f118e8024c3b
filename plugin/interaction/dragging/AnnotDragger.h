// Moves comments with the mouse, also onto another page: AnnotDragger(pageView, press, annot).run().
#pragma once

#include <optional>
#include <vector>

#include "plugin/core/geometry/CFPRect.h"
#include "plugin/viewer/CHVPoint.h"

class CLayout;
class CPDAnnot;

class AnnotDragger {
 public:
  // The comments lie on the page view's current page, the one of the press.
  AnnotDragger(HVPageView pageView, CHVPoint press, const std::vector<CPDAnnot*>& annots);
  AnnotDragger(HVPageView pageView, CHVPoint press, CPDAnnot* annot)
      : AnnotDragger(pageView, press, std::vector{annot}) {}

  bool run();  // until the button is released; true when they were moved, as one step that can be undone

 private:
  struct Target {
    int32_t page;
    int32_t turn;    // of the comments, since that page is turned otherwise: in degrees, counterclockwise
    CFPPoint place;  // where the start comes to lie
    bool isPossible;

    CFPRect take(CFPRect rect, const CFPPoint& start) const;
  };

  std::optional<Target> track();
  Target getTargetPageAndCoords(CHVPoint pointer) const;
  void layOutGhost(CLayout& layout, int32_t turn) const;
  void moveAnnots(const Target& target);

  HVPageView pageView_;
  int32_t page_, pageRotation_;
  CHVPoint press_;
  CFPPoint start_;
  std::vector<PDAnnot> annots_;  // a review may take one away meanwhile
  CFPRect bounds_;               // of all of them
  CFPPoint corner_;              // of the first: it comes to lie on the grid
};
