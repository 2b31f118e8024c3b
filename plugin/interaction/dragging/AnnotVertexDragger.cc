/*
 * Drags a vertex, or the whole body, and leaves both the preview and the change itself to the
 * handler of the subtype. Each step constrains the pointer in pixels, converts it to user space,
 * adds the grip and shows the handler's layout as a ghost. The handler gets the original vertex
 * with the new point, and the comment is changed after the ghost is gone.
 */
#include "plugin/interaction/dragging/AnnotVertexDragger.h"

#include <optional>

#include "plugin/appearance/layout/CLayout.h"
#include "plugin/interaction/dragging/DragGhost.h"
#include "plugin/interaction/dragging/DragTracking.h"
#include "plugin/interaction/handlers/CHVAnnotAnnotHandler.h"
#include "plugin/ui/comments/AnnotConstrain.h"
#include "plugin/viewer/CHVRect.h"

void AnnotVertexDragger::run() {
  const CHVAnnotAnnotHandler* const handler = CHVAnnotAnnotHandler::fromSubtype(annot_->getSubtype());
  if (!handler) return;
  ShiftKeyConstraintPolicy policy = index_ ? handler->getHandlerShiftKeyConstraintPolicy(*annot_) : ShiftConstrainNone;
  if (policy == ShiftConstrainSquare) policy = ShiftConstrainNone;
  // The anchor is kept in user space and converted to pixels at each step, so it stays right when
  // the page scrolls.
  const CFPPoint anchor = annot_->getSubtype() == Line_K && !otherPoints_.empty() ? otherPoints_.front() : vertex_;
  // A body is held where it was pressed; a vertex comes to lie under the pointer.
  const CFPPoint start = press_.toUserSpace(pageView_);
  // A body with its vertex at 100 that was pressed at 110 gets a grip of -10, so a pointer at 130
  // puts the vertex at 120.
  const CFPPoint grip = index_ ? CFPPoint() : CFPPoint{vertex_.h - start.h, vertex_.v - start.v};

  std::optional<CFPPoint> end;
  {
    const DragInfoPanel info(pageView_);
    info.show(CHVRect(pageView_, annot_->getParam(rect_K).toCFPRect()));
    DragGhost ghost(pageView_);
    const bool isReleased = followDrag(pageView_, press_, [&](CHVPoint pointer) {
      pointer = AnnotConstrainBy(policy, pageView_, {pageView_, anchor}, pointer);
      CFPPoint point = pointer.toUserSpace(pageView_).offset(grip.h, grip.v);
      if (policy != ShiftConstrain90) point.maybeSnapToGrid(pageView_);  // pixels miss it by a hair
      // Back at the press the end is dropped again, so releasing there changes nothing, just as
      // when no step ever ran.
      end = pointer == CHVPoint(pageView_, start) ? std::nullopt : std::optional(point);
      CLayout layout;
      handler->doVertexMovementLayout(*annot_, vertex_, layout, point);
      info.show(CHVRect(pageView_, CFPRect::fromFixed(layout.getBBox())));
      ghost.show(layout);
    });
    if (!isReleased || !end) return;
  }
  handler->doVertexMove(*annot_, pageView_, vertex_, *end);
}
