/*
 * Draws and hit-tests shapes that fill a rectangle, while the subclass supplies the outline as a
 * function and the distance to it. Colours and widths are set first, then comes the path, then the
 * paint, as PDF allows no change of them in between.
 */
#include "plugin/model/types/CPDBoxShape.h"

#include <algorithm>
#include <cmath>

#include "host/api/HavrSupport.h"

MoxObj CPDBoxShape::createFormWith(AddOutline& addOutline) {
  const AppearanceParams params = getAppearanceParams();
  if (!params.isVisible()) return {};
  CLayout layout;
  params.apply(layout);
  const CFPRect rect = getRect();
  // A stroke is centred on its path: a border of 4 moves the outline in by 2 and stays inside the
  // rectangle.
  addOutline(layout, params, rect, HavrSupport::fixedToDouble(params.border.width / 2));
  params.paintArea(layout);
  return createFormWithOpacity(layout, &rect);
}

void CPDBoxShape::layOutWith(AddOutline& addOutline, CLayout& layout, const AppearanceParams& params,
                             const CFPRect& rect) {
  params.apply(layout);
  addOutline(layout, params, rect, 0);
  params.paintArea(layout);
}

HSFixed CPDBoxShape::hitTest(HSFixedPoint fixedPoint) {
  const CFPRect rect = getRect(), outer = getRect(Rect_K).value_or(rect), margins = rect.diff(outer);
  const double reach = std::max({margins.left, margins.top, margins.right, margins.bottom});
  const double distance = distanceToOutline(rect, CFPPoint::fromFixed(fixedPoint));
  const bool isFilled = getFillColor().space != kColorNone;
  // Five points inside with a reach of 2 gives 0 when filled, else 3.
  return HavrSupport::doubleToFixed(std::max(0.0, (isFilled ? distance : std::abs(distance)) - reach));
}
