/*
 * Keeps one-off and repeated calls in two lists and runs them from a single GLib timer. A turn
 * first moves what is due into a queue and then calls from that queue, so procedures may add or
 * remove entries while it runs. Entries are shared between the lists, the queue and the set of
 * running calls; flags on the entry tell the queue what has happened to it meanwhile. Changes that
 * may bring a call forward, and the end of a turn, set the timer anew. Pauses and holds are
 * counted apart, since a modal loop lifts the former alone.
 */
#include "host/core/IdleCalls.h"

#include <glib.h>

#include <algorithm>
#include <deque>
#include <memory>
#include <vector>

#include "host/api/HavrView.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/api/viewer/IdleWork.h"
#include "host/core/Errors.h"
#include "host/core/InterfaceState.h"

namespace viewer {
namespace {

// In microseconds, rounded down to 16666.
constexpr int64_t kTick = G_USEC_PER_SEC / 60;

struct Entry {
  DeferredProcedure* procedure;
  void* clientData;
  int64_t due;     // monotonic microseconds
  int64_t period;  // 0: runs once
  // Stands in turn_, so a nested turn does not queue it a second time.
  bool queued = false;
  // Was removed from its list; turn_ may still hold it and then skips it.
  bool withdrawn = false;

  bool is(DeferredProcedure* otherProcedure, void* otherData) const {
    return procedure == otherProcedure && clientData == otherData;
  }
};
using Entries = std::vector<std::shared_ptr<Entry>>;

class IdleCalls {
 public:
  // The object is never destroyed, so calls that come late, while the program ends, still find it.
  static IdleCalls& instance() {
    static IdleCalls& calls = *new IdleCalls;
    return calls;
  }

  void addRepeated(DeferredProcedure* procedure, void* clientData, int64_t period) {
    for (auto& entry : repeated_)
      if (entry->is(procedure, clientData)) {
        // The due time stays as it was: the new period counts from the next call on.
        entry->period = period;
        return;
      }
    add(repeated_, {procedure, clientData, g_get_monotonic_time(), period});
  }
  void addOnce(DeferredProcedure* procedure, void* clientData, int64_t delay) {
    add(once_, {procedure, clientData, g_get_monotonic_time() + delay, 0});
  }

  void removeRepeated(DeferredProcedure* procedure, void* clientData) { remove(repeated_, procedure, clientData); }
  void removeOnce(DeferredProcedure* procedure, void* clientData) { remove(once_, procedure, clientData); }

  // Calls what is due at that moment; what comes in meanwhile waits for the next turn. A nested main
  // loop (a modal dialog in one of the calls) takes over the rest of the turn.
  void run(int64_t now) {
    if (pauses_ || holds_) return;
    for (const Entries* entries : {&once_, &repeated_}) {
      // Sorting starts here, so what an outer turn left over stays in front, and one-off calls
      // stay ahead of repeated ones. Equal due times keep the order of the list.
      const size_t firstNew = turn_.size();
      for (auto& entry : *entries)
        if (entry->due <= now && !entry->queued && !isRunning(*entry)) {
          entry->queued = true;
          turn_.push_back(entry);
        }
      std::stable_sort(turn_.begin() + ptrdiff_t(firstNew), turn_.end(),
                       [](auto& a, auto& b) { return a->due < b->due; });
    }
    while (!turn_.empty()) {
      const std::shared_ptr<Entry> entry = turn_.front();
      turn_.pop_front();
      // Cleared before the check below: an entry skipped because it is running remains in its
      // list, and a later turn can queue it again.
      entry->queued = false;
      if (!entry->withdrawn && !isRunning(*entry)) call(entry);
    }
    arm();
  }

  int pauses() const { return pauses_; }
  void setPauses(int count) {
    pauses_ = count;
    arm();
  }

  // Unlike pauses, holds are not touched by ModalLoop, so they also last inside dialogs.
  void addHolds(int count) {
    holds_ += count;
    arm();
  }

  void end() {
    ended_ = true;
    for (Entries* entries : {&once_, &repeated_}) {
      for (auto& entry : *entries) entry->withdrawn = true;
      entries->clear();
    }
    arm();
  }

 private:
  void add(Entries& entries, Entry entry) {
    if (ended_ || !entry.procedure) return;
    entries.push_back(std::make_shared<Entry>(entry));
    arm();
  }

  // Takes out all entries of the pair, since one-off calls may be there several times. The timer
  // stays: if it fires with nothing due, run() just sets it again.
  void remove(Entries& entries, DeferredProcedure* procedure, void* clientData) {
    std::erase_if(entries, [&](auto& entry) {
      if (!entry->is(procedure, clientData)) return false;
      return entry->withdrawn = true;
    });
  }

  void call(const std::shared_ptr<Entry>& entry) {
    // Leaves the list before the call, so the procedure may ask for itself again without losing
    // the new entry.
    if (!entry->period) std::erase(once_, entry);
    running_.push_back(entry);
    shielded([&] { entry->procedure(entry->clientData); });
    std::erase(running_, entry);
    // Counts from the end of the call, so a slow procedure does not have to catch up on missed
    // periods.
    entry->due = g_get_monotonic_time() + entry->period;
    // Repeated procedures ask for no refresh, as they may run up to 60 times a second.
    if (!entry->period) interfaceChanged();
  }

  // A procedure that has not returned is not entered again, also when it was registered anew meanwhile.
  bool isRunning(const Entry& entry) const {
    return std::any_of(running_.begin(), running_.end(),
                       [&](auto& other) { return other->is(entry.procedure, entry.clientData); });
  }

  // One timer stands for all entries: it is set to the one that is due first.
  void arm() {
    if (timer_) g_source_remove(timer_);
    timer_ = 0;
    // A queue with entries left means that a nested loop has begun in the midst of a turn: the
    // timer fires at once to go on with it. Running entries are left out below, since they could
    // not be called and would keep the timer firing.
    int64_t first = turn_.empty() ? INT64_MAX : 0;
    for (const Entries* entries : {&once_, &repeated_})
      for (auto& entry : *entries)
        if (!isRunning(*entry)) first = std::min(first, entry->due);
    if (first == INT64_MAX || pauses_ || holds_) return;
    const int64_t wait = std::max<int64_t>(0, first - g_get_monotonic_time());
    // The wait is rounded up to whole milliseconds, 1 microsecond to 1, so that the timer does not
    // fire just before the entry is due.
    timer_ = g_timeout_add_full(
        G_PRIORITY_DEFAULT_IDLE, guint((wait + 999) / 1000),
        [](gpointer) -> gboolean {
          // GLib drops this source on return, so arm() must not remove it as well.
          instance().timer_ = 0;
          instance().run(g_get_monotonic_time());
          return G_SOURCE_REMOVE;
        },
        nullptr, nullptr);
  }

  Entries once_;
  Entries repeated_;
  std::deque<std::shared_ptr<Entry>> turn_;  // due, and still to be called in this turn
  Entries running_;
  guint timer_ = 0;
  int pauses_ = 0, holds_ = 0;
  bool ended_ = false;
};

IdleCalls& calls() { return IdleCalls::instance(); }

// Negative counts become 0; 60 ticks are 999960 microseconds.
int64_t ticks(int32_t count) { return std::max(0, count) * kTick; }

}  // namespace

void callDeferred(DeferredProcedure* procedure, void* clientData) { calls().addOnce(procedure, clientData, 0); }
void cancelDeferredCall(DeferredProcedure* procedure, void* clientData) { calls().removeOnce(procedure, clientData); }
// With this moment everything counts as due, yet a pause or hold still prevents the turn.
void runIdleWork() { calls().run(INT64_MAX); }

IdlePause::IdlePause() { calls().setPauses(calls().pauses() + 1); }
IdlePause::~IdlePause() { calls().setPauses(calls().pauses() - 1); }

IdleHold::IdleHold() { calls().addHolds(1); }
IdleHold::~IdleHold() { calls().addHolds(-1); }

// A dialog opened under one pause sets the count from 1 to 0 and puts back 1 at its end, so the
// pause outside can still take off its own. Objects must therefore end in the reverse order of
// their making.
ModalLoop::ModalLoop() : pauses_(calls().pauses()) { calls().setPauses(0); }
ModalLoop::~ModalLoop() { calls().setPauses(pauses_); }

void endIdleCalls() { calls().end(); }

void provideIdleCalls() {
  gHavrViewHFT->provide<HavrView::registerIdle, [](DeferredProcedure* procedure, void* clientData, int32_t period) {
    // At least one tick, because a period of 0 marks a call that runs once.
    calls().addRepeated(procedure, clientData, std::max(kTick, ticks(period)));
  }>();
  gHavrViewHFT->provide<HavrView::unregisterIdle, [](DeferredProcedure* procedure, void* clientData) {
    calls().removeRepeated(procedure, clientData);
    // Calls asked for with callAfterStart are in the other list, and go too.
    calls().removeOnce(procedure, clientData);
  }>();
  gHavrViewHFT->provide<HavrView::callAfterStart, [](DeferredProcedure* procedure, void* clientData, int32_t delay) {
    calls().addOnce(procedure, clientData, ticks(delay));
  }>();
  HostTable& interface = *gHavrViewUserInterfaceHFT;
  interface.provide<HavrViewUserInterface::callDeferred, &callDeferred>();
  interface.provide<HavrViewUserInterface::callDelayed,
                    [](DeferredProcedure* procedure, void* clientData, int32_t delay) {
                      // Replaces a call of the same pair that still waits, so its delay starts
                      // afresh; callDeferred would add a second one.
                      calls().removeOnce(procedure, clientData);
                      calls().addOnce(procedure, clientData, ticks(delay));
                    }>();
  interface.provide<HavrViewUserInterface::cancelDeferredCall, &cancelDeferredCall>();
  interface.provide<HavrViewUserInterface::somethingWaits, [] { return bool(g_main_context_pending(nullptr)); }>();
}

}  // namespace viewer
