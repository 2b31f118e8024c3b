/*
 * Gives shapes, lines and free texts their shared drawing, icons, hit test and edit permission.
 * Most answers start from the comment behind an annotation, and an annotation without one gets the
 * usual icon and no hit.
 */
#include "plugin/tools/drawing/CHVDrawnAnnotHandler.h"

#include "host/api/CoreTool.h"
#include "host/api/PDModel.h"
#include "plugin/model/CHVReviewRules.h"

CHSText CHVDrawnAnnotHandler::getAccessibilityLabel(const CPDAnnot&) const {
  CHSText label;
  label.set(kind_.accessibilityLabel);
  return label;
}

void CHVDrawnAnnotHandler::finishAppearanceDrawing(PDAnnot annot, HVPageView pageView, const HVRect&, const HVRect&) {
  drawStatus(annot, pageView);
  drawFocus(annot, pageView);
}

HVIconBundle CHVDrawnAnnotHandler::getIconOfIntent(PDAnnot annot, IconType type, HSAtom intent, const char* name) {
  const CPDAnnot* const comment = commentOf(annot);
  // A page number below zero skips the question about the group icon, which needs the page.
  const bool hasOwnIcon = comment && comment->getIntent() == intent &&
                          (comment->getPage() < 0 || !CoreTool::showsGroupIcon(comment->getPDPage(), annot));
  return hasOwnIcon ? getIcon(type, name) : CHVAnnotAnnotHandler::getIconFromAnnot(annot, type);
}

bool CHVDrawnAnnotHandler::isShapeAt(HVPageView pageView, PDAnnot annot, int32_t x, int32_t y) {
  CPDAnnot* const comment = commentOf(annot);
  return comment && gCPDAnnotFilter->should(CPDFilterCategory::kFilterView, comment) &&
         hitTest(*comment, pageView, x, y);
}

CPDAnnot* CHVDrawnAnnotHandler::changeableContextComment() const {
  const std::vector<CPDAnnot*> selected = contextSelection();
  // The size is tested first, so an empty selection never reaches selected[0].
  return selected.size() == 1 && mayEditContents(contextDocument(), *selected[0]) ? selected[0] : nullptr;
}

bool mayEditContents(HVDoc document, CPDAnnot& annot) {
  // Either flag alone forbids the edit, and the rules are asked only when neither is set.
  return !(PDModel::annotationFlags(annot.getAnnot()) & (kAnnotReadOnly | kAnnotLockedContents)) &&
         gCHVReviewRules->should(document, CPDFilterCategory::kFilterModify, &annot);
}
