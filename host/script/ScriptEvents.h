// The events that scripts run in. What a script may do depends on them, and on nothing that the script itself says.
#pragma once

#include "host/script/ScriptEngine.h"

namespace viewer {

// A script that the person in front of the screen runs. Only the host begins such an event.
class TrustedEvent {
 public:
  enum Kind { kConsole, kBatch };
  explicit TrustedEvent(Kind kind, PDDoc document = {});
  ~TrustedEvent();
  TrustedEvent(const TrustedEvent&) = delete;
  TrustedEvent& operator=(const TrustedEvent&) = delete;
};
bool isTrustedEvent();

}  // namespace viewer
