// Tells scripts and the person of failures.
#pragma once

#include "host/api/QSHFT.h"

namespace QSHFT {

// For call-backs that a plug-in calls by itself, with no script above them that could catch an error: tells the person
// of the pending exception, if there is one, and clears it. The run of a --script fails by it.
HOST_OPERATION(gQSHFT, 1148, reportException, void(QSContext context));

// After refusesDialog has answered true, this gives the reason, for the error of the script.
HOST_OPERATION(gQSHFT, 1402, whyNoDialog, const char*());

}  // namespace QSHFT
