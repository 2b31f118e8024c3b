// Proposals for a plug-in that asks the person for something.
#pragma once

#include "host/api/HavrView.h"

namespace HavrView {

// Gives the line of text on the clipboard, which may be an address. False when there is none.
inline constexpr HostOperation<&gHavrViewHFT, 1245, bool(HSText text)> proposedURL{"proposedURL"};

}  // namespace HavrView
