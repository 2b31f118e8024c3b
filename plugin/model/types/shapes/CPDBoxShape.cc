/*
 * Draws and hit-tests shapes that fill their rectangle, with the path and the distance supplied by
 * a BoxOutline. Appearance and ghosts all go through layOut, which sets the pen and colours, adds
 * the path and paints it. It shares isDisc with hitTest, so a shape that is drawn solid because of
 * its thick border is also hit as a solid one.
 */
#include "plugin/model/types/shapes/CPDBoxShape.h"

#include <algorithm>
#include <cmath>

#include "host/api/HavrSupport.h"

namespace {

double widthOf(const _BorderRec& border) { return HavrSupport::fixedToDouble(border.width); }

// Whether the border leaves nothing inside.
bool isDisc(const BoxOutline& outline, const AppearanceParams& params, const CFPRect& rect) {
  // A border of 6 in a box of 10 by 20 counts as a disc, since 2 * 6 >= 10.
  return outline.isRound && params.border.width > 0 && params.stroke.space != kColorNone &&
         2 * widthOf(params.border) >= std::min(rect.width(), rect.height());
}

void layOut(CLayout& layout, const BoxOutline& outline, AppearanceParams params, CFPRect rect, double inset = 0) {
  if (isDisc(outline, params, rect)) {  // a pen wider than the curve would draw corners
    const double width = widthOf(params.border);
    // The disc is at least as wide and high as the pen: with a pen of 6, a box of 4 by 10 grows by
    // 1 on either side to 6 by 10. It is then filled in the border's colour without a pen; params
    // is a copy, so the caller's stay as they were.
    rect.outset(std::max(width - rect.width(), 0.0) / 2, std::max(width - rect.height(), 0.0) / 2);
    params.fill = params.stroke;
    params.border.width = 0;
    inset = 0;
  }
  params.apply(layout);
  outline.add(layout, params, rect, inset);
  params.paintArea(layout);
}

}  // namespace

MoxObj CPDBoxShape::createAppearance() {
  const AppearanceParams params = getAppearanceParams();
  if (!params.isVisible()) return {};
  CLayout layout;
  const CFPRect rect = getRect();
  // Half the border's width keeps the outer edge of the line on the rectangle.
  layOut(layout, outline_, params, rect, HavrSupport::fixedToDouble(params.border.width / 2));
  return inOpacity(createForm(layout, &rect), getBlendMode());
}

HSFixed CPDBoxShape::hitTest(HSFixedPoint fixedPoint) {
  const CFPRect rect = getRect(), margins = rect.diff(getRect(Rect_K).value_or(rect).normalize());
  // The widest margin between the inner rectangle and /Rect counts for all sides.
  const double reach = std::max({margins.left, margins.top, margins.right, margins.bottom});
  const double distance = outline_.distance(rect, CFPPoint::fromFixed(fixedPoint));
  const bool isFilled = getFillColor().space != kColorNone || isDisc(outline_, getAppearanceParams(), rect);
  // The outline's distance is negative inside. With a point 8 inside the edge and a reach of 3, a
  // filled shape gives 0 and an unfilled one 8 - 3 = 5.
  return HavrSupport::doubleToFixed(std::max(0.0, (isFilled ? distance : std::abs(distance)) - reach));
}

void CPDBoxShape::layOutCreationGhost(CLayout& layout, const BoxOutline& outline, const CFPRect& rect) {
  layOut(layout, outline, getDefaultAppearanceParams(outline.subtype, outline.subtype).withSomeBorder(), rect);
}

void CPDBoxShape::layOutManipulationGhost(CLayout& layout, const BoxOutline& outline, const CFPRect& rect) {
  layOut(layout, outline, getGhostAppearanceParams(), rect);
}

void CPDBoxShape::doInMovementLayout(CLayout& layout, double dx, double dy, double) {
  layOutManipulationGhost(layout, outline_, getShownParams({rect_K})[rect_K].toCFPRect().offset(dx, dy));
}
