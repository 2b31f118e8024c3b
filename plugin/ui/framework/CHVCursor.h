// Shows the busy cursor for as long as it lives, and then the one that was there before.
#pragma once

#include "host/api/HavrView.h"
#include "plugin/core/HostExceptions.h"

class CHVCursor {
 public:
  CHVCursor() : saved_(HavrView::currentCursor()) { HavrView::setWaitCursor(true); }
  ~CHVCursor() {
    guarded([this] {
      HavrView::setWaitCursor(false);
      HavrView::setCursor(saved_ ? saved_ : HavrView::standardCursor(0));
    });
  }
  CHVCursor(const CHVCursor&) = delete;
  CHVCursor& operator=(const CHVCursor&) = delete;

 private:
  HVCursor saved_;
};
