/*
 * Follows the mouse from the first press until the points of a new comment are known, and hands
 * them to callbacks. In all three creators ghost_ is the sign of a run: Run creates it, stop()
 * drops it, and the loops end once isStopped() is true. While the mouse moves, the layOutGhost
 * callback draws into a fresh layout that the ghost then shows. The creating callbacks come after
 * stop(), so the ghost is already gone when the real comment is made.
 */
#include "plugin/interaction/tools/AnnotCreators.h"

#include <cstdlib>
#include <optional>

#include "host/api/viewer/Tools.h"
#include "plugin/appearance/layout/CLayout.h"
#include "plugin/core/PluginIdentity.h"
#include "plugin/interaction/dragging/DragGhost.h"
#include "plugin/interaction/dragging/DragTracking.h"
#include "plugin/platform/unix/Clock.h"
#include "plugin/viewer/CHVRect.h"
#include "plugin/viewer/HFHVMenu.h"
#include "resources/strings/toolbars.h"

using namespace HavrViewUserInterface;

namespace {

constexpr double kNear = 1;  // points: what is nearer than that has not moved
constexpr int32_t kCrossCursor = 1000;
constexpr int32_t kTargetReach = 10;  // pixels round the first corner in which a click closes the shape
constexpr int32_t kTargetArm = 7;

template <class Callback, class... Arguments>
void callIfSet(const Callback& callback, Arguments&&... arguments) {
  // Calling an empty std::function throws, and each callback may be left empty.
  if (callback) callback(std::forward<Arguments>(arguments)...);
}

CFPRect spanOf(const CFPPoint& a, const CFPPoint& b) {
  // The sides are filled in whatever the direction of the drag, so left may exceed right until
  // normalize() has put them in order.
  return CFPRect{.bottom = a.v, .left = a.h, .right = b.h, .top = b.v}.normalize();
}

// Tells the second press of a double click from a click of its own.
class DoubleClicks {
 public:
  DoubleClicks() { doubleClickLimits(&distance_, &time_); }

  // Answers whether this press is the second one of a double click.
  bool notePress(CHVPoint point) {
    const int64_t now = mdGetMS();
    // Distance is tested on each axis by itself. A press that comes too late or too far away is no
    // second press, but becomes the first of a new pair.
    const bool isSecond = first_ && now - firstTime_ <= time_ && std::abs(point.x - first_->x) <= distance_ &&
                          std::abs(point.y - first_->y) <= distance_;
    // A completed pair leaves no first press behind, so three quick presses on one spot answer
    // false, true, false.
    first_ = isSecond ? std::nullopt : std::optional(point);
    firstTime_ = now;
    return isSecond;
  }
  void forget() { first_.reset(); }

 private:
  int32_t distance_ = 0, time_ = 0;
  std::optional<CHVPoint> first_;
  int64_t firstTime_ = 0;
};

}  // namespace

// --- All three ---------------------------------------------------------------------------------------------

// Begins a run, and ends it on every way out. A request to cancel counts for this run only.
class CHVAnnotTool::AnnotCreator::Run {
 public:
  // From here on isStopped() is false, and a nested call of run() on the same creator returns at
  // once.
  Run(AnnotCreator& creator, HVPageView pageView) : creator_(creator) {
    creator_.pageView_ = pageView;
    creator_.ghost_ = std::make_unique<DragGhost>(pageView, kFixedOne);
  }
  ~Run() {
    creator_.stop();
    guarded([] { HavrView::cancelRequested(1); });
  }
  Run(const Run&) = delete;
  Run& operator=(const Run&) = delete;

 private:
  AnnotCreator& creator_;
};

CHVAnnotTool::AnnotCreator::AnnotCreator() = default;
CHVAnnotTool::AnnotCreator::~AnnotCreator() = default;

// Harmless when repeated, as a second reset finds nothing. A loop that is under way notices at its
// next isStopped().
void CHVAnnotTool::AnnotCreator::stop() { ghost_.reset(); }

void CHVAnnotTool::AnnotCreator::drawGhostEffect(const std::function<void(PDPage, CLayout&)>& layOut) {
  CLayout layout;
  layOut(HavrView::pageOfPageView(pageView_), layout);
  // Tested after layOut, since a callback could end the run and take the ghost with it.
  if (ghost_) ghost_->show(layout);
}

// --- One click ---------------------------------------------------------------------------------------------

void CHVAnnotTool::OneClickAnnotCreator::run(HVPageView pageView, const CFPPoint& start) {
  // The creator holds one ghost and one page view, so a second run cannot start inside the first.
  if (!isStopped()) return;
  const Run run(*this, pageView);
  CFPPoint end = start;
  bool spansRect = false, wasDragged = false;
  const bool isReleased = followDrag(pageView, CHVPoint(pageView, start), [&](CHVPoint pointer) {
    AnnotConstrain(pageView, pointer.x, pointer.y);
    end = pointer.toUserSpace(pageView, 0);
    const CFPRect span = spanOf(start, end);
    // Worked out afresh for each position, while wasDragged below stays true once set. A drag out
    // to 50 points and back to half a point therefore ends with spansRect false and wasDragged
    // true, and makes nothing. One that never spanned a rectangle makes a comment at the start
    // point.
    spansRect = !end.isNear(start, kNear) &&
                (!callbacks_.isLargeEnough || callbacks_.isLargeEnough(HavrView::pageOfPageView(pageView), span));
    wasDragged |= spansRect;
    drawGhostEffect([&](PDPage page, CLayout& layout) { callIfSet(callbacks_.layOutGhost, page, span, layout); });
  });
  // A drag that was broken off, or a run stopped from outside, makes no comment.
  if (!isReleased || isStopped()) return;
  stop();
  if (!wasDragged)
    callIfSet(callbacks_.createAtPoint, pageView, start);
  else if (spansRect)
    callIfSet(callbacks_.createInRect, pageView, spanOf(start, end));
}

// --- Two clicks --------------------------------------------------------------------------------------------

void CHVAnnotTool::TwoClickAnnotCreator::run(HVPageView pageView, int32_t x, int32_t y) {
  if (!isStopped()) return;
  // The watch starts from the raw position of the press, before AnnotConstrain deals with x and y.
  PointerWatch pointer(pageView, {x, y});
  AnnotConstrain(pageView, x, y);
  first_ = CHVPoint(x, y).toUserSpace(pageView, 0);
  state_ = State::kFirstPress;
  const Run run(*this, pageView);
  // With the button already up no release of the first press will come, so the run starts as if
  // that click were over.
  if (!HavrView::mouseButtonHeld()) state_ = State::kBetweenClicks;  // the comment under the press has seen a click
  HavrView::setCursor(cursor_);
  while (!isStopped()) {
    if (HavrView::cancelRequested(0)) return stopAndNotify();
    const HVMouseEvent event = nextMouseEvent(pageView);
    if (event == kPressElsewhere) return stopAndNotify();
    // Presses and releases count even where the pointer stands still; other events without a
    // change need no new ghost.
    if (!pointer.hasChanged() && event != kMousePress && event != kMouseRelease) continue;
    // The policy works relative to the first point, so the ghost and the finished comment are
    // constrained alike.
    const CFPPoint point =
        AnnotConstrainBy(policy_, pageView, {pageView, first_}, pointer.at()).toUserSpace(pageView, 0);
    // A press is expected only between the clicks. In another state it means that the sequence is
    // broken, and the run ends without a comment.
    if (event == kMouseRelease)
      released(point);
    else if (event != kMousePress)
      moved(point);
    else if (state_ == State::kBetweenClicks)
      state_ = State::kSecondPress;
    else
      stopAndNotify();
  }
}

void CHVAnnotTool::TwoClickAnnotCreator::moved(const CFPPoint& point) {
  if (state_ == State::kFirstPress) {
    // Small tremors of a held button do not make a drag. The state changes only when the pointer
    // is away from the first point both by isAtFirst and by kNear.
    if (isAtFirst(point) || point.isNear(first_, kNear)) return;
    state_ = State::kDragging;
  }
  // Equal points would span nothing, so the ghost stays as it was.
  if (point != first_)
    drawGhostEffect(
        [&](PDPage page, CLayout& layout) { callIfSet(callbacks_.layOutGhost, page, first_, point, layout); });
}

bool CHVAnnotTool::TwoClickAnnotCreator::isAtFirst(const CFPPoint& point) const {
  // Compares positions in the page view, so the outcome depends on the zoom, while isNear(first_,
  // kNear) measures in user space.
  return !isApart({pageView_, point}, {pageView_, first_});
}

// A drag makes the comment only when it ends away from its start. A double click is one click: nobody would see what
// lies between its points. While the viewer was busy, a drag may have ended before anybody saw it move.
void CHVAnnotTool::TwoClickAnnotCreator::released(const CFPPoint& point) {
  const bool isNear = isAtFirst(point) || point.isNear(first_, kNear);
  // A first press released near its start waits for the second click; so does a second press
  // released at the first point. The second click asks isAtFirst alone, so at a high zoom two
  // clicks less than one point apart can still make a comment.
  if (state_ == State::kSecondPress ? isAtFirst(point) : state_ == State::kFirstPress && isNear) {
    state_ = State::kBetweenClicks;
    return;
  }
  stop();
  // Reached after a second click away from the start, after a drag, or with a release between
  // clicks that had no press. Only the first two can create, and a drag only if it does not end
  // near its start.
  if (state_ == State::kSecondPress || (state_ != State::kBetweenClicks && !isNear))
    callIfSet(callbacks_.create, pageView_, first_, point);
  stopAndNotify();
}

void CHVAnnotTool::TwoClickAnnotCreator::stopAndNotify() {
  // The stop callback comes even if no run is under way.
  stop();
  callIfSet(callbacks_.stop);
}

// --- Many clicks -------------------------------------------------------------------------------------------

void CHVAnnotTool::MultiClickAnnotCreator::run(HVPageView pageView, int32_t x, int32_t y) {
  if (!isStopped()) return;
  PointerWatch pointer(pageView, {x, y});
  DoubleClicks doubleClicks;
  AnnotConstrain(pageView, x, y);
  // The press that starts the run is already the first corner, and corners of an earlier run are
  // dropped here.
  points_ = {CHVPoint(x, y).toUserSpace(pageView, 0)};
  const Run run(*this, pageView);
  HavrView::setCursor(HavrView::standardCursor(kCrossCursor));
  while (!isStopped()) {
    if (HavrView::cancelRequested(0)) return stopAndNotify();
    const HVMouseEvent event = nextMouseEvent(pageView);
    // A press outside counts as finishing when there are enough corners, and as cancelling
    // otherwise.
    if (event == kPressElsewhere) return points_.size() >= minPoints_ ? complete() : stopAndNotify();
    if (!pointer.hasChanged() && event != kMousePress && event != kContextPress) continue;
    // Shift constrains each side relative to the last corner. The double click below and the menu
    // use the raw position instead.
    const CHVPoint point = AnnotConstrainBy(ShiftConstrain45, pageView, {pageView, points_.back()}, pointer.at());
    if (event == kContextPress) {
      // Otherwise a press before the menu and one after it could pass for a double click.
      doubleClicks.forget();
      showContextMenu(pointer.at(), point);
    } else if (event != kMousePress) {
      drawGhostEffect([&](PDPage page, CLayout& layout) {
        callIfSet(callbacks_.layOutGhost, page, points_, point.toUserSpace(pageView, 0), layout);
        maybeLayOutCompletionTarget(layout);
      });
    } else if (!doubleClicks.notePress(pointer.at())) {
      pressed(point);
    } else if (points_.size() >= minPoints_) {
      complete();
    }
  }
}

void CHVAnnotTool::MultiClickAnnotCreator::pressed(CHVPoint point) {
  const CHVPoint first(pageView_, points_.front());
  const bool closes =
      closed_ && std::abs(point.x - first.x) < kTargetReach && std::abs(point.y - first.y) < kTargetReach;
  // A closing click repeats the first corner exactly, not the pointer's position a few pixels off,
  // so the list ends with the point it began with.
  points_.push_back(closes ? CFPPoint(points_.front()) : point.toUserSpace(pageView_, 0));
  if (closes) complete();
}

void CHVAnnotTool::MultiClickAnnotCreator::showContextMenu(CHVPoint pointer, CHVPoint point) {
  const CFPPoint last = point.toUserSpace(pageView_, 0);
  const std::unique_ptr<HVMenuRec, void (*)(HVMenu)> menu(
      HavrView::newMenu("MultiClickAnnotCreatorContextMenu", "Marqel:MultiClickAnnotCreatorContextMenu", gExtensionID),
      [](HVMenu menu) { HavrView::releaseMenu(menu); });
  bool cancels = false, completes = false;
  // The items write into the locals above through their data pointers; the choice is read after
  // popMenuUp has returned.
  const auto choose = [](void* isChosen) { *static_cast<bool*>(isChosen) = true; };
  HFHVMenuAddMenuItemEx(menu.get(), HavrView::kMenuEnd,
                        {.name = "Marqel:Cancel", .title = IDS_MENU_CANCEL, .execute = choose, .data = &cancels});
  // One is added because Complete also takes the point under the pointer as a corner: with
  // minPoints_ 3 it is offered from two corners on.
  if (points_.size() + 1 >= minPoints_)
    HFHVMenuAddMenuItemEx(
        menu.get(), HavrView::kMenuEnd,
        {.name = "Marqel:Complete", .title = IDS_MENU_COMPLETE, .execute = choose, .data = &completes});
  HavrView::popMenuUp(pageView_, menu.get(), pointer.x, pointer.y);
  if (cancels) {
    stopAndNotify();
  } else if (completes) {
    points_.push_back(last);
    complete();
  }
}

// Four brackets round the first corner show where a click closes the shape.
void CHVAnnotTool::MultiClickAnnotCreator::maybeLayOutCompletionTarget(CLayout& layout) const {
  if (!closed_ || points_.size() < minPoints_) return;
  const CHVPoint first(pageView_, points_.front());
  // The square is built in pixels and then converted, so the brackets keep their size on the
  // screen at any zoom.
  const auto squareOf = [&](int32_t reach) {
    return CHVRect(HVRect{first.x - reach, first.y - reach, first.x + reach, first.y + reach}).toUserSpace(pageView_);
  };
  // Reaches of 10 and 10 - 7 = 3 pixels: each bracket has its angle on the outer square and its
  // two ends level with the inner one.
  const CFPRect outer = squareOf(kTargetReach), inner = squareOf(kTargetReach - kTargetArm);
  using Side = double CFPRect::*;
  constexpr std::pair<Side, Side> kCorners[] = {{&CFPRect::left, &CFPRect::top},
                                                {&CFPRect::right, &CFPRect::top},
                                                {&CFPRect::right, &CFPRect::bottom},
                                                {&CFPRect::left, &CFPRect::bottom}};
  layout.setLineWidth(0);
  layout.setStrokeGray(0);
  // A pair of member pointers picks the two sides that meet in a corner, so one path serves all
  // four.
  for (const auto& [h, v] : kCorners) {
    layout.moveto(outer.*h, inner.*v);
    layout.lineto(outer.*h, outer.*v);
    layout.lineto(inner.*h, outer.*v);
  }
  layout.stroke();
}

void CHVAnnotTool::MultiClickAnnotCreator::complete() {
  stop();
  // The ghost is gone by now, and the stop callback follows only after the comment is made.
  callIfSet(callbacks_.create, pageView_, points_);
  stopAndNotify();
}

void CHVAnnotTool::MultiClickAnnotCreator::stopAndNotify() {
  stop();
  callIfSet(callbacks_.stop);
}
