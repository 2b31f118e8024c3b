#include "plugin/model/CPDAnnotImplFactory.h"

#include "plugin/appearance/HFFixedRect.h"

HSFixedRect CPDAnnotImplFactory::rectOfNewAnnot(CAgg& params) {
  constexpr HSFixedRect kUsual{.left = 0, .top = 100 * kFixedOne, .right = 100 * kFixedOne, .bottom = 0};
  CAgg* const given = CPDAnnotImpl::given(params, rect_K);
  const HSFixedRect rect = given ? given->toFixedRect() : kUsual;
  return rect.left == rect.right || rect.top == rect.bottom ? kUsual : rect;
}

void CPDAnnotImplFactory::applyNewParams(CPDAnnotImpl& annot, CAgg& params, bool heelsPopup) {
  annot.setParams(params);
  if (heelsPopup && !CPDAnnotImpl::given(params, popupRect_K)) annot.heelPopup();
}
