/*
 * Sends double clicks, default actions and host operations to the text of a comment that shows it,
 * and to the base class otherwise. Two questions steer this: commentShowingText() tells whether
 * there is text to open, and isEdited() whether the host edits it right now. During an edit the
 * comment's own drawing and right click are held back.
 */
#include "plugin/tools/drawing/CHVEditableAnnotHandler.h"

#include "host/api/HavrTextServices.h"

namespace {

bool isEdited(PDAnnot annot, HVPageView pageView) {
  return HavrTextServices::isBeingEdited(HavrView::documentOfPageView(pageView), annot);
}

}  // namespace

CPDAnnot* CHVEditableAnnotHandler::commentShowingText(PDAnnot annot) const {
  CPDAnnot* const comment = commentOf(annot);
  return comment && showsText(*comment) ? comment : nullptr;
}

void CHVEditableAnnotHandler::doDoubleClick(CPDAnnot& annot, HVPageView pageView, const HVClickParams& click) {
  if (!showsText(annot)) return CHVDrawnAnnotHandler::doDoubleClick(annot, pageView, click);
  editText(annot, pageView, click.x, click.y);
}

void CHVEditableAnnotHandler::defaultAction(PDAnnot annot, HVPageView pageView) {
  CPDAnnot* const comment = commentShowingText(annot);
  if (!comment) return CHVDrawnAnnotHandler::defaultAction(annot, pageView);
  // There is no click to go by here, so (0, 0) asks for the caret at the end of the text.
  editText(*comment, pageView, 0, 0);
}

bool CHVEditableAnnotHandler::canPerformOp(PDAnnot annot, HVPageView pageView, int16_t operation, void* data) {
  if (!commentShowingText(annot)) return CHVDrawnAnnotHandler::canPerformOp(annot, pageView, operation, data);
  // For a comment that shows text this list is the whole answer: the base class is not asked, so
  // an operation that is missing here is refused.
  return operation == kAnnotScrollTo || operation == kAnnotRedraw || operation == kAnnotDefaultAction ||
         operation == kAnnotEdit || operation == kAnnotEditOther || operation == kAnnotEndEdit;
}

bool CHVEditableAnnotHandler::performOp(PDAnnot annot, HVPageView pageView, int16_t operation, void* data) {
  // What is done for the running edit comes first and does not replace the usual handling: the
  // base class gets the operation afterwards in either case.
  if (isEdited(annot, pageView)) {
    const HVDoc document = HavrView::documentOfPageView(pageView);
    if (operation == kAnnotRedraw || operation == kAnnotEndEdit) HavrView::clearSelection(document, true);
    if (operation == kAnnotEdit || operation == kAnnotEditOther)
      HavrTextServices::performSessionOperation(HavrTextServices::activeEditSession(document),
                                                operation == kAnnotEditOther);
  }
  return CHVDrawnAnnotHandler::performOp(annot, pageView, operation, data);
}

bool CHVEditableAnnotHandler::doRightClickEx(PDAnnot annot, HVPageView pageView, const HVClickParams& click) {
  // True without asking the base class, so that its right click does not run on top of the edit.
  return isEdited(annot, pageView) || CHVDrawnAnnotHandler::doRightClickEx(annot, pageView, click);
}

bool CHVEditableAnnotHandler::getAppearance(PDAnnot annot, uint32_t& flags, HVPageView pageView, MoxObj& appearance,
                                            MoxObj& selectionAppearance) {
  // Both are emptied first, so during an edit the answer is true with nothing to draw. Otherwise
  // only the appearance is filled in, and the one for the selection stays empty.
  appearance = selectionAppearance = {};
  return isEdited(annot, pageView) || getAppearanceImpl(annot, flags, pageView, appearance);
}

void CHVEditableAnnotHandler::finishAppearanceDrawing(PDAnnot annot, HVPageView pageView, const HVRect& rect,
                                                      const HVRect& update) {
  if (!isEdited(annot, pageView)) CHVDrawnAnnotHandler::finishAppearanceDrawing(annot, pageView, rect, update);
}
