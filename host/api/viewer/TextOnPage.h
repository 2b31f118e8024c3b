// What comments with text on the page need to know besides its layout.
#pragma once

#include "host/api/HavrTextServices.h"

// The room that a line of growing text gets at least, in sizes of its letters, however near the edge of the page it
// begins.
inline constexpr double kShortestTypedLine = 12;

namespace HavrTextServices {

// The letters in all that was laid out so far for which this machine has no font, each once. A new text.
inline constexpr HostOperation<&gHavrTextServicesHFT, 1223, HSText(ATSContext context)> lettersWithoutFont{
    "lettersWithoutFont"};

}  // namespace HavrTextServices
