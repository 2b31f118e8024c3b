/*
 * Supplies the path of an ellipse and the distance from it as a BoxOutline, on which CPDBoxShape
 * builds appearance, ghosts and hit tests. The tool's functions turn two points of a drag into a
 * rectangle on the page, either to place a new mark or to draw its ghost.
 */
#include "plugin/model/types/shapes/CPDCircle.h"

#include <cmath>

#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/types/shapes/ShapeTools.h"

namespace {

void addCircle(CLayout& layout, const AppearanceParams& params, const CFPRect& whole, double inset) {
  const CFPRect rect = CFPRect(whole).inset(inset, inset);
  const std::vector<FloatArc> bumps = params.cloudifyEllipse(whole, rect);
  // No bumps means a plain border.
  if (bumps.empty()) return layout.ellipse(rect.toFixedRect());
  CloudUtil::layOut(layout, bumps);
  layout.closePath();
}

// Exact on the ellipse; a point far from a circle of radius R seems nearer: the root of R times its distance from the
// middle, less R.
double distanceToCircle(const CFPRect& rect, const CFPPoint& point) {
  const double a = rect.width() / 2, b = rect.height() / 2;
  const double dh = b * (point.h - rect.center().h), dv = a * (point.v - rect.center().v);
  // Both roots are equal on the ellipse. With a = 10 and b = 5, a point 20 to the right of the
  // middle gives 10 - 7.07 = 2.93, though it is 10 away.
  return std::sqrt(std::hypot(dh, dv)) - std::sqrt(a * b);
}

// Marks keep a reference to this, so it must outlive them; a temporary in its place would dangle.
constexpr BoxOutline kOutline{Circle_K, addCircle, distanceToCircle, true};

}  // namespace

CPDCircle::CPDCircle(PDDoc document, const HSFixedRect& rect) : CPDBoxShape(document, rect, kOutline) {}
CPDCircle::CPDCircle(PDAnnot annot) : CPDBoxShape(annot, kOutline) {}

void PDCircleInit() {
  gCPDAnnotFactory->addImplFactory(Circle_K, std::make_unique<CPDAnnotImplFactoryOf<CPDCircle, false>>());
}
void PDCircleTerm() { gCPDAnnotFactory->removeImplFactory(Circle_K); }

void PDCircleSetUpNewParams(PDPage page, const CFPPoint& from, const CFPPoint& to, CAgg& params) {
  setUpPlace(page, rectOnPage(page, from, to), params);
}

void PDCircleDoLayout(PDPage page, const CFPPoint& from, const CFPPoint& to, CLayout& layout) {
  CPDCircle::layOutCreationGhost(layout, kOutline, rectOnPage(page, from, to));
}
