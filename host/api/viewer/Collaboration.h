// What the viewer is asked and told about the review of a document.
#pragma once

#include "host/api/HavrView.h"
#include "host/api/HavrViewUserInterface.h"

namespace HavrView {

// Its menus and buttons are asked again. The document may be closing.
inline constexpr HostOperation<&gHavrViewHFT, 502, void(HVDoc document)> afterCollaborationChange{
    "afterCollaborationChange"};
// Of a certified document: its signature is still being checked, so that no comment may come in yet.
inline constexpr HostOperation<&gHavrViewHFT, 542, bool(HVDoc document)> defersCollaboration{"defersCollaboration"};

}  // namespace HavrView

namespace HavrViewUserInterface {

inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 645, void(HVDoc document)> collaborationDidBegin{
    "collaborationDidBegin"};
// It takes no part in reviews at all.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 730, bool(HVDoc document)> refusesCollaboration{
    "refusesCollaboration"};
// In passing, below the pages. A failure stays until there is something else to tell.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1901, void(HVDoc document, HSText message, bool isFailure)>
    tellInPassing{"tellInPassing"};

}  // namespace HavrViewUserInterface
