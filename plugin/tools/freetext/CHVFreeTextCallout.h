// The Callout tool, which is also the handler of callouts: text boxes with a line to what they speak of. A drag goes
// from where the line points to where the text is to be.
//
// A callout from another program that has no line is handled as a text box.
#pragma once

#include "plugin/tools/drawing/CHVTwoPointTool.h"
#include "plugin/tools/freetext/CHVFreeTextToolBase.h"

class CHVFreeTextCallout : public CHVFreeTextHandlerBase, public CHVTwoPointTool<CHVFreeTextToolBase> {
 public:
  static constexpr char kIcon[] = "A_CalloutDyn_Lg_N.bundle";

  CHVFreeTextCallout();

  CHSText getSubject() override;

  void setUpSelectionVisual(CPDAnnot& annot, Handles& handles, CHVPageViewSelectionVisual& visual) override;
  std::optional<SelectionQuad> getSelectionQuad(const CPDAnnot& annot) const override;  // the box, dragged by itself
  void stretchRect(CPDAnnot& annot, const CFPRect& rect) override;
  void doVertexMove(CPDAnnot& annot, HVPageView pageView, const CFPPoint& from, const CFPPoint& to) const override;
  void doVertexMovementLayout(CPDAnnot& annot, const CFPPoint& from, CLayout& layout,
                              const CFPPoint& to) const override;

 private:
  void editText(CPDAnnot& annot, HVPageView pageView, int32_t x, int32_t y) override;
  void createAnnot(HVPageView pageView, const CFPPoint& target, const CFPPoint& text) override;
  void doGhostLayout(PDPage page, const CFPPoint& target, const CFPPoint& text, CLayout& layout) override;
};
