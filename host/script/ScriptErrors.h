// Error objects of scripts, with the place in the script where they came up.
#pragma once

#include <string>

#include "host/script/ScriptEngine.h"

namespace viewer {

// Of the present context. A code of 0 gives no errorCode.
QSValueRec makeError(const std::string& name, const std::string& message, int32_t code = 0);
// For a host raise that reached the border of a script.
QSValueRec errorOfHost(int32_t code);

void provideScriptErrors();

}  // namespace viewer
