// The two channels to the Synchronizer: connects them, launches the program when nobody listens, and connects them anew
// after a break.
//
// A start takes ten seconds at most. After one that failed, nothing is tried for half a minute, so that a program
// that is missing or keeps dying leaves the window usable.
#pragma once

#include <chrono>
#include <deque>

#include "plugin/sync/link/CCommands.h"
#include "plugin/sync/link/CNotifications.h"
#include "plugin/sync/link/MainLoopBell.h"

class SynchronizerLink {
 public:
  // `didConnect` may send commands. `hasNews` is called from the main loop when an event has come or the link broke.
  SynchronizerLink(bool isNeeded, std::function<void()> didConnect, std::function<void()> hasNews);
  ~SynchronizerLink();

  void startup();
  void reconnectIfLost();

  bool isNeeded() const { return isNeeded_; }  // else it is neither launched nor connected a second time
  bool hasStartedUp() const { return hasStartedUp_; }
  bool isConnected() const { return commands_.isAlive(); }

  CCommands& commands() { return commands_; }
  std::optional<CResourceEvent> takeEvent() { return notifications_.takeEvent(); }

 private:
  using Clock = std::chrono::steady_clock;

  bool startSynchronizer();
  bool restartSynchronizer();
  bool mayStart();  // false after too many starts in a short time; counts this one
  bool connectOrLaunch();
  bool connect();
  void closeMessageChannels();

  const bool isNeeded_;
  const std::function<void()> didConnect_;
  MainLoopBell bell_;
  CChannelController controller_;
  CCommands commands_;
  CNotifications notifications_;

  bool hasStartedUp_ = false;
  bool isStarting_ = false;
  bool shouldStand_ = false;  // the last start succeeded
  Clock::time_point pausedUntil_;
  std::deque<Clock::time_point> recentStarts_;
};
