// Idle procedures, deferred and delayed calls: what plug-ins want done when nothing else is to do.
//
// They run from the main loop, also while a modal dialog is open, but not during a drag. Times are
// in ticks of 1/60 s. The pair (procedure, client data) names an entry everywhere.
#pragma once

#include <cstdint>

namespace viewer {

using DeferredProcedure = void(void* clientData);

// Calls the procedure once, after the present call-back; calls run in the order in which they were asked for.
void callDeferred(DeferredProcedure* procedure, void* clientData);
void cancelDeferredCall(DeferredProcedure* procedure, void* clientData);

// Everything that waits runs now, whatever its time: deferred and delayed calls, then each idle
// procedure once. For programs without a main loop, and for tests.
void runIdleWork();

// While an object of this class lives, none of these procedures runs.
class IdlePause {
 public:
  IdlePause();
  ~IdlePause();
  IdlePause(const IdlePause&) = delete;
  IdlePause& operator=(const IdlePause&) = delete;
};

// Does the same, also inside dialogs: for a wait in the middle of other work, such as a save.
class IdleHold {
 public:
  IdleHold();
  ~IdleHold();
  IdleHold(const IdleHold&) = delete;
  IdleHold& operator=(const IdleHold&) = delete;
};

// Encloses the main loop of a dialog or menu: there work goes on, also when a click opened it.
class ModalLoop {
 public:
  ModalLoop();
  ~ModalLoop();
  ModalLoop(const ModalLoop&) = delete;
  ModalLoop& operator=(const ModalLoop&) = delete;

 private:
  int pauses_;
};

// Forgets everything, for good: the procedures are about to be unmapped.
void endIdleCalls();

}  // namespace viewer
