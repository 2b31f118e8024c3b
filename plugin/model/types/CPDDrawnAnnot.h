// Base of the models that draw themselves: it decides when an appearance is due, and fits the rectangle to it.
//
// A model says in createAppearance() what it looks like. Most write a layout:
//
//   MoxObj CPDInk::createAppearance() {
//     CLayout layout;
//     ...
//     return inOpacity(createForm(layout), getBlendMode());
//   }
#pragma once

#include <initializer_list>

#include "plugin/model/CPDAnnotImpl.h"
#include "plugin/model/types/AppearanceParams.h"

class CPDDrawnAnnot : public CPDAnnotImpl {
 public:
  using CPDAnnotImpl::CPDAnnotImpl;

  MoxObj generateAppearance(bool force) override;

 protected:
  // The normal appearance. The null object when there is nothing to draw with: then the old one stays.
  virtual MoxObj createAppearance() = 0;
  // False for a kind whose appearance is a form that others keep, too.
  virtual bool drawsItsForm() const { return true; }

  // The form of what was drawn. The annotation's rectangle becomes the box round it; `inner` is the part of it that
  // the properties speak of, and stays when the annotation is drawn again. Without anything drawn the rectangle stays.
  MoxObj createForm(CLayout& layout, const CFPRect* inner = nullptr);
  // The form in the annotation's opacity, and pale as a whole: where parts of it overlap, they are no darker.
  MoxObj inOpacity(MoxObj form, HSAtom blendMode = Normal_K) const;
  // The blend mode of the present appearance: other programs make highlights of any shape.
  HSAtom getBlendMode() const;

  // The properties as the user sees them now: they include changes that the handle holds back.
  CAgg getShownParams(std::initializer_list<HSAtom> keys);

 private:
  MoxObj drawn_;  // the last form, which is given back when there is a new one
};

// The same with an interior colour, /IC, as the property "fillColor".
class CPDFilledAnnot : public CPDDrawnAnnot {
 public:
  using CPDDrawnAnnot::CPDDrawnAnnot;

  void getParams(CPDParamsRequest& request) override;
  void setParams(CAgg& params) override;

  PDColorValue getFillColor() const { return getColor(IC_K); }
  void setFillColor(const PDColorValue& color);

  AppearanceParams getAppearanceParams();  // its own, without line endings
};
