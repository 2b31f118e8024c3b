// The theme's colours and marks, for views that a plug-in draws.
#pragma once

#include "host/api/views/HVView.h"

inline constexpr auto kBrushSelection = HVBrush(13);
inline constexpr auto kBrushPaper = HVBrush(24);  // white on dark themes, too: for what is made for pages

namespace HavrViewUserInterface {
// Draws, just inside the rectangle, the mark of a view that has the keyboard.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1202, drawFocusRect, void(HVCanvas canvas, const HVRect* rectangle));
// The canvas draws in that colour from now on.
HOST_OPERATION(gHavrViewUserInterfaceHFT, 1207, setBrush, void(HVCanvas canvas, HVBrush brush));
}  // namespace HavrViewUserInterface
