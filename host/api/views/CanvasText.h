// Text in the font of the interface on a canvas, for views and menu items that a plug-in draws.
#pragma once

#include "host/api/HavrViewUserInterface.h"

inline constexpr uint32_t kOneLineOfText = 0x200;  // without it a text wraps in its rectangle

namespace HavrViewUserInterface {
// Draws from the top left of the rectangle, in the canvas's colour.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1200, drawTextInRect,
               void(HVCanvas canvas, HSText text, const HVRect* rectangle, uint32_t flags));
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1201, measureTextInRect,
               void(HVCanvas canvas, HSText text, uint32_t flags, int32_t* width, int32_t* height));
}  // namespace HavrViewUserInterface
