// Xlib's way to a page view, for as long as it lives. What is drawn shows at once and lasts until the
// view is painted anew.
#pragma once

#include <X11/Xlib.h>

#include "host/api/HavrView.h"

class XPageView {
 public:
  explicit XPageView(HVPageView pageView) : pageView_(pageView), context_(HavrView::acquireDrawContext(pageView)) {
    HVRect area;
    HavrView::visibleArea(pageView, &area);
    xOffset_ = area.left + context_->xOffset;
    yOffset_ = area.top + context_->yOffset;
  }
  ~XPageView() {
    if (context_->drawable) XFlush(display());
    HavrView::releaseDrawContext(pageView_, context_);
  }
  XPageView(const XPageView&) = delete;
  XPageView& operator=(const XPageView&) = delete;

  explicit operator bool() const { return context_->drawable != 0; }  // false: nothing to draw on
  Display* display() const { return context_->display; }
  Drawable drawable() const { return context_->drawable; }
  int screen() const { return context_->screen; }

  // These lead from device space to the drawable.
  int x(int32_t deviceX) const { return deviceX - xOffset_; }
  int y(int32_t deviceY) const { return deviceY - yOffset_; }

 private:
  HVPageView pageView_;
  HVDrawContext context_;
  int32_t xOffset_ = 0;
  int32_t yOffset_ = 0;
};

// Black, one pixel wide, unless told otherwise.
class XPen {
 public:
  explicit XPen(const XPageView& view)
      : display_(view.display()), gc_(XCreateGC(view.display(), view.drawable(), 0, nullptr)) {
    XSetForeground(display_, gc_, BlackPixel(display_, view.screen()));
  }
  ~XPen() { XFreeGC(display_, gc_); }
  XPen(const XPen&) = delete;
  XPen& operator=(const XPen&) = delete;

  operator GC() const { return gc_; }

 private:
  Display* display_;
  GC gc_;
};
