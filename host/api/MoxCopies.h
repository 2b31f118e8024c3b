// More of the table "Mox": copying much from one document into another.
#pragma once

#include "host/api/Mox.h"

namespace Mox {

// While it is on, an indirect object of another document comes into the target only once: every later copy of it, or
// of something that refers to it, has the first one. Who turns it on turns it off before the target closes.
HOST_OPERATION(gMoxHFT, 1120, shareCopies, void(MoxDoc target, bool on));

}  // namespace Mox
