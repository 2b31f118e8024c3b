/*
 * Keeps track of which page view has a drag going on and scrolls it from the edge or by the wheel.
 * A view counts while its info panel is locked, while a ScrollingDrag names it, or while it has a
 * floating effect; draggedViewIn decides that for both ways of scrolling. Both end in scroll,
 * which holds on to the page of the drag until endDrag lets go of it. The rest answers plug-ins
 * that ask for dragged rectangles, measures and points on the grid.
 */
#include "host/view/input/Dragging.h"

#include <langinfo.h>

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "host/api/viewer/Tools.h"
#include "host/core/FixedNumbers.h"
#include "host/core/cabinets/Preferences.h"
#include "host/view/ViewStart.h"
#include "host/view/menus/Menus.h"
#include "host/view/page/FloatingEffects.h"
#include "host/view/page/PageArea.h"
#include "host/view/window/Windows.h"

namespace viewer {
namespace {

constexpr int kEdge = 6;  // pixels inside the view that count as its edge: it may lie on that of the screen
constexpr double kSlowest = 250, kFasterPerPixel = 18, kFastest = 2500;  // pixels a second
constexpr double kFrame = 0.016, kLongestFrame = 0.05;                   // seconds
constexpr int kWheelStep = 110;

HVPageView measuredView;  // between lock and unlock of its info panel
HVPageView scrolledView;
HVPageView ownDrag;
gint64 lastScroll = 0;

PageView* draggedViewIn(GdkWindow* window) {
  PageView* found = nullptr;
  PageArea::forEach([&](PageArea& area) {
    if (area.window() == window) found = area.view();
  });
  const HVPageView view = found ? found->handle() : HVPageView();
  // The handle is tested first because measuredView and ownDrag are empty between drags, and an
  // empty handle would equal them.
  return view && (view == measuredView || view == ownDrag || hasFloatingEffect(view)) ? found : nullptr;
}

void scroll(PageView& view, int dx, int dy) {
  // Read before scrolling, which can bring another page into view, and then set again as the page
  // for conversions.
  const int page = view.currentPage();
  view.scrollTo(view.scrollX() + dx, view.scrollY() + dy);
  view.setConversionPage(page);
  scrolledView = view.handle();
  // The notes on the pages move with them, though no main loop runs.
  gtk_container_check_resize(GTK_CONTAINER(gtk_widget_get_toplevel(PageArea::of(view.handle())->widget())));
}

// Answers how fast to scroll: negative towards the beginning, 0 away from the edges.
double speedAt(int place, int size) {
  // Counts the pixels past the inner border of the edge. With a size of 800, place 3 gives 3 and
  // so -(250 + 3 * 18) = -304 pixels a second; place 793 gives 0, and place 799 gives 6 and 358.
  // The limit of 2500 is reached 125 pixels out, which a pointer outside the view can be.
  const int beyond = place < kEdge ? kEdge - place : place - (size - 1 - kEdge);
  if (beyond <= 0) return 0;
  return std::min(kSlowest + beyond * kFasterPerPixel, kFastest) * (place < kEdge ? -1 : 1);
}

// Measures from the top left corner of the page as it is shown, in the unit that people here measure paper with.
std::string measuresOf(const PageView& view, const HVRect& rect) {
  const bool usesInches = nl_langinfo(_NL_MEASUREMENT_MEASUREMENT)[0] == 2;
  // From pixels to points by the scale, then to inches or millimetres: at scale 2, 144 pixels are
  // 72 points, shown as 1.00 in or 25.4 mm.
  const double unit = (usesInches ? 1 : 25.4) / 72 / view.layout().scale();
  const int digits = usesInches ? 2 : 1;
  const HVRect page = view.pageRect(view.currentPage());
  char text[160];
  std::snprintf(text, sizeof text, "X %.*f   Y %.*f      %.*f × %.*f %s", digits,
                (double(rect.left) - page.left) * unit, digits, (double(rect.top) - page.top) * unit, digits,
                (double(rect.right) - rect.left) * unit, digits, (double(rect.bottom) - rect.top) * unit,
                usesInches ? "in" : "mm");
  return text;
}

void updateInfoPanel(HVPageView handle, int32_t mode, const HVRect* rect) {
  // Showing a rectangle leaves the lock as it is; a mode other than that and the lock ends it. A
  // rectangle for a view that is not locked clears the measures instead of showing them.
  if (mode != kInfoPanelShowRect) measuredView = mode == kInfoPanelLock ? handle : HVPageView();
  const PageView& view = pageViewOf(handle);
  showMeasures(view.shownDocument(), rect && measuredView == handle ? measuresOf(view, *rect) : "");
}

HVRect draggedRect(HVPageView, int32_t startX, int32_t startY, int32_t x, int32_t y, const HVRect* shape,
                   int32_t modifiers, const HVRect* clip) {
  // The room from the start to the clip on the side the pointer is on, 0 if the start lies beyond
  // it. Both clip and shape are read in any case and must not be null.
  const double roomX = std::max(0, x < startX ? startX - clip->left : clip->right - startX);
  const double roomY = std::max(0, y < startY ? startY - clip->top : clip->bottom - startY);
  double width = std::min<double>(std::abs(x - startX), roomX), height = std::min<double>(std::abs(y - startY), roomY);
  const double shapeWidth = shape->right - shape->left, shapeHeight = shape->bottom - shape->top;
  if (modifiers & kShiftKey && shapeWidth > 0 && shapeHeight > 0) {
    // The larger of the two ratios wins, so the rectangle reaches the pointer in one direction and
    // passes it in the other, as far as there is room. A shape of 100 x 50 dragged to 60 x 40
    // gives 0.8 and so 80 x 40; with room for only 70 across it gives 0.7 and 70 x 35.
    const double scale =
        std::min({std::max(width / shapeWidth, height / shapeHeight), roomX / shapeWidth, roomY / shapeHeight});
    width = shapeWidth * scale;
    height = shapeHeight * scale;
  }
  const auto endX = int32_t(startX + std::lround(x < startX ? -width : width));
  const auto endY = int32_t(startY + std::lround(y < startY ? -height : height));
  return {std::min(startX, endX), std::min(startY, endY), std::max(startX, endX), std::max(startY, endY)};
}

void snapDevicePoint(HVPageView view, int32_t* x, int32_t* y, int32_t mode) {
  if (!snapsToGrid()) return;
  HSFixedPoint point;
  HavrView::pointToPage(view, *x, *y, &point);
  HavrView::snapToGrid(view, &point, int8_t(mode));
  HavrView::pointToDevice(view, &point, x, y);
}

}  // namespace

bool snapsToGrid() { return preferenceOr("Originals", "SnapToGrid", false); }

bool showsDrag(GdkWindow* window) { return draggedViewIn(window) != nullptr; }

void scrollDragAtEdge(GdkWindow* window, int x, int y) {
  PageView* const view = draggedViewIn(window);
  if (!view) return;
  const gint64 now = g_get_monotonic_time();
  // After a pause the time counts as 0.05 seconds at most, so the first step is no leap: 17 pixels
  // at a speed of 358. Calls that come too soon leave lastScroll alone, so their time adds up
  // until a frame is due.
  const double seconds = std::min(double(now - lastScroll) / G_USEC_PER_SEC, kLongestFrame);
  if (seconds < kFrame) return;
  lastScroll = now;
  const int dx = int(speedAt(x, view->width()) * seconds), dy = int(speedAt(y, view->height()) * seconds);
  if (dx || dy) scroll(*view, dx, dy);
}

bool scrollDragByWheel(const GdkEventScroll& event) {
  PageView* const view = draggedViewIn(event.window);
  if (!view) return false;
  const int step = event.direction == GDK_SCROLL_UP || event.direction == GDK_SCROLL_LEFT ? -kWheelStep : kWheelStep;
  const bool isSideways = event.direction == GDK_SCROLL_LEFT || event.direction == GDK_SCROLL_RIGHT;
  scroll(*view, isSideways ? step : 0, isSideways ? 0 : step);
  return true;
}

void endDrag() {
  if (PageView* const view = findPageView(std::exchange(scrolledView, {}))) view->setConversionPage(-1);
}

ScrollingDrag::ScrollingDrag(HVPageView view) { ownDrag = view; }
// Clears ownDrag whatever it holds, so two of these must not overlap.
ScrollingDrag::~ScrollingDrag() { ownDrag = {}; }

void provideDragging() {
  gHavrViewHFT->provide<HavrView::updateInfoPanel, &updateInfoPanel>();
  gHavrViewHFT->provide<HavrView::draggedRect, &draggedRect>();
  gHavrViewHFT->provide<HavrView::snapToGrid, [](HVPageView, HSFixedPoint* point, int8_t) {
    // Rounds to the nearest line, and halfway away from zero: 13 points become 9, 13.5 become 18.
    // This does not ask for the user's preference; snapDevicePoint does.
    for (HSFixed* const length : {&point->h, &point->v})
      *length = toFixed(kGrid * std::round(toDouble(*length) / kGrid));
  }>();
  gHavrViewHFT->provide<HavrView::snapDevicePoint, &snapDevicePoint>();
  gHavrViewUserInterfaceHFT->provide<HavrViewUserInterface::showsMigrationAnchor,
                                     [] { return preferenceOr("HVGeneral", "ShowMigrationAnchor", false); }>();
}

}  // namespace viewer
