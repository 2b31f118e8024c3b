#include "plugin/interaction/dragging/AnnotDragger.h"

#include <algorithm>

#include "plugin/appearance/layout/CLayout.h"
#include "plugin/appearance/viewer/CHVPageViewPageSwitch.h"
#include "plugin/appearance/viewer/CHVRect.h"
#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/interaction/dragging/DragGhost.h"
#include "plugin/interaction/dragging/DragTracking.h"
#include "plugin/interaction/handlers/CHVAnnotAnnotHandler.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/types/PointLists.h"
#include "plugin/ui/comments/AnnotConstrain.h"
#include "resources/strings/undo.h"

namespace {

constexpr int32_t kDropCursor = 1217, kNoDropCursor = 1118;
constexpr double kPageMargin = 5;  // points between the edge and what was pushed back onto the page

// Calls an operation of the host at the end of the scope.
template <class Work>
class AtEnd {
 public:
  explicit AtEnd(Work work) : work_(work) {}
  ~AtEnd() { guarded(work_); }
  AtEnd(const AtEnd&) = delete;
  AtEnd& operator=(const AtEnd&) = delete;

 private:
  Work work_;
};

bool fitsInto(const CFPRect& rect, const CFPRect& area) {
  return rect.width() < area.right - area.left && rect.height() < area.top - area.bottom;
}

// How far a side has to go to lie between the two limits.
double correction(double from, double to, double least, double most) {
  return from < least ? least - from : std::min(most - to, 0.0);
}

// By how much the ghost of a comment shrinks because it keeps its size on the screen; nothing when it is not drawn.
std::optional<double> ghostScale(HVPageView pageView, const CPDAnnot& annot) {
  HVAnnotHandler* const handler = HavrView::annotationHandlerOfSubtype(annot.getSubtype());
  const uint32_t own = PDModel::annotationFlags(annot.getAnnot());
  uint32_t flags =
      (own & kAnnotNoZoom ? kAppearanceKeepsSize : 0u) | (own & kAnnotNoRotate ? kAppearanceKeepsUpright : 0u);
  HVAnnotAppearance appearance;
  if (!handler || !handler->getAppearanceEx ||
      !handler->getAppearanceEx(handler, annot.getAnnot(), &flags, pageView, &appearance))
    return {};
  return flags & kAppearanceKeepsSize ? 1 / toDouble(HavrView::pageViewZoom(pageView)) : 1;
}

// As it was drawn: the rectangle round a line or a polygon is larger.
CFPPoint firstCornerOf(const CPDAnnot& annot) {
  const CAgg place = annot.getParams({points_K, vertices_K, rect_K});
  for (const HSAtom key : {HSAtom(points_K), HSAtom(vertices_K)})
    if (const CFPPoints points = toPoints(place[key]); !points.empty()) return points.front();
  const CFPRect rect = place[rect_K].toCFPRect();
  return {rect.left, rect.top};
}

}  // namespace

AnnotDragger::AnnotDragger(HVPageView pageView, CHVPoint press, std::vector<CPDAnnot*> annots)
    : pageView_(pageView),
      page_(HavrView::pageNumberOfPageView(pageView)),
      press_(press),
      start_(press.toUserSpace(pageView)),
      annots_(std::move(annots)) {
  for (const CPDAnnot* annot : annots_) {
    HSFixedRect rect;
    PDModel::annotationRect(annot->getAnnot(), &rect);
    bounds_ = annot == annots_.front() ? CFPRect::fromFixed(rect) : bounds_.unionWith(CFPRect::fromFixed(rect));
  }
  if (!annots_.empty()) corner_ = firstCornerOf(*annots_.front());
}

bool AnnotDragger::run() {
  const std::optional<Target> target = annots_.empty() ? std::nullopt : track();
  if (!target || !target->isPossible || (target->page == page_ && target->offset == CFPPoint())) return false;
  moveAnnots(*target);
  return true;
}

// The ghost is laid out once, and shows where the comments would land. Nothing for a click and a cancelled drag.
std::optional<AnnotDragger::Target> AnnotDragger::track() {
  const AtEnd restoreCursor([cursor = HavrView::currentCursor()] { HavrView::setCursor(cursor); });
  const DragInfoPanel info(pageView_);
  info.show(CHVRect(pageView_, bounds_));
  DragGhost ghost(pageView_);
  CLayout layout;
  std::optional<Target> target;
  const bool isReleased = followDrag(pageView_, press_, [&](CHVPoint pointer) {
    if (!target) layOutGhost(layout);
    const std::optional<Target> before = std::exchange(target, getTargetPageAndCoords(pointer));
    HavrView::setCursor(HavrView::standardCursor(target->isPossible ? kDropCursor : kNoDropCursor));
    const CHVPageViewPageSwitch onTarget(pageView_, target->page);
    if (before && before->page == target->page)
      ghost.moveTo(target->offset);
    else
      ghost.show(layout, target->offset);
    info.show(CHVRect(pageView_, CFPRect(bounds_).offset(target->offset.h, target->offset.v)));
  });
  return isReleased ? target : std::nullopt;
}

// What would stick out of the page is pushed back onto it; what is too large for it cannot be dropped.
AnnotDragger::Target AnnotDragger::getTargetPageAndCoords(CHVPoint pointer) const {
  const int32_t page = HavrViewUserInterface::pageUnderPoint(pageView_, &pointer.x, &pointer.y);
  const CHVPageViewPageSwitch onTarget(pageView_, page);
  if (page == page_ && pointer == CHVPoint(pageView_, start_)) return {page, {}, true};
  CFPPoint corner = pointer.toUserSpace(pageView_).offset(corner_.h - start_.h, corner_.v - start_.v);
  corner.maybeSnapToGrid(pageView_);
  CFPPoint offset{corner.h - corner_.h, corner.v - corner_.v};
  const CFPRect moved = CFPRect(bounds_).offset(offset.h, offset.v);
  CFPRect area = cropBoxOfCurrentPage(pageView_);
  if (area.contains(moved)) return {page, offset, true};
  if (!fitsInto(moved, area)) return {page, offset, false};
  if (const CFPRect inner = CFPRect(area).inset(kPageMargin, kPageMargin); fitsInto(moved, inner)) area = inner;
  offset.offset(correction(moved.left, moved.right, area.left, area.right),
                correction(moved.bottom, moved.top, area.bottom, area.top));
  return {page, offset, true};
}

void AnnotDragger::layOutGhost(CLayout& layout) const {
  for (const CPDAnnot* annot : annots_)
    if (const std::optional<double> scale = ghostScale(pageView_, *annot))
      annot->doInMovementLayout(layout, 0, 0, *scale);
}

void AnnotDragger::moveAnnots(const Target& target) {
  // Moving one comment can end the handle of another: each is looked up when its turn comes.
  const auto move = [&](PDAnnot annotation) {
    CPDAnnot* const annot = CHVAnnotAnnotHandler::commentOf(annotation);
    if (const auto* handler = annot ? CHVAnnotAnnotHandler::fromSubtype(annot->getSubtype()) : nullptr)
      handler->doMove(*annot, target.page, target.offset.h, target.offset.v);
  };
  if (annots_.size() == 1) return move(annots_.front()->getAnnot());

  std::vector<PDAnnot> annotations;
  for (const CPDAnnot* annot : annots_) annotations.push_back(annot->getAnnot());
  HavrView::beginPageViewOperation(pageView_);
  const AtEnd drawAgain([this] { HavrView::endPageViewOperation(pageView_); });
  const CPDUndoableBlock block(annots_.front()->getDoc(), IDS_UNDO_ANNOT_BLOCKMOVE, IDS_REDO_ANNOT_BLOCKMOVE);
  std::ranges::for_each(annotations, move);
}
