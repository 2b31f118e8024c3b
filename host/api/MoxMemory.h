// More of the table "Mox": giving memory back to a document that is still open.
#pragma once

#include "host/api/Mox.h"

namespace Mox {

// The caller made this form and has no more use for it, nor for the forms in it. Those that no container holds are
// gone a while later, and their handles are stale.
HOST_OPERATION(gMoxHFT, 1121, discardForm, void(MoxObj form));

}  // namespace Mox
