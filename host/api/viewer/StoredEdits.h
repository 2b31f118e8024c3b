// What becomes of typed text besides its end in a comment.
//
// An edit of text on the page can go on while its document is saved: who hears of modelDocumentWillBeSaved before
// others stores the text so far and says so. An edit with changes that nobody has stored then ends, so that they come
// into the file.
//
// Typing that was taken back in an editor is gone with the editor. Whoever stores the text leaves it to Edit > Redo: as
// a change of the comment that is made and undone at once.
#pragma once

#include "host/api/HavrTextServices.h"
#include "host/api/HavrView.h"

namespace HavrTextServices {

inline constexpr HostOperation<&gHavrTextServicesHFT, 1221, void(ATSEditSession session)> sessionWasStored{
    "sessionWasStored"};
// Of an edit that has ended: its text becomes as it was before the user took typing back. False when nobody has.
inline constexpr HostOperation<&gHavrTextServicesHFT, 1222, bool(ATSEditSession session)> bringBackTyping{
    "bringBackTyping"};

}  // namespace HavrTextServices

namespace HavrView {

// What is recorded between the two is undone at the second, and only Redo has it. False, and the second is not to
// follow, when there is no history for it or a larger step is being made.
inline constexpr HostOperation<&gHavrViewHFT, 1412, bool(HVDoc document)> beginUndoneChange{"beginUndoneChange"};
inline constexpr HostOperation<&gHavrViewHFT, 1413, void(HVDoc document)> endUndoneChange{"endUndoneChange"};
inline constexpr HostOperation<&gHavrViewHFT, 1414, bool(HVDoc document)> isInUndoneChange{"isInUndoneChange"};

}  // namespace HavrView
