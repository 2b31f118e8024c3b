/*
 * Follows a handle with the mouse and hands the final rectangle to the handler of the comment's
 * subtype. Each step computes the rectangle afresh from the one at the press, so rounding and
 * clamping don't add up over a drag. An upright comment has its sides moved and clamped to the
 * crop box, while a slanting one is scaled as a whole. The ghost is laid out in the unturned box,
 * but the info panel and the handler get the rectangle round it.
 */
#include "plugin/interaction/dragging/AnnotStretcher.h"

#include <algorithm>
#include <cmath>

#include "plugin/appearance/layout/CLayout.h"
#include "plugin/interaction/dragging/DragGhost.h"
#include "plugin/interaction/dragging/DragTracking.h"
#include "plugin/interaction/handlers/CHVAnnotAnnotHandler.h"
#include "plugin/ui/comments/AnnotConstrain.h"
#include "plugin/viewer/CHVRect.h"

namespace {

// The sides that a handle moves, each with the one opposite to it.
struct Sides {
  // Null on the axis that the handle of an edge leaves alone, so test it before use.
  double CFPRect::*moved = nullptr;
  double CFPRect::*fixed = nullptr;
};
constexpr Sides kLeft{&CFPRect::left, &CFPRect::right}, kRight{&CFPRect::right, &CFPRect::left};
constexpr Sides kTop{&CFPRect::top, &CFPRect::bottom}, kBottom{&CFPRect::bottom, &CFPRect::top};
constexpr struct {
  Sides h, v;
} kHandles[] = {{kLeft, kTop}, {kRight, kTop}, {kLeft, kBottom}, {kRight, kBottom},  // by HVDragHandleType
                {kLeft, {}},   {kRight, {}},   {{}, kTop},       {{}, kBottom}};

// Measures from the fixed side towards the moved one, so a mirrored rectangle stays mirrored:
// fixed at 100, moved at 40 and a length of 30 put the moved side at 70.
void setLength(CFPRect& rect, Sides sides, double length) {
  rect.*sides.moved = rect.*sides.fixed + (rect.*sides.moved < rect.*sides.fixed ? -length : length);
}

}  // namespace

// Multiples of 90 degrees count as no slant: 180 gives 0, 30 stays 30.
AnnotStretcher::AnnotStretcher(HVPageView pageView, bool maintainAspect, CHVPoint press, HVDragHandleType handle,
                               CPDAnnot* annot)
    : pageView_(pageView),
      maintainAspect_(maintainAspect),
      press_(press),
      handle_(handle),
      annot_(annot),
      grip_(press.toUserSpace(pageView)),
      start_(annot->getParam(rect_K).toCFPRect().normalize()),
      slant_(annot->getRectRotatePair().rotation % 90 ? annot->getRectRotatePair().rotation : 0),
      cropBox_(cropBoxOfCurrentPage(pageView)) {
  // kHandles is indexed with the handle unchecked later on, so a bad one has to stop here.
  if (std::size_t(handle) >= std::size(kHandles)) raiseHostError(kErrorBadParameter);
}

void AnnotStretcher::run() {
  CFPRect rect = start_;
  {
    const DragInfoPanel info(pageView_);
    info.show(CHVRect(pageView_, rect));
    DragGhost ghost(pageView_);
    const bool isReleased = followDrag(pageView_, press_, [&](CHVPoint pointer) {
      rect = stretchedTo(pointer.toUserSpace(pageView_, 0));
      CLayout layout;
      const HSFixedQuad outline = unturned(rect).toFixedQuad();
      annot_->doInRotateLayout(layout, slant_, &outline);
      ghost.show(layout);
      info.show(CHVRect(pageView_, rect));
    });
    if (!isReleased || rect == start_) return;
  }
  // A subtype without a handler leaves the comment as it was.
  if (auto* handler = CHVAnnotAnnotHandler::fromSubtype(annot_->getSubtype())) handler->stretchRect(*annot_, rect);
}

// A side may be dragged past the opposite one.
CFPRect AnnotStretcher::stretchedTo(const CFPPoint& pointer) const {
  if (slant_ != 0) return scaledTo(pointer);
  const auto [h, v] = kHandles[handle_];
  CFPRect rect = start_;
  if (h.moved) rect.*h.moved = pointer.h;
  if (v.moved) rect.*v.moved = pointer.v;
  const bool keepsAspect = maintainAspect_ || isShiftHeld();
  if (keepsAspect) constrainAspectRatio(rect);
  for (double* side : {&rect.left, &rect.right}) *side = std::clamp(*side, cropBox_.left, cropBox_.right);
  for (double* side : {&rect.bottom, &rect.top}) *side = std::clamp(*side, cropBox_.bottom, cropBox_.top);
  // Clamping may have shortened one side alone. For a start of 100 by 50, a drag to 200 by 100
  // with room for a width of 150 becomes 150 by 75. This pass just shortens, so the result stays
  // in the crop box.
  if (keepsAspect) constrainAspectRatio(rect);
  return rect.normalize();
}

// The rectangle of a slanting comment is the box round it, and no handle lies on its corners. So it keeps its
// proportions, and the corner opposite to the handle keeps its place.
CFPRect AnnotStretcher::scaledTo(const CFPPoint& pointer) const {
  constexpr double kLeastScale = 0.05;
  // The fixed point is the grip mirrored through the middle: with the middle at 100 and the grip
  // at 140 it lies at 60.
  const CFPPoint middle = start_.center(), fixed{2 * middle.h - grip_.h, 2 * middle.v - grip_.v};
  const double h = grip_.h - fixed.h, v = grip_.v - fixed.v;
  // Pressed right in the middle there is no direction to scale along, and the division below would
  // be by zero.
  if (h == 0 && v == 0) return start_;
  // Projects the pointer onto the line from the fixed point to the grip, so movement across that
  // line has no effect. With h = 80 and v = 0, a pointer 40 from the fixed point gives 0.5.
  double scale = ((pointer.h - fixed.h) * h + (pointer.v - fixed.v) * v) / (h * h + v * v);
  // Limits the scale so that a side stays within its room: a distance of 50 with room for 75
  // allows 1.5. A side with no distance from the fixed point sets no limit.
  const auto keepInside = [&scale](double distance, double room) {
    if (distance > 0) scale = std::min(scale, room / distance);
  };
  keepInside(fixed.h - start_.left, fixed.h - cropBox_.left);
  keepInside(start_.right - fixed.h, cropBox_.right - fixed.h);
  keepInside(fixed.v - start_.bottom, fixed.v - cropBox_.bottom);
  keepInside(start_.top - fixed.v, cropBox_.top - fixed.v);
  // Comes last, so it wins over the limits above; a pointer dragged past the fixed point can't
  // collapse or mirror the comment.
  scale = std::max(scale, kLeastScale);
  return {.bottom = std::lerp(fixed.v, start_.bottom, scale),
          .left = std::lerp(fixed.h, start_.left, scale),
          .right = std::lerp(fixed.h, start_.right, scale),
          .top = std::lerp(fixed.v, start_.top, scale)};
}

// The box that gives that rectangle when it is turned.
CFPRect AnnotStretcher::unturned(const CFPRect& rect) const {
  if (slant_ == 0 || start_.width() == 0) return rect;
  const double scale = rect.width() / start_.width();
  const CFPRect box = CFPRect::fromFixed(annot_->getRectRotatePair().rect);
  const CFPPoint middle = rect.center();
  // Starts as a point in the middle and grows by half the scaled size on each side.
  return CFPRect{middle.v, middle.h, middle.h, middle.v}.outset(scale * box.width() / 2, scale * box.height() / 2);
}

// Cuts the side that is too long. The handle of an edge stretches freely, and so does a comment without an area.
void AnnotStretcher::constrainAspectRatio(CFPRect& rect) const {
  const auto [h, v] = kHandles[handle_];
  if (!h.moved || !v.moved || start_.width() == 0 || start_.height() == 0) return;
  // With an aspect of 0.5, 80 by 60 is cut to 80 by 40, and 80 by 20 to 40 by 20.
  const double aspect = start_.height() / start_.width();
  if (rect.height() > aspect * rect.width())
    setLength(rect, v, aspect * rect.width());
  else
    setLength(rect, h, rect.height() / aspect);
}
