/*
 * Makes callouts from a drag between two points and lets people reshape them. The drag supplies
 * the target and the place of the text, to doGhostLayout for the preview and to createAnnot for
 * the comment itself. The handler half adds handles for the line and leads the line to the box
 * again after a stretch. The overrides for selecting and stretching ask first whether there is a
 * line, and without one they add nothing of their own.
 */
#include "plugin/tools/freetext/CHVFreeTextCallout.h"

#include "plugin/model/types/freetext/CPDFreeTextTools.h"
#include "resources/strings/text-box-tools.h"

namespace {

using Side = PDFreeTextCalloutLineAttachmentType;

// A knee slides at a right angle to its side of the box. The cursor shows that direction as it is on the screen.
HVCursor kneeCursor(Side side, int16_t rotation) {
  if (side == Side::kNone) return nullptr;
  // On an upright page a knee at the left or right side slides sideways. A quarter turn swaps the
  // two: for the left side at 90 the comparison is true against false, which gives the up and down
  // cursor.
  const bool slidesSideways = (side == Side::kLeft || side == Side::kRight) == (rotation % 180 == 0);
  return HavrView::standardCursor(slidesSideways ? kCursorKneeSideways : kCursorKneeUpDown);
}

}  // namespace

CHVFreeTextCallout::CHVFreeTextCallout()
    : CHVFreeTextHandlerBase(kIcon, IDS_ACCESS_LABEL_CALLOUT),
      CHVTwoPointTool(ShiftConstrainNone, mdGetCursor(kTextBoxMoveCursor), FreeTextCallout_K) {
  init();
}

// --- As a tool -------------------------------------------------------------------------------------------

CHSText CHVFreeTextCallout::getSubject() {
  CHSText subject;
  subject.set(IDS_CALLOUT_UINAME);
  return subject;
}

void CHVFreeTextCallout::createAnnot(HVPageView pageView, const CFPPoint& target, const CFPPoint& text) {
  CAgg params;
  PDFreeTextCalloutSetUpNewParams(HavrView::pageOfPageView(pageView), target, text, params);
  doClickCommonB(pageView, std::move(params), true);
}

void CHVFreeTextCallout::doGhostLayout(PDPage page, const CFPPoint& target, const CFPPoint& text, CLayout& layout) {
  PDFreeTextCalloutDoLayoutForTextMidPoint(page, target, text, layout);
}

// --- As a handler ----------------------------------------------------------------------------------------

void CHVFreeTextCallout::editText(CPDAnnot& annot, HVPageView pageView, int32_t x, int32_t y) {
  awaken(pageView, annot, true, x, y);
}

void CHVFreeTextCallout::setUpSelectionVisual(CPDAnnot& annot, Handles& handles, CHVPageViewSelectionVisual& visual) {
  // The base class does its part first, which is also all that a callout without a line gets. Of
  // the line's three points the knee and the start then get handles; the end, where the line meets
  // the box, gets none.
  CHVFreeTextHandlerBase::setUpSelectionVisual(annot, handles, visual);
  if (!PDFreeTextHasCalloutLine(annot)) return;
  const auto [line, box, rotation] = PDFreeTextCalloutGetParams(annot);
  handles.emplace_back(kneeCursor(PDFreeTextCalloutGetAttachmentType(annot), rotation), kHVDragVertex, line.knee);
  handles.emplace_back(mdGetCursor(kVertexMoveCursor), kHVDragVertex, line.start);
  addHandlesAndPointsToSelectionVisual(visual, handles, CFPPoints{line.start, line.knee, line.end});
}

std::optional<CHVFreeTextCallout::SelectionQuad> CHVFreeTextCallout::getSelectionQuad(const CPDAnnot& annot) const {
  if (!PDFreeTextHasCalloutLine(annot)) return {};
  const CFPRect box = annot.getParam(rect_K).toCFPRect();
  return SelectionQuad{box.center(), box.toFixedQuad()};
}

void CHVFreeTextCallout::stretchRect(CPDAnnot& annot, const CFPRect& rect) {
  if (!PDFreeTextHasCalloutLine(annot)) return CHVFreeTextHandlerBase::stretchRect(annot, rect);
  PDFreeTextCallout callout = PDFreeTextCalloutGetParams(annot);
  callout.box = PDFreeTextStretchedBox(annot, rect);
  // Needs the new box already in place, or the line would be led to the old one. Box and line are
  // then stored together in one call.
  PDFreeTextCalloutRouteCalloutLine(callout.line, callout.box, false);
  PDFreeTextCalloutSetParams(annot, callout, true, kUserEdit);
}

void CHVFreeTextCallout::doVertexMove(CPDAnnot& annot, HVPageView, const CFPPoint& from, const CFPPoint& to) const {
  PDFreeTextCalloutDoVertexMove(annot, from, to);
}

// The preview counterpart of doVertexMove: it takes the same two points, but its result goes into
// layout.
void CHVFreeTextCallout::doVertexMovementLayout(CPDAnnot& annot, const CFPPoint& from, CLayout& layout,
                                                const CFPPoint& to) const {
  PDFreeTextCalloutDoVertexMovementLayout(annot, from, layout, to);
}
