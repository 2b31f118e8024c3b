#include "plugin/interaction/dragging/AnnotDragger.h"

#include <algorithm>

#include "plugin/appearance/geometry/HFFixedMatrix.h"
#include "plugin/appearance/layout/CLayout.h"
#include "plugin/core/geometry/HFFixedNumber.h"
#include "plugin/interaction/dragging/DragGhost.h"
#include "plugin/interaction/dragging/DragTracking.h"
#include "plugin/interaction/handlers/CHVAnnotAnnotHandler.h"
#include "plugin/model/CPDAnnotFactory.h"
#include "plugin/model/MoveComment.h"
#include "plugin/model/types/PointLists.h"
#include "plugin/ui/comments/AnnotConstrain.h"
#include "plugin/viewer/CHVPageViewPageSwitch.h"
#include "plugin/viewer/CHVRect.h"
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

// Answers how much a comment's ghost shrinks to keep its size on the screen; nothing when it is not drawn.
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

// The first corner as it was drawn: the rectangle round a line or a polygon is larger.
CFPPoint firstCornerOf(const CPDAnnot& annot) {
  const CAgg place = annot.getParams({points_K, vertices_K, rect_K});
  for (const HSAtom key : {HSAtom(points_K), HSAtom(vertices_K)})
    if (const CFPPoints points = toPoints(place[key]); !points.empty()) return points.front();
  const CFPRect rect = place[rect_K].toCFPRect();
  return {rect.left, rect.top};
}

}  // namespace

AnnotDragger::AnnotDragger(HVPageView pageView, CHVPoint press, const std::vector<CPDAnnot*>& annots)
    : pageView_(pageView),
      page_(HavrView::pageNumberOfPageView(pageView)),
      pageRotation_(PDModel::pageRotation(HavrView::pageOfPageView(pageView))),
      press_(press),
      start_(press.toUserSpace(pageView)) {
  for (const CPDAnnot* annot : annots) {
    HSFixedRect rect;
    PDModel::annotationRect(annot->getAnnot(), &rect);
    bounds_ = annots_.empty() ? CFPRect::fromFixed(rect) : bounds_.unionWith(CFPRect::fromFixed(rect));
    annots_.push_back(annot->getAnnot());
  }
  if (!annots.empty()) corner_ = firstCornerOf(*annots.front());
}

bool AnnotDragger::run() {
  const std::optional<Target> target = annots_.empty() ? std::nullopt : track();
  if (!target || !target->isPossible || (target->page == page_ && target->place == start_)) return false;
  moveAnnots(*target);
  return true;
}

CFPRect AnnotDragger::Target::take(CFPRect rect, const CFPPoint& start) const {
  return rect.offset(-start.h, -start.v).rotate(turn).offset(place.h, place.v);
}

// The ghost is laid out once for each page, and shows where the comments would land. No result for a click, or for a
// cancelled drag.
std::optional<AnnotDragger::Target> AnnotDragger::track() {
  const AtEnd restoreCursor([cursor = HavrView::currentCursor()] { HavrView::setCursor(cursor); });
  const DragInfoPanel info(pageView_);
  info.show(CHVRect(pageView_, bounds_));
  DragGhost ghost(pageView_);
  std::optional<Target> target;
  const bool isReleased = followDrag(pageView_, press_, [&](CHVPoint pointer) {
    const std::optional<Target> before = std::exchange(target, getTargetPageAndCoords(pointer));
    HavrView::setCursor(HavrView::standardCursor(target->isPossible ? kDropCursor : kNoDropCursor));
    const bool hasGhost = before && before->page == target->page;
    CLayout layout;
    if (!hasGhost) layOutGhost(layout, target->turn);
    const CFPPoint offset{target->place.h - start_.h, target->place.v - start_.v};
    const CHVPageViewPageSwitch onTarget(pageView_, target->page);
    hasGhost ? ghost.moveTo(offset) : ghost.show(layout, offset);
    info.show(CHVRect(pageView_, target->take(bounds_, start_)));
  });
  return isReleased ? target : std::nullopt;
}

// What would stick out of the page is pushed back onto it; what is too large for it cannot be dropped.
AnnotDragger::Target AnnotDragger::getTargetPageAndCoords(CHVPoint pointer) const {
  const int32_t page = HavrViewUserInterface::pageUnderPoint(pageView_, &pointer.x, &pointer.y);
  const CHVPageViewPageSwitch onTarget(pageView_, page);
  const int32_t turn = (PDModel::pageRotation(HavrView::pageOfPageView(pageView_)) - pageRotation_ + 360) % 360;
  Target target{page, turn, start_, true};
  if (page == page_ && pointer == CHVPoint(pageView_, start_)) return target;
  const CFPPoint toCorner = CFPPoint{corner_.h - start_.h, corner_.v - start_.v}.quickRotate(turn);
  CFPPoint corner = pointer.toUserSpace(pageView_).offset(toCorner.h, toCorner.v);
  corner.maybeSnapToGrid(pageView_);
  target.place = corner.offset(-toCorner.h, -toCorner.v);
  const CFPRect moved = target.take(bounds_, start_);
  CFPRect area = cropBoxOfCurrentPage(pageView_);
  if (area.contains(moved)) return target;
  target.isPossible = fitsInto(moved, area);
  if (!target.isPossible) return target;
  if (const CFPRect inner = CFPRect(area).inset(kPageMargin, kPageMargin); fitsInto(moved, inner)) area = inner;
  target.place.offset(correction(moved.left, moved.right, area.left, area.right),
                      correction(moved.bottom, moved.top, area.bottom, area.top));
  return target;
}

void AnnotDragger::layOutGhost(CLayout& layout, int32_t turn) const {
  const HSFixedPoint start = start_.toFixedPoint();
  HSFixedMatrix matrix;
  HFFixedMatrixTranslate(matrix, -start.h, -start.v);
  HFFixedMatrixRotate(matrix, turn);
  HFFixedMatrixTranslate(matrix, start.h, start.v);
  if (turn != 0) layout.concatMatrix(matrix);
  for (const PDAnnot annotation : annots_) {
    const CPDAnnot* const annot = commentOf(annotation);
    if (const std::optional<double> scale = annot ? ghostScale(pageView_, *annot) : std::nullopt)
      annot->doInMovementLayout(layout, 0, 0, *scale);
  }
}

void AnnotDragger::moveAnnots(const Target& target) {
  // Moving one comment can end the handle of another: each is looked up when its turn comes.
  const auto move = [&](PDAnnot annotation) {
    if (CPDAnnot* const annot = commentOf(annotation)) MoveComment(*annot, target.page, start_, target.place);
  };
  if (annots_.size() == 1) return move(annots_.front());

  HavrView::beginPageViewOperation(pageView_);
  const AtEnd drawAgain([this] { HavrView::endPageViewOperation(pageView_); });
  const PDDoc document = HavrView::modelDocumentOf(HavrView::documentOfPageView(pageView_));
  const CPDUndoableBlock block(document, IDS_UNDO_ANNOT_BLOCKMOVE, IDS_REDO_ANNOT_BLOCKMOVE);
  std::ranges::for_each(annots_, move);
}
