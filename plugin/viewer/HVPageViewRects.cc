/*
 * Draws, inverts or invalidates an outline and its corner handles on a page view. The functions
 * that take an annotation get its rectangle through withRectOf and then do the same work as those
 * that take a rectangle. The handles come from HVRectGetHandles in each case, so that the places
 * invalidated match the places drawn.
 */
#include "plugin/viewer/HVPageViewRects.h"

#include "host/api/HavrView.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/viewer/HVRect.h"

namespace {

class DrawingColor {
 public:
  DrawingColor(HVPageView pageView, const PDColorValue& color) : pageView_(pageView) {
    // The old color must be read before the new one is set; the destructor puts it back.
    HavrView::drawingColor(pageView, &saved_);
    HavrView::setDrawingColor(pageView, &color);
  }
  ~DrawingColor() {
    guarded([this] { HavrView::setDrawingColor(pageView_, &saved_); });
  }
  DrawingColor(const DrawingColor&) = delete;
  DrawingColor& operator=(const DrawingColor&) = delete;

 private:
  HVPageView pageView_;
  PDColorValue saved_;
};

template <class Work>
void withRectOf(HVPageView pageView, PDAnnot annot, Work&& work) {
  // If the rectangle cannot be had, the work is not done and the error goes no farther.
  guarded([&] {
    HVRect rect;
    HavrView::annotationToDevice(pageView, annot, &rect);
    work(rect);
  });
}

}  // namespace

void HVPageViewDrawRectHandles(HVPageView pageView, const HVRect& rect) {
  for (const HVRect& handle : HVRectGetHandles(rect)) HavrView::fillRect(pageView, &handle);
}

void HVPageViewDrawRectWithHandles(HVPageView pageView, const HVRect& rect, const PDColorValue& color,
                                   int32_t lineWidth) {
  const DrawingColor drawing(pageView, color);
  HavrView::drawDashedRect(pageView, &rect, lineWidth, nullptr, 0);
  HVPageViewDrawRectHandles(pageView, rect);
}

void HVPageViewDrawAnnotRectWithHandles(HVPageView pageView, PDAnnot annot, const PDColorValue* color,
                                        int32_t lineWidth) {
  const PDColorValue black = HFPDColorValueSet(kColorRGB);
  withRectOf(pageView, annot, [&](const HVRect& rect) {
    HVPageViewDrawRectWithHandles(pageView, rect, color ? *color : black, lineWidth);
  });
}

void HVPageViewInvalidateRectOutline(HVPageView pageView, const HVRect& rect, int32_t width) {
  const auto [left, top, right, bottom] = rect;
  // Only the border is painted anew, not the inside: for 10, 10, 110, 60 and a width of 2, the
  // upright strips span 10 to 12 and 108 to 110. The strips overlap in the corners, which does no
  // harm when invalidating.
  const HVRect strips[] = {{left, top, left + width, bottom},
                           {right - width, top, right, bottom},
                           {left, top, right, top + width},
                           {left, bottom - width, right, bottom}};
  for (const HVRect& strip : strips) HavrView::invalidate(pageView, &strip);
}

void HVPageViewInvalidateRectHandles(HVPageView pageView, const HVRect& rect) {
  for (const HVRect& handle : HVRectGetHandles(rect)) HavrView::invalidate(pageView, &handle);
}

void HVPageViewInvalidateRectWithHandles(HVPageView pageView, const HVRect& rect, int32_t width) {
  HVPageViewInvalidateRectOutline(pageView, rect, width);
  HVPageViewInvalidateRectHandles(pageView, rect);
}

void HVPageViewInvalidateAnnotRectWithHandles(HVPageView pageView, PDAnnot annot, int32_t width) {
  withRectOf(pageView, annot, [&](const HVRect& rect) { HVPageViewInvalidateRectWithHandles(pageView, rect, width); });
}

void HVPageViewInvertRectWithHandles(HVPageView pageView, const HVRect& rect) {
  HavrView::invertOutline(pageView, &rect);
  HVRect inside = rect;  // without the outline, which must not be inverted back
  HVRectInset(inside, 1, 1);
  for (const HVRect& handle : HVRectGetHandles(rect)) {
    HVRect filled;
    // Of a handle of 6 x 6, this leaves the 5 x 5 pixels that are not on the outline.
    HVRectIntersect(inside, handle, &filled);
    HavrView::invertRect(pageView, &filled);
  }
}
