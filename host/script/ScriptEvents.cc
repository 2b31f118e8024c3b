#include "host/script/ScriptEvents.h"

#include <algorithm>
#include <string_view>

#include "host/core/Cabinets.h"
#include "host/core/Errors.h"
#include "host/core/HostStart.h"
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

  Kind kind() const { return {atomText(type), atomText(name)}; }
};
std::vector<RunningEvent> gEvents;

HSCabinet cabinetOf(QSObject event) { return static_cast<HSCabinet>(getPrivateData(event, "Event")); }

ObjectReference newEvent(QSContext context) {
  ObjectReference event = newObject(context, "Event");
  if (!event.get()) raise(kErrorNoMemory);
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

void setTarget(QSObject event, QSObject target) {
  setPrivateData(event, "PDDoc", target ? getPrivateData(target, "PDDoc") : nullptr);
  setProperty(event, "target", {event->context, target ? QSValueRec::Content(ObjectReference(target)) : Null()});
}

ObjectReference newEvent(HSAtom type, HSAtom name, PDDoc document) {
  ObjectReference event = newEvent(ScriptEngine::get().application());
  setKind(event.get(), type, name);
  if (document) setTarget(event.get(), documentObject(document));
  return event;
}

void begin(ObjectReference event) {
  const HSCabinetRec& entries = *cabinetOf(event.get());
  const HSAtom type = entries.valueOr("asType", AtomValue{kNoAtom}).atom;
  const HSAtom name = entries.valueOr("asName", AtomValue{kNoAtom}).atom;
  gEvents.push_back({std::move(event), type, name});
}

void end() {
  if (!gEvents.empty()) gEvents.pop_back();
}

// For plug-ins, whose scripts come from other people.
void beginUntrusted(QSObject event) {
  begin(ObjectReference(event));
  if (!isTrustedEvent()) return;
  end();
  raise(kErrorBadParameter, "Only the viewer itself begins events with rights.");
}

bool isOneOf(const HSAtom* pairs) {
  if (gEvents.empty()) return false;
  const RunningEvent& event = gEvents.back();
  for (; pairs[0] != kNoAtom; pairs += 2)
    if (pairs[0] == event.type && pairs[1] == event.name) return true;
  return false;
}

}  // namespace

bool isTrustedEvent() {
  return !gEvents.empty() && std::ranges::find(kTrusted, gEvents.back().kind()) != std::end(kTrusted);
}

TrustedEvent::TrustedEvent(Kind kind, PDDoc document) {
  ScriptEngine::get().leaveGuestsBehind();
  begin(newEvent(atom(kind == kConsole ? "Console" : "Batch"), atom("Exec"), document));
}
TrustedEvent::~TrustedEvent() { end(); }

GuestEvent::GuestEvent(HSAtom type, HSAtom name, PDDoc document) {
  ScriptEngine::get().receiveGuests();
  beginUntrusted(newEvent(type, name, document).get());
}
GuestEvent::~GuestEvent() { end(); }

void provideScriptEvents() {
  HostTable& table = *gQSHFT;
  table.provide<QSHFT::newEvent, [](QSContext context, int16_t) {
    const ObjectReference event = newEvent(context);
    ScriptEngine::get().hold(event.get());
    return event.get();
  }>();
  table.provide<QSHFT::releaseEvent, [](QSObject event) { ScriptEngine::get().release(event); }>();
  table.provide<QSHFT::setEventTarget, &setTarget>();
  table.provide<QSHFT::beginEvent, &beginUntrusted>();
  table.provide<QSHFT::endEvent, &end>();
  table.provide<QSHFT::beginTemporaryEvent, [](QSContext context, HSAtom type, HSAtom name) {
    const ObjectReference event = newEvent(context);
    setKind(event.get(), type, name);
    beginUntrusted(event.get());
  }>();
  table.provide<QSHFT::endTemporaryEvent, [](QSContext) { end(); }>();
  table.provide<QSHFT::currentEvent,
                []() -> QSObject { return gEvents.empty() ? nullptr : gEvents.back().object.get(); }>();
  table.provide<QSHFT::currentEventIsOneOf, [](const HSAtom* pairs, int16_t) { return isOneOf(pairs); }>();
  table.provide<QSHFT::isPrivileged,
                [](QSContext) { return isTrustedEvent() && gEvents.back().kind().type != "App"; }>();
  table.provide<QSHFT::targetObject, [](QSContext) -> QSObject {
    if (gEvents.empty()) return nullptr;
    const PDDoc document = std::bit_cast<PDDoc>(getPrivateData(gEvents.back().object.get(), "PDDoc"));
    return document ? documentObject(document) : nullptr;
  }>();
}

}  // namespace viewer
