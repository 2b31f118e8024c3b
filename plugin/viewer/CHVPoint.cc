/*
 * Converts points between device pixels and page coordinates through the host, and tests whether a
 * pixel lies on the current page.
 */
#include "plugin/viewer/CHVPoint.h"

#include "host/api/HavrView.h"
#include "host/api/PDModel.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/core/geometry/CFPRect.h"

CHVPoint::CHVPoint(HVPageView pageView, const CFPPoint& point) {
  if (!pageView) raiseHostError(kErrorBadParameter);
  const HSFixedPoint fixed = point.toFixedPoint();
  HavrView::pointToDevice(pageView, &fixed, &x, &y);
}

CFPPoint CHVPoint::toUserSpace(HVPageView pageView) const {
  if (!pageView) raiseHostError(kErrorBadParameter);
  HSFixedPoint point;
  HavrView::pointToPage(pageView, x, y, &point);
  return CFPPoint::fromFixed(point);
}

CFPPoint CHVPoint::toUserSpace(HVPageView pageView, int8_t direction) const {
  // Snapping follows the conversion, because it works on page coordinates and not on pixels.
  return toUserSpace(pageView).maybeSnapToGrid(pageView, direction);
}

bool isPointOnPage(HVPageView pageView, int32_t x, int32_t y) {
  // Without a page there is no crop box, so this check has to come first. Box and point are then
  // compared in page coordinates.
  const PDPage page = HavrView::pageOfPageView(pageView);
  if (!page) return false;
  HSFixedRect box;
  PDModel::pageCropBox(page, &box);
  return CFPRect::fromFixed(box).contains(CHVPoint(x, y).toUserSpace(pageView));
}
