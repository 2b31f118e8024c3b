// Base of the marks on text: Highlight, Underline, StrikeOut, Squiggly and Redact. What they cover is the property
// "quads" (/QuadPoints), a vector of quadrilaterals, one for each line of text. The rectangle follows it when the
// mark is drawn.
#pragma once

#include <memory>
#include <utility>

#include "plugin/appearance/geometry/FixedQuadVector.h"
#include "plugin/model/CPDAnnotImplFactory.h"
#include "plugin/model/types/CPDDrawnAnnot.h"

class CPDTextMark : public CPDDrawnAnnot {
 public:
  using CPDDrawnAnnot::CPDDrawnAnnot;

  void getParams(CPDParamsRequest& request) override;
  void setParams(CAgg& params) override;
  bool canCopy() override { return false; }  // elsewhere there is other text

  // The box round all quadrilaterals of a vector; empty when the vector is.
  static HSFixedRect CAggVectorToBoundingFixedRect(CAgg& quads);

 protected:
  HSFixedPoint getOwnHeelPoint() override;  // where the marked text begins

  FixedQuadVector getQuads(std::size_t most = SIZE_MAX) const;  // as far as they are whole
  void setQuads(CAgg& quads);
};

// The same with a line along the text.
class CPDTextLineMark : public CPDTextMark {
 public:
  using CPDTextMark::CPDTextMark;

  HSFixed hitTest(HSFixedPoint point) override;

 protected:
  // Where the line runs: that part of the text's height above its lower edge.
  virtual double getLineHeight() const = 0;
  virtual void drawLine(CLayout& layout, const HSFixedQuad& quad);

  std::pair<HSFixedPoint, HSFixedPoint> quadToPoints(const HSFixedQuad& quad) const;  // the ends of the line
  MoxObj createAppearance() override;
};

// The width of the pen for text of that height. 0: there is nothing to mark.
HSFixed PDTextMarkPenWidth(const HSFixedQuad& quad);

// New marks lie where their quads are.
template <class Mark>
class CPDTextMarkFactoryOf : public CPDAnnotImplFactoryOf<Mark> {
 public:
  std::unique_ptr<CPDAnnotImpl> newAnnot(HSAtom subtype, PDDoc document, CAgg& params) override {
    HSFixedRect rect = this->rectOfNewAnnot(params);
    if (CAgg* const quads = CPDAnnotImpl::given(params, quads_K)) {
      const HSFixedRect bounds = CPDTextMark::CAggVectorToBoundingFixedRect(*quads);
      if (bounds.left != bounds.right && bounds.top != bounds.bottom) rect = bounds;
    } else {
      params[quads_K] = CAgg::Vector{rect};
    }
    auto mark = std::make_unique<Mark>(document, rect);
    this->applyNewParams(*mark, params);
    return mark;
  }
};
