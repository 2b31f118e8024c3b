// Table "QSHFT": the scripts that a document brings along.
#pragma once

#include "host/api/QSHFT.h"

namespace QSHFT {

// While a script of the document's name tree "JavaScript" runs, gives its key there; else an empty text.
HOST_OPERATION(gQSHFT, 1183, runningScriptName, void(HSText name));

}  // namespace QSHFT
