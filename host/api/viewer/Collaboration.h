// Questions and messages to the viewer about the review of a document.
#pragma once

#include "host/api/HavrView.h"
#include "host/api/HavrViewUserInterface.h"

namespace HavrView {

// Tells the viewer to update the menus and buttons of the document, which may be closing.
inline constexpr HostOperation<&gHavrViewHFT, 502, void(HVDoc document)> afterCollaborationChange{
    "afterCollaborationChange"};
// True for a certified document whose signature is still being checked, so that no comment may come in yet.
inline constexpr HostOperation<&gHavrViewHFT, 542, bool(HVDoc document)> defersCollaboration{"defersCollaboration"};

}  // namespace HavrView

namespace HavrViewUserInterface {

inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 645, void(HVDoc document)> collaborationDidBegin{
    "collaborationDidBegin"};
// True for a document that takes no part in reviews at all.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 730, bool(HVDoc document)> refusesCollaboration{
    "refusesCollaboration"};
// Shows the message for a while below the pages. A failure stays until there is something else to tell.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1901, void(HVDoc document, HSText message, bool isFailure)>
    tellInPassing{"tellInPassing"};

}  // namespace HavrViewUserInterface
