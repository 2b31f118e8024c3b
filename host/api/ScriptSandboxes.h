// Contexts for the scripts of strangers that belong to no document. Each has a heap of its own with the language and
// `console`, but no `app` and nothing of the plug-ins; never rights, and the limits of a document's scripts.
#pragma once

#include "host/api/QSHFT.h"

namespace QSHFT {
HOST_OPERATION(gQSHFT, 1400, newSandbox, QSContext());
// The sandbox ends as soon as none of its scripts runs. Its objects that are still held are dead from then on.
HOST_OPERATION(gQSHFT, 1401, endSandbox, void(QSContext sandbox));
// Answers false once the scripts of an object that somebody holds had to be stopped: nothing can be asked of it any
// more.
HOST_OPERATION(gQSHFT, 1405, isAlive, bool(QSObject object));
}  // namespace QSHFT
