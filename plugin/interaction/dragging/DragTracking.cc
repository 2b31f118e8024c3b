/*
 * Polls the mouse in loops that hold the caller until the button is released, the drag begins or
 * the user cancels. PointerWatch compares places in user space, so a page that scrolls under a
 * resting pointer counts as movement.
 */
#include "plugin/interaction/dragging/DragTracking.h"

#include <cstdlib>
#include <utility>

#include "host/api/viewer/Tools.h"
#include "plugin/core/HostExceptions.h"

namespace {

constexpr int32_t kTremble = 2;  // pixels

}  // namespace

// Either axis is enough: 3 pixels across are apart, 2 across and 2 down are not.
bool isApart(CHVPoint a, CHVPoint b) { return std::abs(a.x - b.x) > kTremble || std::abs(a.y - b.y) > kTremble; }

bool followDrag(HVPageView pageView, CHVPoint press, const std::function<void(CHVPoint pointer)>& step) {
  const CFPPoint start = press.toUserSpace(pageView);
  PointerWatch pointer(pageView, press);
  bool hasBegun = false;
  while (HavrView::mouseButtonHeld()) {
    if (HavrView::cancelRequested(0)) return false;
    if (!pointer.hasChanged()) continue;
    // Stays true once set, so coming back to the press still calls the step and the ghost can
    // return.
    hasBegun |= isApart(pointer.at(), CHVPoint(pageView, start));
    if (hasBegun) step(pointer.at());
  }
  return true;
}

bool becomesDrag(HVPageView pageView, CHVPoint press) {
  PointerWatch pointer(pageView, press);
  while (HavrView::mouseButtonHeld())
    if (pointer.hasChanged() && isApart(pointer.at(), press)) return true;
  return false;
}

bool pointerIsAwayFrom(HVPageView pageView, CHVPoint press) {
  CHVPoint pointer;
  HavrViewUserInterface::pointerInPageView(pageView, &pointer.x, &pointer.y);
  return isApart(pointer, press);
}

// Starts from the state at the press, so the first call reports a change just when something
// differs from it.
PointerWatch::PointerWatch(HVPageView pageView, CHVPoint start)
    : pageView_(pageView),
      pointer_(start),
      onPage_(start.toUserSpace(pageView)),
      modifiers_(HavrView::modifierKeys()) {}

bool PointerWatch::hasChanged() {
  HavrViewUserInterface::pointerInPageView(pageView_, &pointer_.x, &pointer_.y);
  const CFPPoint onPage = pointer_.toUserSpace(pageView_);
  const int32_t modifiers = HavrView::modifierKeys();
  const bool hasMoved = std::exchange(onPage_, onPage) != onPage;
  // Both old values have to be replaced on every call, so the movement is worked out before the
  // short-circuiting test; otherwise a change of both would be reported twice.
  return std::exchange(modifiers_, modifiers) != modifiers || hasMoved;
}

DragInfoPanel::DragInfoPanel(HVPageView pageView) : pageView_(pageView) {
  HavrView::updateInfoPanel(pageView_, kInfoPanelLock, nullptr);
}

DragInfoPanel::~DragInfoPanel() {
  // An exception that left a destructor would end the program.
  guarded([this] { HavrView::updateInfoPanel(pageView_, kInfoPanelUnlock, nullptr); });
}

void DragInfoPanel::show(const HVRect& rect) const { HavrView::updateInfoPanel(pageView_, kInfoPanelShowRect, &rect); }
