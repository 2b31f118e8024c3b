// What the loops that follow the mouse have in common.
//
// The page may scroll under a drag. So whoever follows one keeps points in user space, and takes a pointer that rests
// over a moving page as moving.
#pragma once

#include <functional>

#include "plugin/viewer/CHVPoint.h"

// Calls `step` whenever the pointer has moved on the page or the modifier keys have changed, until the button is
// released. A hand that trembles during a click does not move it. False when the user has cancelled.
bool followDrag(HVPageView pageView, CHVPoint press, const std::function<void(CHVPoint pointer)>& step);

// Waits until the button is released, or the pointer has moved on with it.
bool becomesDrag(HVPageView pageView, CHVPoint press);

bool pointerIsAwayFrom(HVPageView pageView, CHVPoint press);  // it was a drag, and no click
bool isApart(CHVPoint a, CHVPoint b);                         // by more than a hand trembles

// Tells whether anything has happened that a ghost has to follow.
class PointerWatch {
 public:
  PointerWatch(HVPageView pageView, CHVPoint start);

  bool hasChanged();  // asks where the pointer is now
  CHVPoint at() const { return pointer_; }

 private:
  HVPageView pageView_;
  CHVPoint pointer_;
  CFPPoint onPage_;
  int32_t modifiers_;
};

// While it lives, the viewer shows place and size of what is dragged.
class DragInfoPanel {
 public:
  explicit DragInfoPanel(HVPageView pageView);
  ~DragInfoPanel();
  DragInfoPanel(const DragInfoPanel&) = delete;
  DragInfoPanel& operator=(const DragInfoPanel&) = delete;

  void show(const HVRect& rect) const;

 private:
  HVPageView pageView_;
};
