// A person types the text of a comment, which the comment itself gets only later. Whoever lets them type says so at the
// first letter: pop-up notes, texts on the page and the comments list.
#pragma once

#include "host/api/HavrViewUserInterface.h"

namespace HavrViewUserInterface {

// The document can be saved from then on, closing asks for it, and reviews hear that there is something to send, by the
// notification popupContentsWillChange.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1917, void(HVDoc document)> commentIsTyped{"commentIsTyped"};

}  // namespace HavrViewUserInterface
