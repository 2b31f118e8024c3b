/*
 * Turns clicks, drags and text selections into redaction marks. doClick sorts a click into text,
 * region or object; the handler for each works out what was meant and calls one of the
 * createRedactionFrom methods, which end in newMark. There the standard parameters, the undo block
 * and the warning about permissions come together. CommentRedactTextSelectArray enters the same
 * path with a list of selections, through the tool that gTool points to. Whether marking is
 * allowed is tested in doClick and in that function, not in the methods that create marks, so a
 * new caller has to ask mayMark itself.
 */
#include "plugin/stamps/redaction/CHVRedactTool.h"

#include <algorithm>
#include <cmath>
#include <memory>
#include <set>
#include <type_traits>

#include "host/api/Mox.h"
#include "host/api/viewer/RedactionAids.h"
#include "plugin/appearance/geometry/HFFixedRect.h"
#include "plugin/appearance/objects/MoxArrayQuads.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/platform/unix/Cursors.h"
#include "plugin/stamps/redaction/CHVRedact.h"
#include "plugin/stamps/redaction/CancelProcObj.h"
#include "plugin/tools/text/EditingMarks.h"
#include "plugin/ui/comments/CAlert.h"
#include "plugin/ui/comments/DynamicDocAnnot.h"
#include "plugin/ui/comments/NewComments.h"
#include "plugin/viewer/HFHVSelection.h"
#include "plugin/viewer/PDTextSelectParams.h"
#include "resources/strings/redaction.h"

namespace {

CHVRedactTool* gTool = nullptr;

bool mayMark(HVDoc document) {
  return document && HavrViewUserInterface::permitsQuietly(document, kPermAnnotations, kPermCreate) &&
         !IsDynamicDoc(document);
}

PDAnnot annotAt(HVPageView pageView, int32_t x, int32_t y) {
  PDAnnot annot;
  return HavrView::annotationAtPoint(pageView, x, y, &annot) ? annot : PDAnnot();
}

bool isMark(PDAnnot annot) { return annot && PDModel::annotationSubtype(annot) == Redact_K; }

// Nobody should mark a whole document to learn at its end that its marks remain marks. Says it once for each document.
void warnIfNeverApplied(HVDoc document) {
  static std::set<PDDoc> warned;
  // The permission is tested first, so a document is remembered only when its warning is due.
  // Twenty marks in it then bring one message.
  if (HavrViewUserInterface::permitsQuietly(document, kPermPages, kPermModify) ||
      !warned.insert(HavrView::modelDocumentOf(document)).second)
    return;
  HavrViewUserInterface::callDeferred(
      [](void*) {
        // Nothing is captured: the document is looked up when the message appears, as the one
        // marked may have been closed by then.
        CAlert::Message(HavrView::activeDocument(), IDS_REDACT_NEVER_APPLIED, nullptr, kAlertCaution, true);
      },
      nullptr);
}

void newMark(HVDoc document, int32_t page, CAgg params) {
  CHVRedact::setStandardParams(params, page);
  // Callers that make several marks hold a block of their own around this one.
  const CPDUndoableBlock block(HavrView::modelDocumentOf(document));
  HVAddCommentWith(document, std::move(params));
  warnIfNeverApplied(document);
}

void newMark(HVDoc document, int32_t page, const HSFixedRect& rect, const FixedQuadVector& quads = {}) {
  newMark(document, page, CAgg::HSAtomMap{{rect_K, rect}, {quads_K, quads}});
}

// A margin of half a point along a side; the fallback for a side without length.
CFPPoint marginAlong(HSFixedPoint from, HSFixedPoint to, CFPPoint fallback) {
  // Converted to double before subtracting, so that the difference of two distant coordinates
  // cannot overflow. A side of 3 across and 4 up has length 5 and gives (0.3, 0.4), which is half
  // a unit long.
  const double h = double(to.h) - from.h, v = double(to.v) - from.v, length = std::hypot(h, v);
  return length > 0 ? CFPPoint{h / length / 2, v / length / 2} : fallback;
}

// The margin goes along the quadrilateral's own sides, for text may run in any direction.
HSFixedQuad withMargin(HSFixedQuad quad) {
  HSFixedQuadQuickNormalize(quad);
  const CFPPoint right = marginAlong(quad.bottomLeft, quad.bottomRight, {0.5, 0});
  const CFPPoint up = marginAlong(quad.bottomLeft, quad.topLeft, {0, 0.5});
  // Each corner moves outwards along both sides. For an upright box from (10, 20) to (110, 32),
  // the top left corner goes from (10, 32) to (9.5, 32.5) and the bottom right one from (110, 20)
  // to (110.5, 19.5).
  const auto moved = [&](HSFixedPoint corner, int across, int upwards) {
    return CFPPoint::fromFixed(corner)
        .offset(across * right.h + upwards * up.h, across * right.v + upwards * up.v)
        .toFixedPoint();
  };
  return {moved(quad.topLeft, -1, 1), moved(quad.topRight, 1, 1), moved(quad.bottomLeft, -1, -1),
          moved(quad.bottomRight, 1, -1)};
}

void showProgress(const HSProgress& progress, HSText pattern, int32_t count, int32_t step) {
  const HSProgressMonitor* const monitor = progress.monitor;
  // Reports only at full steps: with a step of 5, the counts 5 and 10 set the values 1 and 2, and
  // those between set nothing. The test for a step of 0 must stand before the remainder, which
  // would divide by it.
  if (!monitor || !monitor->setValue || !monitor->getValue || step <= 0 || count % step != 0) return;
  monitor->setValue(count / step, progress.monitorData);
  // The text is optional; without it the value has still been set.
  if (!monitor->setText || !pattern) return;
  CHSText text(pattern);
  text.replace("$PAGE_ONE$", CHSText(count));
  monitor->setText(text.get(), progress.monitorData);
}

}  // namespace

CHVRedactTool::CHVRedactTool() {
  init();
  gTool = this;
}

CHVRedactTool::~CHVRedactTool() { gTool = nullptr; }

void CHVRedactTool::setActive(bool active, bool persistent) {
  if (active) CHVRedact::mShowRedactionTips();
  CHVAnnotTool::setActive(active, persistent);
}

// --- The mouse -----------------------------------------------------------------------------------

bool CHVRedactTool::marksText(HVPageView pageView, int32_t x, int32_t y) {
  // Forcing text wins over forcing a region. With neither, what lies under the pointer decides.
  return forceTextRedact() || (!forceRegionRedact() && HavrView::textIsAtPoint(pageView, x, y));
}

// A click on a mark for redaction selects that mark. Other comments are marked for redaction themselves, and with
// Control so is what lies under a mark.
bool CHVRedactTool::shouldDeferDoClickToAnnot(HVPageView pageView, int32_t x, int32_t y, int16_t modifiers,
                                              int16_t clicks) {
  return !forceRegionRedact() && isMark(annotAt(pageView, x, y)) &&
         CHVAnnotTool::shouldDeferDoClickToAnnot(pageView, x, y, modifiers, clicks);
}

bool CHVRedactTool::shouldDeferAdjustCursorToAnnot(HVPageView pageView, int32_t x, int32_t y) {
  // The same conditions as for a click, so that the cursor foretells what a click will do. Change
  // both together.
  return !forceRegionRedact() && isMark(annotAt(pageView, x, y)) &&
         CHVAnnotTool::shouldDeferAdjustCursorToAnnot(pageView, x, y);
}

bool CHVRedactTool::adjustCursor(HVPageView pageView, int32_t x, int32_t y) {
  if (shouldDeferAdjustCursorToAnnot(pageView, x, y)) return false;
  if (!marksText(pageView, x, y)) return CHVTool::adjustCursor(pageView, x, y);
  HavrView::setCursor(mdGetCursor(kTextMarqueeCursor));
  return true;
}

bool CHVRedactTool::doClick(HVPageView pageView, int32_t x, int32_t y, int16_t modifiers, int16_t clicks) {
  if (!pageView) return false;
  if (shouldDeferDoClickToAnnot(pageView, x, y, modifiers, clicks)) return true;
  // A click that may not mark anything is still answered with true, as is one left to a mark; only
  // a missing page view gives false.
  if (DynamicDocAnnot(pageView) || !mayMark(HavrView::documentOfPageView(pageView))) return true;
  if (marksText(pageView, x, y))
    handleTextClick(pageView, x, y, modifiers, clicks);
  else if (clicks == 1)
    handleRegionClick(pageView, x, y);
  else
    handleObjectClick(pageView, x, y);
  return true;
}

void CHVRedactTool::handleTextClick(HVPageView pageView, int32_t x, int32_t y, int16_t modifiers, int16_t clicks) {
  const HVDoc document = HavrView::documentOfPageView(pageView);
  const PDTextSelect selection = clicks == 1 ? HFHVPageViewTrackText(pageView, x, y, modifiers & kAltModifier)
                                             : HFHVPageViewCreateSelectionFromWords(pageView);
  if (!selection) return;
  // The marks are made before the selection is cleared, since it may not be usable afterwards.
  createRedactionFromTextSelect(document, selection);
  HavrView::clearSelection(document, true);
  maybePersistThisTool();
}

void CHVRedactTool::handleRegionClick(HVPageView pageView, int32_t x, int32_t y) {
  const HVDoc document = HavrView::documentOfPageView(pageView);
  HavrView::clearSelection(document, true);
  HVRect dragged;
  if (!doClickAux2(pageView, x, y, dragged)) return;
  HSFixedRect rect;
  HavrView::rectToPage(pageView, &dragged, &rect);
  rect = HSFixedRectUpright(rect);
  // Made upright above, the rectangle has no negative sides, whichever way it was dragged. One
  // unit or less in either direction makes no mark, so a click that hardly moved leaves nothing.
  // The sides are computed in 64 bits because the difference of two 32-bit coordinates may not fit
  // in 32.
  if (int64_t{rect.right} - rect.left <= kFixedOne || int64_t{rect.top} - rect.bottom <= kFixedOne) return;
  createRedactionFromRegion(document, rect, HavrView::pageNumberOfPageView(pageView));
  maybePersistThisTool();
}

void CHVRedactTool::handleObjectClick(HVPageView pageView, int32_t x, int32_t y) {
  const HVDoc document = HavrView::documentOfPageView(pageView);
  // A mark under the pointer is not marked again; the click goes on to the image at that point.
  if (const PDAnnot annot = annotAt(pageView, x, y); annot && !isMark(annot))
    return createRedactionFromAnnot(document, annot);
  HSFixedPoint point;
  HavrView::pointToPage(pageView, x, y, &point);
  createRedactionFromImage(document, HavrView::pageNumberOfPageView(pageView), point);
}

// --- Making marks --------------------------------------------------------------------------------

void CHVRedactTool::createRedactionFromRegion(HVDoc document, HSFixedRect rect, int32_t page) {
  HSFixedRect box, inside;
  PDModel::pageCropBox(CSmartPDPage(HavrView::modelDocumentOf(document), page), &box);
  // Clipped to the crop box: with a box from 0 to 612 across, a region from 600 to 700 is marked
  // from 600 to 612. One that merely touches the edge has no area left and makes no mark.
  if (HFFixedRectIntersect(inside, rect, box) && inside.left < inside.right && inside.bottom < inside.top)
    newMark(document, page, inside);
}

void CHVRedactTool::createRedactionFromImage(HVDoc document, int32_t page, const HSFixedPoint& point) {
  HSFixedRect box;
  const MoxObj image = PDModel::imageAtPoint(CSmartPDPage(HavrView::modelDocumentOf(document), page), &point, 0, &box);
  // An image is a stream. With any other result there is no image at the point, and box is not
  // used.
  if (Mox::objectType(image) == kMoxStream) newMark(document, page, box);
}

// The page is the one that lists the annotation: its own /P is often wrong.
void CHVRedactTool::createRedactionFromAnnot(HVDoc document, PDAnnot annot) {
  const int32_t page = PDModel::isAnnotationValid(annot) ? PDModel::annotationPageNumber(annot) : -1;
  if (page < 0) return;
  HSFixedRect rect;
  PDModel::annotationRect(annot, &rect);
  // The annotation's own quadrilaterals come along, so that marking a highlight of two lines gives
  // two regions and not the rectangle around both.
  newMark(document, page, rect, MoxArrayToFixedQuads(Mox::entryValue(PDModel::annotationObject(annot), QuadPoints_K)));
}

void CHVRedactTool::createRedactionFromTextSelect(HVDoc document, PDTextSelect selection) const {
  const PDDoc model = HavrView::modelDocumentOf(document);
  const CPDUndoableBlock block(model);
  // The new selection belongs to this function and is destroyed on every way out. The one passed
  // in is left to the caller.
  const std::unique_ptr<std::remove_pointer_t<PDTextSelect>, void (*)(PDTextSelect)> whole(
      PDModel::newSelectionToRedact(selection), [](PDTextSelect ended) { PDModel::destroyTextSelection(ended); });
  for (CAgg& record : markupParamsFromPDTextSelect(whole.get(), shouldGrabSelectionText(model), false)) {
    FixedQuadVector quads = ToQuads(record[quads_K]);
    std::ranges::transform(quads, quads.begin(), &withMargin);
    record[quads_K] = quads;
    // Read before the call: as an argument beside std::move(record) it might be evaluated when the
    // record is already empty.
    const int32_t page = record[page_K].toHSInt32();
    newMark(document, page, std::move(record));
  }
}

void CommentRedactTextSelectArray(HVDoc document, const PDTextSelect* selections, int32_t count,
                                  const HSProgress* given, HSText progressText, int32_t step, int32_t startCount) {
  if (!selections || count <= 0 || !gTool || !mayMark(document)) return;
  const HSProgress progress = given ? *given : HSProgress();
  CancelProcObj cancel(progress.cancel, progress.cancelData);
  // One block around the whole list, with those of the single selections and marks inside it.
  const CPDUndoableBlock block(HavrView::modelDocumentOf(document));
  // Cancelling is looked at before each selection. Marks made until then are not taken back here.
  for (int32_t index = 0; index < count && !cancel.mCancelled(); ++index) {
    if (selections[index]) gTool->createRedactionFromTextSelect(document, selections[index]);
    // Null selections are counted too. startCount lets a caller go on from an earlier batch: with
    // 20 done and a step of 10, the tenth selection here makes 30 and sets the value 3.
    showProgress(progress, progressText, startCount + index + 1, step);
  }
}
