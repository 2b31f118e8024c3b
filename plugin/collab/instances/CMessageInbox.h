// Takes in what arrives in a queue, on a thread of its own: the system can wake a thread for a message, but no main
// loop.
#pragma once

#include <deque>
#include <functional>
#include <mutex>
#include <optional>

#include "plugin/collab/instances/CMessageQueue.h"
#include "synchronizer/shared/threads/CPRThread.h"

class CMessageInbox : CPRThread {
 public:
  // `hasNews` is called on the thread: after each message, and when the queue has been removed.
  CMessageInbox(const CMessageQueue& queue, std::function<void()> hasNews);
  ~CMessageInbox() override;  // the queue must have been removed

  std::optional<CMessageQueue::Message> take();
  bool isClosed() const { return isClosed_; }  // nothing will come any more

 private:
  void Run() override;

  const CMessageQueue queue_;
  const std::function<void()> hasNews_;
  std::mutex mutex_;
  std::deque<CMessageQueue::Message> messages_;
  std::atomic<bool> isClosed_ = false;
};
