#include "plugin/ui/comments/AnnotConstrain.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "host/api/HavrView.h"
#include "host/api/PDModel.h"
#include "plugin/core/HostExceptions.h"

namespace {

constexpr double kEighthTurn = std::numbers::pi / 4;

void store(HVPageView pageView, const CFPPoint& point, int32_t& x, int32_t& y) {
  const CHVPoint device(pageView, point);
  x = device.x;
  y = device.y;
}

void clamp(HVPageView pageView, int32_t& x, int32_t& y) {
  CFPPoint point = CHVPoint(x, y).toUserSpace(pageView);
  if (cropBoxOfCurrentPage(pageView).constrain(point)) store(pageView, point, x, y);
}

// Pulls the point back towards the anchor. An anchor on the edge of the page can be a part of a pixel beyond it.
void clip(HVPageView pageView, CHVPoint anchor, int32_t& x, int32_t& y) {
  const CFPRect page = cropBoxOfCurrentPage(pageView);
  CFPPoint start = anchor.toUserSpace(pageView), point = CHVPoint(x, y).toUserSpace(pageView);
  page.constrain(start);
  if (page.constrainRaySegment(start, point)) store(pageView, point, x, y);
}

void snap(HVPageView pageView, int32_t& x, int32_t& y) {
  const CFPPoint point = CHVPoint(x, y).toUserSpace(pageView);
  if (const CFPPoint snapped = CFPPoint(point).maybeSnapToGrid(pageView); snapped != point)
    store(pageView, snapped, x, y);
}

}  // namespace

bool isShiftHeld() { return HavrView::modifierKeys() & 1; }

CFPRect cropBoxOfCurrentPage(HVPageView pageView) {
  const PDPage page = HavrView::pageOfPageView(pageView);
  if (!page) raiseHostError(kErrorBadState);
  HSFixedRect box;
  PDModel::pageCropBox(page, &box);
  return CFPRect::fromFixed(box);
}

void AnnotConstrain(HVPageView pageView, int32_t& x, int32_t& y) {
  clamp(pageView, x, y);
  snap(pageView, x, y);
}

void AnnotConstrain45(HVPageView pageView, int32_t anchorX, int32_t anchorY, int32_t& x, int32_t& y) {
  if (x == anchorX && y == anchorY) return;
  if (isShiftHeld()) {
    const double dx = x - anchorX, dy = y - anchorY;
    const int direction = std::abs(int(std::ceil(std::atan2(dy, dx) / kEighthTurn - 0.5)));  // 0 right ... 4 left
    if (direction % 2) {
      const auto side = int32_t(std::hypot(dx, dy) / std::numbers::sqrt2);
      x = anchorX + (dx < 0 ? -side : side);
      y = anchorY + (dy < 0 ? -side : side);
    } else if (direction == 2) {
      x = anchorX;
    } else {
      y = anchorY;
    }
  }
  clip(pageView, {anchorX, anchorY}, x, y);
  snap(pageView, x, y);
}

void AnnotConstrain90(HVPageView pageView, int32_t anchorX, int32_t anchorY, int32_t& x, int32_t& y) {
  if (isShiftHeld()) return AnnotConstrain45(pageView, anchorX, anchorY, x, y);
  if (x == anchorX && y == anchorY) return;
  if (std::abs(int(std::floor(std::atan2(anchorY - y, anchorX - x) / kEighthTurn + 0.5))) == 2)
    x = anchorX;
  else
    y = anchorY;
  clip(pageView, {anchorX, anchorY}, x, y);
}

void AnnotConstrainSquare(HVPageView pageView, int32_t anchorX, int32_t anchorY, int32_t& x, int32_t& y) {
  if (x == anchorX && y == anchorY) return;
  clamp(pageView, x, y);
  if (isShiftHeld()) {
    const int32_t side = std::min(std::abs(x - anchorX), std::abs(y - anchorY));
    x = anchorX + (x < anchorX ? -side : side);
    y = anchorY + (y < anchorY ? -side : side);
  }
  snap(pageView, x, y);
}

CHVPoint AnnotConstrainBy(ShiftKeyConstraintPolicy policy, HVPageView pageView, CHVPoint anchor, CHVPoint point) {
  switch (policy) {
    case ShiftConstrainNone:
      AnnotConstrain(pageView, point.x, point.y);
      return point;
    case ShiftConstrain45:
      AnnotConstrain45(pageView, anchor.x, anchor.y, point.x, point.y);
      return point;
    case ShiftConstrain90:
      AnnotConstrain90(pageView, anchor.x, anchor.y, point.x, point.y);
      return point;
    case ShiftConstrainSquare:
      AnnotConstrainSquare(pageView, anchor.x, anchor.y, point.x, point.y);
      return point;
  }
  raiseHostError(kErrorBadParameter);
}
