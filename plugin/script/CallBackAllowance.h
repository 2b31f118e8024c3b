// The time for callbacks that nobody asks for and that come again and again, while the viewer waits for them:
// "cMarked" of buttons, "idle" of dialogs. All those of a document share one, so that it gains nothing by having many,
// or by replacing them.
#pragma once

#include "host/api/viewer/ScriptLimits.h"

class CallBackAllowance {
 public:
  explicit CallBackAllowance(UsedScriptTime::Time most) : most_(most) {}

  bool isUsedUp() const { return isUsedUp_; }  // for good
  void useUp() { isUsedUp_ = true; }

  // Runs the callback.
  template <class Work>
  void charge(Work callBack) {
    const int64_t begin = QSHFT::timeOfScripts();
    callBack();
    used_.add(UsedScriptTime::Time(QSHFT::timeOfScripts() - begin));
    if (used_.now() > most_) useUp();
  }

 private:
  const UsedScriptTime::Time most_;
  UsedScriptTime used_;
  bool isUsedUp_ = false;
};
