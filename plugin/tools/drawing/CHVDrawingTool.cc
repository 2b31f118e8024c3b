/*
 * Puts the page words under a comment's rectangle into its params, and decides whether a tool's
 * button shows a color.
 */
#include "plugin/tools/drawing/CHVDrawingTool.h"

#include "host/api/CoreTool.h"
#include "host/api/PDModel.h"
#include "plugin/viewer/PDTextSelectParams.h"

void CHVDrawingTool::maybeGrabText(HVPageView pageView, CAgg& params) const {
  const PDDoc document = HavrView::modelDocumentOf(HavrView::documentOfPageView(pageView));
  if (!shouldGrabSelectionText(document)) return;
  const HSFixedRect rect = std::as_const(params)[rect_K].toFixedRect();
  const PDTextSelect words =
      CoreTool::newTextSelectionInRect(document, HavrView::pageNumberOfPageView(pageView), &rect);
  if (!words) return;
  params[contents_K] = PDTextSelectToEStr(words);
  // The selection is released here, after its words have become text. Without a selection the
  // params stay as they came.
  PDModel::destroyTextSelection(words);
}

std::optional<PDColorValue> CHVDrawingToolButton::getToolButtonColor() {
  if (getTool()->getAnnotSubtypeForTool() == kNoAtom) return {};
  return CHVAnnotToolButton::getToolButtonColor();
}
