// Base of the comments that are an icon on the page: notes and attached files. The icon keeps its size and stands
// upright however the page is zoomed and turned. It hangs from its upper left corner, the property "point".
#pragma once

#include <memory>

#include "plugin/model/CPDAnnotImplFactory.h"
#include "plugin/model/types/CPDDrawnAnnot.h"

class CPDIconAnnot : public CPDDrawnAnnot {
 public:
  CPDIconAnnot(PDDoc document, const HSFixedRect& rect, HSAtom subtype);
  using CPDDrawnAnnot::CPDDrawnAnnot;

  void getParams(CPDParamsRequest& request) override;
  void setParams(CAgg& params) override;
  // Only the upper left corner counts.
  bool setRect(CFPRect inner, const CFPRect* outer = nullptr) override;
  void doInMovementLayout(CLayout& layout, double dx, double dy, double scale) override;

  HSAtom getIconName() const { return getName(Name_K, getUsualIcon()); }
  void setIconName(HSAtom icon);

 protected:
  virtual HSAtom getIconKey() const = 0;    // the property with the icon's name
  virtual HSAtom getUsualIcon() const = 0;  // where there is no name, or one that no icon has
  MoxObj createAppearance() override;
  bool drawsItsForm() const override { return false; }

 private:
  CEStr getShownIcon() const;
};

// New ones hang from "point"; without it from the corner of "rect", else from (100, 100).
template <class Model>
class CPDIconAnnotFactoryOf : public CPDAnnotImplFactoryOf<Model> {
 public:
  std::unique_ptr<CPDAnnotImpl> newAnnot(HSAtom subtype, PDDoc document, CAgg& params) override {
    if (!CPDAnnotImpl::given(params, point_K)) {
      const CAgg* const rect = CPDAnnotImpl::given(params, rect_K);
      params[point_K] = rect ? cornerOf(rect->toFixedRect()) : HSFixedPoint{100 * kFixedOne, 100 * kFixedOne};
    }
    return CPDAnnotImplFactoryOf<Model>::newAnnot(subtype, document, params);
  }

 private:
  static HSFixedPoint cornerOf(const HSFixedRect& rect) { return {rect.left, rect.top}; }
};
