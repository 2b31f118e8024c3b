// What comments with text on the page need besides its layout.
#pragma once

#include "host/api/HavrTextServices.h"

// The least width of a line of growing text, in sizes of its letters, however near the edge of the page it begins.
inline constexpr double kShortestTypedLine = 12;

namespace HavrTextServices {

// Answers a new text with the letters in all that was laid out so far for which this machine has no font, each once.
HOST_OPERATION(gHavrTextServicesHFT, 1223, lettersWithoutFont, HSText(ATSContext context));

// Puts runs in place of what is selected in a text that is being edited, as the person does who pastes them.
HOST_OPERATION(gHavrTextServicesHFT, 1224, insertInSession, void(ATSEditSession session, HSCabinet runs));

}  // namespace HavrTextServices
