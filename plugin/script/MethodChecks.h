// What a native method checks first. One that answers false has raised the script's error: so must the method answer.
#pragma once

#include "host/api/QSHFT.h"

// The script is the user's own: typed into the console, or run as a batch.
inline bool RequirePrivilege(QSObject object, const char* name) {
  return QSHFT::isPrivileged(QSHFT::currentContext()) ||
         QSHFT::raiseError(object, name, nullptr, kQSNotAllowed, 0, "only the console and --script may do that");
}

inline bool ParseScriptArguments(QSObject object, const char* name, QSArguments arguments,
                                 const QSParameter* parameters) {
  QSParameterError error;
  return QSHFT::parseArguments(object, name, arguments, parameters, &error) ||
         QSHFT::raiseParameterError(object, name, &error);
}
