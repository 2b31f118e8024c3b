// The time for callbacks that nobody asks for and that come again and again, while the viewer waits for them:
// "cMarked" of buttons, "idle" of dialogs. All those of a document share one, so that it gains nothing by having many,
// or by replacing them.
#pragma once

#include <algorithm>
#include <chrono>

#include "host/api/viewer/ScriptLimits.h"

class CallBackAllowance {
 public:
  using Time = std::chrono::nanoseconds;

  explicit CallBackAllowance(Time most) : most_(most), left_(most) {}

  bool isUsedUp() const { return isUsedUp_; }  // for good
  void useUp() { isUsedUp_ = true; }

  // Runs the callback. The allowance grows back by a quarter of the time that passes.
  template <class Work>
  void charge(Work callBack) {
    const int64_t begin = QSHFT::timeOfScripts();
    callBack();
    const auto now = std::chrono::steady_clock::now();
    left_ = std::min(most_, left_ + (now - lastCharged_) / 4) - Time(QSHFT::timeOfScripts() - begin);
    lastCharged_ = now;
    if (left_.count() < 0) useUp();
  }

 private:
  const Time most_;
  Time left_;
  std::chrono::steady_clock::time_point lastCharged_;
  bool isUsedUp_ = false;
};
