#include "plugin/interaction/commands/CMarqelAuthoringHandler.h"

#include <cmath>
#include <memory>
#include <numbers>

#include "host/api/HSExtra.h"
#include "host/api/Notifications.h"
#include "host/api/viewer/LongDrawings.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/interaction/handlers/CHVAnnotAnnotHandler.h"
#include "plugin/model/CHVUndoMgr.h"
#include "plugin/model/CPDAnnotFactory.h"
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
    if (const CPDAnnot* annot = Handler::commentOf(annotation)) Handler::clearSelectionVisual(*annot);
}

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

// The handler knows what else has to move with the rectangle, such as the line of a callout.
void centerOn(CPDAnnot& annot, const CFPPoint& point) {
  CFPRect rect = annot.getParam(rect_K).toCFPRect();
  const double dx = point.h - rect.center().h, dy = point.v - rect.center().v;
  if (const Handler* handler = Handler::fromSubtype(annot.getSubtype()))
    handler->doMove(annot, annot.getPage(), dx, dy);
  else
    annot.setParam(rect_K, rect.offset(dx, dy), kUserEdit);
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
  CPDAnnot* const annot = Handler::commentOf(annotation);
  if (!handler || !annot) return 0;
  uint32_t operations = handler->getHVAuthoringEditOps();
  if (!gCHVReviewRules->should(document, CPDFilterCategory::kFilterModify, annot)) operations &= ~kEditOpsThatChange;
  if (!PDModel::hasRoomForDrawing(annotation)) operations &= ~(kEditOpMove | kEditOpResize);
  return operations;
}

// True means, too, that the annotation has a handler and a model.
bool CMarqelAuthoringHandler::allows(PDAnnot annotation, HVEditOps operation) {
  const CPDAnnot* const annot = Handler::commentOf(annotation);
  return annot && GetEditOps(HavrView::documentShowing(annot->getDoc()), annotation, kNoAtom) & operation;
}

bool CMarqelAuthoringHandler::Move(PDAnnot annot, HVPageView, const HSFixedRect* rect) {
  if (!allows(annot, kEditOpMove)) return false;
  const HVRepeatableChange change({rect_K});  // an arrow key that is held
  centerOn(*Handler::commentOf(annot), CFPRect::fromFixed(*rect).center());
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
  const CPDAnnot* const annot = Handler::commentOf(annotation);
  if (!annot) return false;
  const auto [unturned, degrees] = annot->getRectRotatePair();
  *rect = unturned;
  if (angle) *angle = degrees * kRadiansPerDegree;
  return true;
}

// Degrees are cut, not rounded; the hair more keeps an angle that came from GetRect what it was.
bool CMarqelAuthoringHandler::SetRect(PDAnnot annot, const HSFixedRect* rect, double angle) {
  if (!allows(annot, kEditOpMove) || !std::isfinite(angle)) return false;
  const HVRepeatableChange change({rect_K, width_K});
  const double degrees = std::fmod(angle / kRadiansPerDegree + std::copysign(1e-9, angle), 360);
  Handler::commentOf(annot)->setRectRotatePair({*rect, int16_t(degrees)});
  return true;
}

// --- The clipboard holds the properties of a comment, tied to no document ------------------------

bool CMarqelAuthoringHandler::CanCopy(HVPageView, PDPage page, PDAnnot annotation) {
  const CPDAnnot* const annot = Handler::commentOf(annotation);
  return annot && annot->canCopy() && PDModel::hasRoomForDrawing(annotation) &&
         PDModel::requestPermission(PDModel::pageDocument(page), kPermAnnotations, kPermCopy, nullptr) == kPermGranted;
}

void* CMarqelAuthoringHandler::Copy(HVPageView pageView, PDPage page, PDAnnot annot) {
  if (!CanCopy(pageView, page, annot)) return nullptr;
  auto params = std::make_unique<CAgg>(Handler::commentOf(annot)->getParams());
  params->makeIndependent();
  return params.release();
}

void CMarqelAuthoringHandler::DestroyCopyPasteData(void* data) { delete static_cast<CAgg*>(data); }

bool CMarqelAuthoringHandler::CanPaste(HVPageView pageView, PDPage, const HSFixedPoint*, void* data) {
  return data && gCHVReviewRules->should(HavrView::documentOfPageView(pageView), CPDFilterCategory::kFilterModify);
}

PDAnnot CMarqelAuthoringHandler::Paste(HVPageView pageView, PDPage page, const HSFixedPoint* point, void* data) {
  if (!CanPaste(pageView, page, point, data)) return {};
  HavrView::clearSelection(HavrView::documentOfPageView(pageView), true);
  const PDDoc document = PDModel::pageDocument(page);
  CAgg params = *static_cast<const CAgg*>(data);
  params[page_K] = PDModel::pageNumber(page);
  // The copy stands by itself: not in the thread or the group of its original, and with a note at its new place.
  for (const CLazyAtom* key : {&name_K, &inReplyTo_K, &refType_K, &popupRect_K}) params.remove(*key);
  gCPDAnnotFactory->adjustParamsForPaste(document, params);

  const CPDUndoableBlock oneStep(document);
  CPDAnnot* const annot = gCPDAnnotFactory->newAnnot(document, std::move(params), kUndoable);
  if (!annot) return {};
  const Handler* const handler = Handler::fromSubtype(annot->getSubtype());
  if (!handler || handler->getHVAuthoringEditOps() & kEditOpMove) centerOn(*annot, CFPPoint::fromFixed(*point));
  annot->heelPopup();
  return annot->getAnnot();
}
