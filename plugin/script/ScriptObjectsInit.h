// Gives script contexts and documents what the plug-in offers them.
#pragma once

#include "host/api/QSHFT.h"

void ScriptObjectsInit();

// An object of that class as a property of the same name. It belongs to the engine.
QSObject NewScriptObject(QSObject parent, const char* name);
QSObject FindOrNewScriptObject(QSObject parent, const char* name);  // the one that is there, if any
