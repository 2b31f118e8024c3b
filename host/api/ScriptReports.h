// Errors of the call-backs that a plug-in calls by itself, with no script above them that could catch one.
#pragma once

#include "host/api/QSHFT.h"

namespace QSHFT {

// Tells the person of the pending exception, if there is one, and clears it. It fails the run of a --script.
inline constexpr HostOperation<&gQSHFT, 1148, void(QSContext context)> reportException{"reportException"};

}  // namespace QSHFT
