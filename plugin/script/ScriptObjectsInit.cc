#include "plugin/script/ScriptObjectsInit.h"

#include "host/api/QSHFT.h"
#include "plugin/script/CHQSAnnotFactory.h"

namespace {

QSObject InitDocScriptObject(void*, QSObject document) {
  HQSAnnotInit(document);
  return document;
}

}  // namespace

void ScriptObjectsInit() { QSHFT::registerObjectProcedure(&InitDocScriptObject, "Doc", nullptr); }
