// A person types the text of a comment, which the comment itself gets only later. Whoever lets them type says so at the
// first letter, and when the text is stored, dropped or as it was: pop-up notes, texts on the page and the comments
// list.
#pragma once

#include "host/api/HavrViewUserInterface.h"

namespace HavrViewUserInterface {

// Meanwhile the document can be saved and closing asks for it. At the first letter reviews hear that there is something
// to send, by the notification popupContentsWillChange.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1917, commentIsTyped, void(HVDoc document, bool isTyped));

// Ends all typing in the document, so that its comments have their texts. Whoever hands comments on, to a file, a
// summary or another document, calls this first.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1934, endTyping, void(PDDoc document));

}  // namespace HavrViewUserInterface
