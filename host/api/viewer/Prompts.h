// Proposals for a plug-in that asks the person for something.
#pragma once

#include "host/api/HavrView.h"

namespace HavrView {

// Gives the line of text on the clipboard, which may be an address. False when there is none.
HOST_OPERATION(gHavrViewHFT, 1245, proposedURL, bool(HSText text));

}  // namespace HavrView
