// Lets any thread have a function called from the main loop, so that nobody has to look again and again.
#pragma once

#include <functional>

class MainLoopBell {
 public:
  explicit MainLoopBell(std::function<void()> heard);
  MainLoopBell(const MainLoopBell&) = delete;
  MainLoopBell& operator=(const MainLoopBell&) = delete;
  ~MainLoopBell();

  void ring();  // several rings may be heard as one

 private:
  std::function<void()> heard_;
  struct _GSource* source_;
};
