// The script objects of open documents and of the application. Plug-ins hang their methods on each new one.
#pragma once

#include "host/script/ScriptEngine.h"

namespace viewer {

// The same one while the document is open. Raises for a closed one.
QSObject documentObject(PDDoc document);
QSObject applicationObject();

}  // namespace viewer
