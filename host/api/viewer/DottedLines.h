// Lines through which the page still shows.
#pragma once

#include "host/api/HavrViewUserInterface.h"

namespace HavrViewUserInterface {
// Draws a line like drawLine, but only every second pixel of it. The points count from the top left corner of the
// visible area.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 682, drawDottedLine,
               void(HVCanvas canvas, int32_t x1, int32_t y1, int32_t x2, int32_t y2, int32_t width));
}  // namespace HavrViewUserInterface
