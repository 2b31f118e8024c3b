// Tells the desktop's notification service what has come: at most once in the window of time that the person has
// chosen, and in one message. Where there is no such service, nothing happens.
#pragma once

#include <map>

#include "synchronizer/program/EventLoop.h"
#include "synchronizer/program/ResourceStore.h"

class Alerts {
 public:
  Alerts(EventLoop& loop, ResourceStore& store) : loop_(loop), store_(store), due_(loop, [this] { tell(); }) {}

  void newsCame(ResourceID feed, int64_t unreadBefore);

 private:
  void tell();

  EventLoop& loop_;
  ResourceStore& store_;
  EventLoop::Timer due_;
  EventLoop::Clock::time_point next_;
  std::map<ResourceID, int64_t> unreadBefore_;  // by feed
  std::optional<EventLoop::Background> telling_;
};
