/*
 * Runs either an overridden Run or the given runnable on an NSPR thread. Start first joins an
 * earlier thread, and Join waits for the current one.
 */
#include "synchronizer/shared/threads/CPRThread.h"

#include <prthread.h>

#include <utility>

void CPRThread::Run() {
  if (runnable_) runnable_->Run();
}

void CPRThread::Stop() {
  CRunnable::Stop();
  if (runnable_) runnable_->Stop();
}

bool CPRThread::Start() {
  Join();
  // Reset before the thread exists; afterwards it could wipe out the mark of a quick run.
  finished_ = false;
  const auto run = [](void* data) {
    auto* const self = static_cast<CPRThread*>(data);
    self->Run();
    self->finished_ = true;
  };
  thread_ = PR_CreateThread(PR_USER_THREAD, run, this, PR_PRIORITY_NORMAL, PR_GLOBAL_THREAD, PR_JOINABLE_THREAD, 0);
  return thread_ != nullptr;
}

void CPRThread::Join() {
  if (thread_) PR_JoinThread(std::exchange(thread_, nullptr));
}
