// The outlines and handles of selected comments, and what of a comment lies under the pointer.
#include <cmath>
#include <memory>
#include <numbers>
#include <unordered_map>

#include "host/api/CoreTool.h"
#include "host/api/viewer/LongDrawings.h"
#include "plugin/appearance/geometry/FixedQuadVector.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/interaction/handlers/CHVAnnotAnnotHandler.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/platform/unix/Cursors.h"
#include "plugin/ui/comments/CommentSelection.h"
#include "plugin/viewer/HVRect.h"

namespace {

constexpr int32_t kTolerance = 3;              // pixels beside an outline
constexpr double kNearShape = 10;              // pixels
constexpr double kRotationHandleDistance = 5;  // points

struct SelectionVisualInfo {
  SelectionVisualInfo(const CHVAnnotAnnotHandler* maker, PDAnnot annot) : maker(maker), visual(annot) {}

  const CHVAnnotAnnotHandler* maker;
  CHVPageViewSelectionVisual visual;
  CHVAnnotAnnotHandler::Handles handles;
};
std::unordered_map<const CPDAnnot*, std::unique_ptr<SelectionVisualInfo>> gSelectionVisuals;

const SelectionVisualInfo* visualOf(const CPDAnnot* annot) {
  const auto found = gSelectionVisuals.find(annot);
  return found == gSelectionVisuals.end() ? nullptr : found->second.get();
}

// The caret of a replacement outlines the text that it replaces, too.
bool isShownByItsCaret(const CPDAnnot& annot) {
  if (annot.getSubtype() != StrikeOut_K) return false;
  const PDAnnot master = CoreTool::firstOfGroup(annot.getPDPage(), annot.getAnnot());
  return master && PDModel::annotationSubtype(master) == Caret_K;
}

CFPPoint middleOf(const CFPPoint& a, const CFPPoint& b) { return {(a.h + b.h) / 2, (a.v + b.v) / 2}; }

std::optional<CHVAnnotAnnotHandler::Hit> hitOnHandle(const SelectionVisualInfo& info, HVPageView pageView,
                                                     CHVPoint point) {
  const int32_t id = HavrViewUserInterface::visualHandleAtPoint(info.visual.get(), pageView, point.x, point.y);
  const auto handle = std::ranges::find(info.handles, id, &CHVDragHandle::id);
  if (id == 0 || handle == info.handles.end()) return {};
  CHVAnnotAnnotHandler::Hit hit{
      .cursor = handle->cursor, .type = handle->type, .point = handle->position, .subCode = handle->subCode};
  for (const CHVDragHandle& other : info.handles)
    if (other.id != id) hit.otherPoints.push_back(other.position);
  return hit;
}

}  // namespace

// --- The visuals of all handlers -----------------------------------------------------------------

void CHVAnnotAnnotHandler::makeSelectionVisual(CPDAnnot& annot) {
  clearSelectionVisual(annot);
  auto info = std::make_unique<SelectionVisualInfo>(this, annot.getAnnot());
  setUpSelectionVisual(annot, info->handles, info->visual);
  if (!info->handles.empty() && !mayReshape(annot))
    for (const CHVDragHandle& handle : info->handles)
      HavrViewUserInterface::showVisualHandle(info->visual.get(), handle.id, false);
  gSelectionVisuals[&annot] = std::move(info);
}

void CHVAnnotAnnotHandler::clearSelectionVisual(const CPDAnnot& annot) { gSelectionVisuals.erase(&annot); }

void CHVAnnotAnnotHandler::clearAllSelectionVisuals(HVDoc document) {
  const PDDoc shown = HavrView::modelDocumentOf(document);
  std::erase_if(gSelectionVisuals, [shown](const auto& entry) { return entry.first->getDoc() == shown; });
}

void CHVAnnotAnnotHandler::clearOwnSelectionVisuals() {
  std::erase_if(gSelectionVisuals, [this](const auto& entry) { return entry.second->maker == this; });
}

void CHVAnnotAnnotHandler::makeMissingSelectionVisuals(HVDoc document, std::span<const PDAnnot> annots) {
  const HVPageView pageView = HavrView::pageViewOf(document);
  if (!pageView) return;
  const int32_t first = HavrView::firstShownPage(pageView), last = HavrView::lastShownPage(pageView);
  for (const PDAnnot annotation : annots) {
    if (!HavrViewUserInterface::annotationIsSelected(document, annotation)) continue;
    const int32_t page = PDModel::annotationPageNumber(annotation);
    CPDAnnot* const annot = page >= first && page <= last ? commentOf(annotation) : nullptr;
    if (!annot || visualOf(annot) || isShownByItsCaret(*annot)) continue;
    if (CHVAnnotAnnotHandler* handler = fromSubtype(annot->getSubtype())) handler->makeSelectionVisual(*annot);
  }
}

void CHVAnnotAnnotHandler::updateSelectionVisuals(HVDoc document) {
  const HVPageView pageView = HavrView::pageViewOf(document);
  if (!pageView || HavrView::selectionType(document) != Authoring_K) return;
  std::vector<PDAnnot> shown;  // far fewer than may be selected
  for (int32_t page = HavrView::firstShownPage(pageView); page <= HavrView::lastShownPage(pageView); ++page) {
    const CSmartPDPage onPage(HavrView::modelDocumentOf(document), page);
    for (int32_t index = 0; index < PDModel::countAnnotations(onPage); ++index)
      shown.push_back(PDModel::annotationAt(onPage, index));
  }
  makeMissingSelectionVisuals(document, shown);
}

void CHVAnnotAnnotHandler::paramsDidChange(CPDAnnot* annot, const CAgg&) {
  const SelectionVisualInfo* const info = visualOf(annot);
  if (info && info->maker == this) guarded([&] { makeSelectionVisual(*annot); });
}

// --- Outlines and handles ------------------------------------------------------------------------

HVDragHandleType CHVAnnotAnnotHandler::getAdjustedDragHandleType(HVDragHandleType type, int32_t degrees) {
  constexpr HVDragHandleType kAfterQuarterTurn[] = {kHVDragBottomLeft, kHVDragTopLeft, kHVDragBottomRight,
                                                    kHVDragTopRight,   kHVDragBottom,  kHVDragTop,
                                                    kHVDragLeft,       kHVDragRight};
  if (type < kHVDragTopLeft || type > kHVDragBottom) return type;
  degrees = (degrees % 360 + 360) % 360;
  const int quarters = degrees <= 45 || degrees >= 315 ? 0 : degrees <= 134 ? 1 : degrees <= 224 ? 2 : 3;
  for (int turn = 0; turn < quarters; ++turn) type = kAfterQuarterTurn[type];
  return type;
}

HVCursor CHVAnnotAnnotHandler::getCursorFromDragHandleType(HVDragHandleType type) {
  constexpr int32_t kResizing[] = {kCursorFallingDiagonal, kCursorRisingDiagonal, kCursorRisingDiagonal,
                                   kCursorFallingDiagonal, kCursorLeftRight,      kCursorLeftRight,
                                   kCursorUpDown,          kCursorUpDown};
  if (type == kHVDragRotate) return mdGetCursor(kRotateMarkupCursor);
  return type >= kHVDragTopLeft && type <= kHVDragBottom ? HavrView::standardCursor(kResizing[type]) : nullptr;
}

void CHVAnnotAnnotHandler::setUpSelectionVisual(CPDAnnot& annot, Handles&, CHVPageViewSelectionVisual& visual) {
  constexpr double kDistance = 2;  // points
  const HSFixedQuad frame = annot.getParam(rect_K).toCFPRect().outset(kDistance, kDistance).toFixedQuad();
  visual.showQuads({&frame, 1});
}

void CHVAnnotAnnotHandler::setUpSelectionVisualBasedOnRect(CPDAnnot& annot, bool cornerHandles, bool edgeHandles,
                                                           CHVPageViewSelectionVisual& visual, Handles& handles,
                                                           bool rotationHandle) {
  const auto [unturned, rotation] = annot.getRectRotatePair();
  const CFPRect rect = rotation == 0 ? annot.getParam(rect_K).toCFPRect() : CFPRect::fromFixed(unturned);
  const double sine = std::sin(rotation * std::numbers::pi / 180), cosine = std::cos(rotation * std::numbers::pi / 180);
  const auto turned = [&, center = rect.center()](double h, double v) {
    return CFPPoint{center.h + (h - center.h) * cosine - (v - center.v) * sine,
                    center.v + (h - center.h) * sine + (v - center.v) * cosine};
  };
  const CFPPoint bottomLeft = turned(rect.left, rect.bottom), topLeft = turned(rect.left, rect.top);
  const CFPPoint bottomRight = turned(rect.right, rect.bottom), topRight = turned(rect.right, rect.top);
  const CFPPoint top = middleOf(topLeft, topRight);

  const int32_t pageRotation = annot.getPage() >= 0 ? PDModel::pageRotation(annot.getPDPage()) : 0;
  const auto add = [&, degrees = int32_t(rotation)](HVDragHandleType type, const CFPPoint& position) {
    handles.emplace_back(getCursorFromDragHandleType(getAdjustedDragHandleType(type, pageRotation - degrees)),
                         getAdjustedDragHandleType(type, degrees), position);
  };
  if (cornerHandles) {
    add(kHVDragBottomLeft, bottomLeft);
    add(kHVDragTopLeft, topLeft);
    add(kHVDragBottomRight, bottomRight);
    add(kHVDragTopRight, topRight);
  }
  if (edgeHandles) {
    add(kHVDragBottom, middleOf(bottomLeft, bottomRight));
    add(kHVDragLeft, middleOf(bottomLeft, topLeft));
    add(kHVDragRight, middleOf(bottomRight, topRight));
    add(kHVDragTop, top);
  }
  std::vector<CFPPoint> outline = {bottomLeft, topLeft, topRight, bottomRight, bottomLeft};
  if (rotationHandle) {
    const CFPPoint knob{top.h - kRotationHandleDistance * sine, top.v + kRotationHandleDistance * cosine};
    outline.insert(outline.begin() + 2, {top, knob, top});
    add(kHVDragRotate, knob);
  }
  addHandlesAndPointsToSelectionVisual(visual, handles, outline);
}

void CHVAnnotAnnotHandler::addHandlesAndPointsToSelectionVisual(CHVPageViewSelectionVisual& visual, Handles& handles,
                                                                std::span<const CFPPoint> points) {
  for (CHVDragHandle& handle : handles) {
    handle.registerHandle(visual);
    handle.show(visual);
  }
  visual.showOutline(points);
}

// --- Hit tests -----------------------------------------------------------------------------------

std::optional<CHVAnnotAnnotHandler::Hit> CHVAnnotAnnotHandler::hitTestNew(CPDAnnot& annot, HVPageView pageView,
                                                                          CHVPoint point) const {
  const bool isSelected = IsAnnotSelected(pageView, annot.getAnnot());
  const SelectionVisualInfo* const info = isSelected ? visualOf(&annot) : nullptr;
  if (auto hit = info ? hitOnHandle(*info, pageView, point) : std::nullopt) return hit;

  const HVCursor pointing = HavrView::standardCursor(kCursorPointAtComment);
  const HVCursor moving = HavrView::standardCursor(kCursorMoveComment);
  const CFPPoint onPage = point.toUserSpace(pageView);
  if (const auto part = getSelectionQuad(annot); part && HFFixedPointInQuad(part->quad, onPage.toFixedPoint()))
    return Hit{.cursor = isSelected ? mdGetCursor(kTextBoxMoveCursor) : pointing,
               .type = isSelected ? kHVDragBody : kHVDragNone,
               .inQuad = true,
               .point = part->center};
  if (info && HavrViewUserInterface::visualOutlineIsHit(info->visual.get(), pageView, point.x, point.y, kTolerance))
    return Hit{.cursor = moving, .type = kHVDragBody, .point = onPage};
  if (!HavrViewUserInterface::shapeIsHit(pageView, annot.getAnnot(), point.x, point.y, kTolerance)) return {};
  if (annot.hasTextRelatedSubtype()) return Hit{.cursor = pointing, .point = onPage};
  return Hit{.cursor = isSelected ? moving : pointing, .type = kHVDragBody, .point = onPage};
}

bool CHVAnnotAnnotHandler::hitTest(const CPDAnnot& annot, HVPageView pageView, int32_t x, int32_t y) {
  bool isNear = false;
  guarded([&] {
    if (!PDModel::hasRoomForDrawing(annot.getAnnot())) {  // to look at all its points would take as long
      isNear = hasAlternateAppearance(annot.getAnnot(), N_K) &&
               HavrViewUserInterface::shapeIsHit(pageView, annot.getAnnot(), x, y, kTolerance);
      return;
    }
    HSFixedPoint point;
    HavrView::pointToPage(pageView, x, y, &point);
    float across = 1, down = 1;
    HavrView::scaleFactors(pageView, &across, &down);
    isNear = toDouble(annot.hitTest(point)) * across < kNearShape;
  });
  return isNear;
}

bool CHVAnnotAnnotHandler::ptInAnnotViewBBox(HVPageView pageView, PDAnnot annotation, int32_t x, int32_t y) {
  CPDAnnot* const annot = commentOf(annotation);
  if (!annot || !gCPDAnnotFilter->should(CPDFilterCategory::kFilterView, annot)) return false;
  // What keeps its size or stays upright does not lie where its shape says.
  if (PDModel::annotationFlags(annotation) & (kAnnotNoZoom | kAnnotNoRotate)) {
    HVRect rect = getRect(pageView, annotation);
    HVRectInset(rect, -kTolerance, -kTolerance);
    return PointInHVRect(x, y, rect);
  }
  return IsAnnotSelected(pageView, annotation) || hitTest(*annot, pageView, x, y);
}
