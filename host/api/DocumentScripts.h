// Table "QSHFT": the scripts that a document brings along.
#pragma once

#include "host/api/QSHFT.h"

namespace QSHFT {

// Its key in the document's name tree "JavaScript", while such a script runs; else an empty text.
inline constexpr HostOperation<&gQSHFT, 1183, void(HSText name)> runningScriptName{"runningScriptName"};

}  // namespace QSHFT
