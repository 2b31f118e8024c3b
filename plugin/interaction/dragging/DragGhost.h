// The picture of what a drag would make of a comment. It floats over the page, and leaves nothing in the document.
#pragma once

#include "plugin/core/geometry/CFPRect.h"
#include "plugin/interaction/dragging/CHVAPFloatingEffect.h"

class CLayout;

class DragGhost {
 public:
  static constexpr HSFixed kSeeThrough = 0xAAAA;  // two thirds

  explicit DragGhost(HVPageView pageView, HSFixed opacity = kSeeThrough);
  ~DragGhost();
  DragGhost(const DragGhost&) = delete;
  DragGhost& operator=(const DragGhost&) = delete;

  // The drawing, and how far from its own place it shows, are in the user space of the page view's current page.
  void show(CLayout& layout, CFPPoint offset = {});
  void moveTo(CFPPoint offset);

 private:
  void closeScratch();

  HVPageView pageView_;
  CHVAPFloatingEffect effect_{true};
  CFPRect box_;
  PDDoc scratch_;  // holds the forms
  int forms_ = 0;
};
