// Operations on script objects, for the host's own use too.
#pragma once

#include "host/script/ScriptEngine.h"

namespace viewer {

// Answers a plain object when the engine has no such class, and nothing when its constructor fails.
ObjectReference newObject(QSContext context, const char* className, QSArguments arguments = nullptr);
void setPrivateData(QSObject object, const char* key, void* data);
void* getPrivateData(QSObject object, const char* key);
bool setProperty(QSObject object, const char* name, const QSValueRec& value);

void provideScriptObjects();

}  // namespace viewer
