// Error objects of scripts, with the place in the script where they came up.
#pragma once

#include <string>

#include "host/script/ScriptEngine.h"

namespace viewer {

// The error belongs to the present context. With a code of 0 it has no errorCode.
QSValueRec makeError(const std::string& name, const std::string& message, int32_t code = 0);
// Answers the error for a host raise that reached the border of a script.
QSValueRec errorOfHost(int32_t code);

void provideScriptErrors();

}  // namespace viewer
