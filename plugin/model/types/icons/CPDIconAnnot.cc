/*
 * Keeps an icon comment hung from its upper left corner while its size follows the picture.
 * setParams takes the name and the point, setRect builds the rectangle from the corner and a
 * measured size, and createAppearance fetches the picture in the stroke colour and fits the
 * rectangle to it. A new name only marks the appearance as dirty.
 */
#include "plugin/model/types/icons/CPDIconAnnot.h"

#include "host/api/Mox.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/icons/CPDIconMgr.h"
#include "plugin/appearance/objects/PIMox.h"
#include "plugin/core/HostExceptions.h"

namespace {

// Only left and top of `corner` count: from left 100 and top 700, a 20 by 24 icon gets right 120
// and bottom 676.
CFPRect hungFrom(const CFPRect& corner, double width, double height) {
  return {.bottom = corner.top - height, .left = corner.left, .right = corner.left + width, .top = corner.top};
}

// The icon that is on the page, perhaps made elsewhere.
std::optional<CFPRect> boxOfAppearance(MoxObj annotation) {
  std::optional<CFPRect> box;
  guarded([&] {
    const MoxObj form = Mox::entryValue(Mox::entryValue(annotation, AP_K), N_K);
    if (Mox::objectType(form) != kMoxStream) return;
    const CFPRect found = CFPRect::fromFixed(PIMoxGetRect(Mox::streamDictionary(form), BBox_K));
    if (found.width() > 0 && found.height() > 0) box = found;
  });
  return box;
}

CEStr textOf(HSAtom name) { return CAgg(name).toEStr(); }

}  // namespace

CPDIconAnnot::CPDIconAnnot(PDDoc document, const HSFixedRect& rect, HSAtom subtype)
    : CPDDrawnAnnot(document, rect, subtype) {
  setFlags(getFlags() | kAnnotNoZoom | kAnnotNoRotate);
}

void CPDIconAnnot::getParams(CPDParamsRequest& request) {
  CPDDrawnAnnot::getParams(request);
  request.fill(getIconKey(), [this] { return getIconName(); });
  request.fill(point_K, [this] {
    const HSFixedRect rect = getFixedRect();
    return HSFixedPoint{rect.left, rect.top};
  });
}

void CPDIconAnnot::setParams(CAgg& params) {
  CPDDrawnAnnot::setParams(params);
  if (CAgg* icon = given(params, getIconKey())) setIconName(icon->toHSAtom());
  // Comes after the base class has had its turn, so the point wins over a rectangle set there. The
  // box has no size here, as setRect finds one.
  if (CAgg* point = given(params, point_K)) {
    const CFPPoint corner = CFPPoint::fromFixed(point->toFixedPoint());
    setRect(CFPRect{.bottom = corner.v, .left = corner.h, .right = corner.h, .top = corner.v});
  }
}

void CPDIconAnnot::setIconName(HSAtom icon) {
  if (icon != 0 && setName(Name_K, icon, getUsualIcon())) setAppearanceDirty();
}

bool CPDIconAnnot::setRect(CFPRect inner, const CFPRect* outer) {
  inner.normalize();
  // The picture on the page decides the size before the icon of that name does. With neither, the
  // result is false and the rectangle stays.
  if (const std::optional<CFPRect> box = boxOfAppearance(getDictionary()))
    return CPDDrawnAnnot::setRect(hungFrom(inner, box->width(), box->height()), outer);
  const std::optional<PDIconSize> icon = PDIconMgrInit().measureIcon(getShownIcon());
  return icon && CPDDrawnAnnot::setRect(hungFrom(inner, icon->width, icon->height), outer);
}

CEStr CPDIconAnnot::getShownIcon() const {
  const CEStr name = textOf(getIconName());
  return PDIconMgrInit().measureIcon(name) ? name : textOf(getUsualIcon());
}

MoxObj CPDIconAnnot::createAppearance() {
  const CPDIconMgr& icons = PDIconMgrInit();
  const CEStr name = getShownIcon();
  const std::optional<PDIconSize> size = icons.measureIcon(name);
  if (!size) return {};
  const MoxObj form = icons.getIcon(PDModel::objectStore(getDoc()), name, getStrokeColor());
  // Goes past the override in this class, which would still take the size of an old picture in the
  // dictionary.
  CPDAnnotImpl::setRect(hungFrom(getRect(), size->width, size->height));
  return inOpacity(form);
}

void CPDIconAnnot::doInMovementLayout(CLayout& layout, double dx, double dy, double scale) {
  doInMovementLayoutBasedOnIcon(layout, dx, dy, scale, getIconName(), getUsualIcon());
}
