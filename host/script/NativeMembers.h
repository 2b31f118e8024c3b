// Methods and properties of script objects that native code answers: the call-backs of plug-ins and the host's own.
#pragma once

#include "host/script/ScriptEngine.h"

namespace viewer {

void addMethod(QSObject object, const char* name, QSHFT::Method* procedure);
void addProperty(QSObject object, const char* name, QSHFT::Property* getter, QSHFT::Property* setter);

// The native method under way throws this error once it has returned. Answers false, as the method does.
bool throwWhenDone(QSValueRec error);

// Makes the object, on top of the stack, one whose unknown names go to the catch-all procedures of its record. Call it
// inside attempt() only.
void pushProxy(duk_context* ctx);

void provideNativeMembers();

}  // namespace viewer
