/*
 * Starts each job on its own thread and keeps it in a list. Taking a job off the list joins its
 * thread, through the destructor of CPRThread.
 */
#include "synchronizer/shared/threads/CRunnablePool.h"

#include "synchronizer/shared/PRException.h"

void CRunnablePool::addRunnable(std::unique_ptr<CRunnable> runnable) {
  if (!accepting_) throw PRException("cannot addRunnable after threadpool stopped");
  joinCompletedJobs();
  // The thread keeps a pointer to its job, so the container must not move its elements; a list
  // does not.
  if (jobs_.emplace_back(std::move(runnable)).Start()) return;
  jobs_.pop_back();
  throw PRException("cannot start a thread");
}

void CRunnablePool::joinCompletedJobs() {
  jobs_.remove_if([](const CPRThread& job) { return job.IsFinished(); });
}

void CRunnablePool::stopAll() {
  for (CPRThread& job : jobs_)
    if (!job.IsFinished()) job.Stop();
}

void CRunnablePool::joinAll() {
  accepting_ = false;
  jobs_.clear();
}
