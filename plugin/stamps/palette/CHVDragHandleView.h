// The grip in the lower right corner of a window, by which it is made larger and smaller.
#pragma once

#include "host/api/views/CanvasBrushes.h"
#include "host/api/views/WindowPlacing.h"
#include "plugin/stamps/palette/CHVCustomDrawView.h"

class CHVDragHandleView final : public CHVCustomDrawView {
 public:
  // The class is final, so virtual calls that come while create() runs already reach the functions
  // below.
  CHVDragHandleView(HVWindow window, HVView parent) : window_(window) { create(parent); }

 private:
  static constexpr int32_t s_iWidth = 13, s_iHeight = 9, kMargin = 2;

  HVDimensions DoGetDesiredSize() override { return {s_iWidth, s_iHeight}; }

  void DoDraw(HVCanvas canvas, const HVRect& bounds) override {
    const int32_t right = bounds.right - kMargin, bottom = bounds.bottom - kMargin;
    HavrViewUserInterface::setBrush(canvas, kBrushFrame);
    // The lengths are 7, 4 and 1, which gives three slanting strokes across the corner. In a view
    // 13 wide and 9 high the longest runs from (4, 7) to (11, 0).
    for (int32_t length = s_iHeight - kMargin; length > 0; length -= 3)
      HavrViewUserInterface::drawLine(canvas, right - length, bottom, right, bottom - length, 1);
  }

  bool DoClick(int32_t, int32_t) override {
    HavrView::beginResizingWindow(window_);
    return true;
  }

  HVWindow window_;
};
