/*
 * Connects tool objects to the host's tool record and carries out the rubber-band drag that tools
 * share. A call of the host enters through a function of the record, which finds the tool through
 * gCHVMgr, clears its driver for the length of the call and catches host errors. For a drag,
 * doClickAux2 makes a RubberBand, feeds it the corners that followDrag reports and answers the
 * rectangle at release. Meanwhile the tool holds the address of the band's rectangle, so that a
 * painting of the page view can draw the outline again.
 */
#include "plugin/interaction/tools/CHVTool.h"

#include <algorithm>
#include <cstdlib>

#include "host/api/viewer/Tools.h"
#include "plugin/core/CLazyAtom.h"
#include "plugin/core/HostExceptions.h"
#include "plugin/interaction/CHVMgr.h"
#include "plugin/interaction/dragging/DragTracking.h"
#include "plugin/interaction/drivers/AnnotDriverTable.h"
#include "plugin/interaction/drivers/PageViewDrawing.h"
#include "plugin/ui/comments/AnnotConstrain.h"
#include "plugin/viewer/CHVRect.h"
#include "plugin/viewer/HVAlertError.h"
#include "plugin/viewer/HVRect.h"

namespace {

constexpr int32_t kCrossCursor = 1000;

// Runs a call of the host. The host keeps the record of a tool that is gone: then nothing happens.
template <class Call>
void callFromHost(const HVTool* record, Call call) {
  CHVTool* const tool = gCHVMgr ? gCHVMgr->getCHVTool(record) : nullptr;
  if (!tool) return;
  const CHVToolDriverScope forHost(*tool, kNoAtom);
  if (guarded([&] { call(*tool); })) return;
  const int32_t error = Core::errorCode();
  HVAlertError(HavrView::activeDocument(), error);
}

// The entry of the record for a function whose answer after a failure is false or null.
template <auto Member>
struct Entry;
// The argument types are deduced from the member, so that the function fits its slot in the
// record. A call through a member pointer is virtual: naming CHVTool::doKeyDown reaches the
// override of the subclass.
template <class Result, class... Arguments, Result (CHVTool::*Member)(Arguments...)>
struct Entry<Member> {
  static Result call(HVTool* record, Arguments... arguments) {
    if constexpr (std::is_void_v<Result>) {
      callFromHost(record, [&](CHVTool& tool) { (tool.*Member)(arguments...); });
    } else {
      Result result{};
      callFromHost(record, [&](CHVTool& tool) { result = (tool.*Member)(arguments...); });
      return result;
    }
  }
};

CHVPoint snapped(HVPageView pageView, CHVPoint point) {
  HavrView::snapDevicePoint(pageView, &point.x, &point.y, 0);
  return point;
}

// The corner opposite the start of the square that reaches the point.
CHVPoint squareCorner(CHVPoint start, CHVPoint point) {
  // The longer distance gives the side, and each axis keeps its direction. From (10, 10) to (4,
  // 12) the distances are 6 and 2, so the corner is (4, 16).
  const int32_t side = std::max(std::abs(point.x - start.x), std::abs(point.y - start.y));
  return {start.x + (point.x >= start.x ? side : -side), start.y + (point.y >= start.y ? side : -side)};
}

// Lets the host fit the rectangle, with the Shift bit added whatever keys are held, and takes the
// edges that differ from the start as the moving corner. If x starts at 50 and the result spans 20
// to 50, the corner has x = 20; if it spans 50 to 90, left is the start and x is 90.
CHVPoint proportionalCorner(HVPageView pageView, CHVPoint start, CHVPoint point, const HVRect& proportions) {
  HVRect visible;
  HavrView::visibleArea(pageView, &visible);
  const HVRect rect = HavrView::draggedRect(pageView, start.x, start.y, point.x, point.y, &proportions,
                                            HavrView::modifierKeys() | kShiftModifier, &visible);
  return {rect.left != start.x ? rect.left : rect.right, rect.top != start.y ? rect.top : rect.bottom};
}

bool isOnCurrentPage(HVPageView pageView, CHVPoint point) {
  return HavrViewUserInterface::pageUnderPoint(pageView, &point.x, &point.y) ==
         HavrView::pageNumberOfPageView(pageView);
}

}  // namespace

CHVTool::~CHVTool() {
  if (gCHVMgr) gCHVMgr->removeCHVTool(&record_);
}

void CHVTool::init() {
  record_.activate = &Entry<&CHVTool::activate>::call;
  record_.deactivate = &Entry<&CHVTool::deactivate>::call;
  record_.doKeyDown = &Entry<&CHVTool::doKeyDown>::call;
  record_.isPersistent = &Entry<&CHVTool::isPersistent>::call;
  record_.doLeave = &Entry<&CHVTool::doLeave>::call;
  record_.getSelectionServer = &Entry<&CHVTool::getSelectionServer>::call;
  record_.adjustCursor = &Entry<&CHVTool::adjustCursor>::call;
  record_.doRightClick = &Entry<&CHVTool::doRightClick>::call;
  record_.handleMouseWheel = &Entry<&CHVTool::handleMouseWheel>::call;
  record_.clientData = &record_;
  record_.computeEnabled = [](void* record) {
    return Entry<&CHVTool::computeEnabled>::call(static_cast<HVTool*>(record));
  };
  // getToolType is const and doesn't match the pattern of Entry, so it has its own function, which
  // answers kNoAtom after a failure.
  record_.getType = [](HVTool* record) {
    HSAtom type = kNoAtom;
    callFromHost(record, [&](CHVTool& tool) { type = tool.getToolType(); });
    return type;
  };
  record_.doClick = [](HVTool* record, HVPageView pageView, int32_t x, int32_t y, int16_t modifiers, int16_t clicks) {
    bool isHandled = false;
    callFromHost(record, [&](CHVTool& tool) { isHandled = tool.runClick(pageView, x, y, modifiers, clicks); });
    return isHandled;
  };
  // The manager has to know the tool before the host does, because callFromHost ignores a record
  // that it can't find.
  HVMgrInit().addCHVTool(&record_, this);
  HavrView::registerTool(&record_);
}

bool CHVTool::runClick(HVPageView pageView, int32_t x, int32_t y, int16_t modifiers, int16_t clicks) {
  clickDepth_++;
  // The deleter counts down on return and on an exception alike. With a count instead of a flag,
  // isInDoClick stays true when an inner click ends within an outer one.
  const std::unique_ptr<int, void (*)(int*)> counted(&clickDepth_, [](int* depth) { --*depth; });
  return doClick(pageView, x, y, modifiers, clicks);
}

bool CHVTool::adjustCursor(HVPageView, int32_t, int32_t) {
  DriverSetCursor(driver_, {}, kCrossCursor, HavrView::standardCursor(kCrossCursor));
  return true;
}

void CHVTool::activate(bool persistent) {
  if (const HVDoc document = HavrView::activeDocument(); document && HavrView::selectionType(document) != Annotation_K)
    HavrView::clearSelection(document, true);
  persistent_ = persistent;
}

void CHVTool::setActive(bool active, bool persistent) {
  HavrView::setActiveTool(active ? &record_ : HavrView::defaultTool(), persistent);
}

// --- Rubber band -------------------------------------------------------------------------------------------

// The outline of a drag, on the screen and in the info panel for as long as it lives.
class CHVTool::RubberBand {
 public:
  RubberBand(CHVTool& tool, HVPageView pageView, CHVPoint start)
      : tool_(tool), pageView_(pageView), info_(pageView), start_(start.toUserSpace(pageView)), corner_(start_) {
    rect_ = {start.x, start.y, start.x, start.y};
    redraw(false);
    info_.show(rect_);
    tool_.dragView_ = pageView_;
    tool_.registerForPageViewDrawing(&rect_);
  }
  // Unregisters before the last redraw, so that the painting it asks for no longer includes the
  // outline. Errors are caught because a destructor must not throw, least of all while another
  // exception leaves the drag.
  ~RubberBand() {
    guarded([this] {
      tool_.dragView_ = {};
      tool_.unregisterForPageViewDrawing();
      redraw(true);
    });
  }
  RubberBand(const RubberBand&) = delete;
  RubberBand& operator=(const RubberBand&) = delete;

  CHVPoint start() const { return {pageView_, start_}; }

  // Answers where the outline is now: it scrolls with the page.
  const HVRect& followPage() {
    // Writes into the same rect_, so that the drawing procedure sees the new position through the
    // address it was given.
    const CHVPoint from = start(), to(pageView_, corner_);
    rect_ = {from.x, from.y, to.x, to.y};
    HFHVRectSanitize(rect_);
    return rect_;
  }

  void stretchTo(CHVPoint corner) {
    if (corner == CHVPoint(pageView_, corner_)) return;
    // The old outline has to be removed while corner_ still tells where it is.
    redraw(true);
    corner_ = corner.toUserSpace(pageView_);
    redraw(false);
    info_.show(rect_);
  }

 private:
  // A page view gets the outline whenever it is painted, also the part that scrolls into sight. A driver's own canvas
  // has to be drawn on.
  void redraw(bool erase) {
    if (tool_.getDriver() != kNoAtom) return tool_.drawDrag(pageView_, followPage(), erase);
    HVRect area = followPage();
    HVRectInset(area, -1, -1);  // an outline without width or height is drawn too
    HavrView::invalidate(pageView_, &area);
  }

  CHVTool& tool_;
  HVPageView pageView_;
  DragInfoPanel info_;
  // In user space, so that both stay on their spot of the page when it scrolls. start_ has to be
  // declared first, because corner_ is initialised from it.
  CFPPoint start_, corner_;
  HVRect rect_;
};

// `rect` supplies the proportions during the drag and is written only at release, so a cancelled
// drag leaves it as it came. Where snapping moves nothing, a Shift drag from (10, 10) to (30, 15)
// answers 10, 10, 30, 30.
bool CHVTool::doClickAux2(HVPageView pageView, int32_t x, int32_t y, HVRect& rect, bool keepProportions) {
  RubberBand band(*this, pageView, snapped(pageView, {x, y}));
  const bool isReleased = followDrag(pageView, {x, y}, [&](CHVPoint corner) {
    band.followPage();
    if (keepProportions) {
      corner = proportionalCorner(pageView, band.start(), corner, rect);
    } else {
      corner = snapped(pageView, corner);
      if (isShiftHeld()) corner = squareCorner(band.start(), corner);
    }
    // A corner off the page is dropped, and the outline stays at the last one accepted.
    if (isOnCurrentPage(pageView, corner)) band.stretchTo(corner);
  });
  if (isReleased) rect = band.followPage();
  return isReleased;
}

// Inverting the same rectangle twice restores the pixels, so drawing and erasing are one act and
// the flag is ignored.
void CHVTool::drawDrag(HVPageView pageView, const HVRect& rect, bool) {
  miDrawRect(driver_, {}, pageView, rect, kCanvasInverts);
}

void CHVTool::registerForPageViewDrawing(const HVRect* rect) {
  dragRect_ = rect;
  HavrView::registerDrawingProcedure(&doPageViewDraw, this);
}

void CHVTool::unregisterForPageViewDrawing() {
  dragRect_ = nullptr;
  HavrView::unregisterDrawingProcedure(&doPageViewDraw, this);
}

void CHVTool::pageViewDraw(HVPageView pageView, const HVRect&) {
  // While dragView_ is not set, the rectangle is drawn in whichever page view is being painted.
  if (dragRect_ && (!dragView_ || dragView_ == pageView)) drawDrag(pageView, *dragRect_, false);
}

void CHVTool::doPageViewDraw(HVPageView pageView, const HVRect* updateRect, void* tool) {
  guarded([&] { static_cast<CHVTool*>(tool)->pageViewDraw(pageView, *updateRect); });
}
