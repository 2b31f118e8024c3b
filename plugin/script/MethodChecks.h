// What a native method checks first. A check that answers false has raised the script's error: the method must answer
// false, too.
#pragma once

#include "host/api/QSHFT.h"

inline bool ParseScriptArguments(QSObject object, const char* name, QSArguments arguments,
                                 const QSParameter* parameters) {
  QSParameterError error;
  return QSHFT::parseArguments(object, name, arguments, parameters, &error) ||
         QSHFT::raiseParameterError(object, name, &error);
}
