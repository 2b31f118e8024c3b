/*
 * Moves messages from the blocking receive() into a locked deque, from which take() hands them out
 * in the order they came without waiting for a new one.
 */
#include "plugin/collab/instances/CMessageInbox.h"

#include <utility>

CMessageInbox::CMessageInbox(const CMessageQueue& queue, std::function<void()> hasNews)
    : queue_(queue), hasNews_(std::move(hasNews)) {
  Start();
}

CMessageInbox::~CMessageInbox() { Join(); }

void CMessageInbox::Run() {
  while (std::optional<CMessageQueue::Message> message = queue_.receive()) {
    {
      const std::scoped_lock lock(mutex_);
      messages_.push_back(std::move(*message));
    }
    hasNews_();
  }
  // Set before the last call, so that whoever it wakes already finds isClosed() true.
  isClosed_ = true;
  hasNews_();
}

std::optional<CMessageQueue::Message> CMessageInbox::take() {
  const std::scoped_lock lock(mutex_);
  if (messages_.empty()) return std::nullopt;
  CMessageQueue::Message message = std::move(messages_.front());
  messages_.pop_front();
  return message;
}
