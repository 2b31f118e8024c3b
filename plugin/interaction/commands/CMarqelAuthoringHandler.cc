/*
 * Answers the host's requests to move, resize, turn, delete, copy and paste comments, and follows
 * the selection with visuals of its own. GetEditOps decides what is permitted: allows asks it
 * again before an existing comment is changed, and the work then goes to the comment's handler,
 * its model or MoveComment. The clipboard runs apart from this: Copy makes a CopiedComment, Paste
 * reads it and DestroyCopyPasteData deletes it. init registers the object and starts the
 * listeners, and term only stops these.
 */
#include "plugin/interaction/commands/CMarqelAuthoringHandler.h"

#include <cmath>
#include <numbers>

#include "host/api/HSExtra.h"
#include "host/api/Notifications.h"
#include "host/api/viewer/LongDrawings.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/interaction/handlers/CHVAnnotAnnotHandler.h"
#include "plugin/model/CHVReviewRules.h"
#include "plugin/model/CHVUndoMgr.h"
#include "plugin/model/CopiedComment.h"
#include "plugin/model/MoveComment.h"
#include "plugin/ui/comments/CommentSelection.h"

namespace {

using Handler = CHVAnnotAnnotHandler;

constexpr double kRadiansPerDegree = std::numbers::pi / 180;

void OnDidSetSelection(HVDoc document, HSAtom type, void* annots, void*) {
  if (type == Authoring_K) Handler::makeMissingSelectionVisuals(document, pdAnnotsOfSelectionData(annots));
}

void OnDidAddToSelection(HVDoc document, HSAtom type, void*, void* added, void*) {
  OnDidSetSelection(document, type, added, nullptr);
}

void OnDidRemoveFromSelection(HVDoc, HSAtom type, void*, void* removed, void*) {
  if (type != Authoring_K) return;
  for (const PDAnnot annotation : pdAnnotsOfSelectionData(removed))
    if (const CPDAnnot* annot = commentOf(annotation)) Handler::clearSelectionVisual(*annot);
}

// The type is not tested here: the visuals of the whole document go, whatever kind of selection is
// about to be cleared.
void OnWillClearSelection(HVDoc document, HSAtom, void*, void*) { Handler::clearAllSelectionVisuals(document); }

void OnShownPagesDidChange(HVPageView pageView, int32_t, void*) {
  Handler::updateSelectionVisuals(HavrView::documentOfPageView(pageView));
}

void listen(bool start) {
  const auto follow = [start](const auto& notification, auto* listener) {
    start ? notification.listen(gExtensionID, listener, nullptr)
          : notification.stopListening(gExtensionID, listener, nullptr);
  };
  follow(Notifications::itemWasAddedToSelection, &OnDidAddToSelection);
  follow(Notifications::itemWasRemovedFromSelection, &OnDidRemoveFromSelection);
  follow(Notifications::selectionWasSet, &OnDidSetSelection);
  follow(Notifications::selectionWillBeCleared, &OnWillClearSelection);
  follow(Notifications::shownPagesDidChange, &OnShownPagesDidChange);
}

}  // namespace

void CMarqelAuthoringHandler::init() {
  (new CMarqelAuthoringHandler)->Register();
  listen(true);
}

void CMarqelAuthoringHandler::term() { listen(false); }

void CMarqelAuthoringHandler::GetEditTypes(HSCabinet subtypes) {
  for (const CLazyAtom* subtype :
       {&Circle_K, &FileAttachment_K, &FreeText_K, &Highlight_K, &Ink_K, &Line_K, &Square_K, &Squiggly_K, &Stamp_K,
        &StrikeOut_K, &Redact_K, &Text_K, &Underline_K, &Polygon_K, &PolyLine_K, &Caret_K})
    HSExtra::putAtom(subtypes, nullptr, *subtype);
}

uint32_t CMarqelAuthoringHandler::GetEditOps(HVDoc document, PDAnnot annotation, HSAtom) {
  const Handler* const handler = Handler::fromAnnot(annotation);
  CPDAnnot* const annot = commentOf(annotation);
  if (!handler || !annot) return 0;
  // Operations are only taken away from what the handler offers. Without the right to modify,
  // those that change the comment go; without room for a drawing, moving and resizing go, but
  // deleting may stay.
  uint32_t operations = handler->getHVAuthoringEditOps();
  if (!gCHVReviewRules->should(document, CPDFilterCategory::kFilterModify, annot)) operations &= ~kEditOpsThatChange;
  if (!PDModel::hasRoomForDrawing(annotation)) operations &= ~(kEditOpMove | kEditOpResize);
  return operations;
}

// True means, too, that the annotation has a handler and a model.
bool CMarqelAuthoringHandler::allows(PDAnnot annotation, HVEditOps operation) {
  const CPDAnnot* const annot = commentOf(annotation);
  // GetEditOps takes the viewer's document, so the one showing the model's document is looked up
  // first. The bitwise & binds tighter than &&, and a missing model ends the test before it is
  // used.
  return annot && GetEditOps(HavrView::documentShowing(annot->getDoc()), annotation, kNoAtom) & operation;
}

bool CMarqelAuthoringHandler::Move(PDAnnot annot, HVPageView, const HSFixedRect* rect) {
  if (!allows(annot, kEditOpMove)) return false;
  const HVRepeatableChange change({rect_K});  // an arrow key that is held
  CPDAnnot& comment = *commentOf(annot);
  // Only the two centres are passed on, so the size of the given rectangle has no effect: a centre
  // going from (100, 100) to (103, 100) asks for 3 to the right on the same page.
  const CFPPoint from = comment.getParam(rect_K).toCFPRect().center(), to = CFPRect::fromFixed(*rect).center();
  MoveComment(comment, comment.getPage(), from, to);
  return true;
}

bool CMarqelAuthoringHandler::Resize(PDAnnot annot, HVPageView, const HSFixedRect* rect) {
  const HVRepeatableChange change({rect_K, width_K});
  return allows(annot, kEditOpResize) && Handler::fromAnnot(annot)->setRect(annot, *rect);
}

bool CMarqelAuthoringHandler::Delete(PDAnnot annot, HVPageView pageView) {
  return allows(annot, kEditOpDelete) && Handler::fromAnnot(annot)->deleteAnnot(pageView, annot);
}

bool CMarqelAuthoringHandler::GetRect(PDAnnot annotation, HSFixedRect* rect, double* angle) {
  const CPDAnnot* const annot = commentOf(annotation);
  if (!annot) return false;
  const auto [unturned, degrees] = annot->getRectRotatePair();
  *rect = unturned;
  // The model gives degrees while the host takes radians, so 90 becomes about 1.5708. The angle is
  // optional, the rectangle is not.
  if (angle) *angle = degrees * kRadiansPerDegree;
  return true;
}

// Degrees are cut, not rounded; the hair more keeps an angle that came from GetRect what it was.
bool CMarqelAuthoringHandler::SetRect(PDAnnot annot, const HSFixedRect* rect, double angle) {
  if (!allows(annot, kEditOpMove) || !std::isfinite(angle)) return false;
  const HVRepeatableChange change({rect_K, width_K});
  // An angle of 90 degrees may come back from radians as 89.99999999999999, which the cast would
  // cut to 89; the added 1e-9 makes it 90. copysign pushes negative angles away from zero in the
  // same way, and fmod brings -450 to -90, well within int16_t.
  const double degrees = std::fmod(angle / kRadiansPerDegree + std::copysign(1e-9, angle), 360);
  commentOf(annot)->setRectRotatePair({*rect, int16_t(degrees)});
  return true;
}

// --- The clipboard ---------------------------------------------------------------------------------

bool CMarqelAuthoringHandler::CanCopy(HVPageView, PDPage, PDAnnot annotation) {
  const CPDAnnot* const annot = commentOf(annotation);
  return annot && CopiedComment::isPossible(*annot);
}

void* CMarqelAuthoringHandler::Copy(HVPageView pageView, PDPage page, PDAnnot annot) {
  return CanCopy(pageView, page, annot) ? new CopiedComment(*commentOf(annot)) : nullptr;
}

void CMarqelAuthoringHandler::DestroyCopyPasteData(void* data) { delete static_cast<CopiedComment*>(data); }

bool CMarqelAuthoringHandler::CanPaste(HVPageView pageView, PDPage, const HSFixedPoint*, void* data) {
  return data && gCHVReviewRules->should(HavrView::documentOfPageView(pageView), CPDFilterCategory::kFilterModify);
}

PDAnnot CMarqelAuthoringHandler::Paste(HVPageView pageView, PDPage page, const HSFixedPoint* point, void* data) {
  if (!CanPaste(pageView, page, point, data)) return {};
  // Cleared only once the paste is allowed, so a refused one leaves the old selection alone.
  HavrView::clearSelection(HavrView::documentOfPageView(pageView), true);
  // The copy is only read, so the same data can be pasted again. When pasteOnto gives no comment,
  // the answer is an empty PDAnnot.
  const CPDAnnot* const annot = static_cast<const CopiedComment*>(data)->pasteOnto(page, CFPPoint::fromFixed(*point));
  return annot ? annot->getAnnot() : PDAnnot();
}
