/*
 * Begins and ends the event around a script call, and reads and writes properties by plain names.
 */
#include "plugin/script/ScriptHandles.h"

#include "host/api/HSExtra.h"

ScriptEvent::ScriptEvent(QSContext context, const char* type, QSObject target) : bracket_(context), event_(context) {
  if (target) QSHFT::setEventTarget(event_.get(), target);
  // Type and name have to stand in the event's cabinet before beginEvent makes it the current one.
  auto* kind = static_cast<HSCabinet>(QSHFT::getPrivateData(event_.get(), "Event"));
  HSExtra::putAtom(kind, "asType", Core::atomFromText(type));
  HSExtra::putAtom(kind, "asName", Core::atomFromText("Exec"));
  QSHFT::beginEvent(event_.get());
}

// The body runs before the members are destroyed: the event ends, then is released, and the
// context is left last.
ScriptEvent::~ScriptEvent() {
  guarded([] { QSHFT::endEvent(); });
}

QSValue scriptProperty(QSObject object, const char* name) {
  QSContext context = QSHFT::contextOfObject(object);
  QSValue value = QSHFT::newValue(context, kEngineOwns);
  if (!QSHFT::getProperty(object, QSHFT::newStringValue(context, kEngineOwns, name), value))
    QSHFT::setValueUndefined(value);
  return value;
}

void setScriptProperty(QSObject object, const char* name, QSValue value) {
  QSHFT::setProperty(object, QSHFT::newStringValue(QSHFT::contextOfObject(object), kEngineOwns, name), value);
}
