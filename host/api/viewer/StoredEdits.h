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

HOST_OPERATION(gHavrTextServicesHFT, 1221, sessionWasStored, void(ATSEditSession session));
// When an edit has ended, its text becomes as it was before the user took typing back. False when nobody has.
HOST_OPERATION(gHavrTextServicesHFT, 1222, bringBackTyping, bool(ATSEditSession session));

}  // namespace HavrTextServices

namespace HavrView {

// From now on the latest step of the history takes back a further change.
HOST_OPERATION(gHavrViewHFT, 1413, latestStepHasGrown, void(HVDoc document));

// Redo makes the change as if the person did it then: with a step of its own in the history, and once only. It is
// dropped while a larger step is being made. The data are released in any case.
HOST_OPERATION(gHavrViewHFT, 1412, leaveToRedo,
               void(HVDoc document, HSText title, void (*change)(void* data), void* data, void (*release)(void* data)));

}  // namespace HavrView
