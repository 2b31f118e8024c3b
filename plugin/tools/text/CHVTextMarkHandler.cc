#include "plugin/tools/text/CHVTextMarkHandler.h"

#include <algorithm>

#include "plugin/interaction/dragging/DragTracking.h"
#include "plugin/model/CHVReviewRules.h"
#include "plugin/model/CPDAnnotFilter.h"
#include "plugin/tools/text/EditingMarks.h"

namespace {

// With "Text Edits" a double click is on the word, to type it anew. That must not end in the note of a mark which
// somebody has put there; only one's own deletion is a correction that one goes on with.
bool isOnWord(PDAnnot annot, HVPageView pageView, const HVClickParams& click) {
  const HSAtom subtype = PDModel::annotationSubtype(annot);
  if (!CHVAnnotAnnotHandler::typesNext(click) || click.clicks <= 1 || subtype == Caret_K) return false;
  CPDAnnot* const mark = commentOf(annot);
  return subtype != StrikeOut_K || !mark || !gCHVReviewRules->ownAnnots(HavrView::documentOfPageView(pageView), {mark});
}

}  // namespace

CHVTextMarkHandler::CHVTextMarkHandler(const Kind& kind) : kind_(kind) {
  if (!kind.marksContents) statusOptions_ &= ~kStatusHasContents;
}

CHSText CHVTextMarkHandler::getAccessibilityLabel(const CPDAnnot&) const {
  CHSText label;
  label.set(kind_.accessibilityLabel);
  return label;
}

// The text under a mark can be selected as any other: with a tool for text a drag is the tool's. But what is marked for
// redaction needs no second mark.
bool CHVTextMarkHandler::selectsText(PDAnnot annot, HVPageView pageView, const HVClickParams& click) {
  if (click.toolType == Redact_K && PDModel::annotationSubtype(annot) == Redact_K) return false;
  if (isOnWord(annot, pageView, click)) return true;
  const HSAtom kTextTools[] = {Select_K,    TextEdits_K, Highlight_K, HighlightNote_K,
                               StrikeOut_K, Underline_K, Squiggly_K,  Redact_K};
  return click.clicks <= 1 && std::ranges::count(kTextTools, click.toolType) &&
         becomesDrag(pageView, {click.x, click.y});
}

bool CHVTextMarkHandler::doClickEx(PDAnnot annot, HVPageView pageView, const HVClickParams& click) {
  if (selectsText(annot, pageView, click)) return false;
  updateSelect(click.modifiers, HavrView::documentOfPageView(pageView), commentOf(annot), click.clicks);
  if (isDoubleClick(click)) togglePopupOpen(pageView, annot, typesNext(click));
  return true;
}

void CHVTextMarkHandler::finishAppearanceDrawing(PDAnnot annot, HVPageView pageView, const HVRect&, const HVRect&) {
  drawFocus(annot, pageView);
  drawStatus(annot, pageView);
}

bool CHVTextMarkupHandler::doClickEx(PDAnnot annot, HVPageView pageView, const HVClickParams& click) {
  if (selectsText(annot, pageView, click)) return false;
  if (const std::optional<bool> handled = doClickExPrefilter(annot, pageView, click)) return *handled;
  return CHVTextMarkHandler::doClickEx(annot, pageView, click);
}

bool CHVTextMarkupHandler::ptInAnnotViewBBox(HVPageView pageView, PDAnnot annot, int32_t x, int32_t y) {
  if (PDModel::annotationFlags(annot) & kAnnotReadOnly) return false;
  CPDAnnot* const mark = commentOf(annot);
  return mark && gCPDAnnotFilter->should(CPDFilterCategory::kFilterView, mark) && hitTest(*mark, pageView, x, y);
}

void CHVTextMarkupHandler::setUpSelectionVisual(CPDAnnot& annot, Handles&, CHVPageViewSelectionVisual& visual) {
  if (const FixedQuadVector quads = ToQuads(annot.getParam(quads_K)); !quads.empty()) visual.showQuads(quads);
}

CHVPoint CHVTextMarkupHandler::getStatusIconPoint(PDAnnot annot, HVPageView pageView) {
  constexpr int32_t kAboveText = 10;
  const CHVPoint heel = getAnnotHeelPoint(annot, pageView);
  return {heel.x, heel.y - kAboveText};
}
