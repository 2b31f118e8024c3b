/*
 * Turns what a tool has drawn into a place on the page, in terms of the page's crop box. A drag's
 * corners are normalized and cut to that box, and the outcome goes into the properties with the
 * page's rotation.
 */
#include "plugin/model/types/shapes/ShapeTools.h"

#include "host/api/PDModel.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"

CFPRect cropBoxOf(PDPage page) {
  HSFixedRect box;
  PDModel::pageCropBox(page, &box);
  return CFPRect::fromFixed(box).normalize();
}

void confineToPage(PDPage page, CFPRect& rect) {
  const CFPRect onPage = cropBoxOf(page);
  if (onPage.contains(rect)) return;
  CFPRect inside;
  if (!onPage.intersect(rect, inside)) raiseHostError(kErrorBadParameter);
  rect = inside;
}

void moveOntoPage(PDPage page, CFPRect& rect) {
  const CFPRect onPage = cropBoxOf(page);
  const auto shift = [](double low, double high, double lowest, double highest) {
    // On a page from 0 to 600, a span from 550 to 650 moves by -50. The low side goes first, so
    // that a span from -10 to 650 moves by 10 and still sticks out at the high end.
    return low < lowest ? lowest - low : high > highest ? highest - high : 0;
  };
  rect.offset(shift(rect.left, rect.right, onPage.left, onPage.right),
              shift(rect.bottom, rect.top, onPage.bottom, onPage.top));
}

CFPRect rectOnPage(PDPage page, const CFPPoint& corner, const CFPPoint& opposite) {
  CFPRect rect{.bottom = corner.v, .left = corner.h, .right = opposite.h, .top = opposite.v};
  confineToPage(page, rect.normalize());
  return rect;
}

CFPRect boundsOf(const CLayout& layout) {
  const HSFixedRect box = layout.getAdjustedBBox();
  return box.left > box.right ? CFPRect() : CFPRect::fromFixed(box);
}

void setUpPlace(PDPage page, const CFPRect& rect, CAgg& params) {
  params[rotate_K] = PDModel::pageRotation(page);
  params[rect_K] = CFPRect(rect).normalize();
}
