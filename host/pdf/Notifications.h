// Sends the notifications of host/api/Notifications.h:
//
//   notify(Notifications::annotationWillBeRemoved, page, index);
//
// Where notifications come in pairs, the second half follows on every way out:
//
//   notify(Notifications::annotationWillBeAdded, page, index, annotation);
//   const int32_t error = failureOf([&] { ... });
//   notify(Notifications::annotationWasAdded, page, annotation, error);
//   if (error) raiseAgain(error);
#pragma once

#include <string>
#include <type_traits>
#include <utility>

#include "host/api/Notifications.h"
#include "host/core/Errors.h"

namespace viewer {

// One sending of one notification: walks its listeners in order, also while they come and go.
class Broadcast {
 public:
  explicit Broadcast(int32_t number);
  // Goes to the next listener that has not heard yet; false after the last.
  bool next();
  // Calls that listener. Its failure ends here.
  template <class... Arguments>
  void call(Arguments... arguments) const {
    auto* listener = reinterpret_cast<void (*)(Arguments..., void*)>(procedure_);
    shielded([&] { listener(arguments..., clientData_); });
  }

 private:
  int32_t number_;
  uint64_t end_;  // listeners that registered later hear from the next event on
  int32_t priority_;
  uint64_t serial_ = 0;
  HostProcedure procedure_ = nullptr;
  void* clientData_ = nullptr;
};

template <int Number, class... Arguments>
void notify(const HostNotification<Number, void(Arguments...)>&, std::type_identity_t<Arguments>... arguments) {
  for (Broadcast broadcast(Number); broadcast.next();) broadcast.call<Arguments...>(arguments...);
}

// Does the work between the two halves of a pair. Answers 0, or the code of its failure.
template <class Work>
int32_t failureOf(Work&& work) {
  if (shielded(std::forward<Work>(work))) return 0;
  return lastErrorCode() ? lastErrorCode() : kErrorGeneric;
}
[[noreturn]] inline void raiseAgain(int32_t error) { raise(error, std::string(lastErrorMessage()).c_str()); }

// These announce a change of one entry of an annotation. Listeners never hear one pair inside another: a change made
// within a change first ends the outer pair, which opens again afterwards.
void annotationWillChange(PDAnnot annotation, HSAtom key);
void annotationDidChange(PDAnnot annotation, HSAtom key, int32_t error);

// Call this before the code of a plug-in leaves memory.
void forgetListenersOf(HSExtension owner);

void provideNotifications();

}  // namespace viewer
