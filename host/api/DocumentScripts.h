// Table "QSHFT": the scripts that a document brings along.
#pragma once

#include "host/api/QSHFT.h"

namespace QSHFT {

// While a script of the document's name tree "JavaScript" runs, gives its key there; else an empty text.
inline constexpr HostOperation<&gQSHFT, 1183, void(HSText name)> runningScriptName{"runningScriptName"};

}  // namespace QSHFT
