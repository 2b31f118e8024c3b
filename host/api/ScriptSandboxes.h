// Contexts for the scripts of strangers that belong to no document. Each has a heap of its own with the language and
// `console`, but no `app` and nothing of the plug-ins; never rights, and the limits of a document's scripts.
#pragma once

#include "host/api/QSHFT.h"

namespace QSHFT {
inline constexpr HostOperation<&gQSHFT, 1400, QSContext()> newSandbox{"newSandbox"};
// The sandbox ends as soon as none of its scripts runs. Its objects that are still held are dead from then on.
inline constexpr HostOperation<&gQSHFT, 1401, void(QSContext sandbox)> endSandbox{"endSandbox"};
// Answers false once the scripts of an object that somebody holds had to be stopped: nothing can be asked of it any
// more.
inline constexpr HostOperation<&gQSHFT, 1405, bool(QSObject object)> isAlive{"isAlive"};
}  // namespace QSHFT
