// What every script finds among its global objects: app, console, event, and small things that Duktape lacks.
#pragma once

#include "host/script/ScriptEngine.h"

namespace viewer {

void fillGlobals(QSContext context);

}  // namespace viewer
