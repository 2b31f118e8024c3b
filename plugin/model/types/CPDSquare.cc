/*
 * Draws a rectangle with a plain or cloudy edge and measures how far a point lies from it. The
 * stored appearance and the ghosts shown during creation and movement share addSquare() as their
 * path, and differ in the parameters and the rectangle they hand over. The factory must exist
 * before PDSquareInit() and until after PDSquareTerm().
 */
#include "plugin/model/types/CPDSquare.h"

#include <algorithm>

#include "plugin/appearance/HFLineToPointDist.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/types/CloudUtil.h"
#include "plugin/model/types/ShapeTools.h"

namespace {

void addSquare(CLayout& layout, const AppearanceParams& params, const CFPRect& whole, double inset) {
  const CFPRect rect = CFPRect(whole).inset(inset, inset);
  // The first corner comes again at the end, so that the chain for the bumps includes the fourth
  // side.
  const CFPPoint corners[] = {{rect.left, rect.top},
                              {rect.right, rect.top},
                              {rect.right, rect.bottom},
                              {rect.left, rect.bottom},
                              {rect.left, rect.top}};
  // No bumps means a plain edge. The rectangle operator closes its own path, while the bumps need
  // closePath() for a proper join at the start.
  const std::vector<FloatArc> bumps = params.cloudify(corners);
  if (bumps.empty()) return layout.rect(rect.toFixedRect());
  CloudUtil::layOut(layout, bumps);
  layout.closePath();
}

}  // namespace

MoxObj CPDSquare::createAppearance() { return createFormWith(addSquare); }

// Negative inside, positive outside: for a square from 0 to 10 both ways, the point (3, 5) gives
// -3 and (13, 5) gives 3.
double CPDSquare::distanceToOutline(const CFPRect& rect, const CFPPoint& point) const {
  const CFPPoint topLeft{rect.left, rect.top}, topRight{rect.right, rect.top}, bottomLeft{rect.left, rect.bottom},
      bottomRight{rect.right, rect.bottom};
  const double distance =
      std::min({HFLineToPointDist(topLeft, topRight, point), HFLineToPointDist(topRight, bottomRight, point),
                HFLineToPointDist(bottomRight, bottomLeft, point), HFLineToPointDist(bottomLeft, topLeft, point)});
  return rect.contains(point) ? -distance : distance;
}

void CPDSquare::layOutCreationGhost(CLayout& layout, const CFPRect& rect) {
  layOutWith(addSquare, layout, getDefaultAppearanceParams(Square_K, Square_K), rect);
}

void CPDSquare::layOutManipulationGhost(CLayout& layout, const CFPRect& rect) {
  layOutWith(addSquare, layout, getGhostAppearanceParams(), rect);
}

// The ghost keeps its size and only shifts, so the last argument has no name.
void CPDSquare::doInMovementLayout(CLayout& layout, double dx, double dy, double) {
  layOutManipulationGhost(layout, getShownParams({rect_K})[rect_K].toCFPRect().offset(dx, dy));
}

void PDSquareInit() {
  gCPDAnnotFactory->addImplFactory(Square_K, std::make_unique<CPDAnnotImplFactoryOf<CPDSquare, false>>());
}
void PDSquareTerm() { gCPDAnnotFactory->removeImplFactory(Square_K); }

void PDSquareSetUpNewParams(PDPage page, const CFPPoint& from, const CFPPoint& to, CAgg& params) {
  setUpPlace(page, rectOnPage(page, from, to), params);
}

// Takes the rectangle from rectOnPage() just as PDSquareSetUpNewParams() does; the two must agree,
// or the new square would differ from its ghost.
void PDSquareDoLayout(PDPage page, const CFPPoint& from, const CFPPoint& to, CLayout& layout) {
  CPDSquare::layOutCreationGhost(layout, rectOnPage(page, from, to));
}
