// The busy pointer in all windows, for work in one piece that may take a moment or seconds:
//
//   BusyPointer busy;
//   for (...) { busy.goesOn(); ... }
//
// It shows once the work has lasted longer than people notice, until the object goes.
#pragma once

#include <chrono>

#include "host/api/HavrView.h"

class BusyPointer {
 public:
  BusyPointer() = default;
  ~BusyPointer() {
    if (isShown_) HavrView::setWaitCursor(false);
  }
  BusyPointer(const BusyPointer&) = delete;
  BusyPointer& operator=(const BusyPointer&) = delete;

  void goesOn() {
    if (isShown_ || Clock::now() - start_ < kNoticed) return;
    isShown_ = true;
    HavrView::setWaitCursor(true);
  }

 private:
  using Clock = std::chrono::steady_clock;
  static constexpr std::chrono::milliseconds kNoticed{200};

  const Clock::time_point start_ = Clock::now();
  bool isShown_ = false;
};
