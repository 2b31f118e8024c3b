/*
 * Holds the two steps the factories share when they make an annotation from a record: choosing its
 * starting rectangle, then setting its properties and hanging its pop-up, with the annotation
 * taken off its page again when either fails.
 */
#include "plugin/model/CPDAnnotImplFactory.h"

#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/core/HostExceptions.h"

HSFixedRect CPDAnnotImplFactory::rectOfNewAnnot(CAgg& params) {
  constexpr HSFixedRect kUsual{.left = 0, .top = 100 * kFixedOne, .right = 100 * kFixedOne, .bottom = 0};
  CAgg* const given = CPDAnnotImpl::given(params, rect_K);
  const HSFixedRect rect = given ? given->toFixedRect() : kUsual;
  return rect.left == rect.right || rect.top == rect.bottom ? kUsual : rect;
}

void CPDAnnotImplFactory::applyNewParams(CPDAnnotImpl& annot, CAgg& params, bool heelsPopup) {
  const bool isComplete = guarded([&] {
    annot.setParams(params);
    if (heelsPopup && !CPDAnnotImpl::given(params, popupRect_K)) annot.heelPopup();
  });
  if (isComplete) return;
  // Read before the removal, which could otherwise replace the code that is to be raised again.
  const int32_t error = Core::errorCode();
  annot.removeFromPage();  // nobody would have a handle of it
  raiseHostError(error);
}
