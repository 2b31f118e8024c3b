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
// Comments that came unasked would come again: Save stores them, but nobody is asked about them on closing ...
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1911, void(PDDoc document)> newsCame{"newsCame"};
// ... until the review has ended: then they are changes like others.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1912, void(PDDoc document)> newsAreToBeKept{
    "newsAreToBeKept"};
// In passing, below the pages. A failure stays until there is something else to tell.
inline constexpr HostOperation<&gHavrViewUserInterfaceHFT, 1901, void(HVDoc document, HSText message, bool isFailure)>
    tellInPassing{"tellInPassing"};

}  // namespace HavrViewUserInterface
