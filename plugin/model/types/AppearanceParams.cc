/*
 * Gathers the colours, border, dashes and line endings of a drawing in one record and brings them
 * into a layout. The record is filled from the factory's defaults or with the fixed look of a
 * ghost. Shapes then call apply before they add their path and paintArea after it, and ask the
 * cloudify methods whether the outline has bumps.
 */
#include "plugin/model/types/AppearanceParams.h"

#include <algorithm>
#include <array>

#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/core/values/HFPDColorValue.h"
#include "plugin/model/CPDAnnotFactory.h"

namespace {

HSFixed fixedOf(const CAgg& value) { return toFixed(value.todouble()); }

// Longer patterns are drawn as a solid line.
_DashRec dashOf(CAgg& defaults) {
  _DashRec dash;
  CAgg* const given = CPDAnnotImpl::given(defaults, dash_K);
  // The record has room for a fixed number of lengths; this test keeps transform from writing past
  // its end.
  if (!given || given->toVector().size() > dash.lengths.size()) return dash;
  dash.count = int32_t(given->toVector().size());
  std::ranges::transform(given->toVector(), dash.lengths.begin(), fixedOf);
  return dash;
}

}  // namespace

AppearanceParams AppearanceParams::withSomeBorder() const {
  AppearanceParams params = *this;
  // With a fill, a width of 0 stays, because the area can still be seen. Without one, 0 becomes
  // half a point.
  if (border.width <= 0 && fill.space == kColorNone) params.border.width = kFixedOne / 2;
  return params;
}

void AppearanceParams::apply(CLayout& layout) const {
  layout.setStrokeColor(stroke);
  layout.setFillColor(fill);
  layout.setLineWidth(border.width);
  layout.setDash(border.dash);
}

// A width of 0 must not reach a stroke: PDF draws that as the thinnest line of the device, not as
// none.
void AppearanceParams::paintArea(CLayout& layout) const { border.width > 0 ? layout.fillStroke() : layout.fill(); }

std::vector<FloatArc> AppearanceParams::cloudify(std::span<const CFPPoint> vertices) const {
  // An empty result tells the caller to draw the plain outline itself.
  if (borderEffect.style != C_K) return {};
  return CloudUtil::cloudifyPolyLine(toDouble(borderEffect.intensity), toDouble(border.width), vertices);
}

std::vector<FloatArc> AppearanceParams::cloudifyRect(const CFPRect& rect) const {
  // The first corner comes again at the end, since a polyline of four points would leave out the
  // left side.
  const CFPPoint topLeft{rect.left, rect.top}, bottomRight{rect.right, rect.bottom};
  return cloudify(
      std::array{topLeft, CFPPoint{rect.right, rect.top}, bottomRight, CFPPoint{rect.left, rect.bottom}, topLeft});
}

std::vector<FloatArc> AppearanceParams::cloudifyEllipse(const CFPRect& measured, const CFPRect& drawn) const {
  if (borderEffect.style != C_K) return {};
  return CloudUtil::cloudifyEllipse(toDouble(borderEffect.intensity), toDouble(border.width), measured, drawn);
}

AppearanceParams getDefaultAppearanceParams(HSAtom subtype, HSAtom intent) {
  CAgg defaults = gCPDAnnotFactory->getDefaults(subtype, intent);
  AppearanceParams params;
  params.borderEffect = {defaults[borderEffectStyle_K].toHSAtom(), fixedOf(defaults[borderEffectIntensity_K])};
  params.border.style = defaults[style_K].toHSAtom();
  params.border.width = fixedOf(defaults[width_K]);
  // A pattern left in the defaults counts only for the dashed style; with any other the line stays
  // solid.
  if (params.border.style == Dashed_K) params.border.dash = dashOf(defaults);
  params.fill = defaults[fillColor_K].toPDColorValueRec();
  params.stroke = defaults[strokeColor_K].toPDColorValueRec();
  params.endings = {defaults[arrowBegin_K].toHSAtom(), defaults[arrowEnd_K].toHSAtom()};
  return params;
}

// The fill, the dashes and the endings keep their initial values, so only the thin line is drawn.
AppearanceParams getGhostAppearanceParams() {
  AppearanceParams params;
  params.border.width = kFixedOne / 2;
  params.stroke = HFPDColorValueSet(kColorRGB, 0, 0, kFixedOne);
  return params;
}
