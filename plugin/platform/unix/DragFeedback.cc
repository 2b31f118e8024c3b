#include "plugin/platform/unix/DragFeedback.h"

#include <gdk/gdk.h>

#include <algorithm>
#include <cmath>
#include <optional>

#include "host/api/UnixPrivate.h"
#include "plugin/platform/unix/XPageView.h"

namespace {

constexpr int kFullCircle = 360 * 64;
constexpr int kMargin = 10;

bool gIsDrawn = false;
std::optional<HVRect> gDrawnBox;

template <class... Numbers>
bool areWithin(int lowest, Numbers... numbers) {
  return ((lowest <= numbers && numbers <= INT16_MAX) && ...);
}

// X counts angles in 1/64 of a degree.
int toXAngle(double radians) { return int(std::lround(radians * (kFullCircle / 2) / M_PI)); }

void invertArc(HVPageView pageView, const HVRect& box, int start, int extent) {
  const int width = box.right - box.left, height = box.bottom - box.top;
  const XPageView view(pageView);
  if (!gIsDrawn || !view || width <= 0 || height <= 0) return;
  const int left = view.x(box.left), top = view.y(box.top);
  if (!areWithin(INT16_MIN, left, top, width, height)) return;
  XDrawArc(view.display(), view.drawable(), XPen(view), left, top, uint32_t(width), uint32_t(height), start, extent);
  mdAddToInvalidateRect(box.left, box.top, box.right, box.bottom);
}

unsigned long pixelOf(const XPageView& view, const PDColorValue& color) {
  const auto component = [](HSFixed value) { return uint16_t(std::clamp(value, 0, 0xFFFF)); };
  XColor wanted{};
  wanted.red = component(color.value[0]);
  wanted.green = component(color.value[1]);
  wanted.blue = component(color.value[2]);
  const bool isThere = XAllocColor(view.display(), DefaultColormap(view.display(), view.screen()), &wanted);
  return isThere ? wanted.pixel : BlackPixel(view.display(), view.screen());
}

}  // namespace

void mdInvertLine(HVPageView pageView, int32_t x1, int32_t y1, int32_t x2, int32_t y2) {
  const XPageView view(pageView);
  if (!gIsDrawn || !view || (x1 == x2 && y1 == y2)) return;
  if (!areWithin(0, view.x(x1), view.y(y1), view.x(x2), view.y(y2))) return;
  XDrawLine(view.display(), view.drawable(), XPen(view), view.x(x1), view.y(y1), view.x(x2), view.y(y2));
  mdAddToInvalidateRect(x1, y1, x2, y2);
}

void mdInvertEllipse(HVPageView pageView, const HVRect& box) { invertArc(pageView, box, 0, kFullCircle); }

void mdInvertArc(HVPageView pageView, double x, double y, double radius, double startAngle, double endAngle) {
  const int left = int(x - radius), top = int(y - radius), diameter = int(2 * radius);
  const int start = toXAngle(startAngle), extent = toXAngle(endAngle) - start;
  invertArc(pageView, {left, top, left + diameter, top + diameter}, start, extent > 0 ? extent : kFullCircle + extent);
}

void mdSetDrawSelection(bool isDrawn) { gIsDrawn = isDrawn; }

void mdBeginDrawDrag() { mdBeginDrawSelectionDrag(false); }
void mdEndDrawDrag(HVPageView pageView) { mdEndDrawSelectionDrag(pageView, false); }

void mdBeginDrawSelectionDrag(bool selectionIsDrawn) {
  mdInitializeInvalidateRect();
  gIsDrawn = !selectionIsDrawn;
}

void mdEndDrawSelectionDrag(HVPageView pageView, bool selectionIsDrawn) {
  if (gDrawnBox) mdDoInvalidateRect(pageView, *gDrawnBox);
  gIsDrawn = selectionIsDrawn;
}

void mdInitializeInvalidateRect() { gDrawnBox.reset(); }

void mdAddToInvalidateRect(int32_t x1, int32_t y1, int32_t x2, int32_t y2) {
  const HVRect added{std::min(x1, x2), std::min(y1, y2), std::max(x1, x2), std::max(y1, y2)};
  const HVRect box = gDrawnBox.value_or(added);
  gDrawnBox = {std::min(box.left, added.left), std::min(box.top, added.top), std::max(box.right, added.right),
               std::max(box.bottom, added.bottom)};
}

HVRect mdGetInvalidateRect() { return gDrawnBox.value_or(HVRect{}); }

void mdDoInvalidateRect(HVPageView pageView, const HVRect& rect) {
  const HVRect painted{rect.left - kMargin, rect.top - kMargin, rect.right + kMargin, rect.bottom + kMargin};
  HavrView::invalidate(pageView, &painted);
}

void mdDrawLine(HVPageView pageView, const PDColorValue& color, int32_t width, int32_t x1, int32_t y1, int32_t x2,
                int32_t y2) {
  mdRefreshUpdates(pageView);
  const XPageView view(pageView);
  if (!view || (x1 == x2 && y1 == y2)) return;
  if (!areWithin(1, view.x(x1), view.y(y1), view.x(x2), view.y(y2))) return;
  const XPen pen(view);
  XSetForeground(view.display(), pen, pixelOf(view, color));
  XSetLineAttributes(view.display(), pen, uint32_t(std::max(0, width)), LineSolid, CapButt, JoinMiter);
  XDrawLine(view.display(), view.drawable(), pen, view.x(x1), view.y(y1), view.x(x2), view.y(y2));
}

void mdRefreshUpdates(HVPageView pageView) {
  if (GdkWindow* window = UnixPrivate::pageViewWindow(pageView)) gdk_window_process_updates(window, TRUE);
}
