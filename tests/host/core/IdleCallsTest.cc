/*
 * Runs idle work by hand through viewer::runIdleWork and reads the order of the calls from a
 * string to which each procedure adds its letter. The registrations belong to the whole process,
 * so a test that leaves one behind would disturb the next.
 */
#include <gtest/gtest.h>

#include <string>

#include "host/api/HavrView.h"
#include "host/api/HavrViewUserInterface.h"
#include "host/core/IdleCalls.h"

namespace {

std::string calls;

// Each letter makes a function with an address of its own, so entries can differ by procedure as
// well as by data.
template <char Letter>
void note(void*) {
  calls += Letter;
}

TEST(IdleCalls, deferredCallsRunOnceInOrder) {
  calls.clear();
  HavrViewUserInterface::callDeferred(&note<'a'>, nullptr);
  HavrViewUserInterface::callDeferred(&note<'b'>, nullptr);
  HavrViewUserInterface::callDeferred(&note<'c'>, nullptr);
  HavrViewUserInterface::cancelDeferredCall(&note<'b'>, nullptr);
  EXPECT_EQ(calls, "") << "never inside the call that asks";
  viewer::runIdleWork();
  viewer::runIdleWork();
  EXPECT_EQ(calls, "ac");
}

TEST(IdleCalls, aPairIsOneEntryAndEndsWhenWithdrawn) {
  calls.clear();
  int one = 0, two = 0;
  HavrView::registerIdle(&note<'i'>, &one, 0);
  HavrView::registerIdle(&note<'i'>, &one, 3000);
  HavrView::registerIdle(&note<'i'>, &two, 0);
  viewer::runIdleWork();
  // Two entries, not three: the second registration with &one joins the first.
  EXPECT_EQ(calls, "ii");
  HavrViewUserInterface::callDelayed(&note<'d'>, &one, 20);
  HavrView::unregisterIdle(&note<'i'>, &one);
  HavrView::unregisterIdle(&note<'d'>, &one);  // withdraws the delayed call too
  viewer::runIdleWork();
  EXPECT_EQ(calls, "iii");
  HavrView::unregisterIdle(&note<'i'>, &two);
}

// Each opens a dialog, as it were: idle work goes on inside.
void nested(void* depth) {
  calls += '(';
  // The limit ends the recursion should the procedure be entered again after all.
  if (++*static_cast<int*>(depth) < 3) viewer::runIdleWork();
  calls += ')';
}

TEST(IdleCalls, aProcedureIsNotEnteredBeforeItReturned) {
  calls.clear();
  int depth = 0;
  HavrView::registerIdle(&nested, &depth, 0);
  HavrView::registerIdle(&note<'x'>, nullptr, 0);
  viewer::runIdleWork();
  // The inner run skips the unfinished procedure and calls the other one, which the outer run does
  // not repeat.
  EXPECT_EQ(calls, "(x)");
  HavrView::unregisterIdle(&nested, &depth);
  HavrView::unregisterIdle(&note<'x'>, nullptr);
}

void withdrawsItself(void* data) {
  calls += 'w';
  // An entry has to be able to leave the list while it is being called.
  HavrView::unregisterIdle(&withdrawsItself, data);
}

TEST(IdleCalls, workWaitsForTheEndOfADrag) {
  calls.clear();
  HavrView::registerIdle(&withdrawsItself, nullptr, 0);
  {
    const viewer::IdlePause drag;
    viewer::runIdleWork();
    EXPECT_EQ(calls, "");
  }
  viewer::runIdleWork();
  viewer::runIdleWork();
  EXPECT_EQ(calls, "w");
}

}  // namespace
