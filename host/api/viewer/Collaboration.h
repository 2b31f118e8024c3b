// Questions and messages to the viewer about the review of a document.
#pragma once

#include "host/api/HavrView.h"
#include "host/api/HavrViewUserInterface.h"

namespace HavrView {

// Tells the viewer to update the menus and buttons of the document, which may be closing.
HOST_OPERATION(gHavrViewHFT, 502, afterCollaborationChange, void(HVDoc document));
// True for a certified document whose signature is still being checked, so that no comment may come in yet.
HOST_OPERATION(gHavrViewHFT, 542, defersCollaboration, bool(HVDoc document));

}  // namespace HavrView

namespace HavrViewUserInterface {

HOST_OPERATION(gHavrViewUserInterfaceHFT, 645, collaborationDidBegin, void(HVDoc document));
// True for a document that takes no part in reviews at all.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 730, refusesCollaboration, bool(HVDoc document));
// Shows the message for a while below the pages. A failure stays until there is something else to tell.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1901, tellInPassing, void(HVDoc document, HSText message, bool isFailure));

}  // namespace HavrViewUserInterface
