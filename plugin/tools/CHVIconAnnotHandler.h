// What sticky notes and attached files share on the page: they are icons that lie above marks and shapes, are hit
// anywhere in their box, and can be moved but not stretched.
#pragma once

#include <algorithm>

#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/interaction/handlers/CHVAnnotAnnotHandler.h"
#include "plugin/model/CPDAnnotFilter.h"
#include "plugin/ui/comments/AnnotConstrain.h"
#include "plugin/viewer/CHVRect.h"

class CHVIconAnnotHandler : public CHVAnnotAnnotHandler {
 public:
  // Where the upper left corner of a new icon goes: far enough from the edge that the icon lies on the page, as one
  // sees it. Icons keep their size when the page is zoomed. On a small page they take more room than on a large one.
  static CHVPoint cornerOnPage(HVPageView pageView, CHVPoint corner) {
    constexpr double kIconSize = 20;
    const CHVRect page(pageView, cropBoxOfCurrentPage(pageView));
    float hScale = 1, vScale = 1;
    HavrView::scaleFactors(pageView, &hScale, &vScale);
    const auto size = int32_t(kIconSize * hScale / std::min(1.0, toDouble(HavrView::pageViewZoom(pageView))));
    return {std::max(page.left, std::min(corner.x, page.right - size)),
            std::max(page.top, std::min(corner.y, page.bottom - size))};
  }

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
