// What sticky notes and attached files share on the page: they are icons that lie above marks and shapes, are hit
// anywhere in their box, and can be moved but not stretched.
#pragma once

#include "plugin/interaction/handlers/CHVAnnotAnnotHandler.h"
#include "plugin/model/CPDAnnotFilter.h"

class CHVIconAnnotHandler : public CHVAnnotAnnotHandler {
 public:
  uint32_t getHVAuthoringEditOps() const override { return kEditOpsOfMovable; }

  HSFixed getLayerEx(PDAnnot annot, HVPageView) override {
    constexpr HSFixed kIconLayer = 3 * kFixedOne, kHiddenLayer = -kFixedOne;
    return commentOf(annot) && !isShown(annot) ? kHiddenLayer : kIconLayer;
  }
  bool ptInAnnotViewBBox(HVPageView, PDAnnot annot, int32_t, int32_t) override { return isShown(annot); }
  void finishAppearanceDrawing(PDAnnot annot, HVPageView pageView, const HVRect&, const HVRect&) override {
    drawFocus(annot, pageView);
    drawStatus(annot, pageView);
  }

 private:
  static bool isShown(PDAnnot annot) {
    CPDAnnot* const comment = commentOf(annot);
    return comment && gCPDAnnotFilter->should(CPDFilterCategory::kFilterView, comment);
  }
};
