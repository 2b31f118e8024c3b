/*
 * Supplies the ellipse, plain or cloudy, to the drawing steps of the box shape, for the finished
 * annotation and for both ghosts. The tool's two functions take their rectangle from rectOnPage,
 * so the picture during a drag covers the same place as the annotation that follows.
 */
#include "plugin/model/types/CPDCircle.h"

#include <cmath>

#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/types/CloudUtil.h"
#include "plugin/model/types/ShapeTools.h"

namespace {

void addCircle(CLayout& layout, const AppearanceParams& params, const CFPRect& whole, double inset) {
  const CFPRect rect = CFPRect(whole).inset(inset, inset);
  // Measured on the whole rectangle, because the inset differs: 0 for a ghost, half the border for
  // the annotation.
  const std::vector<FloatArc> bumps = params.cloudifyEllipse(whole, rect);
  if (bumps.empty()) return layout.ellipse(rect.toFixedRect());
  CloudUtil::layOut(layout, bumps);
  layout.closePath();
}

}  // namespace

MoxObj CPDCircle::createAppearance() { return createFormWith(addCircle); }

// Exact on the ellipse; a point far from a circle of radius R seems nearer: the root of R times its distance from the
// middle, less R.
double CPDCircle::distanceToOutline(const CFPRect& rect, const CFPPoint& point) const {
  const double a = rect.width() / 2, b = rect.height() / 2;
  const double dh = b * (point.h - rect.center().h), dv = a * (point.v - rect.center().v);
  // With half axes 9 and 4 the middle gives 0 - 6 = -6 and the end of the long axis 6 - 6 = 0. A
  // point 36 to the side gives 12 - 6 = 6, although it is 27 away.
  return std::sqrt(std::hypot(dh, dv)) - std::sqrt(a * b);
}

void CPDCircle::layOutCreationGhost(CLayout& layout, const CFPRect& rect) {
  layOutWith(addCircle, layout, getDefaultAppearanceParams(Circle_K, Circle_K), rect);
}

void CPDCircle::layOutManipulationGhost(CLayout& layout, const CFPRect& rect) {
  layOutWith(addCircle, layout, getGhostAppearanceParams(), rect);
}

void CPDCircle::doInMovementLayout(CLayout& layout, double dx, double dy, double) {
  // Only the layout gets the shifted rectangle; the annotation keeps its place while it is
  // dragged.
  layOutManipulationGhost(layout, getShownParams({rect_K})[rect_K].toCFPRect().offset(dx, dy));
}

void PDCircleInit() {
  gCPDAnnotFactory->addImplFactory(Circle_K, std::make_unique<CPDAnnotImplFactoryOf<CPDCircle, false>>());
}
void PDCircleTerm() { gCPDAnnotFactory->removeImplFactory(Circle_K); }

void PDCircleSetUpNewParams(PDPage page, const CFPPoint& from, const CFPPoint& to, CAgg& params) {
  setUpPlace(page, rectOnPage(page, from, to), params);
}

void PDCircleDoLayout(PDPage page, const CFPPoint& from, const CFPPoint& to, CLayout& layout) {
  CPDCircle::layOutCreationGhost(layout, rectOnPage(page, from, to));
}
