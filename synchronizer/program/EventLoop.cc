/*
 * One thread sleeps in a single poll over watched descriptors, libcurl's own sockets and the
 * nearest timer, then serves watches, transfers, posted call-backs and timers in that order.
 * Background work runs in the pool and comes back through `post`, which queues its end and wakes
 * the poll. Only `posted_` has a mutex, so watches, timers and transfers belong to the loop's
 * thread.
 */
#include "synchronizer/program/EventLoop.h"

#include <algorithm>
#include <cstdio>
#include <utility>

#include "synchronizer/shared/PRException.h"

using namespace std::chrono_literals;

namespace {

// Answers false after a failure. It calls a copy, since a call-back may destroy its owner.
bool call(EventLoop::Callback callback) {
  try {
    callback();
    return true;
  } catch (const std::exception& failure) {
    logFailure(failure);
    return false;
  }
}

class Job : public CRunnable {
 public:
  explicit Job(EventLoop::Callback work) : work_(std::move(work)) {}
  void Run() override { std::exchange(work_, nullptr)(); }

 private:
  EventLoop::Callback work_;
};

}  // namespace

void logFailure(const std::exception& failure) { std::fprintf(stderr, "DedavezezazoVad: %s\n", failure.what()); }

EventLoop::EventLoop() : multi_(curl_multi_init()) {
  if (!multi_) throw PRException("libcurl does not start");
}

EventLoop::~EventLoop() {
  // A job that is ending still posts, and so wakes `multi_`; the threads must be gone before it is
  // cleaned up.
  pool_.joinAll();
  curl_multi_cleanup(multi_);
}

void EventLoop::run() {
  while (running_) {
    waitAndCallWatches();
    callTransfers();
    callPosted();
    callTimers();
  }
}

void EventLoop::waitAndCallWatches() {
  std::vector<uint64_t> numbers;
  std::vector<curl_waitfd> descriptors;
  for (const auto& [number, watched] : watches_) {
    if (!watched.descriptor.events) continue;
    numbers.push_back(number);
    descriptors.push_back(watched.descriptor);
  }
  const Clock::duration longest = 24h;
  // An overdue timer gives a wait of zero, and the day's limit keeps the milliseconds within an
  // int. Rounding up matters below: 0.4 ms cut down to 0 would spin until the timer is due.
  const auto wait = timers_.empty() ? longest : std::clamp(timers_.begin()->first - Clock::now(), {}, longest);
  curl_multi_poll(multi_, descriptors.data(), unsigned(descriptors.size()),
                  int(std::chrono::ceil<std::chrono::milliseconds>(wait).count()), nullptr);
  // An earlier call-back may have ended this watch. Numbers are not reused, so a new watch on the
  // same descriptor is not mistaken for it.
  for (std::size_t i = 0; i < numbers.size(); i++)
    if (descriptors[i].revents && watches_.contains(numbers[i])) call(watches_[numbers[i]].ready);
}

void EventLoop::callTransfers() {
  int count = 0;
  curl_multi_perform(multi_, &count);
  while (const CURLMsg* message = curl_multi_info_read(multi_, &count)) {
    const CURLcode result = message->data.result;
    // Removing the transfer invalidates the message and erases the call-back, so the result and
    // the call-back are copied first.
    const auto done = transfers_.at(message->easy_handle);
    removeTransfer(message->easy_handle);
    call([&] { done(result); });
  }
}

void EventLoop::callPosted() {
  std::unique_lock lock(postedMutex_);
  const std::vector<Callback> posted = std::exchange(posted_, {});
  lock.unlock();
  for (const Callback& callback : posted) call(callback);
}

void EventLoop::callTimers() {
  // The time is read once, so a timer that restarts itself with a short delay waits for the next
  // round instead of holding the loop here.
  for (const auto now = Clock::now(); !timers_.empty() && timers_.begin()->first <= now;) {
    Timer& timer = *timers_.begin()->second;
    timer.stop();
    call(timer.due_);
  }
}

void EventLoop::post(Callback callback) {
  const std::scoped_lock lock(postedMutex_);
  posted_.push_back(std::move(callback));
  curl_multi_wakeup(multi_);
}

void EventLoop::addTransfer(CURL* transfer, std::function<void(CURLcode)> done) {
  if (curl_multi_add_handle(multi_, transfer) != CURLM_OK) throw PRException("libcurl takes no transfer");
  transfers_[transfer] = std::move(done);
}

void EventLoop::removeTransfer(CURL* transfer) {
  if (transfers_.erase(transfer)) curl_multi_remove_handle(multi_, transfer);
}

EventLoop::Watch::Watch(EventLoop& loop, int descriptor, Callback ready) : loop_(loop), number_(++loop.lastWatch_) {
  loop_.watches_[number_] = {{descriptor, CURL_WAIT_POLLIN, 0}, std::move(ready)};
}

void EventLoop::Watch::waitFor(bool reading, bool writing) {
  loop_.watches_[number_].descriptor.events =
      short((reading ? CURL_WAIT_POLLIN : 0) | (writing ? CURL_WAIT_POLLOUT : 0));
}

void EventLoop::Timer::start(Clock::duration delay) {
  stop();
  time_ = Clock::now() + delay;
  loop_.timers_.emplace(time_, this);
}

void EventLoop::Timer::stop() {
  const auto [first, last] = loop_.timers_.equal_range(std::exchange(time_, {}));
  const auto own = std::find_if(first, last, [this](const auto& entry) { return entry.second == this; });
  if (own != last) loop_.timers_.erase(own);
}

EventLoop::Background::Background(EventLoop& loop, Work work, Callback done, Callback failed) {
  loop.pool_.addRunnable(std::make_unique<Job>([&loop, work, done, failed, abandoned = abandoned_] {
    // The job holds copies and the shared flag, not this object, which may be gone. The flag is
    // read in the loop, since the owner may leave after the work has ended.
    const bool isDone = call([&] { work(*abandoned); });
    loop.post([next = isDone ? done : failed, abandoned] {
      if (!*abandoned) next();
    });
  }));
}
