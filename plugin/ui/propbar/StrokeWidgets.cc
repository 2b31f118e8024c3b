/*
 * Translates between our line styles and widths and the records of the host's pickers. A reset
 * reads the params, turns them into a style or a number and shows it; a pick takes the way back
 * and ends in setParams. recordOf and styleOf are the two directions for styles and must agree: a
 * null record is no border, client data means a cloud, and otherwise the style key tells solid
 * from dashed.
 */
#include "plugin/ui/propbar/StrokeWidgets.h"

#include <algorithm>

#include "host/api/HavrSupport.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/platform/unix/ZStrings.h"
#include "plugin/ui/properties/values/CPropsSubject.h"
#include "plugin/ui/properties/values/MarqelPropsUIUtil.h"
#include "resources/strings/properties.h"

using namespace MarqelPropsUIUtil;

// --- CStrokeStyleWidget --------------------------------------------------------------------------

namespace {

// The viewer draws solid and dashed lines. A cloud that is offered is drawn by us, and its record points to its style.
HVLineStyle recordOf(const CLineStyle& style, uint32_t kinds) {
  // The record keeps a bare pointer to the listed style, not to the argument, which may be a
  // temporary such as the one in resetAux.
  for (const CLineStyle* cloud : getStrokeStyles(kinds & kCloudyStyles))
    if (*cloud == style) return {.clientData = const_cast<CLineStyle*>(cloud)};
  HVLineStyle record{.style = style.getStyleKey(), .dashCount = int32_t(style.getDashes().size())};
  // The record has a fixed array, so a style may have at most kMaxDashes dashes.
  std::ranges::copy(style.getDashes(), record.dashes);
  return record;
}

CLineStyle styleOf(const HVLineStyle* record) {
  if (!record) return CNoBorderStyle();
  // Tested before the style key, because recordOf leaves that key unset for a cloud.
  if (record->clientData) return *static_cast<const CLineStyle*>(record->clientData);
  if (record->style == S_K) return CSolidStyle();
  if (record->style != D_K || record->dashCount < 1 || record->dashCount > HVLineStyle::kMaxDashes)
    raiseHostError(kErrorBadParameter);
  return CDashedStyle({record->dashes, record->dashes + record->dashCount});
}

void onDrawCB(HVCanvas canvas, int32_t width, int32_t height, const HVLineStyle* record, int32_t) {
  if (record && record->clientData) CPropWidget::drawSample(canvas, styleOf(record).getIcon(), width, height);
}

}  // namespace

void CStrokeStyleWidget::init(HVView parent) {
  view_.SetHVBaseView(HVLineStyleSelectView::create(parent, viewId("ssln")));
  // Empties the list first, so that it offers only the styles of this widget's kinds.
  view_.ClearLineStyleList();
  view_.SetExecuteProc(&onSelectedCB, this);
  for (const CLineStyle* style : getStrokeStyles(kinds_)) {
    if (style->getLineStyleType() == CLineStyle::kNoBorder) {
      view_.SetHasNoLine(true);
      view_.SetNoLineText(style->getLabel().get());
    } else {
      const HVLineStyle record = recordOf(*style, kinds_);
      view_.AddLineStyle(&record, record.clientData ? &onDrawCB : nullptr);
    }
  }
}

CAgg CStrokeStyleWidget::getStyleParams() const {
  return getParams({borderEffectIntensity_K, borderEffectStyle_K, dash_K, style_K, width_K});
}

// What the cloud tool makes is a cloud, whatever was chosen for it elsewhere.
void CStrokeStyleWidget::keepToolCloudy() const {
  if (kinds_ != kCloudyStyles || !getSubject()->isTool()) return;
  // A tool that is cloudy already is left alone; without this test every reset would write its
  // params again.
  if (getParams({borderEffectStyle_K})[borderEffectStyle_K].toHSAtom() == C_K) return;
  CAgg params;
  CSolidStyle(kFixedOne).store(params);
  setParams(std::move(params));
}

void CStrokeStyleWidget::resetAux(bool enable) {
  // Must come before the params are read, so that the view shows the cloud that was just stored.
  keepToolCloudy();
  const CAgg params = getStyleParams();
  const bool zeroIsNoBorder = kinds_ & kNoBorderStyle;
  const std::optional<CLineStyle> style = CLineStyle::fromParams(params, zeroIsNoBorder);
  if (style && style->getLineStyleType() != CLineStyle::kNoBorder) {
    const HVLineStyle record = recordOf(*style, kinds_);
    view_.SetLineStyle(&record, false, false);
  } else if (style) {
    // No border is a null record without the mixed flag. The next case passes null as well, and
    // only the flag tells them apart.
    view_.SetLineStyle(nullptr, false, false);
  } else if (!CLineStyle::isCommon(params, zeroIsNoBorder) && getSubject()->getAnnots().size() > 1) {
    view_.SetLineStyle(nullptr, /*mixed=*/true, false);
  } else {  // one that no entry shows; defaults that say nothing of it are solid
    const HVLineStyle record{.style = CLineStyle::isCommon(params, zeroIsNoBorder) ? kNoAtom : HSAtom(S_K)};
    view_.SetLineStyle(&record, false, false);
  }
  view_.Enable(enable);
}

void CStrokeStyleWidget::onSelectedCB(const HVLineStyle* record, void* widget) {
  const auto& self = *static_cast<CStrokeStyleWidget*>(widget);
  // The current width goes in first, so it is written along with the style unless storing the
  // style replaces it.
  CAgg params = self.getParams({width_K});
  styleOf(record).store(params);
  self.setParams(std::move(params));
}

// --- CStrokeWidthWidget --------------------------------------------------------------------------

void CStrokeWidthWidget::init(HVView parent) {
  constexpr std::pair<double, StrIDS> kWidths[] = {
      {0.5, IDS_STROKEWEIGHT_HALF}, {1, IDS_STROKEWEIGHT_ONE}, {2, IDS_STROKEWEIGHT_TWO},   {3, IDS_STROKEWEIGHT_THREE},
      {4, IDS_STROKEWEIGHT_FOUR},   {6, IDS_STROKEWEIGHT_SIX}, {8, IDS_STROKEWEIGHT_EIGHT}, {10, IDS_STROKEWEIGHT_TEN}};
  view_.SetHVBaseView(HVLineWeightSelectView::create(parent, viewId("swln")));
  view_.SetExecuteProc(&onSelectedCB, this);
  // Points become fixed-point numbers here: 0.5 is half of kFixedOne. onSelectedCB converts back,
  // so the params hold points as doubles.
  for (const auto& [points, label] : kWidths)
    view_.AddLineWeight(HSFixed(points * kFixedOne), CHSText(miGetZString(label)).get());
}

void CStrokeWidthWidget::resetAux(bool enable) {
  const CAgg params = getParams({width_K});
  view_.SetLineWeight(HavrSupport::doubleToFixed(params[width_K].todouble()), /*mixed=*/!params.has(width_K), false);
  // With the flag set, a width of zero greys this picker too, so a width cannot be picked here
  // until something else has made it more than zero.
  view_.Enable(enable && !(disableAtZeroWidth_ && hasZeroWidth()));
}

void CStrokeWidthWidget::onSelectedCB(HSFixed width, void* widget) {
  static_cast<CStrokeWidthWidget*>(widget)->setParams(CAgg::HSAtomMap{{width_K, HavrSupport::fixedToDouble(width)}});
}
