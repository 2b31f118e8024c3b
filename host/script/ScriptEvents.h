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

// A script by somebody else, such as one that came with the document. Raises for the kinds of event that give rights.
class GuestEvent {
 public:
  GuestEvent(HSAtom type, HSAtom name, PDDoc document = {});
  ~GuestEvent();
  GuestEvent(const GuestEvent&) = delete;
  GuestEvent& operator=(const GuestEvent&) = delete;
};

}  // namespace viewer
