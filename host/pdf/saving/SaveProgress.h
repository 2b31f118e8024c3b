// Tells whoever waits for a save how far it is.
//
// He may let others work meanwhile, who read the document as well, or raise to stop the save. So he hears of it a few
// times a second.
#pragma once

#include <algorithm>

#include "host/api/PDModel.h"

namespace viewer {

class SaveProgress {
 public:
  explicit SaveProgress(const PDSaveParameters& parameters)
      : monitor_(parameters.monitor), clientData_(parameters.monitorData) {
    if (monitor_ && monitor_->begin) monitor_->begin(clientData_);
    if (monitor_ && monitor_->setDuration) monitor_->setDuration(100, clientData_);
  }
  ~SaveProgress() {
    if (monitor_ && monitor_->end) monitor_->end(clientData_);
  }
  SaveProgress(const SaveProgress&) = delete;
  SaveProgress& operator=(const SaveProgress&) = delete;

  int percent() const { return percent_; }
  // Call this with true while the document cannot be read.
  void keepQuiet(bool isQuiet) { isQuiet_ = isQuiet; }
  void goesOn() { reaches(percent_); }
  void reaches(int percent) {
    percent_ = std::clamp(percent, percent_, 100);
    if (!isQuiet_ && monitor_ && monitor_->setValue) monitor_->setValue(percent_, clientData_);
  }

 private:
  const HSProgressMonitor* monitor_;
  void* clientData_;
  int percent_ = 0;
  bool isQuiet_ = false;
};

}  // namespace viewer
