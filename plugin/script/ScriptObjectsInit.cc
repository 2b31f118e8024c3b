/*
 * Registers string tables and a procedure for document objects with the engine, and makes named
 * objects that hang on a parent as properties.
 */
#include "plugin/script/ScriptObjectsInit.h"

#include "plugin/platform/unix/ZStrings.h"
#include "plugin/script/CHQSAnnotFactory.h"
#include "plugin/script/ScriptHandles.h"

namespace {

QSObject InitDocScriptObject(void*, QSObject document) {
  HQSAnnotInit(document);
  return document;
}

}  // namespace

void ScriptObjectsInit() {
  for (const char* name : {"MarqelString", "SOAPString"}) QSHFT::registerStrings(name, &do_miGetZStringExFromStrID);
  QSHFT::registerObjectProcedure(&InitDocScriptObject, "Doc", nullptr);
}

QSObject NewScriptObject(QSObject parent, const char* name) {
  QSObject object = QSHFT::newObject(QSHFT::contextOfObject(parent), kEngineOwns, name, nullptr);
  if (!object) raiseHostError(kErrorNoMemory);
  // The property keeps the object reachable for scripts after the engine's own handle has ended.
  setScriptProperty(parent, name, QSHFT::newObjectValue(object, kEngineOwns));
  return object;
}

QSObject FindOrNewScriptObject(QSObject parent, const char* name) {
  // A second call with the same parent and name finds the first object. A property that is missing
  // or no object is set anew.
  QSValue known = scriptProperty(parent, name);
  return QSHFT::valueType(known) == kQSObject ? QSHFT::valueToObject(known, kEngineOwns)
                                              : NewScriptObject(parent, name);
}
