#include "plugin/interaction/dragging/AnnotStretcher.h"

#include <algorithm>

#include "plugin/appearance/layout/CLayout.h"
#include "plugin/appearance/viewer/CHVRect.h"
#include "plugin/interaction/dragging/DragGhost.h"
#include "plugin/interaction/dragging/DragTracking.h"
#include "plugin/interaction/handlers/CHVAnnotAnnotHandler.h"
#include "plugin/ui/comments/AnnotConstrain.h"

namespace {

// The sides that a handle moves, each with the one opposite to it.
struct Sides {
  double CFPRect::*moved = nullptr;
  double CFPRect::*fixed = nullptr;
};
constexpr Sides kLeft{&CFPRect::left, &CFPRect::right}, kRight{&CFPRect::right, &CFPRect::left};
constexpr Sides kTop{&CFPRect::top, &CFPRect::bottom}, kBottom{&CFPRect::bottom, &CFPRect::top};
constexpr struct {
  Sides h, v;
} kHandles[] = {{kLeft, kTop}, {kRight, kTop}, {kLeft, kBottom}, {kRight, kBottom},  // by HVDragHandleType
                {kLeft, {}},   {kRight, {}},   {{}, kTop},       {{}, kBottom}};

void setLength(CFPRect& rect, Sides sides, double length) {
  rect.*sides.moved = rect.*sides.fixed + (rect.*sides.moved < rect.*sides.fixed ? -length : length);
}

}  // namespace

AnnotStretcher::AnnotStretcher(HVPageView pageView, bool maintainAspect, CHVPoint press, HVDragHandleType handle,
                               CPDAnnot* annot)
    : pageView_(pageView),
      maintainAspect_(maintainAspect),
      press_(press),
      handle_(handle),
      annot_(annot),
      start_(annot->getParam(rect_K).toCFPRect().normalize()),
      cropBox_(cropBoxOfCurrentPage(pageView)) {
  if (std::size_t(handle) >= std::size(kHandles)) raiseHostError(kErrorBadParameter);
}

void AnnotStretcher::run() {
  CFPRect rect = start_;
  {
    const DragInfoPanel info(pageView_);
    info.show(CHVRect(pageView_, rect));
    DragGhost ghost(pageView_);
    const bool isReleased = followDrag(pageView_, press_, [&](CHVPoint pointer) {
      rect = stretchedTo(pointer.toUserSpace(pageView_));
      CLayout layout;
      layout.setLineWidth(kFixedOne / 2);
      layout.setStrokeRGB(0, 0, kFixedOne);
      layout.rect(rect.toFixedRect());
      layout.stroke();
      ghost.show(layout);
      info.show(CHVRect(pageView_, rect));
    });
    if (!isReleased || rect == start_) return;
  }
  if (auto* handler = CHVAnnotAnnotHandler::fromSubtype(annot_->getSubtype())) handler->stretchRect(*annot_, rect);
}

// A side may be dragged past the opposite one.
CFPRect AnnotStretcher::stretchedTo(const CFPPoint& pointer) const {
  const auto [h, v] = kHandles[handle_];
  CFPRect rect = start_;
  if (h.moved) rect.*h.moved = pointer.h;
  if (v.moved) rect.*v.moved = pointer.v;
  const bool keepsAspect = maintainAspect_ || isShiftHeld();
  if (keepsAspect) constrainAspectRatio(rect);
  for (double* side : {&rect.left, &rect.right}) *side = std::clamp(*side, cropBox_.left, cropBox_.right);
  for (double* side : {&rect.bottom, &rect.top}) *side = std::clamp(*side, cropBox_.bottom, cropBox_.top);
  if (keepsAspect) constrainAspectRatio(rect);
  return rect.normalize();
}

// Cuts the side that is too long. The handle of an edge stretches freely, and so does a comment without an area.
void AnnotStretcher::constrainAspectRatio(CFPRect& rect) const {
  const auto [h, v] = kHandles[handle_];
  if (!h.moved || !v.moved || start_.width() == 0 || start_.height() == 0) return;
  const double aspect = start_.height() / start_.width();
  if (rect.height() > aspect * rect.width())
    setLength(rect, v, aspect * rect.width());
  else
    setLength(rect, h, rect.height() / aspect);
}
