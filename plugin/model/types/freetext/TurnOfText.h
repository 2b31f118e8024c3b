// How the first text in a form runs: 0, 90, 180 or 270 degrees, counterclockwise. Other programs turn the text of a box
// in its appearance only, and say nowhere else that they did.
#pragma once

#include <cstdint>

#include "host/api/HostTypes.h"

int16_t TurnOfText(MoxObj form);
