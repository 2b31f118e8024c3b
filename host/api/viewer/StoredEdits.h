// Keeps typed text that does not end up in a comment by itself.
//
// An edit of text on the page can go on while its document is saved: who hears of modelDocumentWillBeSaved before
// others stores the text so far and says so. An edit with changes that nobody has stored then ends, so that they come
// into the file.
//
// Typing that was taken back in an editor is gone with the editor. Whoever stores the text leaves it to Edit > Redo: as
// a change that nobody has made yet. The comment stays as it is, with its date.
#pragma once

#include "host/api/HavrTextServices.h"
#include "host/api/HavrView.h"

namespace HavrTextServices {

inline constexpr HostOperation<&gHavrTextServicesHFT, 1221, void(ATSEditSession session)> sessionWasStored{
    "sessionWasStored"};
// When an edit has ended, its text becomes as it was before the user took typing back. False when nobody has.
inline constexpr HostOperation<&gHavrTextServicesHFT, 1222, bool(ATSEditSession session)> bringBackTyping{
    "bringBackTyping"};

}  // namespace HavrTextServices

namespace HavrView {

// From now on the latest step of the history takes back a further change.
inline constexpr HostOperation<&gHavrViewHFT, 1413, void(HVDoc document)> latestStepHasGrown{"latestStepHasGrown"};

// Redo makes the change as if the person did it then: with a step of its own in the history, and once only. It is
// dropped while a larger step is being made. The data are released in any case.
inline constexpr HostOperation<&gHavrViewHFT, 1412,
                               void(HVDoc document, HSText title, void (*change)(void* data), void* data,
                                    void (*release)(void* data))>
    leaveToRedo{"leaveToRedo"};

}  // namespace HavrView
