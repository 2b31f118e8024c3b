/*
 * Keeps a stack of the events that scripts run in, and decides by the innermost one whether rights
 * hold. An event is a script object that owns a cabinet with its type and name. begin() copies
 * both onto the stack, and questions about rights go to these copies, so a later change to the
 * object alters nothing. TrustedEvent begins events directly, while guests and plug-ins pass
 * through beginUntrusted(), which refuses the kinds with rights. Events must end in the reverse
 * order of their beginning, as end() drops the innermost.
 */
#include "host/script/ScriptEvents.h"

#include <algorithm>
#include <string_view>

#include "host/core/Errors.h"
#include "host/core/HostStart.h"
#include "host/core/cabinets/Cabinets.h"
#include "host/script/DocumentObjects.h"
#include "host/script/ScriptObjects.h"
#include "host/script/ScriptStart.h"

namespace viewer {
namespace {

struct Kind {
  std::string_view type, name;
  friend bool operator==(const Kind&, const Kind&) = default;
};
constexpr Kind kTrusted[] = {{"Batch", "Exec"}, {"Console", "Exec"}, {"App", "Init"}, {"App", "Calculate"}};

struct RunningEvent {
  ObjectReference object;
  HSAtom type, name;  // as they were when it began
  int guestsUnderWay;

  Kind kind() const { return {atomText(type), atomText(name)}; }
  bool givesRights() const { return std::ranges::find(kTrusted, kind()) != std::end(kTrusted); }
  // An event that began with one guest under way has no rights while two are, and has them again
  // once the inner guest is done.
  bool hasGuests() const { return ScriptEngine::get().guestsUnderWay() > guestsUnderWay; }
};
std::vector<RunningEvent> gEvents;

HSCabinet cabinetOf(QSObject event) { return static_cast<HSCabinet>(getPrivateData(event, "Event")); }

ObjectReference newEvent(QSContext context) {
  ObjectReference event = newObject(context, "Event");
  if (!event.get()) raise(kErrorNoMemory);
  // The object owns the cabinet from here on, and its finalizer destroys it.
  setPrivateData(event.get(), "Event", newCabinet().release());
  event.get()->finalizer = [](QSObject event) {
    CabinetDestroyer()(cabinetOf(event));
    return true;
  };
  return event;
}

void setKind(QSObject event, HSAtom type, HSAtom name) {
  cabinetOf(event)->put("asType", AtomValue{type});
  cabinetOf(event)->put("asName", AtomValue{name});
}

PDDoc documentOfEvent(QSObject event) { return std::bit_cast<PDDoc>(getPrivateData(event, "PDDoc")); }

// The target is a document's object, namely the one that the scripts of the event can have.
void setTarget(QSObject event, QSObject target) {
  // The document is noted first, because the next step reads it back. An object of another realm
  // cannot be a property here, so the same document's object in the event's realm takes its place,
  // or null when there is no document.
  setPrivateData(event, "PDDoc", target ? getPrivateData(target, "PDDoc") : nullptr);
  if (target && target->context->realm != event->context->realm)
    target = documentOfEvent(event) ? documentObjectIn(*event->context->realm, documentOfEvent(event)) : nullptr;
  setProperty(event, "target", {event->context, target ? QSValueRec::Content(ObjectReference(target)) : Null()});
}

ObjectReference newEvent(QSContext context, HSAtom type, HSAtom name, PDDoc document) {
  ObjectReference event = newEvent(context);
  setKind(event.get(), type, name);
  if (document) setTarget(event.get(), documentObjectIn(*context->realm, document));
  return event;
}

// Whatever a document's scripts do, they do on its behalf: also a call-back that nobody gave a target.
void begin(ObjectReference event) {
  const ScriptRealm& realm = *event.get()->context->realm;
  if (realm.isGuest() && realm.first->document && !documentOfEvent(event.get()))
    setTarget(event.get(), documentObjectIn(realm, realm.first->document));
  const HSCabinetRec& entries = *cabinetOf(event.get());
  const HSAtom type = entries.valueOr("asType", AtomValue{kNoAtom}).atom;
  const HSAtom name = entries.valueOr("asName", AtomValue{kNoAtom}).atom;
  // This reference keeps the object alive until end(), even if the plug-in releases it meanwhile.
  gEvents.push_back({std::move(event), type, name, ScriptEngine::get().guestsUnderWay()});
}

void end() {
  if (!gEvents.empty()) gEvents.pop_back();
}

// Begins an event for a plug-in. Its scripts come from other people, so the event may have no rights.
void beginUntrusted(QSObject event) {
  // The event goes on the stack before the check, so that the check reads the same copies of type
  // and name that decide about rights later. One with rights comes off again before the raise.
  begin(ObjectReference(event));
  if (!isTrustedEvent()) return;
  end();
  raise(kErrorBadParameter, "Only the viewer itself begins events with rights.");
}

bool isOneOf(const HSAtom* pairs) {
  if (gEvents.empty()) return false;
  const RunningEvent& event = gEvents.back();
  if (event.givesRights() && event.hasGuests()) return false;
  // The pairs are type and name in turn, and kNoAtom in the place of a type ends them.
  for (; pairs[0] != kNoAtom; pairs += 2)
    if (pairs[0] == event.type && pairs[1] == event.name) return true;
  return false;
}

}  // namespace

bool isTrustedEvent() { return !gEvents.empty() && gEvents.back().givesRights() && !gEvents.back().hasGuests(); }

bool isEventOfPerson() { return isTrustedEvent() && gEvents.back().kind().type != "Batch"; }

TrustedEvent::TrustedEvent(Kind kind, PDDoc document) {
  // The enum Kind is the index, so both must keep the same order.
  constexpr std::pair<const char*, const char*> kNames[] = {{"Console", "Exec"}, {"Batch", "Exec"}, {"App", "Init"}};
  begin(newEvent(ScriptEngine::get().application(), atom(kNames[kind].first), atom(kNames[kind].second), document));
}
TrustedEvent::~TrustedEvent() { end(); }

GuestEvent::GuestEvent(QSContext context, HSAtom type, HSAtom name) {
  // If this raises, the destructor does not run, and beginUntrusted() has already taken the event
  // off the stack.
  beginUntrusted(newEvent(context, type, name, context->document).get());
}
GuestEvent::~GuestEvent() { end(); }

void moveEvent(QSObject event, QSContext context) {
  if (event->context->realm == context->realm) return;
  const ObjectReference moved = newObject(context, "Event");
  if (!moved.get()) raise(kErrorNoMemory);
  QSHFT::enumerateProperties(
      event,
      [](QSObject, const char* name, QSValue value, void* moved) {
        // Objects cannot cross realms, so only plain values are copied here.
        if (!value->object()) setProperty(static_cast<QSObject>(moved), name, *value);
        return true;
      },
      moved.get());
  // The caller's handle stays good: it keeps its holders and its cabinet, and stands for the new
  // object from now on. The target was an object and is therefore set afresh.
  ScriptEngine::get().exchange(event, moved.get());
  if (const PDDoc document = documentOfEvent(event)) setTarget(event, documentObjectIn(*context->realm, document));
}

void noteReturnCode(QSObject event) {
  QSValueRec key{event->context, std::string("rc")}, code{event->context, {}};
  QSHFT::getProperty(event, &key, &code);
  cabinetOf(event)->put("bRetCode", QSHFT::valueToBoolean(&code));
}

bool isEventOfApplication(QSObject event) { return cabinetOf(event)->valueOr("bOfApplication", false); }

void provideScriptEvents() {
  HostTable& table = *gQSHFT;
  table.provide<QSHFT::newEvent, [](QSContext context, int16_t) {
    const ObjectReference event = newEvent(context);
    // This hold is the caller's, to be given back by releaseEvent. The local reference ends with
    // the call.
    ScriptEngine::get().hold(event.get());
    return event.get();
  }>();
  table.provide<QSHFT::releaseEvent, [](QSObject event) { ScriptEngine::get().release(event); }>();
  table.provide<QSHFT::setEventTarget, &setTarget>();
  table.provide<QSHFT::beginEvent, &beginUntrusted>();
  table.provide<QSHFT::endEvent, &end>();
  table.provide<QSHFT::currentEvent,
                []() -> QSObject { return gEvents.empty() ? nullptr : gEvents.back().object.get(); }>();
  table.provide<QSHFT::currentEventIsOneOf, [](const HSAtom* pairs, int16_t) { return isOneOf(pairs); }>();
  // App events have rights but do not count as privileged here, which leaves Console and Batch.
  table.provide<QSHFT::isPrivileged,
                [](QSContext) { return isTrustedEvent() && gEvents.back().kind().type != "App"; }>();
  table.provide<QSHFT::targetObject, [](QSContext) -> QSObject {
    if (gEvents.empty()) return nullptr;
    const PDDoc document = documentOfEvent(gEvents.back().object.get());
    return document ? documentObject(document) : nullptr;
  }>();
}

}  // namespace viewer
