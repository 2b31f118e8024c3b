#include <gtest/gtest.h>

#include <thread>

#include "synchronizer/shared/PRException.h"
#include "synchronizer/shared/threads/CRunnablePool.h"

namespace {

struct UntilStopped : CRunnable {
  explicit UntilStopped(std::atomic<int>& stopped) : stopped(stopped) {}
  void Run() override {
    while (!IsStopRequested()) std::this_thread::yield();
    ++stopped;
  }
  std::atomic<int>& stopped;
};

TEST(CRunnablePoolTest, endlessJobsEndWhenAllAreStopped) {
  std::atomic<int> stopped = 0;
  CRunnablePool pool;
  for (int round = 1; round <= 2; ++round) {  // stopping does not close the pool, joining does
    for (int i = 0; i < 3; ++i) pool.addRunnable(std::make_unique<UntilStopped>(stopped));
    pool.stopAll();
  }
  pool.joinAll();
  EXPECT_EQ(stopped, 6);
  EXPECT_THROW(pool.addRunnable(std::make_unique<UntilStopped>(stopped)), PRException);
}

}  // namespace
