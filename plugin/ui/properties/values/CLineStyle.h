// One choice of a list of stroke styles: solid, a pattern of dashes, a cloudy border, or no border at all.
//
// A style has a name and a picture for menus, and knows which properties of a comment make it. The styles that are
// offered come from MarqelPropsUIUtil::getStrokeStyles.
#pragma once

#include <cstddef>
#include <optional>
#include <vector>

#include "plugin/core/values/CAgg.h"
#include "resources/StrIDS.h"

class CLineStyle {
 public:
  enum Type { kDashed = 0, kNoBorder = 1, kSolid = 2 };  // clouds are solid
  static constexpr std::size_t kMostDashes = 10;

  // What the properties "style", "dash", "borderEffectStyle" and "borderEffectIntensity" say; `zeroIsNoBorder` adds
  // "width". No result when one is missing, or for a style that no list offers, such as a bevelled one.
  static std::optional<CLineStyle> fromParams(const CAgg& params, bool zeroIsNoBorder);
  static bool isCommon(const CAgg& params, bool zeroIsNoBorder);  // none of those properties is missing

  Type getLineStyleType() const { return type_; }
  HSAtom getStyleKey() const;                                        // "S" or "D"
  HSAtom getBorderEffectStyle() const;                               // "C" for clouds, else "S"
  const std::vector<HSFixed>& getDashes() const { return dashes_; }  // on, off, on ... in points
  const CHSText& getLabel() const { return label_; }
  HVIconBundle getIcon() const;  // null when it has none

  // The same look, whatever name and picture.
  friend bool operator==(const CLineStyle& a, const CLineStyle& b) {
    return a.type_ == b.type_ && a.intensity_ == b.intensity_ && a.dashes_ == b.dashes_;
  }

  // Writes the style into the properties of a comment. A visible style turns a "width" of 0 into 1 and leaves an absent
  // one absent.
  void store(CAgg& params) const;

 protected:
  CLineStyle(Type type, StrIDS name, const char* icon, std::vector<HSFixed> dashes, HSFixed intensity);

 private:
  Type type_;
  CHSText label_;
  const char* icon_;
  std::vector<HSFixed> dashes_;
  HSFixed intensity_;  // above 0 for clouds
};

// The three ways to make one. They add nothing, so that styles can be kept as plain values.
struct CSolidStyle : CLineStyle {
  explicit CSolidStyle(HSFixed cloudIntensity = 0, StrIDS name = {}, const char* icon = nullptr)
      : CLineStyle(kSolid, name, icon, {}, cloudIntensity) {}
};
struct CDashedStyle : CLineStyle {
  explicit CDashedStyle(std::vector<HSFixed> dashes, StrIDS name = {}, const char* icon = nullptr)
      : CLineStyle(kDashed, name, icon, std::move(dashes), 0) {}
};
struct CNoBorderStyle : CLineStyle {
  explicit CNoBorderStyle(StrIDS name = {}) : CLineStyle(kNoBorder, name, nullptr, {}, 0) {}
};
