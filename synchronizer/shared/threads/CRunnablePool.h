// Jobs that run side by side, each on a thread of its own. One thread owns the pool and calls it.
#pragma once

#include <list>
#include <memory>

#include "synchronizer/shared/threads/CPRThread.h"

class CRunnablePool {
 public:
  void addRunnable(std::unique_ptr<CRunnable> runnable);  // throws PRException after joinAll, and without a thread
  void joinCompletedJobs();
  void joinAll();
  void stopAll();  // asks those that run to end early; others may still be added

 private:
  std::list<CPRThread> jobs_;
  bool accepting_ = true;
};
