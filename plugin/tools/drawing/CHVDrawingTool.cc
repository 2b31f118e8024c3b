#include "plugin/tools/drawing/CHVDrawingTool.h"

#include "host/api/CoreTool.h"
#include "host/api/PDModel.h"
#include "plugin/appearance/viewer/PDTextSelectParams.h"

CPDAnnot* CHVDrawingTool::createOnPage(HVPageView pageView, CAgg params, uint32_t trace) {
  params[page_K] = HavrView::pageNumberOfPageView(pageView);
  params[type_K] = subtype_;
  params[intent_K] = toolType_;
  const HVDoc document = HavrView::documentOfPageView(pageView);
  CPDAnnot* const annot = newAnnot(document, std::move(params), trace);
  if (annot) maybeSelect(document, *annot);
  HavrView::drawNow(pageView);  // the comment takes the place of its ghost in one step
  return annot;
}

void CHVDrawingTool::maybeGrabText(HVPageView pageView, CAgg& params) const {
  const PDDoc document = HavrView::modelDocumentOf(HavrView::documentOfPageView(pageView));
  if (!shouldGrabSelectionText(document)) return;
  const HSFixedRect rect = std::as_const(params)[rect_K].toFixedRect();
  const PDTextSelect words =
      CoreTool::newTextSelectionInRect(document, HavrView::pageNumberOfPageView(pageView), &rect);
  if (!words) return;
  params[contents_K] = PDTextSelectToEStr(words);
  PDModel::destroyTextSelection(words);
}

std::optional<PDColorValue> CHVDrawingToolButton::getToolButtonColor() {
  if (getTool()->getAnnotSubtypeForTool() == kNoAtom) return {};
  return CHVAnnotToolButton::getToolButtonColor();
}
