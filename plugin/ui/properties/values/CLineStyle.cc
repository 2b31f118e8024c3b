/*
 * A line style joins dash pattern and cloud intensity into one value that can be compared with the
 * choices of a list. fromParams() builds it from the properties of comments, and store() writes
 * the properties back, so the two must agree on what each key means.
 */
#include "plugin/ui/properties/values/CLineStyle.h"

#include "host/api/HavrSupport.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/viewer/IconBundles.h"

CLineStyle::CLineStyle(Type type, StrIDS name, const char* icon, std::vector<HSFixed> dashes, HSFixed intensity)
    : type_(type), icon_(icon), dashes_(std::move(dashes)), intensity_(intensity) {
  if (name != StrIDS{}) label_.set(name);
  // Longer patterns are cut, also those read from a comment.
  if (dashes_.size() > kMostDashes) dashes_.resize(kMostDashes);
}

bool CLineStyle::isCommon(const CAgg& params, bool zeroIsNoBorder) {
  // The width matters only where 0 means no border, and the pattern only for dashed lines.
  return params.has(style_K) && params.has(borderEffectStyle_K) && params.has(borderEffectIntensity_K) &&
         (!zeroIsNoBorder || params.has(width_K)) && (params[style_K].toHSAtom() != D_K || params.has(dash_K));
}

std::optional<CLineStyle> CLineStyle::fromParams(const CAgg& params, bool zeroIsNoBorder) {
  // This comes first: without a border, differing styles no longer matter.
  if (zeroIsNoBorder && params.has(width_K) && params[width_K].todouble() == 0) return CNoBorderStyle();
  if (!isCommon(params, zeroIsNoBorder)) return std::nullopt;
  const bool isCloudy = params[borderEffectStyle_K].toHSAtom() == C_K;
  // An intensity left over on a border that isn't cloudy is ignored, or it would spoil the
  // comparison.
  const HSFixed intensity = isCloudy ? HavrSupport::doubleToFixed(params[borderEffectIntensity_K].todouble()) : 0;
  const HSAtom key = params[style_K].toHSAtom();
  if (key == S_K) return CSolidStyle(intensity);
  if (key != D_K) return std::nullopt;
  std::vector<HSFixed> dashes;
  for (CAgg dash = params[dash_K]; const CAgg& length : dash.toVector())
    dashes.push_back(HavrSupport::doubleToFixed(length.todouble()));
  return CLineStyle(kDashed, {}, nullptr, std::move(dashes), intensity);
}

HSAtom CLineStyle::getStyleKey() const { return type_ == kDashed ? D_K : S_K; }

// Any intensity but 0 makes the border cloudy.
HSAtom CLineStyle::getBorderEffectStyle() const { return intensity_ != 0 ? C_K : S_K; }

HVIconBundle CLineStyle::getIcon() const { return icon_ ? miGetIconBundle6FromName(icon_) : nullptr; }

void CLineStyle::store(CAgg& params) const {
  params[borderEffectIntensity_K] = HavrSupport::fixedToDouble(intensity_);
  params[borderEffectStyle_K] = getBorderEffectStyle();
  params[style_K] = getStyleKey();
  CAgg::Vector lengths;
  for (const HSFixed length : dashes_) lengths.push_back(HavrSupport::fixedToDouble(length));
  params[dash_K] = std::move(lengths);
  if (type_ == kNoBorder) {
    params[width_K] = 0.0;
  } else if (params.has(width_K) && params[width_K].todouble() == 0) {
    // A visible style needs a width, or fromParams() could read it back as no border. A missing
    // width stays missing.
    params[width_K] = 1.0;
  }
}
