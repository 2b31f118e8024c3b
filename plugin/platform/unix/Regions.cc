/*
 * Builds areas on Xlib regions, which MDRegion owns and destroys. Rectangles enter through toX,
 * which fits them to the 16 bits of X; the set operations write their result into their first
 * argument. Drawing moves a copy from device space to the drawable and leaves the caller's region
 * as it was.
 */
#include "plugin/platform/unix/Regions.h"

#include <X11/Xutil.h>

#include <algorithm>
#include <cstdint>

#include "plugin/platform/unix/XPageView.h"

namespace {

// X counts in 16 bits: what lies farther out is cut off there.
int16_t toX(int32_t coordinate) { return int16_t(std::clamp<int32_t>(coordinate, INT16_MIN, INT16_MAX)); }

// Sorts the edges, since a rectangle may come with top and bottom exchanged. Cutting off comes
// before subtracting, so the widest span, from -32768 to 32767, is 65535 and still fits the
// unsigned width.
XRectangle toX(const HVRect& rect) {
  const int16_t left = toX(std::min(rect.left, rect.right)), right = toX(std::max(rect.left, rect.right));
  const int16_t top = toX(std::min(rect.top, rect.bottom)), bottom = toX(std::max(rect.top, rect.bottom));
  return {left, top, uint16_t(right - left), uint16_t(bottom - top)};
}

}  // namespace

void DestroyRegion::operator()(_XRegion* region) const { XDestroyRegion(region); }

MDRegion mdRgnCreate() { return MDRegion(XCreateRegion()); }

MDRegion mdRgnCopy(const MDRegion& region) {
  MDRegion copy = mdRgnCreate();
  mdRgnOR(copy, region);
  return copy;
}

void mdRgnAddHVRect(MDRegion& region, const HVRect& rect) {
  XRectangle added = toX(rect);
  XUnionRectWithRegion(&added, region.get(), region.get());
}

// An empty rectangle leaves the frame empty, and so the region too.
void mdRgnCropToHVRect(MDRegion& region, const HVRect& rect) {
  MDRegion frame = mdRgnCreate();
  mdRgnAddHVRect(frame, rect);
  mdRgnAND(region, frame);
}

HVRect mdRgnGetHVRect(const MDRegion& region) {
  XRectangle box;
  XClipBox(region.get(), &box);
  return {box.x, box.y, box.x + box.width, box.y + box.height};
}

// The shift rounds down: 98304 (1.5) moves by 1, -32768 (-0.5) by -1.
void mdRgnOffset(MDRegion& region, HSFixed dx, HSFixed dy) { XOffsetRegion(region.get(), dx >> 16, dy >> 16); }

void mdRgnOR(MDRegion& region, const MDRegion& other) { XUnionRegion(region.get(), other.get(), region.get()); }
void mdRgnAND(MDRegion& region, const MDRegion& other) { XIntersectRegion(region.get(), other.get(), region.get()); }
void mdRgnXOR(MDRegion& region, const MDRegion& other) { XXorRegion(region.get(), other.get(), region.get()); }

void mdRgnDrawInvert(const MDRegion& region, HVPageView pageView) {
  const XPageView view(pageView);
  if (!view) return;
  const MDRegion drawn = mdRgnCopy(region);
  XOffsetRegion(drawn.get(), view.x(0), view.y(0));
  // Made only after the test above, because a GC needs a drawable; it is freed before the view
  // that it draws on.
  const XPen pen(view);
  XSetFunction(view.display(), pen, GXxor);
  // XOR with black ^ white turns a black pixel into a white one and back again.
  XSetForeground(view.display(), pen,
                 BlackPixel(view.display(), view.screen()) ^ WhitePixel(view.display(), view.screen()));
  // The region becomes the clip, so filling its box below touches only what lies inside it.
  XSetRegion(view.display(), pen, drawn.get());
  const HVRect box = mdRgnGetHVRect(drawn);
  XFillRectangle(view.display(), view.drawable(), pen, box.left, box.top, uint32_t(box.right - box.left),
                 uint32_t(box.bottom - box.top));
}
