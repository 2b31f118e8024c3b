// The events that scripts run in. What a script may do depends on them, and on nothing that the script itself says.
#pragma once

#include "host/script/ScriptEngine.h"

namespace viewer {

// The event of a script that the person in front of the screen runs, or of one of our own. Only the host begins such an
// event.
class TrustedEvent {
 public:
  enum Kind { kConsole, kBatch, kStartUp };
  explicit TrustedEvent(Kind kind, PDDoc document = {});
  ~TrustedEvent();
  TrustedEvent(const TrustedEvent&) = delete;
  TrustedEvent& operator=(const TrustedEvent&) = delete;
};
bool isTrustedEvent();   // never for a guest that runs inside of one
bool isEventOfPerson();  // one of the console or of a start-up script

// The event of a script by somebody else, such as one that came with the document. Raises for the kinds of event that
// give rights. Its target is the document of the context.
class GuestEvent {
 public:
  GuestEvent(QSContext context, HSAtom type, HSAtom name);
  ~GuestEvent();
  GuestEvent(const GuestEvent&) = delete;
  GuestEvent& operator=(const GuestEvent&) = delete;
};

// Moves the event so that scripts of that context can see it. Its target and its plain values come along.
void moveEvent(QSObject event, QSContext context);
void noteReturnCode(QSObject event);        // what the script left in event.rc, for the plug-in: "bRetCode"
bool isEventOfApplication(QSObject event);  // the plug-in said so: "bOfApplication"

}  // namespace viewer
