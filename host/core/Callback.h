// A procedure of a plug-in with its client data, as menu items, buttons and views keep it.
#pragma once

#include "host/core/Errors.h"

namespace viewer {

template <class Signature>
struct Callback {
  Signature* procedure = nullptr;
  void* clientData = nullptr;

  explicit operator bool() const { return procedure != nullptr; }
  friend bool operator==(const Callback&, const Callback&) = default;

  // The client data comes last. A failure goes on to the caller.
  template <class... Arguments>
  void call(Arguments... arguments) const {
    const Callback copy = *this;  // the call may replace or destroy its owner
    if (copy) copy.procedure(arguments..., copy.clientData);
  }
  // If the call fails, this ends the failure. For what a person has started see startedByPerson() in widgets/Alerts.h.
  template <class... Arguments>
  void run(Arguments... arguments) const {
    shielded([&] { call(arguments...); });
  }
};

using Command = Callback<void(void*)>;

struct Condition : Callback<bool(void*)> {
  // Answers the default when there is no procedure; false when it fails.
  bool holds(bool byDefault) const {
    if (!*this) return byDefault;
    const Condition copy = *this;
    bool answer = false;
    shielded([&] { answer = copy.procedure(copy.clientData); });
    return answer;
  }
};

}  // namespace viewer
