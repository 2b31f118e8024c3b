// What only the appearance of a text box tells: other programs turn the text there, or write the words nowhere else.
#pragma once

#include <cstdint>

#include "host/api/HostTypes.h"

int16_t TurnOfText(MoxObj form);  // how the first one runs: 0, 90, 180 or 270 degrees, counterclockwise
bool ShowsText(MoxObj form);      // or a form that it draws; blanks do not count
