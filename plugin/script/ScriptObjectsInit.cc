#include "plugin/script/ScriptObjectsInit.h"

#include "plugin/platform/unix/ZStrings.h"
#include "plugin/script/CHQSAnnotFactory.h"
#include "plugin/script/ScriptHandles.h"

namespace {

constexpr const char* kCollab = "Collab";  // what scripts know of reviews

bool InitScriptContext(QSContext context, void*) {
  FindOrNewScriptObject(QSHFT::globalObject(context), kCollab);
  return true;
}

QSObject InitDocScriptObject(void*, QSObject document) {
  HQSAnnotInit(document);
  NewScriptObject(document, kCollab);
  return document;
}

// Scripts may still hold the object.
void TermDocScriptObject(QSContext, QSObject document, void*) {
  if (const ScriptObject collab(scriptProperty(document, kCollab)); collab)
    QSHFT::setPrivateData(collab, "PDDoc", nullptr);
}

}  // namespace

void ScriptObjectsInit() {
  for (const char* name : {"MarqelString", "SOAPString"}) QSHFT::registerStrings(name, &do_miGetZStringExFromStrID);
  QSHFT::registerContextProcedure(&InitScriptContext, nullptr);
  QSHFT::registerObjectProcedure(&InitDocScriptObject, "Doc", nullptr);
  QSHFT::registerObjectEndProcedure(&TermDocScriptObject, "Doc", nullptr);
}

QSObject NewScriptObject(QSObject parent, const char* name) {
  QSObject object = QSHFT::newObject(QSHFT::contextOfObject(parent), kEngineOwns, name, nullptr);
  if (!object) raiseHostError(kErrorNoMemory);
  setScriptProperty(parent, name, QSHFT::newObjectValue(object, kEngineOwns));
  return object;
}

QSObject FindOrNewScriptObject(QSObject parent, const char* name) {
  QSValue known = scriptProperty(parent, name);
  return QSHFT::valueType(known) == kQSObject ? QSHFT::valueToObject(known, kEngineOwns)
                                              : NewScriptObject(parent, name);
}
