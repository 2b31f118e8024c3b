// Ends, from any thread and for good, every wait of the channels that were made with it.
#pragma once

#include <atomic>

#include "synchronizer/shared/files/FileDescriptor.h"

class CChannelController {
 public:
  CChannelController();

  void stop();
  bool isStopped() const { return stopped_; }
  int wakeUpDescriptor() const { return wakeUp_.get(); }  // readable from stop() on

 private:
  FileDescriptor wakeUp_;
  std::atomic<bool> stopped_ = false;
};
