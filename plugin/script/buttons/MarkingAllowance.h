// The time that cMarked scripts may take. Toolbars are brought up to date all the time, and the viewer waits for each
// mark. All buttons of a document share one, so that it gains nothing by having many, or by replacing them.
#pragma once

#include <algorithm>
#include <chrono>

class MarkingAllowance {
 public:
  bool isUsedUp() const { return isUsedUp_; }  // for good
  void useUp() { isUsedUp_ = true; }

  // It grows back by a quarter of the time that passes.
  void charge(std::chrono::nanoseconds time) {
    const auto now = std::chrono::steady_clock::now();
    left_ = std::min(kMost, left_ + (now - lastCharged_) / 4) - time;
    lastCharged_ = now;
    if (left_.count() < 0) useUp();
  }

 private:
  static constexpr std::chrono::nanoseconds kMost = std::chrono::milliseconds(200);

  std::chrono::nanoseconds left_ = kMost;
  std::chrono::steady_clock::time_point lastCharged_;
  bool isUsedUp_ = false;
};
