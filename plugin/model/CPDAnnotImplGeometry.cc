/*
 * Works out where a comment lies and draws the previews for turning and moving it. Angles are
 * whole degrees in the stored properties and doubles while a preview follows the pointer. The
 * conversion between a turned box and its upright rectangle goes through one helper that turns
 * about the centre, so the centre stays put in both directions. The previews only write drawing
 * operators into the layout they are given and leave the annotation as it is.
 */
#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

#include "host/api/HavrSupport.h"
#include "plugin/appearance/geometry/HFFixedMatrix.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/appearance/geometry/HFLineToPointDist.h"
#include "plugin/appearance/icons/CPDIconMgr.h"
#include "plugin/core/GetScratchPDDoc.h"
#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/CPDAnnotImpl.h"

namespace {

// The box round the rectangle turned about its centre.
HSFixedRect rotatedAboutCentre(const HSFixedRect& rect, int16_t degrees) {
  // The steps apply in the order written: the centre goes to the origin, the turn happens there,
  // and the last step moves it back. A box 100 wide and 20 high that is turned by 90 becomes 20
  // wide and 100 high round the same centre.
  const HSFixedPoint centre = HFFixedRectGetMidPoint(rect);
  HSFixedMatrix matrix;
  HFFixedMatrixTranslate(matrix, -centre.h, -centre.v);
  HFFixedMatrixRotate(matrix, degrees);
  HFFixedMatrixTranslate(matrix, centre.h, centre.v);
  HSFixedRect box;
  HavrSupport::transformRect(&box, &matrix, &rect);
  return box;
}

CFPPoint centreOf(const std::array<CFPPoint, 4>& corners) {
  CFPPoint centre;
  for (const CFPPoint& corner : corners) centre.offset(corner.h / 4, corner.v / 4);
  return centre;
}

}  // namespace

// Gives 0 for a point in the rectangle, otherwise the distance to the nearest of its four sides,
// so a caller can compare the result with a tolerance.
HSFixed CPDAnnotImpl::hitTest(HSFixedPoint point) {
  const HSFixedRect rect = getFixedRect();
  if (HFFixedPointInRect(rect, point)) return 0;
  const HSFixedQuad quad = HFFixedRectToFixedQuad(rect);
  return std::min({HFLineToPointDistFixed(quad.topLeft, quad.bottomLeft, point),
                   HFLineToPointDistFixed(quad.bottomLeft, quad.bottomRight, point),
                   HFLineToPointDistFixed(quad.bottomRight, quad.topRight, point),
                   HFLineToPointDistFixed(quad.topRight, quad.topLeft, point)});
}

// Turns the bounds back by the annotation's own angle. evalRectRotatePair goes the other way, and
// both give the box round the result, so at angles between the quarter turns the box grows and the
// pair does not restore the first rectangle.
CPDRectRotatePair CPDAnnotImpl::getRectRotatePair() {
  const int16_t rotation = getRotate();
  return {rotatedAboutCentre(getFixedRect(), int16_t(-rotation)), rotation};
}

CAgg CPDAnnotImpl::evalRectRotatePair(const CPDRectRotatePair& pair) {
  CAgg params;
  params[rotate_K] = int32_t(pair.rotation);
  params[rect_K] = rotatedAboutCentre(pair.rect, pair.rotation);
  return params;
}

void CPDAnnotImpl::doInRotateLayout(CLayout& layout, double angle, const HSFixedQuad* quad) {
  const HSFixedQuad outline = quad ? *quad : getRect().toFixedQuad();
  // The corners run round the outline, not in reading order, so that joining neighbours draws the
  // sides and no diagonals.
  std::array<CFPPoint, 4> corners = {CFPPoint::fromFixed(outline.bottomLeft), CFPPoint::fromFixed(outline.bottomRight),
                                     CFPPoint::fromFixed(outline.topRight), CFPPoint::fromFixed(outline.topLeft)};
  if (angle != 0) {
    const double radians = angle * std::numbers::pi / 180, cosine = std::cos(radians), sine = std::sin(radians);
    const CFPPoint centre = centreOf(corners);
    for (CFPPoint& corner : corners)
      corner.offset(-centre.h, -centre.v).transform({cosine, sine, -sine, cosine}).offset(centre.h, centre.v);
  }
  layout.setLineWidth(kFixedOne / 2);
  layout.setStrokeColor(HFPDColorValueSet(kColorRGB, 0, 0, kFixedOne));
  layout.moveto(corners[0].h, corners[0].v);
  // Index 0 comes last to bring the line back to its start.
  for (int i : {1, 2, 3, 0}) layout.lineto(corners[i].h, corners[i].v);
  layout.stroke();
}

void CPDAnnotImpl::doInMovementLayoutBasedOnIcon(CLayout& layout, double dx, double dy, double scale, HSAtom icon,
                                                 HSAtom fallbackIcon) {
  const CPDIconMgr& icons = PDIconMgrInit();
  CEStr name = CAgg(icon).toEStr();
  // An icon that cannot be measured gives way to the fallback. When that has no size either,
  // nothing is drawn.
  if (!icons.measureIcon(name)) name = CAgg(fallbackIcon).toEStr();
  const std::optional<PDIconSize> size = icons.measureIcon(name);
  if (!size) return;
  constexpr PDColorValue kGhost{kColorRGB, {kFixedOne / 4, kFixedOne / 2, kFixedOne}};
  // The form is made in the store of the scratch document, so that a preview puts no icon into the
  // comment's own document.
  const MoxObj form = icons.getIcon(PDModel::objectStore(GetScratchPDDoc(true)), name, kGhost);

  // The icon keeps upright, so on a turned page it hangs from another corner of the rectangle.
  const CPDAnnot* const handle = knownComment(annot_);
  const CFPRect rect = handle ? handle->getParam(rect_K).toCFPRect() : getRect();
  const int16_t rotation = getPageRotation();
  const double width = size->width * scale, height = size->height * scale;
  // Take an icon of 20 by 20 at a corner with left 100 and top 700. Unturned it covers 100 to 120
  // and 680 to 700, below the corner; on a page turned by 180 it covers 80 to 100 and 700 to 720.
  const double left = rect.left - (rotation == 180 || rotation == 270 ? width : 0);
  const double bottom = rect.top - (rotation == 90 || rotation == 180 ? 0 : height);

  const auto toFixed = [](double value) { return HavrSupport::doubleToFixed(value); };
  HSFixedMatrix matrix;
  // The icon's middle goes to the origin first, so scaling and turning leave it there and the last
  // step can place it by its centre.
  HFFixedMatrixTranslate(matrix, toFixed(-size->width / 2.0), toFixed(-size->height / 2.0));
  HFFixedMatrixScale(matrix, toFixed(scale), toFixed(scale));
  HFFixedMatrixRotate(matrix, rotation);
  HFFixedMatrixTranslate(matrix, toFixed(left + dx + width / 2), toFixed(bottom + dy + height / 2));
  layout.gsave();
  layout.concatMatrix(matrix);
  layout.addXObjectResource(icon, kNoAtom, form);
  layout.doForm(icon, true);
  layout.grestore();
}
