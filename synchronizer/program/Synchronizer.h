// The whole program: its parts, and how long it lives.
//
// It ends half a minute after the last viewer has left, or up to a day later while an upload waits. It ends at once on
// SIGTERM and when its folder is gone: all that matters is on the disk at any time.
#pragma once

#include <signal.h>

#include "synchronizer/program/Commands.h"
#include "synchronizer/program/FilesInPlace.h"

class Synchronizer {
 public:
  // The loop outlives it, with the work that is stuck there. SIGTERM and SIGINT must be blocked. Throws PRException.
  explicit Synchronizer(EventLoop& loop);

 private:
  void viewerCameOrLeft();
  void considerEnd();

  EventLoop& loop_;
  Viewers viewers_{loop_};
  ResourceStore store_;
  Ledger ledger_{store_};
  Reports reports_{viewers_, store_};
  Scheduler scheduler_{loop_, store_, ledger_, reports_};
  Commands commands_{viewers_, store_, ledger_, scheduler_, reports_};

  FilesInPlace ownFiles_;  // without them no viewer finds this program, or what it has stored
  FileDescriptor signals_;
  EventLoop::Watch signalWatch_, folderWatch_;
  EventLoop::Timer end_;
  EventLoop::Clock::time_point aloneSince_;
};

sigset_t endingSignals();
