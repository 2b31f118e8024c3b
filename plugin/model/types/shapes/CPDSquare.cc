/*
 * Supplies the rectangular outline that the general box shape draws and hits. One constant holds
 * the layout and distance functions, and both constructors and the creation picture use it, so
 * that the saved shape and its preview follow the same outline. A tool's two corners are first
 * turned into a rectangle on the page.
 */
#include "plugin/model/types/shapes/CPDSquare.h"

#include <algorithm>

#include "plugin/appearance/geometry/HFLineToPointDist.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/types/shapes/ShapeTools.h"

namespace {

void addSquare(CLayout& layout, const AppearanceParams& params, const CFPRect& whole, double inset) {
  const CFPRect rect = CFPRect(whole).inset(inset, inset);
  const std::vector<FloatArc> bumps = params.cloudifyRect(rect);
  if (bumps.empty()) return layout.rect(rect.toFixedRect());
  CloudUtil::layOut(layout, bumps);
  // The bumps leave the path open, whereas the plain rectangle above is closed already.
  layout.closePath();
}

double distanceToSquare(const CFPRect& rect, const CFPPoint& point) {
  const CFPPoint topLeft{rect.left, rect.top}, topRight{rect.right, rect.top}, bottomLeft{rect.left, rect.bottom},
      bottomRight{rect.right, rect.bottom};
  const double distance =
      std::min({HFLineToPointDist(topLeft, topRight, point), HFLineToPointDist(topRight, bottomRight, point),
                HFLineToPointDist(bottomRight, bottomLeft, point), HFLineToPointDist(bottomLeft, topLeft, point)});
  // Negative inside: in a rectangle 100 wide and 50 high the middle answers -25, and a point 10
  // beyond the right side, at half height, answers 10.
  return rect.contains(point) ? -distance : distance;
}

constexpr BoxOutline kOutline{Square_K, addSquare, distanceToSquare, false};

}  // namespace

CPDSquare::CPDSquare(PDDoc document, const HSFixedRect& rect) : CPDBoxShape(document, rect, kOutline) {}
CPDSquare::CPDSquare(PDAnnot annot) : CPDBoxShape(annot, kOutline) {}

void PDSquareInit() {
  gCPDAnnotFactory->addImplFactory(Square_K, std::make_unique<CPDAnnotImplFactoryOf<CPDSquare, false>>());
}
void PDSquareTerm() { gCPDAnnotFactory->removeImplFactory(Square_K); }

void PDSquareSetUpNewParams(PDPage page, const CFPPoint& from, const CFPPoint& to, CAgg& params) {
  setUpPlace(page, rectOnPage(page, from, to), params);
}

void PDSquareDoLayout(PDPage page, const CFPPoint& from, const CFPPoint& to, CLayout& layout) {
  CPDSquare::layOutCreationGhost(layout, kOutline, rectOnPage(page, from, to));
}
