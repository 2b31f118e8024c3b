// Makes the global objects that every script finds: app, console, event, and small things that Duktape lacks.
#pragma once

#include "host/script/ScriptEngine.h"

namespace viewer {

void fillGlobals(QSContext context);

}  // namespace viewer
