// The program's one loop: sockets, HTTP transfers, timers, and the ends of work that ran beside it.
//
// It sleeps in libcurl's poll until one of them is due. A call-back may end any watch, timer or transfer, its own too.
// One that throws is logged, and the loop goes on.
#pragma once

#include <curl/curl.h>

#include <atomic>
#include <chrono>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <vector>

#include "synchronizer/shared/threads/CRunnablePool.h"

class EventLoop {
 public:
  using Clock = std::chrono::steady_clock;
  using Callback = std::function<void()>;

  EventLoop();
  ~EventLoop();

  void run();
  void quit() { running_ = false; }

  // Calls back when the descriptor is ready. It starts with reading.
  class Watch {
   public:
    Watch(EventLoop& loop, int descriptor, Callback ready);
    Watch(const Watch&) = delete;
    ~Watch() { loop_.watches_.erase(number_); }
    void waitFor(bool reading, bool writing);

   private:
    EventLoop& loop_;
    const uint64_t number_;
  };

  // Calls back once for each start; a second start takes the place of the first.
  class Timer {
   public:
    Timer(EventLoop& loop, Callback due) : loop_(loop), due_(std::move(due)) {}
    Timer(const Timer&) = delete;
    ~Timer() { stop(); }
    void start(Clock::duration delay);
    void stop();
    bool isRunning() const { return time_ != Clock::time_point(); }

   private:
    friend class EventLoop;
    EventLoop& loop_;
    const Callback due_;
    Clock::time_point time_;
  };

  // Work that may block runs on a thread of its own. `done` follows in the loop, or `failed` when the work has thrown,
  // unless this object has gone by then: the work is then asked to stop, and must itself hold all that it uses.
  class Background {
   public:
    using Work = std::function<void(const std::atomic<bool>& abandoned)>;
    Background(EventLoop& loop, Work work, Callback done, Callback failed);
    Background(const Background&) = delete;
    ~Background() { *abandoned_ = true; }

   private:
    const std::shared_ptr<std::atomic<bool>> abandoned_ = std::make_shared<std::atomic<bool>>(false);
  };

  // When `done` is called, the transfer has left the loop.
  void addTransfer(CURL* transfer, std::function<void(CURLcode)> done);
  void removeTransfer(CURL* transfer);

 private:
  struct Watched {
    curl_waitfd descriptor;
    Callback ready;
  };

  void waitAndCallWatches();
  void callTransfers();
  void callPosted();
  void callTimers();
  void post(Callback callback);  // from any thread

  CURLM* const multi_;
  bool running_ = true;
  uint64_t lastWatch_ = 0;
  std::map<uint64_t, Watched> watches_;
  std::multimap<Clock::time_point, Timer*> timers_;
  std::map<CURL*, std::function<void(CURLcode)>> transfers_;
  std::mutex postedMutex_;
  std::vector<Callback> posted_;
  CRunnablePool pool_;
};

// Writes to the standard error stream, which only a program that was started by hand has.
void logFailure(const std::exception& failure);
